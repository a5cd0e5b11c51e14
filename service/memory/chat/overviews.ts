// Answers about the memory as a whole: what the user said about themselves, goals, to-dos, people, topics, thoughts, moments.
import { timestampDate } from '@bufbuild/protobuf/wkt';
import { MemorySource } from '../../../src/schema/gen/common/v1/common_pb';
import { ProfileGoalStatus, type ProfileGoal } from '../../../src/schema/gen/parlevo/v1/profile_pb';
import type { UserTodo } from '../../../src/schema/gen/parlevo/v1/todo_pb';
import { factsAskedFor } from '../facts';
import { nameKey } from '../names';
import type { Recollection } from '../recollections';
import { isOpen } from '../todos';
import { topicsOf } from '../topics';
import type { AnswerTexts } from './answerTexts';
import { isDueIn, outcomeLines } from './outcomes';
import { momentsForPeople } from './people';
import { wordsOf } from './question';
import type { WholeQuestion } from './questionPatterns';
import { formsOf, plain } from './quoting';
import type { Answer, Writer } from './writer';

/**
 * Caps what one answer lists; the rest is dropped without a note.
 */
const mostMoments = 6;
const mostThoughts = 8;
const mostTopics = 6;
const mostFacts = 12;
const mostTodos = 30;
/**
 * Read before recent() filters by time, so topics and thoughts come only from these 100, and a
 * question about an earlier time finds none.
 */
const momentsForTopics = 100;

/**
 * Facts aren't listed here: answerWithFacts does that. A question about the user gets one of two
 * "nothing" texts, provided there is at least one moment; without any it falls through to
 * answerWithMoments, which has its own texts for an empty memory.
 */
export function answerWithOverview(writer: Writer): Answer {
  const { question, userId, sources, texts, answer } = writer;
  const { about } = question;
  if (about === 'aboutMe' && sources.recentMoments(userId, 1).length > 0)
    return answer(sources.facts(userId).length > 0 ? texts.nothing : texts.nothingAboutMe);
  const found = about && overviews[about]?.(writer);
  if (found) return found;
  return answerWithMoments(writer);
}

/** Undefined where there is nothing to tell. */
const overviews: Partial<Record<WholeQuestion, (writer: Writer) => Answer | undefined>> = {
  goals,
  todos,
  people,
  focus,
  thoughts,
};

/** What the user said about themselves, as far as it was asked for. */
export function answerWithFacts(writer: Writer): Answer | undefined {
  const { question, userId, sources, texts, aside, dayOf, refer, answer } = writer;
  const asked = factsAskedFor(question.text);
  // Undefined leaves the question to whoever called; it is no answer that nothing is known.
  if (question.about !== 'aboutMe' && !asked) return undefined;
  // A fact must match the form of every word. Where no words are left, every() is true for each
  // fact, so the first filter alone decides.
  const forms = formsOf(asked ? wordsOf(asked.rest, question.language) : question.words);
  const known = sources
    .facts(userId)
    .filter((fact) => fact.holds !== 'historical' && (!asked || asked.isMeant(fact)))
    .filter(({ text }) => forms.every((form) => form.test(nameKey(text))));
  if (known.length === 0) return undefined;
  return answer(texts.aboutMe, [
    '',
    ...known.slice(0, mostFacts).map(({ text, source, externalId, occurredAt, quote }) => {
      const isFromMoment = source === MemorySource.PARLEVO_MOMENT;
      // Only for a fact from a moment is externalId read as the number of a moment; others get no
      // reference.
      const mark = isFromMoment ? refer(Number(externalId), occurredAt, quote) : '';
      return `- ${plain(text)}${aside(dayOf(occurredAt))}${mark}`;
    }),
  ]);
}

function goals(writer: Writer): Answer {
  const { userId, sources, texts, answer } = writer;
  const all = sources.goals.all(userId);
  if (all.length === 0) return answer(texts.noGoals);
  return answer(texts.goals, ['', ...all.map((goal) => `- ${standingOf(writer, goal)}`)]);
}

/**
 * A status that isn't listed here counts as active in standingOf.
 */
const goalStatus: Record<number, keyof AnswerTexts['goal']> = {
  [ProfileGoalStatus.COMPLETED]: 'completed',
  [ProfileGoalStatus.PAUSED]: 'paused',
};

/** How far a goal is. */
export function standingOf(
  { texts }: Writer,
  { content, status, progressCurrent, progressTarget, progressUnit }: ProfileGoal,
): string {
  // A target of 0 means that no progress is shown. With 3, 10 and "km" this is "3 / 10 km";
  // without a unit, trim() takes the space at the end.
  const progress = progressTarget > 0 ? `${progressCurrent} / ${progressTarget} ${progressUnit}`.trim() : '';
  const stands = texts.goal[goalStatus[status] ?? 'active'].replace('{goal}', plain(content?.title ?? ''));
  return [stands, plain(progress)].filter(Boolean).join(' ');
}

