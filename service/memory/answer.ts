// Answers a question from the user's own moments: in the words that were said, with the day on which they were.
import { timestampDate } from '@bufbuild/protobuf/wkt';
import { MemorySource } from '../../src/schema/gen/common/v1/common_pb';
import {
  ProfileGoalStatus,
  type ProfileGoal,
  type ProfileRelation,
} from '../../src/schema/gen/parlevo/v1/profile_pb';
import { UserTodoStatus, type UserTodo } from '../../src/schema/gen/parlevo/v1/todo_pb';
import type { SummarizeDocument } from '../../src/schema/gen/summary/v1/document_pb';
import { chatLanguages, type ChatLanguage } from './chatLanguages';
import { factIn, factDeniedIn } from './facts';
import type { Keepsakes } from './keepsakes';
import type { LearntFact } from './learn';
import { takesBack, type SettledFact } from './knownFacts';
import { nameKey } from './names';
import { outcomesOf, type Outcome, type OutcomeKind } from './outcomes';
import { readQuestion, type Asked, type Question } from './question';
import type { FoundPassage, Recollections, Span } from './recollections';
import { excerptOf, formsOf, isNameOf, plain, punctuationOf } from './quoting';
import { topicsOf } from './topics';

/**
 * A source of the answer. Its place in the list, counted from 1, is the number in the mark that
 * refer writes into the text.
 */
export interface Reference {
  momentId: number;
  content: string;
}

/**
 * Facts are only handed back here; nothing in this module stores them.
 */
export interface Answer {
  /** Markdown. */
  text: string;
  references: Reference[];
  /** What the user told instead of asking. */
  facts: LearntFact[];
}

export interface RecentMoment {
  id: number;
  title: string;
  /**
   * May be empty: summary() then passes the moment over, and moments() leaves out the colon.
   */
  summary: string;
  /** Milliseconds since the epoch. */
  occurredAt: number;
}

/**
 * What the writer reads from. Lists are read by user, while titles and minutes are read by the id
 * of the moment alone, so ids have to come from the user's own data.
 */
export interface AnswerSources {
  recollections: Recollections;
  goals: Keepsakes<ProfileGoal>;
  relations: Keepsakes<ProfileRelation>;
  todos: Keepsakes<UserTodo>;
  facts(userId: number): SettledFact[];
  /** The newest first. */
  recentMoments(userId: number, count: number, span?: Span): RecentMoment[];
  titleOf(momentId: number): string;
  /**
   * A moment without minutes simply adds no outcomes.
   */
  minutesOf(momentId: number): SummarizeDocument | undefined;
}

interface Asker extends Asked {
  userId: number;
  /** What was asked before in the same conversation, the newest last. */
  earlier: readonly string[];
}

/**
 * The constants that begin with "most" limit what one answer shows; those that begin with
 * "momentsFor" limit how many moments are read to find it.
 */
const mostPassages = 6;
const mostMoments = 6;
const mostThoughts = 8;
const mostTopics = 6;
const mostFacts = 12;
const mostTodos = 10;
/** Whom one met longer ago is not "recent". */
const momentsForPeople = 40;
const momentsForTopics = 100;
/**
 * Also how far back summary() looks for a title.
 */
const momentsForOutcomes = 200;
const mostOutcomes = 10;

/**
 * The order of the checks decides: small talk and told facts end the matter before anything is
 * searched, then come a goal named in quotes, outcomes from the minutes, passages that match the
 * words, and last an overview. Each later step is reached only when the earlier ones had nothing
 * to say.
 */
export function answerTo(text: string, asker: Asker, sources: AnswerSources): Answer {
  const question = inContext(text, asker, sources);
  const { texts } = chatLanguages[question.language];
  if (question.isSmallTalk) return { text: texts.hello, references: [], facts: [] };
  // Read from the text itself and not from the question, which may have taken words over from
  // earlier questions.
  const told = factIn(text.trim());
  if (told) return { text: texts.noted, references: [], facts: [{ ...told, quote: text.trim() }] };
  const denied = factDeniedIn(text.trim());
  // A denial counts only when it takes back something known of the user. Otherwise the text goes
  // on as an ordinary question.
  if (denied && sources.facts(asker.userId).some((fact) => takesBack(denied, fact)))
    return { text: texts.noted, references: [], facts: [{ ...denied, quote: text.trim() }] };

  const writer = createWriter(question, asker, sources);
  const goal = question.quoted && goalNamed(question.quoted, sources.goals.all(asker.userId));
  if (goal) return writer.goal(goal);
  // "What does Tom have to do?"
  const isAboutTasks = question.about === 'todos' && question.words.length > 0;
  const outcome = question.outcome ?? (isAboutTasks ? 'promises' : undefined);
  const outcomes = outcome && writer.outcomes(outcome);
  if (outcomes) return outcomes;
  // Reached also when outcomes() found nothing, so a question about decisions falls back on what
  // was said.
  if (question.words.length > 0 || question.outcome) return writer.said();
  return writer.whole();
}

