// Takes a question to the memory apart: its language, what it is about, and which time it means.
import type { ClientLanguage } from '../../core/translations';
import { dayOf, instantOf, localDay, partsOf, weekdayOf, type Day } from '../../minutes/dates';
import { chinese } from '../../minutes/language/chinese';
import { english } from '../../minutes/language/english';
import { factsAskedFor } from '../facts';
import type { Span } from '../search';
import type { OutcomeKind } from './outcomes';
import { asksForNumber, questionPatterns, type TimeWord, type WholeQuestion } from './questionPatterns';

export interface Question {
  text: string;
  language: ClientLanguage;
  /** What it is about; empty for a question about the memory as a whole. */
  words: string[];
  /** All that can be searched for: what stands between the little words. */
  phrases: string[];
  /** How much, how many, when. */
  asksForNumber: boolean;
  /** What somebody said, thought or told. */
  asksForSaying: boolean;
  /** What stands in quotation marks. */
  quoted?: string;
  about?: WholeQuestion;
  outcome?: OutcomeKind;
  asksForSummary: boolean;
  isSmallTalk: boolean;
  /** What the user said counts more than what others did. */
  ownWords: boolean;
  span?: Span;
}

export interface Asked {
  now: Date;
  timeZone: string | undefined;
  interfaceLanguage: string;
}

export function readQuestion(text: string, asked: Asked): Question {
  const language = languageOf(text, asked.interfaceLanguage);
  const quoted = /[«「『“"]\s*([^«»「」『』“”"]+?)\s*[»」』”"]/u.exec(text)?.[1];
  const { questions, outcomes, ownWords, saying, summary, smallTalk } = questionPatterns[language];
  const named = (Object.keys(questions) as WholeQuestion[]).find((kind) => questions[kind].test(text));
  const time = timeIn(text, language, asked, named === 'todos');
  const outcome = (Object.keys(outcomes) as OutcomeKind[]).find((kind) => text.search(outcomes[kind]) >= 0);
  const timeless = time?.rest ?? text;
  // Elsewhere a goal or a task may be what somebody spoke of.
  const subject = named === 'goals' || named === 'todos' ? timeless.replace(questions[named], ' ') : timeless;
  const words = wordsOf(quoted ?? (outcome ? subject.replace(outcomes[outcome], ' ') : subject), language);
  const isAhead = time !== undefined && time.span.from > asked.now.getTime();
  // "What's on next week?"
  const isAboutPlans = isAhead && words.length === 0 && !outcome;
  const about = named ?? (factsAskedFor(text) ? 'aboutMe' : isAboutPlans ? 'todos' : undefined);
  return {
    text,
    language,
    words,
    phrases: phrasesOf(quoted ?? (outcome ? text.replace(outcomes[outcome], '|') : text), language),
    asksForNumber: asksForNumber.test(text),
    asksForSaying: saying.test(text),
    quoted,
    about,
    outcome,
    asksForSummary: summary.test(text),
    isSmallTalk: smallTalk.test(text),
    ownWords: ownWords.test(text),
    span: time?.span,
  };
}

/** The language of a question; where it doesn't show, the one of the interface. */
export function languageOf(question: string, interfaceLanguage: string): ClientLanguage {
  const greeted = (Object.keys(questionPatterns) as ClientLanguage[]).find((tag) =>
    questionPatterns[tag].smallTalk.test(question),
  );
  if (greeted) return greeted;
  const [latinWords = 0, otherLetters = 0] = [/\p{Script=Latin}+/gu, /(?!\p{Script=Latin})\p{L}/gu].map(
    (letters) => question.match(letters)?.length ?? 0,
  );
  // "What did 苏婉 promise?" is English.
  if (otherLetters > latinWords) {
    if (/\p{Script=Hiragana}|\p{Script=Katakana}/u.test(question)) return 'ja';
    if (/\p{Script=Hangul}/u.test(question)) return 'ko';
    if (/\p{Script=Han}/u.test(question)) return 'zh';
  }
  const usual = interfaceLanguage.slice(0, 2).toLowerCase();
  const fallback = usual in questionPatterns ? (usual as ClientLanguage) : 'en';
  const count = (tag: ClientLanguage) => question.match(questionPatterns[tag].marks)?.length ?? 0;
  const latin: ClientLanguage[] = ['en', 'es', 'fr'];
  const most = Math.max(...latin.map(count));
  const best = latin.filter((tag) => count(tag) === most);
  return most > 0 && !best.includes(fallback) ? (best[0] ?? fallback) : fallback;
}