function todos(writer: Writer): Answer {
  const { question, userId, sources, texts, aside, dayOf, refer, answer } = writer;
  const all = sources.todos.all(userId);
  const dueOf = ({ content }: UserTodo) => content?.dueAt && timestampDate(content.dueAt).getTime();
  // Kept apart from those due in the time asked for, so that the end can tell "nothing due" from
  // "no to-dos".
  const allOpen = all.filter(isOpen);
  const open = allOpen.filter((todo) => isDueIn(question.span, dueOf(todo)));
  const lines = open.slice(0, mostTodos).map((todo) => {
    const { content, sourceMomentId } = todo;
    const due = dueOf(todo);
    // An id that turns into 0 or NaN is falsy, so no title is looked up for it.
    const momentId = Number(sourceMomentId);
    // Written by the user himself, or its moment is gone.
    const source = momentId && sources.titleOf(momentId) ? refer(momentId) : '';
    const when = due ? aside(texts.due.replace('{date}', dayOf(due))) : '';
    return `- ${plain(content?.title ?? '')}${when}${source}`;
  });

  // What the user took on in meetings, unless it is on the list already, or he didn't want it there.
  const titles = all.map(({ content }) => nameKey(content?.title ?? '')).filter(Boolean);
  // A copy, so that promises are sought in the user's own words while the caller's question stays
  // as it was.
  const own = { ...writer, question: { ...question, ownWords: true } };
  const promised =
    outcomeLines(own, 'promises', {
      // Titles of finished to-dos count too: "send the report" leaves out "i will send the report
      // on friday". Empty titles had to go before, as every text includes an empty string. Only a
      // user without a single to-do gets the second try, with isGuess.
      isLeftOut: ({ taskId, text }, momentId) =>
        sources.isTaskDecidedOn(userId, momentId, taskId) ||
        titles.some((title) => nameKey(text).includes(title)),
    }) ?? (all.length === 0 ? outcomeLines(own, 'promises', { isGuess: true }) : undefined);

  // Promises added below a list are never guesses, since a list means that there are to-dos.
  // Without a list, the promises make the answer and isUnsure picks its heading.
  if (lines.length > 0) return answer(texts.todos, ['', ...lines, ...(promised?.lines ?? [])]);
  if (promised) return answer(promised.isUnsure ? texts.closest : texts.found, promised.lines);
  return answer(allOpen.length > 0 ? texts.nothingDue : texts.noTodos);
}

function people(writer: Writer): Answer | undefined {
  const { question, userId, sources, texts, headingOf, refer, answer } = writer;
  // The time asked for goes into the search itself, unlike in recent(), which filters afterwards.
  const met = sources.recollections.speakers(userId, momentsForPeople, question.span);
  if (met.length === 0) return undefined;
  const topics = topicLines(writer);
  return answer(texts.people, [
    '',
    ...met.map(
      ({ speaker, momentId, occurredAt }) =>
        `- **${plain(speaker)}** · ${plain(headingOf(momentId, occurredAt))}${refer(momentId, occurredAt)}`,
    ),
    ...(topics.length > 0 ? ['', ...topics] : []),
  ]);
}

function focus(writer: Writer): Answer | undefined {
  // Relies on topicLines putting its heading first; an empty array leaves the heading undefined.
  const [heading, ...lines] = topicLines(writer);
  return heading === undefined ? undefined : writer.answer(heading, lines);
}

/**
 * Either empty or a heading, a blank line and the topics: people() appends it whole, focus()
 * splits off the heading.
 */
function topicLines(writer: Writer): string[] {
  const topics = topicsOf(recent(writer));
  if (topics.length === 0) return [];
  return [
    writer.texts.focus,
    '',
    ...topics.slice(0, mostTopics).map(({ name, mentions }) => `- ${plain(name)} (${mentions}×)`),
  ];
}

function thoughts(writer: Writer): Answer | undefined {
  const { texts, colon, dayOf, refer, answer } = writer;
  // Cut after flattening, so the limit counts thoughts and not moments: one moment with eight of
  // them can fill the answer.
  const found = recent(writer)
    .flatMap(({ momentId, occurredAt, thoughts: own }) =>
      own.map((thought) => ({ ...thought, momentId, occurredAt })),
    )
    .slice(0, mostThoughts);
  if (found.length === 0) return undefined;
  return answer(texts.thoughts, [
    '',
    ...found.map(
      ({ text, quote, momentId, occurredAt }) =>
        `- ${dayOf(occurredAt)}${colon}${plain(text)}${refer(momentId, occurredAt, quote)}`,
    ),
  ]);
}

/** What the newest moments were about, in the time that was asked for. */
function recent({ question: { span }, userId, sources }: Writer): Recollection[] {
  // The start belongs to the span and the end doesn't: a moment at midnight after "today" counts
  // for tomorrow only.
  return sources.recollections
    .recent(userId, momentsForTopics)
    .filter(({ occurredAt }) => !span || (occurredAt >= span.from && occurredAt < span.to));
}

/**
 * The last resort of answerWithOverview, so it returns an answer in any case.
 */
export function answerWithMoments({
  question,
  userId,
  sources,
  texts,
  colon,
  dayOf,
  refer,
  answer,
}: Writer): Answer {
  const found = sources.recentMoments(userId, mostMoments, question.span);
  // With a time in the question, only that time is known to be empty, not the whole memory.
  if (found.length === 0) return answer(question.span ? texts.noMoments : texts.empty);
  return answer(texts.moments, [
    '',
    ...found.map(({ id, title, summary, occurredAt }) => {
      const source = refer(id, occurredAt);
      // A title of nothing but spaces would leave empty bold marks, so it is dropped together with
      // its dot.
      const named = title.trim() ? `**${plain(title.trim())}** · ` : '';
      return `- ${named}${dayOf(occurredAt)}${summary && colon + plain(summary)}${source}`;
    }),
  ]);
}
