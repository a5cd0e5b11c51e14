// Answers with what moments came to, as their minutes say: what was decided, and who took on what.
import { timestampDate } from '@bufbuild/protobuf/wkt';
import { SpeakerSubject } from '../../../src/schema/gen/common/v1/common_pb';
import type { SummarizeDocument } from '../../../src/schema/gen/summary/v1/document_pb';
import { TaskStatus } from '../../../src/schema/gen/summary/v1/sections_pb';
import type { SourceReference } from '../../../src/schema/gen/summary/v1/source_pb';
import { isRealName } from '../../minutes/people';
import { unescaped } from '../../minutes/wording';
import { nameKey } from '../names';
import type { Span } from '../search';
import { isNameOf, knownSpeakers, speakerNamed } from './people';
import { formsOf, plain } from './quoting';
import type { Answer, Writer } from './writer';

export type OutcomeKind = 'decisions' | 'promises';

interface Outcome {
  /** Of a task in its minutes; empty for a decision. */
  taskId: string;
  text: string;
  /** Who took it on; empty for a decision, and where nobody did. */
  owner: string;
  isUsers: boolean;
  /** Nobody is named, and the minutes don't tell which of the voices is the user's. */
  mayBeUsers: boolean;
  isSpoken: boolean;
  isDone: boolean;
  dueAt?: number;
  /** Why it was decided. */
  reason: string;
  /** The words that it came from. */
  quote: string;
  /** All that tells what it is about, with those who were there. */
  about: string;
}

const momentsForOutcomes = 200;
const mostOutcomes = 10;

interface Wanted {
  /** Also takes what may be the user's. */
  isGuess?: boolean;
  isLeftOut?: (outcome: Pick<Outcome, 'taskId' | 'text'>, momentId: number) => boolean;
}

/** Undefined when the minutes don't know. */
export function answerWithOutcomes(writer: Writer, kind: OutcomeKind, wanted?: Wanted): Answer | undefined {
  const found = outcomeLines(writer, kind, wanted);
  return found && writer.answer(found.isUnsure ? writer.texts.closest : writer.texts.found, found.lines);
}

/** A list for each moment, under its name. */
export function outcomeLines(
  writer: Writer,
  kind: OutcomeKind,
  { isGuess = false, isLeftOut = () => false }: Wanted = {},
): { lines: string[]; isUnsure: boolean } | undefined {
  const { question, userId, sources, texts, colon, aside, dayOf, headingOf, refer } = writer;
  // "What does Tom have to do this week?" means when it is due, not when he said so.
  const asksForOpen = kind === 'promises' && !question.outcome && question.about === 'todos';
  const all = sources
    .recentMoments(userId, momentsForOutcomes, asksForOpen ? undefined : question.span)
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
      ? speakerNamed(question, knownSpeakers(sources.recollections, userId))
      : undefined;
  const words = question.words.filter((word) => !owner || !isNameOf(word, owner));
  const forms = formsOf(words);
  // Rare words tell more.
  const weights = forms.map((form) =>
    Math.log(2 + all.length / (1 + all.filter(({ about }) => form.test(about)).length)),
  );
  const sum = (numbers: readonly number[]) => numbers.reduce((total, one) => total + one, 0);
  const matchOf = ({ about }: Outcome) => sum(weights.filter((_weight, index) => forms[index]?.test(about)));
  const ofOwner = all.filter((outcome) => {
    if (isLeftOut(outcome, outcome.momentId)) return false;
    if (asksForOpen && (outcome.isDone || !isMeantFor(question.span, outcome))) return false;
    if (owner) return outcome.owner === owner;
    if (kind === 'decisions') return true;
    return question.ownWords ? outcome.isUsers || (isGuess && outcome.mayBeUsers) : outcome.owner !== '';
  });
  const best = Math.max(0, ...ofOwner.map(matchOf));
  // Half of the words are more likely about something else.
  const areNamed = words.length === 0 || best > sum(weights) / 2;
  // "What was decided in the bakery meeting?" Its minutes don't say "bakery", but somebody did.
  const meant = !areNamed && question.outcome ? momentWith(writer) : undefined;
  const found = ofOwner
    .filter((outcome) => (areNamed ? matchOf(outcome) === best : outcome.momentId === meant))
    .slice(0, mostOutcomes);
  if (found.length === 0) return undefined;
  // In a note, nobody else can be meant.
  const isOnlyGuessed = isGuess && found.some(({ isSpoken }) => isSpoken);
  let last = 0;
  return {
    isUnsure: isOnlyGuessed || (areNamed && best < sum(weights)),
    lines: found.flatMap(({ text, owner: by, isUsers, reason, dueAt, quote, momentId, occurredAt }) => {
      const source = refer(momentId, occurredAt, quote);
      const heading = momentId === last ? [] : ['', `**${plain(headingOf(momentId, occurredAt))}**`, ''];
      last = momentId;
      const more = dueAt ? texts.due.replace('{date}', dayOf(dueAt)) : plain(reason);
      return [
        ...heading,
        `- ${by && plain(isUsers ? texts.you : by) + colon}${plain(text)}${more && aside(more)}${source}`,
      ];
    }),
  };
}