/** "And Tom?" goes on about what was asked before. */
function inContext(text: string, asker: Asker, sources: AnswerSources): Question {
  const question = readQuestion(text, asker);
  const before = asker.earlier.at(-1);
  const goesOn =
    /^(?:and|what about|how about|那|还有|y|et|それで|그럼)(?!\p{L})|^(?:那|还有)|呢[？?]?$/iu.test(
      text.trim(),
    );
  if (!before || !goesOn) return question;
  // Each step drops the last earlier question, so a chain such as "And Tom?", "And last week?" is
  // followed back until a question stands on its own or none is left.
  const earlier = inContext(before, { ...asker, earlier: asker.earlier.slice(0, -1) }, sources);
  const people = sources.recollections.speakers(asker.userId, momentsForPeople).map(({ speaker }) => speaker);
  const isPerson = (word: string) => people.some((speaker) => isNameOf(word, speaker));
  // "And Tom?" asks about him instead of whom the last question named.
  const kept = question.words.some(isPerson)
    ? earlier.words.filter((word) => !isPerson(word))
    : earlier.words;
  // What the new question says itself goes before what it inherits. After "What did Anna say about
  // the budget?", "And Tom?" has the words Tom and budget, if both are known speakers. Language,
  // quoted title and the remaining fields stay those of the new question.
  return {
    ...question,
    words: [...new Set([...question.words, ...kept])],
    about: question.about ?? earlier.about,
    outcome: question.outcome ?? earlier.outcome,
    span: question.span ?? earlier.span,
  };
}

/**
 * Both titles are compared by nameKey, so differences that it levels out don't matter. The first
 * fitting goal wins.
 */
function goalNamed(title: string, goals: readonly ProfileGoal[]): ProfileGoal | undefined {
  return goals.find(({ content }) => nameKey(content?.title ?? '') === nameKey(title));
}

/**
 * The functions in here share one list of references, so a writer serves a single answer. Those
 * that may return undefined do so before they call refer; otherwise the next attempt would start
 * with leftover sources and its marks would not begin at 1.
 */
