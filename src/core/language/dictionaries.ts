// The texts of each language, fetched when they are first needed: a page starts with one dictionary, not six.
import type { Dictionary } from '../../i18n/en';
import type { Language } from './languages';

const importers: Record<Language, () => Promise<Dictionary>> = {
  zh: async () => (await import('../../i18n/zh')).translationsZh,
  en: async () => (await import('../../i18n/en')).translationsEn,
  ja: async () => (await import('../../i18n/ja')).translationsJa,
  ko: async () => (await import('../../i18n/ko')).translationsKo,
  es: async () => (await import('../../i18n/es')).translationsEs,
  fr: async () => (await import('../../i18n/fr')).translationsFr,
};

const dictionaries = new Map<Language, Promise<Dictionary>>();

/** A failed load is not kept: the next call tries again. */
export function loadDictionary(language: Language): Promise<Dictionary> {
  let dictionary = dictionaries.get(language);
  if (!dictionary) {
    dictionary = importers[language]();
    dictionaries.set(language, dictionary);
    dictionary.catch(() => dictionaries.delete(language));
  }
  return dictionary;
}
