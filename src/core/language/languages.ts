// The six interface languages, in the order of the select box.

interface LanguageEntry {
  /** In the language itself. */
  label: string;
  /** BCP 47 tag for the page's language and for all dates. */
  locale: string;
  /** How dates spell the month. */
  month: 'long' | 'short';
}

export const languages = {
  zh: { label: '中文', locale: 'zh-CN', month: 'long' },
  en: { label: 'English', locale: 'en-US', month: 'short' },
  ja: { label: '日本語', locale: 'ja-JP', month: 'long' },
  ko: { label: '한국어', locale: 'ko-KR', month: 'long' },
  es: { label: 'Español', locale: 'es-ES', month: 'short' },
  fr: { label: 'Français', locale: 'fr-FR', month: 'short' },
} as const satisfies Record<string, LanguageEntry>;

export type Language = keyof typeof languages;

export const languageCodes = Object.keys(languages) as Language[];

export function isSupportedLanguage(value: unknown): value is Language {
  return languageCodes.includes(value as Language);
}