function createWriter(question: Question, { userId, timeZone }: Asker, sources: AnswerSources) {
  const { recollections, recentMoments, todos, titleOf } = sources;
  const { language, span } = question;
  const { texts } = chatLanguages[language];
  const references: Reference[] = [];

  // Dates and times follow the language of the question and the time zone of the asker, not those
  // of the server.
  const dates = new Intl.DateTimeFormat(language, { dateStyle: 'medium', timeZone });
  const times = new Intl.DateTimeFormat(language, { timeStyle: 'short', hourCycle: 'h23', timeZone });
  const dayOf = (instant: number) => dates.format(instant);
  const { quote, aside, comma, colon } = punctuationOf(language);
  // An empty title or a missing time is left out together with its separator.
  const headingOf = (momentId: number, occurredAt?: number) =>
    [titleOf(momentId).trim(), occurredAt && dayOf(occurredAt)].filter(Boolean).join(' · ');

  // Takes the shared list as it stands. The lines are built before this is called, so their
  // references are already in it.
  function answer(heading: string, lines: readonly string[] = []): Answer {
    return { text: [heading, ...lines].join('\n'), references, facts: [] };
  }

  /** The mark that stands behind a statement: " [2]" for the second reference. */
  function refer(momentId: number, occurredAt?: number, words = ''): string {
    // The reference is added first, so the length is already its number. Two quotations from one
    // moment get a number each, because each has its own words. Call this in reading order, or the
    // marks won't rise through the text.
    const heading = headingOf(momentId, occurredAt);
    references.push({ momentId, content: words ? `${quote(words)} ${heading}` : heading });
    return ` [${references.length}]`;
  }

  /** Moment by moment, the best first; in a moment as it was said. */
  function quotations(passages: readonly FoundPassage[]): string[] {
    // A Map keeps the order in which keys were first set, so moments stay in the order of their
    // best passage. Only the passages within a moment are sorted by time.
    const byMoment = new Map<number, FoundPassage[]>();
    for (const passage of passages)
      byMoment.set(passage.momentId, [...(byMoment.get(passage.momentId) ?? []), passage]);
    return [...byMoment].flatMap(([momentId, own]) => [
      '',
      `**${plain(headingOf(momentId, own[0]?.occurredAt ?? 0))}**`,
      '',
      ...own
        .sort((one, other) => one.startMs - other.startMs)
        .map(({ text: passage, speaker, isUser, startMs, occurredAt }) => {
          const text = excerptOf(passage, question.words);
          const source = refer(momentId, occurredAt, text);
          const who = isUser ? texts.you : speaker;
          // startMs counts from the start of the moment, so the clock time is the sum of both. A
          // passage at 0 shows no time.
          const when = startMs > 0 ? times.format(occurredAt + startMs) : '';
          const by = [who, when].filter(Boolean).join(comma);
          return `- ${by && plain(by) + colon}${quote(plain(text))}${source}`;
        }),
    ]);
  }

  /** Somebody whom the user spoke with lately. */
  function speakerNamed(words: readonly string[]): string | undefined {
    // The order of the words decides: the first that fits a known speaker wins, even if a later
    // one fits too. The span of the question plays no part here.
    const known = recollections.speakers(userId, momentsForPeople).map(({ speaker }) => speaker);
    for (const word of words) {
      const speaker = known.find((name) => isNameOf(word, name));
      if (speaker) return speaker;
    }
    return undefined;
  }

  // Finds passages for the words and tells whether they only come close. A speaker's name is taken
  // out of the words first, since it selects whose passages are wanted and isn't itself looked for
  // in them.
  function search(words: readonly string[]): { passages: FoundPassage[]; isClose: boolean } {
    const speaker = speakerNamed(words);
    const others = speaker ? words.filter((word) => !isNameOf(word, speaker)) : words;
    // With nothing but a name there is no text to match, so the latest words of that speaker are
    // the answer.
    if (speaker && others.length === 0)
      return { passages: recollections.latestOf(userId, speaker, mostPassages, span), isClose: false };

    // "What did Tom say": his own words first, then those of others about the same.
    const said = speaker ? recollections.search(userId, others, { span, speaker }) : [];
    // The speaker's own passages must match at least half of the other words. With three words,
    // one match falls short of 1.5 and everybody's passages are searched; two matches are enough.
    const isSaid = (said[0]?.matches ?? 0) >= others.length / 2;
    const found = isSaid && said.length > 0 ? said : recollections.search(userId, others, { span });

    // Relies on the search returning the best match first. One match for two words is just enough
    // to go on, but is then reported as close.
    const best = found[0]?.matches ?? 0;
    // One common word out of three is chance.
    if (best < others.length / 2) return { passages: [], isClose: false };
    // Passages with fewer matches than the best are dropped, even when this leaves fewer than
    // mostPassages.
    const fitting = found.filter(({ matches }) => matches === best);
    // The user's own passages are preferred when asked for, but if none fits, those of others are
    // shown rather than nothing.
    const own = question.ownWords ? fitting.filter(({ isUser }) => isUser) : [];
    return {
      passages: (own.length > 0 ? own : fitting).slice(0, mostPassages),
      isClose: best < others.length || (speaker !== undefined && found !== said),
    };
  }

  /** Nothing when the minutes don't know; the words themselves may. */
  function outcomes(kind: OutcomeKind): Answer | undefined {
    // The title joins the text that words are matched against, so an outcome is found by the name
    // of its meeting too. The line break keeps the two from running into one another.
    const all = recentMoments(userId, momentsForOutcomes, span).flatMap(({ id, title, occurredAt }) => {
      const minutes = sources.minutesOf(id);
      return (minutes ? outcomesOf(minutes, kind) : []).map((outcome) => ({
        ...outcome,
        about: `${outcome.about}\n${nameKey(title)}`,
        momentId: id,
        occurredAt,
      }));
    });
    const owner = kind === 'promises' && !question.ownWords ? speakerNamed(question.words) : undefined;
    const words = question.words.filter((word) => !owner || !isNameOf(word, owner));
    const forms = formsOf(words);
    const matchesOf = ({ about }: Outcome) => forms.filter((form) => form.test(about)).length;
    // A named owner must be exactly the speaker that was found. Decisions are kept whoever made
    // them; for other kinds, a question about the user's own words keeps just the user's outcomes.
    const ofOwner = all.filter((outcome) => {
      if (owner) return outcome.owner === owner;
      return kind === 'decisions' || !question.ownWords || outcome.isUsers;
    });
    // The 0 covers an empty list. Stricter than search(): one match for two words is not enough
    // here. Without words every outcome has 0 matches and all of them stay.
    const best = Math.max(0, ...ofOwner.map(matchesOf));
    // Half of the words are more likely about something else.
    if (ofOwner.length === 0 || (words.length > 0 && best <= words.length / 2)) return undefined;
    const found = ofOwner.filter((outcome) => matchesOf(outcome) === best).slice(0, mostOutcomes);
    // Remembers the moment of the line before, so that outcomes of one moment, which follow each
    // other, share a heading.
    let last = 0;
    return answer(
      best < words.length ? texts.closest : texts.found,
      found.flatMap(({ text, owner: by, isUsers, quote: said, momentId, occurredAt }) => {
        const source = refer(momentId, occurredAt, said);
        const heading = momentId === last ? [] : ['', `**${plain(headingOf(momentId, occurredAt))}**`, ''];
        last = momentId;
        return [...heading, `- ${by && plain(isUsers ? texts.you : by) + colon}${plain(text)}${source}`];
      }),
    );
  }

  /** The newest moment whose title has all the words. */
  function summary(): Answer | undefined {
    // Without words every title fits, so the newest moment that has a summary is taken.
    const forms = formsOf(question.words);
    const moment = recentMoments(userId, momentsForOutcomes, span).find(
      ({ title, summary: text }) => text && forms.every((form) => form.test(nameKey(title))),
    );
    if (!moment) return undefined;
    const source = refer(moment.id, moment.occurredAt);
    const heading = `**${plain(headingOf(moment.id, moment.occurredAt))}**`;
    return answer(texts.found, ['', heading, '', plain(moment.summary) + source]);
  }

  /** What the user wrote about somebody. */
  function descriptionLines(): string[] {
    // Every word has to be part of the name. "Tom" finds Tom's description, but "Tom budget" asks
    // about something else and finds none.
    const person = sources.relations
      .all(userId)
      .find(
        ({ personName }) =>
          question.words.length > 0 && question.words.every((word) => isNameOf(word, personName)),
      );
    return person?.description
      ? ['', `**${plain(person.personName)}**${colon}${plain(person.description)}`]
      : [];
  }

  function moments(): Answer {
    const found = recentMoments(userId, mostMoments, span);
    // An empty span and an empty memory get different texts, so the user isn't told that nothing
    // was ever recorded when only that time is empty.
    if (found.length === 0) return answer(span ? texts.noMoments : texts.empty);
    return answer(texts.moments, [
      '',
      ...found.map(({ id, title, summary, occurredAt }) => {
        const source = refer(id, occurredAt);
        const named = title.trim() ? `**${plain(title.trim())}** · ` : '';
        return `- ${named}${dayOf(occurredAt)}${summary && colon + plain(summary)}${source}`;
      }),
    ]);
  }

  /** How far a goal is. */
  function standing({ content, status, progressCurrent, progressTarget, progressUnit }: ProfileGoal): string {
    // A target of 0 means there is nothing to measure. With 3 of 10 and the unit km this reads "3
    // / 10 km".
    const progress =
      progressTarget > 0 ? `${progressCurrent} / ${progressTarget} ${progressUnit}`.trim() : '';
    // A status that goalStatus doesn't list is told as active.
    const stands = texts.goal[goalStatus[status] ?? 'active'].replace('{goal}', plain(content?.title ?? ''));
    return [stands, plain(progress)].filter(Boolean).join(' ');
  }

  // For lists that were read without the span. The end is exclusive.
  const within = ({ occurredAt }: { occurredAt: number }) =>
    !span || (occurredAt >= span.from && occurredAt < span.to);

  // The overviews for questions without words, one for each subject. Undefined makes whole() go on
  // to the latest moments.
  const whole: Record<NonNullable<Question['about']>, () => Answer | undefined> = {
    aboutMe: () => facts([]),
    goals() {
      const goals = sources.goals.all(userId);
      if (goals.length === 0) return answer(texts.noGoals);
      return answer(texts.goals, ['', ...goals.map((goal) => `- ${standing(goal)}`)]);
    },
    todos() {
      const open = todos
        .all(userId)
        .filter(({ status }) => status === UserTodoStatus.PENDING || status === UserTodoStatus.IN_PROGRESS);
      if (open.length === 0) return answer(texts.noTodos);
      return answer(texts.todos, [
        '',
        ...open.slice(0, mostTodos).map(({ content, sourceMomentId }) => {
          const due = content?.dueAt && dayOf(timestampDate(content.dueAt).getTime());
          const momentId = Number(sourceMomentId);
          // Written by the user himself, or its moment is gone.
          const source = momentId && titleOf(momentId) ? refer(momentId) : '';
          const when = due ? aside(texts.due.replace('{date}', due)) : '';
          return `- ${plain(content?.title ?? '')}${when}${source}`;
        }),
      ]);
    },
    people() {
      const met = recollections.speakers(userId, momentsForPeople, span);
      if (met.length === 0) return undefined;
      return answer(texts.people, [
        '',
        ...met.map(
          ({ speaker, momentId, occurredAt }) =>
            `- **${plain(speaker)}** · ${plain(headingOf(momentId, occurredAt))}${refer(momentId, occurredAt)}`,
        ),
        ...topicLines(),
      ]);
    },
    focus() {
      const lines = topicLines();
      // topicLines starts with an empty line to stand apart from the people above it. Here it
      // opens the answer, so that line is cut off.
      return lines.length > 0 ? answer(lines.slice(1).join('\n')) : undefined;
    },
    thoughts() {
      const thoughts = recollections
        .recent(userId, momentsForTopics)
        .filter(within)
        .flatMap(({ momentId, occurredAt, thoughts: own }) =>
          own.map((thought) => ({ ...thought, momentId, occurredAt })),
        )
        .slice(0, mostThoughts);
      if (thoughts.length === 0) return undefined;
      return answer(texts.thoughts, [
        '',
        ...thoughts.map(({ text, quote: words, momentId, occurredAt }) => {
          return `- ${dayOf(occurredAt)}${colon}${plain(text)}${refer(momentId, occurredAt, words)}`;
        }),
      ]);
    },
  };

  /** What the user said about themselves; with words, only where they occur. */
  function facts(words: readonly string[]): Answer | undefined {
    // No words make no forms, and every() on an empty list is true, so all facts that aren't
    // historical remain.
    const forms = formsOf(words);
    const known = sources
      .facts(userId)
      .filter(({ holds, text }) => holds !== 'historical' && forms.every((form) => form.test(nameKey(text))));
    if (known.length === 0) return undefined;
    return answer(texts.aboutMe, [
      '',
      ...known.slice(0, mostFacts).map(({ text, source, externalId, occurredAt, quote: said }) => {
        // externalId is read as the id of a moment only for this source. Other facts are shown
        // without a mark.
        const isFromMoment = source === MemorySource.PARLEVO_MOMENT;
        const mark = isFromMoment ? refer(Number(externalId), occurredAt, said) : '';
        return `- ${plain(text)}${aside(dayOf(occurredAt))}${mark}`;
      }),
    ]);
  }

  function topicLines(): string[] {
    const topics = topicsOf(recollections.recent(userId, momentsForTopics).filter(within));
    if (topics.length === 0) return [];
    return [
      '',
      texts.focus,
      '',
      ...topics.slice(0, mostTopics).map(({ name, mentions }) => `- ${plain(name)} (${mentions}×)`),
    ];
  }

  return {
    outcomes,
    // Tries the most direct answer first: a summary if asked for, then facts that contain the
    // words, then a description and passages. If a question about the user finds none of these, it
    // falls back on all that is known of them.
    said(): Answer {
      const summed = question.asksForSummary ? summary() : undefined;
      if (summed) return summed;
      const isAboutMe = question.about === 'aboutMe';
      const stated = isAboutMe && question.words.length > 0 ? facts(question.words) : undefined;
      if (stated) return stated;
      const { passages, isClose } = search(question.words);
      const description = descriptionLines();
      if (passages.length > 0 || description.length > 0)
        return answer(isClose ? texts.closest : texts.found, [...description, ...quotations(passages)]);
      const known = isAboutMe ? facts([]) : undefined;
      // One moment is enough to tell whether there is nothing on this subject or nothing at all.
      return known ?? answer(recentMoments(userId, 1).length > 0 ? texts.nothing : texts.empty);
    },
    // The standing of the goal is told in any case. Passages that only come close are left out
    // here, where quotations() would present them as being about the goal.
    goal(goal: ProfileGoal): Answer {
      const { passages, isClose } = search(question.words);
      return answer(
        standing(goal),
        isClose || passages.length === 0 ? [] : ['', texts.said, ...quotations(passages)],
      );
    },
    whole(): Answer {
      const { about } = question;
      const found = about ? whole[about]() : undefined;
      if (found) return found;
      // Says openly that nothing is known of the user when moments exist; without moments the text
      // for an empty memory fits better.
      if (about === 'aboutMe' && recentMoments(userId, 1).length > 0) return answer(texts.nothingAboutMe);
      return moments();
    },
  };
}

/**
 * Lists only the statuses that differ from active, which standing() uses for the rest.
 */
const goalStatus: Record<number, keyof ChatLanguage['texts']['goal']> = {
  [ProfileGoalStatus.COMPLETED]: 'completed',
  [ProfileGoalStatus.PAUSED]: 'paused',
};
