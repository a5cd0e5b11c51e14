/*
 * Shows one fact as a row with its date and number of quotes, and puts the quotes themselves into
 * the fold beneath when there are some.
 */
import type { ProfileFactRecord } from '../../../api/records/profile';
import { evidenceQuotes } from '../evidence';
import { Foldable } from '../Foldable';
import { MonthDay } from '../MonthDay';
import { EvidenceCount, ProfileEvidenceList } from '../ProfileEvidenceList';

export function FactItem({ fact }: { fact: ProfileFactRecord }) {
  const { title, headline, content, quote, evidence, occurred_at } = fact;
  const quoteCount = evidenceQuotes(fact).length;
  // The title appears only beside a differing headline and with quotes to show. An empty headline
  // gives way to the content.
  const row = (
    <span className="pv-fact">
      {quoteCount > 0 && headline && title !== headline && <span className="pv-fact__title">{title}</span>}
      <span>{headline || content}</span>
      <MonthDay at={occurred_at} />
      <EvidenceCount count={quoteCount} />
    </span>
  );
  return (
    <Foldable row={row}>
      {quoteCount > 0 && (
        <ProfileEvidenceList
          content={content}
          evidence={evidence}
          fallbackQuote={quote}
          occurredAt={occurred_at}
        />
      )}
    </Foldable>
  );
}
