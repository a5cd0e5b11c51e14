// The two facts that the legal pages share with the landing page.

/** From the build. Without one there is nobody to write to, and no page shows a mail link. */
export const legalContactEmail = import.meta.env.PARLEVO_BUILD_LEGAL_EMAIL?.trim() || undefined;

/** The day on which both documents took effect, in all languages. */
const legalEffectiveDate = '2026-08-25';

/** Written out in UTC, so that no reader west of it sees the day before. */
export function formatLegalDate(locale: string): string {
  const format = new Intl.DateTimeFormat(locale, {
    year: 'numeric',
    month: 'long',
    day: 'numeric',
    timeZone: 'UTC',
  });
  return format.format(new Date(legalEffectiveDate));
}