/** Somebody may paste a whole letter; each word is looked up. */
const mostWords = 40;

const koreanEndings = /(?:에서는?|에게서?|으로|까지|부터|에는?|은|는|이|가|을|를|의|와|과|도|로|만|랑)$/;

/** The words that name a subject. */
export function wordsOf(question: string, language: ClientLanguage): string[] {
  const text = question.replace(questionPatterns[language].asking, ' ');
  const words = text.match(/\p{Script=Han}+|[\p{L}\p{M}\p{N}]+/gu) ?? [];
  const naming: Partial<Record<ClientLanguage, () => string[]>> = {
    // "Room 204"; a small number only counts something.
    zh: () => [
      ...chinese.contentWords(text).map(({ shown }) => shown),
      ...(text.match(/(?<!\p{L})\d{3,}/gu) ?? []),
    ],
    // What is written in hiragana alone is grammar.
    ja: () =>
      [...new Intl.Segmenter('ja', { granularity: 'word' }).segment(text)]
        .filter(({ segment, isWordLike }) => isWordLike && !/^\p{Script=Hiragana}+$/u.test(segment))
        .map(({ segment }) => segment),
    ko: () =>
      words.map((word) => (word.length === 2 ? word : word.replace(koreanEndings, ''))).filter(Boolean),
  };
  return [...new Set(naming[language]?.() ?? words)].slice(0, mostWords);
}

/** "Rentar" is "renta" and "rentamos" as well; names stay as they are. */
const romanceEndings =
  /(?<=(?<!\p{L})\p{Ll}\p{L}{3,})(?:aciones|ación|[aei]mos|[ai]?eron|aron|aba[ns]?|ía[ns]?|i?endo|ando|[aiu]d[oa]s?|[aei]r(?:[aá][is]?|án|é|ía[ns]?|ons|ez|ont)?|ons|ez|ent|ées?|[óéí]|[aeio]?s|[aeio])(?!\p{L})/gu;

/** What stands between the little words. Of words that change at the end, "rent*" is the beginning. */
function phrasesOf(question: string, language: ClientLanguage): string[] {
  if (language === 'ko') return wordsOf(question, language).map((word) => `${word}*`);
  const between = language === 'ja' ? /[|\p{P}\p{Script=Hiragana}]+/u : /[|\p{P}]+/u;
  const phrases = question
    .replace(questionPatterns[language].asking, '|')
    .split(between)
    .map((phrase) => phrase.trim())
    .filter(Boolean);
  const isRomance = language === 'es' || language === 'fr';
  return isRomance ? phrases.map((phrase) => phrase.replace(romanceEndings, '*')) : phrases;
}

