// Answers with what moments came to, as their minutes say: what was decided, and who took on what.
import { SpeakerSubject } from '../../../src/schema/gen/common/v1/common_pb';
import type { SummarizeDocument } from '../../../src/schema/gen/summary/v1/document_pb';
import type { SourceReference } from '../../../src/schema/gen/summary/v1/source_pb';
import { isRealName } from '../../minutes/people';
import { nameKey } from '../names';
import { isNameOf, knownSpeakers, speakerNamed } from './people';
import { formsOf, plain } from './quoting';
import type { Answer, Writer } from './writer';

export type OutcomeKind = 'decisions' | 'promises';

interface Outcome {
  text: string;
  /** Who took it on; empty for a decision, and where nobody did. */
  owner: string;
  isUsers: boolean;
  /** Nobody is named, and the minutes don't tell which of the voices is the user's. */
  mayBeUsers: boolean;
  isSpoken: boolean;
  /** The words that it came from. */
  quote: string;
  /** All that tells what it is about, with those who were there. */
  about: string;
}

const momentsForOutcomes = 200;
const mostOutcomes = 10;

/** Undefined when the minutes don't know. `isGuess` also takes what may be the user's. */
export function answerWithOutcomes(
  writer: Writer,
  kind: OutcomeKind,
  { isGuess = false } = {},
): Answer | undefined {
  const { question, userId, sources, texts, colon, headingOf, refer, answer } = writer;
  const all = sources
    .recentMoments(userId, momentsForOutcomes, question.span)
    .flatMap(({ id, title, occurredAt }) => {
      const minutes = sources.minutesOf(id);
      return (minutes ? outcomesOf(minutes, kind) : []).map((outcome) => ({
        ...outcome,
        about: `${outcome.about}\n${nameKey(title)}`,
        momentId: id,
        occurredAt,
      }));
    });
  const owner =
    kind === 'promises' && !question.ownWords
      ? speakerNamed(question.words, knownSpeakers(sources.recollections, userId))
      : undefined;
  const words = question.words.filter((word) => !owner || !isNameOf(word, owner));
  const forms = formsOf(words);
  const matchesOf = ({ about }: Outcome) => forms.filter((form) => form.test(about)).length;
  const ofOwner = all.filter((outcome) => {
    if (owner) return outcome.owner === owner;
    if (kind === 'decisions') return true;
    return question.ownWords ? outcome.isUsers || (isGuess && outcome.mayBeUsers) : outcome.owner !== '';
  });
  const best = Math.max(0, ...ofOwner.map(matchesOf));
  // Half of the words are more likely about something else.
  if (ofOwner.length === 0 || (words.length > 0 && best <= words.length / 2)) return undefined;
  const found = ofOwner.filter((outcome) => matchesOf(outcome) === best).slice(0, mostOutcomes);
  // In a note, nobody else can be meant.
  const isUnsure = isGuess && found.some(({ isSpoken }) => isSpoken);
  let last = 0;
  return answer(
    isUnsure || best < words.length ? texts.closest : texts.found,
    found.flatMap(({ text, owner: by, isUsers, quote, momentId, occurredAt }) => {
      const source = refer(momentId, occurredAt, quote);
      const heading = momentId === last ? [] : ['', `**${plain(headingOf(momentId, occurredAt))}**`, ''];
      last = momentId;
      return [...heading, `- ${by && plain(isUsers ? texts.you : by) + colon}${plain(text)}${source}`];
    }),
  );
}

function outcomesOf({ templates }: SummarizeDocument, kind: OutcomeKind): Outcome[] {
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
    const users = heard.filter(({ subject }) => subject === SpeakerSubject.SELF);
    return {
      text: words.find(Boolean) ?? quote,
      owner,
      isUsers: users.some(({ displayName }) => displayName === owner),
      mayBeUsers: users.length === 0 && !isRealName(owner),
      isSpoken: sources.some(({ locator }) => locator.case === 'transcriptRange'),
      quote,
      about: nameKey([...words, quote, chapters.get(quote), ...people].join('\n')),
    };
  };
  return sections.flatMap(({ case: is, value }) => {
    if (is === 'decisionsTemplate' && kind === 'decisions')
      return value.decisions.map(({ title, reason, sources }) => outcome([title, reason], '', sources));
    if (is === 'todoTemplate' && kind === 'promises')
      return value.tasks.map(({ title, content, assigneeDisplayName, sources }) =>
        outcome([title, content], assigneeDisplayName, sources),
      );
    return [];
  });
}
