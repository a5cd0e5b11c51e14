// Finds the translation that the service sent for the interface language.

/**
 * The entry whose tag is the language; else the only one of the same base language ("zh-CN" for "zh"). Two such entries
 * say nothing about which one is meant, so then there is none.
 */
export function pickTranslation<Translation extends { language: string }>(
  translations: readonly Translation[],
  language: string,
): Translation | undefined {
  const wanted = normalizeLanguageTag(language);
  const tagOf = (translation: Translation) => normalizeLanguageTag(translation.language);
  const exact = translations.find((translation) => tagOf(translation) === wanted);
  if (exact) return exact;
  const sameBase = translations.filter((translation) => baseOf(tagOf(translation)) === baseOf(wanted));
  return sameBase.length === 1 ? sameBase[0] : undefined;
}

function normalizeLanguageTag(tag: string): string {
  return tag.trim().replaceAll('_', '-').toLowerCase();
}

function baseOf(tag: string): string {
  return tag.split('-', 1)[0]!;
}