/** The time that a question names, and the question without it. A day without a date is the last one, or the next. */
function timeIn(
  text: string,
  language: ClientLanguage,
  { now, timeZone }: Asked,
  isAhead: boolean,
): { span: Span; rest: string } | undefined {
  const today = localDay(now, timeZone);
  const span = (from: Day, to: Day): Span => ({
    from: instantOf(from, 0, timeZone).getTime(),
    to: instantOf(to, 0, timeZone).getTime(),
  });
  const { times } = questionPatterns[language];
  for (const word of Object.keys(times) as TimeWord[])
    if (times[word].test(text))
      return { span: span(...daysOf(word, today)), rest: text.replace(times[word], ' ') };

  const finder = { en: english, zh: chinese }[language as string];
  const date = finder?.findDates(text, today).find(({ precision }) => precision === 'date');
  if (date) {
    const { year, month, dayOfMonth } = partsOf(date.day);
    const day = date.day > today && !isAhead ? dayOf(year - 1, month, dayOfMonth) : date.day;
    return { span: span(day, day + 1), rest: text.slice(0, date.start) + text.slice(date.end) };
  }
  const found = namedTimeIn(text, language, today, isAhead);
  return found && { span: span(...found.days), rest: text.replace(found.name, ' ') };
}

/** "On Monday", "in November", "in 2025". */
function namedTimeIn(
  text: string,
  language: ClientLanguage,
  today: Day,
  isAhead: boolean,
): { days: [Day, Day]; name: RegExp } | undefined {
  const { year, month } = partsOf(today);
  const back = (count: number, daysOf: (index: number) => [Day, Day]) =>
    Array.from({ length: count }, (_, index) => daysOf(index));
  const months = (count: number) =>
    back(count, (index) => [dayOf(year, month - index, 1), dayOf(year, month - index + 1, 1)]);
  // "星期一" is "周一" as well, and "十一月" is "11月".
  for (const style of language === 'zh' ? (['long', 'short'] as const) : (['long'] as const)) {
    const named: [Intl.DateTimeFormatOptions, [Day, Day][]][] = [
      [{ month: style, year: 'numeric' }, months(60)],
      // Nobody calls today by its name.
      [
        { weekday: style },
        back(7, (index) =>
          isAhead ? [today + index + 1, today + index + 2] : [today - index - 1, today - index],
        ),
      ],
      [{ month: style }, months(12)],
      [{ year: 'numeric' }, back(5, (index) => [dayOf(year - index, 1, 1), dayOf(year - index + 1, 1, 1)])],
    ];
    for (const [options, times] of named) {
      const names = new Intl.DateTimeFormat(language, { ...options, timeZone: 'UTC' });
      for (const days of times) {
        const shown = names.format(instantOf(days[0], 0, 'UTC'));
        // "May I?" and "march" are no months.
        const isWord = language === 'en' && shown.startsWith('Ma');
        const before = isWord ? '(?<=\\s)' : '';
        const name = new RegExp(
          `${before}(?<![十\\d\\p{Script=Latin}])${shown}(?![\\d\\p{Script=Latin}])`,
          isWord ? 'u' : 'iu',
        );
        if (name.test(text)) return { days, name };
      }
    }
  }
  return undefined;
}

/** The first day, and the one after the last. */
function daysOf(word: TimeWord, today: Day): [Day, Day] {
  const monday = today - ((weekdayOf(today) + 6) % 7);
  const { year, month } = partsOf(today);
  switch (word) {
    case 'dayBeforeYesterday':
      return [today - 2, today - 1];
    case 'dayAfterTomorrow':
      return [today + 2, today + 3];
    case 'today':
      return [today, today + 1];
    case 'yesterday':
      return [today - 1, today];
    case 'tomorrow':
      return [today + 1, today + 2];
    case 'nextWeek':
      return [monday + 7, monday + 14];
    case 'nextMonth':
      return [dayOf(year, month + 1, 1), dayOf(year, month + 2, 1)];
    case 'thisWeek':
      return [monday, monday + 7];
    case 'lastWeek':
      return [monday - 7, monday];
    case 'thisMonth':
      return [dayOf(year, month, 1), dayOf(year, month + 1, 1)];
    case 'lastMonth':
      return [dayOf(year, month - 1, 1), dayOf(year, month, 1)];
    case 'thisYear':
      return [dayOf(year, 1, 1), dayOf(year + 1, 1, 1)];
    case 'lastYear':
      return [dayOf(year - 1, 1, 1), dayOf(year, 1, 1)];
  }
}
