// One entry of the trail: a thought, or several that belong together.
import type { ProfileThoughtRecord, ThoughtGroupRecord } from '../../../api/records/profile';
import { twoDigits } from '../../../core/util/numbers';
import { evidenceQuotes } from '../evidence';
import { Foldable } from '../Foldable';
import { MonthDay } from '../MonthDay';
import { EvidenceCount, ProfileEvidenceList } from '../ProfileEvidenceList';

interface ThoughtItemProps {
  thought: ProfileThoughtRecord;
  /** Its place in the trail, from 0. */
  index: number;
  /** What it goes under when it has no headline. */
  eyebrow?: string;
}

/**
 * Draws a single thought as a foldable row with its evidence inside. The list of evidence is left
 * out when no quotes were found, and the same count is shown on the row.
 */
export function ThoughtItem({ thought, index, eyebrow }: ThoughtItemProps) {
  const quoteCount = evidenceQuotes(thought).length;
  // The label is the first that isn't empty: the headline, then the eyebrow, then the topic.
  const row = (
    <TrailRow
      index={index}
      label={thought.headline || eyebrow || thought.topic}
      at={thought.occurred_at}
      text={thought.content}
      quoteCount={quoteCount}
    />
  );
  return (
    <Foldable row={row}>
      {quoteCount > 0 && (
        <ProfileEvidenceList
          evidence={thought.evidence}
          fallbackQuote={thought.quote}
          occurredAt={thought.occurred_at}
        />
      )}
    </Foldable>
  );
}

/**
 * Draws several thoughts under one row that sums them up; unfolded, each thought brings its own
 * evidence, with its content as a further fallback.
 */
export function ThoughtGroupItem({ group, index }: { group: ThoughtGroupRecord; index: number }) {
  const { name, headline, thoughts } = group;
  // Times are compared as text, which gives the right order only while they share one sortable
  // format. A missing time counts as an empty string and sorts first, so it wins only when no
  // thought has a time. A group without thoughts gives undefined.
  const latest = thoughts
    .map(({ occurred_at = '' }) => occurred_at)
    .toSorted()
    .at(-1);
  // Thoughts with 2, 0 and 3 quotes give 5.
  const quoteCount = thoughts.reduce((sum, thought) => sum + evidenceQuotes(thought).length, 0);
  return (
    <Foldable
      row={<TrailRow index={index} label={name} at={latest} text={headline} quoteCount={quoteCount} />}
    >
      {thoughts.map((thought) => (
        <ProfileEvidenceList
          key={thought.thought_id}
          evidence={thought.evidence}
          fallbackQuote={thought.quote}
          fallbackContent={thought.content}
          occurredAt={thought.occurred_at}
        />
      ))}
    </Foldable>
  );
}

interface TrailRowProps {
  index: number;
  label: string;
  at: string | undefined;
  text: string | undefined;
  quoteCount: number;
}

/**
 * The row shared by single thoughts and groups. Positions count from 0 and are shown from 1, so
 * index 0 becomes number 1; a missing text leaves no empty span.
 */
function TrailRow({ index, label, at, text, quoteCount }: TrailRowProps) {
  return (
    <span className="pv-thought">
      <span className="pv-thought__number pv-clock">{twoDigits(index + 1)}</span>
      <span className="pv-thought__head">
        <span className="pv-thought__label pv-truncate">{label}</span>
        <MonthDay at={at} />
      </span>
      {text && <span>{text}</span>}
      <EvidenceCount count={quoteCount} />
    </span>
  );
}
