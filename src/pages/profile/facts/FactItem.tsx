import { useTranslation } from 'react-i18next';
import type { ProfileFactRecord } from '../../../api/records/profile';
import { evidenceQuotes } from '../evidence';
import { Foldable } from '../Foldable';
import { MonthDay } from '../MonthDay';
import { ProfileEvidenceList } from '../ProfileEvidenceList';

export function FactItem({ fact }: { fact: ProfileFactRecord }) {
  const { t } = useTranslation();
  const { title, headline, content, quote, evidence, occurred_at } = fact;
  const quoteCount = evidenceQuotes(fact).length;
  const text = <span>{headline || content}</span>;
  if (quoteCount === 0)
    return (
      <div className="pv-foldable is-fixed">
        <span className="pv-fact">
          {text}
          <MonthDay at={occurred_at} />
        </span>
      </div>
    );
  return (
    <Foldable
      row={
        <span className="pv-fact">
          {headline && title !== headline && <span className="pv-fact__title">{title}</span>}
          {text}
          <MonthDay at={occurred_at} />
          <span className="pv-evidence-count">
            {t('profile.evidenceCount', { n: quoteCount, count: quoteCount })}
          </span>
        </span>
      }
    >
      <ProfileEvidenceList
        content={content}
        evidence={evidence}
        fallbackQuote={quote}
        occurredAt={occurred_at}
      />
    </Foldable>
  );
}
