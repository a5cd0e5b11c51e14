// An answer, each statement of which leads to the words that it comes from.
import { createContext, use, useDeferredValue, useMemo, type PropsWithChildren } from 'react';
import { Link } from 'react-router';
import type { ChatAnswerReference } from '../../../api/records/chat';
import { Markdown } from '../../../core/ui/Markdown';
import { readReference, sourceAddress } from './quotedSources';

const ReferencesContext = createContext<readonly ChatAnswerReference[]>([]);

interface AnswerTextProps {
  text: string;
  /** None while the answer is being written: they come at its end. */
  references: readonly ChatAnswerReference[];
}

/** Half a mark, whose end is still on its way. */
const markBegun = /\s*\[\d{0,3}$/;

export function AnswerText({ text, references }: AnswerTextProps) {
  // Its pieces come faster than a long list can be drawn.
  const drawn = useDeferredValue(text);
  const shown = useMemo(() => drawn.replace(markBegun, ''), [drawn]);
  return (
    <ReferencesContext value={references}>
      <Markdown text={shown} SourceMark={SourceMark} />
    </ReferencesContext>
  );
}

/** The number, from 1, stands within. */
function SourceMark({ children: number }: PropsWithChildren) {
  const reference = use(ReferencesContext)[Number(number) - 1];
  if (!reference?.moment_id)
    return (
      <span className="pv-source-mark" title={reference?.content}>
        {number}
      </span>
    );
  const { quote, origin } = readReference(reference);
  return (
    <Link
      to={sourceAddress(reference.moment_id, quote)}
      className="pv-source-mark"
      title={reference.content}
      aria-label={`${String(number)}: ${origin}`}
    >
      {number}
    </Link>
  );
}
