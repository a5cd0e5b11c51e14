import { useTranslation } from 'react-i18next';
import type { ProfileEvidenceRecord } from '../../api/records/profile';
import { formatMonthDay } from '../../core/time/format';
import { evidenceQuotes } from './evidence';

interface ProfileEvidenceListProps {
  content?: string;
  evidence: readonly ProfileEvidenceRecord[];
  fallbackQuote?: string;
  /** Shown when there is no quote at all. */
  fallbackContent?: string;
  /** For quotes without a date of their own. */
  occurredAt?: string;
}

/** The words that something about the user rests on. */
export function ProfileEvidenceList({
  content,
  evidence,
  fallbackQuote,
  fallbackContent,
  occurredAt,
}: ProfileEvidenceListProps) {
  const { t } = useTranslation();
  const quotes = evidenceQuotes({ evidence, quote: fallbackQuote });
  return (
    <div className="pv-evidence">
      {content && <p>{content}</p>}
      {quotes.length === 0 && fallbackContent && <p>{fallbackContent}</p>}
      {quotes.map(({ external_id, quote, occurred_at = occurredAt }, index) => (
        <p key={`${external_id} ${index}`} className="pv-evidence__quote">
          <span>{occurred_at ? formatMonthDay(new Date(occurred_at)) : t('profile.sourceQuote')}</span>
          <q>{quote}</q>
        </p>
      ))}
    </div>
  );
}

/** How many there are, for the row that they stand behind. */
export function EvidenceCount({ count }: { count: number }) {
  const { t } = useTranslation();
  if (count === 0) return null;
  return <span className="pv-evidence-count">{t('profile.evidenceCount', { n: count, count })}</span>;
}
