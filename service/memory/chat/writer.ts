// What every answer is written with: the texts, dates and quotation marks of its language, and the references behind its statements.
import type { ProfileGoal, ProfileRelation } from '../../../src/schema/gen/parlevo/v1/profile_pb';
import type { UserTodo } from '../../../src/schema/gen/parlevo/v1/todo_pb';
import type { SummarizeDocument } from '../../../src/schema/gen/summary/v1/document_pb';
import type { Keepsakes } from '../keepsakes';
import type { SettledFact } from '../knownFacts';
import type { LearntFact } from '../learn';
import type { Recollections } from '../recollections';
import type { Span } from '../search';
import { answerTexts } from './answerTexts';
import type { Asked, Question } from './question';
import { punctuationOf } from './quoting';

export interface Reference {
  momentId: number;
  content: string;
}

export interface Answer {
  /** Markdown. */
  text: string;
  references: Reference[];
  /** What the user told instead of asking. */
  facts: LearntFact[];
  /** It was looked for in what was said, which a language model can do better. */
  isSearched?: boolean;
}

interface RecentMoment {
  id: number;
  title: string;
  summary: string;
  /** Milliseconds since the epoch. */
  occurredAt: number;
  durationSec: number;
}

export interface AnswerSources {
  recollections: Recollections;
  goals: Keepsakes<ProfileGoal>;
  relations: Keepsakes<ProfileRelation>;
  todos: Keepsakes<UserTodo>;
  facts(userId: number): SettledFact[];
  /** In what the user said: the words that hold no longer. */
  outdatedWords(userId: number): string[];
  /** The newest first. */
  recentMoments(userId: number, count: number, span?: Span): RecentMoment[];
  titleOf(momentId: number): string;
  minutesOf(momentId: number): SummarizeDocument | undefined;
  /** Whether the user has put a task of some minutes on the list, or refused to. */
  isTaskDecidedOn(userId: number, momentId: number, taskId: string): boolean;
}

export interface Asker extends Asked {
  userId: number;
  /** What was asked before in the same conversation, the newest last. */
  earlier: readonly string[];
}

/** Writes one answer: its references count from 1. */
export type Writer = ReturnType<typeof createWriter>;

export function createWriter(question: Question, { userId, timeZone }: Asker, sources: AnswerSources) {
  const { language } = question;
  const punctuation = punctuationOf(language);
  const references: Reference[] = [];
  const dates = new Intl.DateTimeFormat(language, { dateStyle: 'medium', timeZone });
  const times = new Intl.DateTimeFormat(language, { timeStyle: 'short', hourCycle: 'h23', timeZone });
  const headingOf = (momentId: number, occurredAt?: number) =>
    [sources.titleOf(momentId).trim(), occurredAt && dates.format(occurredAt)].filter(Boolean).join(' · ');

  return {
    question,
    userId,
    sources,
    texts: answerTexts[language],
    ...punctuation,
    dayOf: (instant: number) => dates.format(instant),
    timeOf: (instant: number) => times.format(instant),
    minutes: (seconds: number) =>
      new Intl.NumberFormat(language, { style: 'unit', unit: 'minute' }).format(Math.ceil(seconds / 60)),
    headingOf,
    /** The mark that stands behind a statement: " [2]" for the second reference. */
    refer(momentId: number, occurredAt?: number, words = ''): string {
      const heading = headingOf(momentId, occurredAt);
      references.push({ momentId, content: words ? `${punctuation.quote(words)} ${heading}` : heading });
      return ` [${references.length}]`;
    },
    answer: (heading: string, lines: readonly string[] = []): Answer => ({
      text: [heading, ...lines].join('\n'),
      references,
      facts: [],
    }),
  };
}
