// The documents of each language, fetched when that language is shown.
import type { Language } from '../../../core/language/languages';
import type { LegalDocuments } from './legalDocument';

const importers: Record<Language, () => Promise<LegalDocuments>> = {
  zh: async () => (await import('./zh')).legalDocumentsZh,
  en: async () => (await import('./en')).legalDocumentsEn,
  ja: async () => (await import('./ja')).legalDocumentsJa,
  ko: async () => (await import('./ko')).legalDocumentsKo,
  es: async () => (await import('./es')).legalDocumentsEs,
  fr: async () => (await import('./fr')).legalDocumentsFr,
};

const documents = new Map<Language, Promise<LegalDocuments | null>>();

/** Null when they could not be fetched. The same promise each time, as `use` needs it. */
export function legalDocumentsFor(language: Language): Promise<LegalDocuments | null> {
  let found = documents.get(language);
  if (!found) {
    found = importers[language]().catch(() => null);
    documents.set(language, found);
  }
  return found;
}

/** The next call fetches them again. */
export function forgetLegalDocuments(language: Language): void {
  documents.delete(language);
}