/** Less of what was asked for may have been said anywhere. */
const enoughWords = 0.6;

/** In which what the question is about was said. */
function momentWith({ question: { phrases, span }, userId, sources }: Writer): number | undefined {
  const [first] = sources.recollections.search(userId, phrases, { span });
  return first && first.match >= enoughWords ? first.momentId : undefined;
}

/** Without a day, what somebody takes on is for the days in which he says so. */
function isMeantFor(
  span: Span | undefined,
  { dueAt, occurredAt }: Pick<Outcome, 'dueAt'> & { occurredAt: number },
): boolean {
  if (!span || dueAt !== undefined) return isDueIn(span, dueAt);
  return occurredAt >= span.from && occurredAt < span.to;
}

/** Also what should have been done before, while the time lasts. */
export function isDueIn(span: Span | undefined, dueAt: number | undefined): boolean {
  if (!span) return true;
  return dueAt !== undefined && dueAt < span.to && (dueAt >= span.from || span.from <= Date.now());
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
  const outcome = (
    markdown: string[],
    owner: string,
    sources: SourceReference[],
    more: Partial<Outcome> = {},
  ): Outcome => {
    const words = markdown.map(unescaped);
    const quote = sources[0]?.text ?? '';
    const heard = [...speakers, ...sources.flatMap(({ speaker }) => speaker ?? [])];
    const users = heard.filter(({ subject }) => subject === SpeakerSubject.SELF);
    const isSpoken = sources.some(({ locator }) => locator.case === 'transcriptRange');
    const mayBeUsers = users.length === 0 && !isRealName(owner);
    return {
      taskId: '',
      text: words.find(Boolean) ?? quote,
      owner,
      // In a note, nobody else can be meant.
      isUsers: users.some(({ displayName }) => displayName === owner) || (mayBeUsers && !isSpoken),
      mayBeUsers,
      isSpoken,
      isDone: false,
      reason: '',
      quote,
      ...more,
      about: nameKey([...words, quote, chapters.get(quote), ...people].join('\n')),
    };
  };
  return sections.flatMap(({ case: is, value }) => {
    if (is === 'decisionsTemplate' && kind === 'decisions')
      return value.decisions.map(({ title, reason, sources }) =>
        outcome([title, reason], '', sources, { reason: unescaped(reason) }),
      );
    if (is === 'todoTemplate' && kind === 'promises')
      return value.tasks.map(({ taskId, title, content, assigneeDisplayName, status, dueAt, sources }) =>
        outcome([title, content], assigneeDisplayName, sources, {
          taskId,
          isDone: status === TaskStatus.COMPLETED || status === TaskStatus.CANCELLED,
          dueAt: dueAt && timestampDate(dueAt).getTime(),
        }),
      );
    return [];
  });
}
