// What moments came to, as their minutes say: what was decided, and who took on what.
import { SpeakerSubject } from '../../src/schema/gen/common/v1/common_pb';
import type { SummarizeDocument } from '../../src/schema/gen/summary/v1/document_pb';
import type { SourceReference } from '../../src/schema/gen/summary/v1/source_pb';
import { nameKey } from './names';

export type OutcomeKind = 'decisions' | 'promises';

export interface Outcome {
  text: string;
  /** Who took it on; empty for a decision, and where nobody did. */
  owner: string;
  isUsers: boolean;
  /** The words that it came from. */
  quote: string;
  /** All that tells what it is about, with those who were there. */
  about: string;
}

export function outcomesOf({ templates }: SummarizeDocument, kind: OutcomeKind): Outcome[] {
  const sections = templates.map(({ template }) => template);
  const speakers = sections.flatMap(({ case: is, value }) =>
    is === 'speakersTemplate' ? value.speakers.flatMap(({ speaker }) => speaker ?? []) : [],
  );
  // A decision names its subject rarely; the chapter in which it stands does.
  const chapters = new Map(
    sections.flatMap(({ case: is, value }) =>
      is === 'fullContentTemplate'
        ? value.sections.flatMap(({ title, items }) =>
            items.map(({ sources }) => [sources[0]?.text ?? '', title] as const),
          )
        : [],
    ),
  );
  const people = speakers.map(({ displayName }) => displayName);
  const outcome = (words: string[], owner: string, sources: SourceReference[]): Outcome => {
    const quote = sources[0]?.text ?? '';
    const heard = [...speakers, ...sources.flatMap(({ speaker }) => speaker ?? [])];
    return {
      text: words.find(Boolean) ?? quote,
      owner,
      isUsers: heard.some(
        ({ subject, displayName }) => subject === SpeakerSubject.SELF && displayName === owner,
      ),
      quote,
      about: nameKey([...words, quote, chapters.get(quote), ...people].join('\n')),
    };
  };
  return sections.flatMap(({ case: is, value }) => {
    if (is === 'decisionsTemplate' && kind === 'decisions')
      return value.decisions.map(({ title, reason, sources }) => outcome([title, reason], '', sources));
    if (is === 'todoTemplate' && kind === 'promises')
      return value.tasks
        .filter(({ assigneeDisplayName }) => assigneeDisplayName)
        .map(({ title, content, assigneeDisplayName, sources }) =>
          outcome([title, content], assigneeDisplayName, sources),
        );
    return [];
  });
}
