// Days as they are named in English speech, in digits or in words: speech recognisers write "march twelfth".
import {
  comingWeekday,
  dayInComingYear,
  dayOf,
  dayOfComingMonth,
  endOfMonth,
  evening,
  friday,
  midday,
  partsOf,
  sunday,
  weekdayInWeek,
  type Day,
  type FoundDate,
  type Precision,
} from '../dates';

const weekdays = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];
const months = [
  'january',
  'february',
  'march',
  'april',
  'may',
  'june',
  'july',
  'august',
  'september',
  'october',
  'november',
  'december',
];
const ordinals = [
  'first',
  'second',
  'third',
  'fourth',
  'fifth',
  'sixth',
  'seventh',
  'eighth',
  'ninth',
  'tenth',
  'eleventh',
  'twelfth',
  'thirteenth',
  'fourteenth',
  'fifteenth',
  'sixteenth',
  'seventeenth',
  'eighteenth',
  'nineteenth',
  'twentieth',
];
const counts = ['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten'];

const weekdayPattern = `(${weekdays.join('|')})(?!['’]?s\\b)`;
const monthPattern = `(${months.join('|')}|jan|feb|mar|apr|jun|jul|aug|sept?|oct|nov|dec)`;
const dayNumberPattern = `(\\d{1,2}(?:st|nd|rd|th)?|(?:twenty|thirty)[ -](?:${ordinals.slice(0, 9).join('|')})|thirtieth|${ordinals.join('|')})`;
/** "Friday, 8 January" is one date, and not this Friday. */
const weekdayBefore = `(?:(?:${weekdays.join('|')}),? )?`;
const countPattern = `(\\d{1,2}|a|an|${counts.join('|')})`;
/** "the 12th" must be an ordinal: "by 12" is an hour, or a dozen. */
const ordinalPattern = dayNumberPattern.replace('(?:st|nd|rd|th)?', '(?:st|nd|rd|th)');

type Found = { day: Day | undefined; minutes?: number; precision?: Precision };
type Rule = [pattern: RegExp, find: (match: RegExpExecArray, spokenOn: Day) => Found];

const rules: Rule[] = [
  [
    /\b(\d{4})-(\d\d)-(\d\d)\b/g,
    (m) => ({ day: dayOf(Number(m[1]), Number(m[2]), Number(m[3])), precision: 'date' }),
  ],
  [
    new RegExp(
      `\\b${weekdayBefore}${monthPattern}\\.? (?:the )?${dayNumberPattern}\\b(?:,? (20\\d\\d))?(?!%| (?:people|percent|per cent|euros|pounds|dollars))`,
      'g',
    ),
    (m, on) => ({ day: calendarDay(on, m[1], m[2], m[3]), precision: 'date' }),
  ],
  [
    new RegExp(
      `\\b${weekdayBefore}(?:the )?${dayNumberPattern}(?: of)? ${monthPattern}\\b(?:,? (20\\d\\d))?`,
      'g',
    ),
    (m, on) => ({ day: calendarDay(on, m[2], m[1], m[3]), precision: 'date' }),
  ],
  [
    new RegExp(
      `\\b(?<=\\b(?:by|on|until|before) )${weekdayBefore}the ${ordinalPattern}\\b(?! [a-z]+ (?:of|in)\\b)(?=$|[.,;!?]| (?:at|and|so|then|of|we|i|if|because)\\b)`,
      'g',
    ),
    (m, on) => ({ day: dayOfComingMonth(on, dayNumber(m[1])), precision: 'date' }),
  ],
  [/\b(?:the )?day after tomorrow\b/g, (_, on) => ({ day: on + 2, precision: 'day' })],
  [
    /\btomorrow\b(?!['’]s)(?: (morning|noon|afternoon|evening|night))?/g,
    (m, on) => ({ day: on + 1, minutes: partOfDay(m[1]), precision: 'day' }),
  ],
  [/\btonight\b(?!['’]s)/g, (_, on) => ({ day: on, minutes: evening })],
  [
    /\b(?:today\b(?!['’]s)|this (morning|afternoon|evening)\b|(?:the )?end of (?:the )?day\b|eod\b)/g,
    (m, on) => ({ day: on, minutes: partOfDay(m[1]) }),
  ],
  [
    new RegExp(
      `\\b(?:(this|next|last|coming) )?${weekdayPattern}(?: (next week|morning|afternoon|evening))?`,
      'g',
    ),
    (m, on) => {
      const weekday = weekdays.indexOf(m[2] ?? '');
      if (m[1] === 'last') return { day: undefined };
      const inNextWeek = m[1] === 'next' || m[3] === 'next week';
      return {
        day: inNextWeek ? weekdayInWeek(on, weekday, 1) : comingWeekday(on, weekday),
        minutes: partOfDay(m[3]),
        precision: 'day',
      };
    },
  ],
  [
    new RegExp(`\\b(?:in|within) (?:the next )?${countPattern} (day|week|month)s?\\b(?! of\\b)`, 'g'),
    (m, on) => ({ day: later(on, m[1], m[2]) }),
  ],
  [
    /\b(?:the )?end of (?:(?:the|this) )?(next )?(week|month|year)\b/g,
    (m, on) => {
      const ahead = m[1] ? 1 : 0;
      if (m[2] === 'week') return { day: weekdayInWeek(on, friday, ahead) };
      if (m[2] === 'month') return { day: endOfMonth(on, ahead) };
      return { day: dayOf(partsOf(on).year + ahead, 12, 31) };
    },
  ],
  [
    new RegExp(`\\b(?:the )?end of ${monthPattern}\\b`, 'g'),
    (m, on) => {
      const first = calendarDay(on, m[1], '1');
      return { day: first === undefined ? undefined : endOfMonth(first, 0) };
    },
  ],
  [/\b(?<=\bbefore )the weekend\b/g, (_, on) => ({ day: Math.max(on, weekdayInWeek(on, friday, 0)) })],
  [/\b(?:this|the|over the) weekend\b/g, (_, on) => ({ day: weekdayInWeek(on, sunday, 0) })],
  [/\b(?<=\bbefore )christmas\b/g, (_, on) => ({ day: calendarDay(on, 'december', '24') })],
  [
    /\b(this|next) week\b(?!['’]s|end)/g,
    (m, on) => ({ day: Math.max(on, weekdayInWeek(on, friday, m[1] === 'next' ? 1 : 0)) }),
  ],
  [/\b(this|next) month\b(?!['’]s)/g, (m, on) => ({ day: endOfMonth(on, m[1] === 'next' ? 1 : 0) })],
  [/\bin ((?:1[5-9]|20)\d\d)\b/g, (m) => ({ day: dayOf(Number(m[1]), 1, 1), precision: 'year' })],
];

export function findEnglishDates(text: string, spokenOn: Day): FoundDate[] {
  const lowered = text.toLowerCase();
  if (!hint.test(lowered)) return [];
  const found: FoundDate[] = [];
  for (const [pattern, find] of rules) {
    for (const match of lowered.matchAll(pattern)) {
      const { day, minutes, precision = 'span' } = find(match, spokenOn);
      const end = match.index + match[0].length;
      if (day === undefined || found.some((other) => match.index < other.end && end > other.start)) continue;
      const before =
        /(?:^|\s)((?:(?:say|give me),? )?(?:by|before|until|till|no later than|due(?: on)?|on|for|at)(?: the)? )$/.exec(
          lowered.slice(0, match.index),
        );
      if (/\b(?:since|from|of|every|any|each|most|some|one|an?|the) $/.test(lowered.slice(0, match.index)))
        continue;
      const time = timeOfDay(lowered.slice(end));
      found.push({
        day,
        minutes: time?.minutes ?? minutes,
        start: match.index - (before?.[1]?.length ?? 0),
        end: end + (time?.length ?? 0),
        deadline: /^(?:say|give|by|before|until|till|no|due)/.test(before?.[1] ?? ''),
        precision,
      });
    }
  }
  return found.sort((one, other) => one.start - other.start);
}

/** Most sentences name no day; one look spares them fifteen. */
const hint = new RegExp(
  `day\\b|christmas|weekend|tomorrow|tonight|week|month|year|eod|this (?:morning|afternoon|evening)|\\d{4}|${monthPattern}|\\bthe ${ordinalPattern}`,
);

function calendarDay(on: Day, month = '', dayOfMonth = '', year?: string): Day | undefined {
  const monthNumber = months.findIndex((name) => name.startsWith(month.slice(0, 3))) + 1;
  const number = dayNumber(dayOfMonth);
  return year ? dayOf(Number(year), monthNumber, number) : dayInComingYear(on, monthNumber, number);
}

function dayNumber(words = ''): number {
  const digits = Number.parseInt(words, 10);
  if (digits) return digits;
  const [tens = '', ones = ''] = words.split(/[ -]/);
  if (ones) return (tens === 'thirty' ? 30 : 20) + ordinals.indexOf(ones) + 1;
  return words === 'thirtieth' ? 30 : ordinals.indexOf(words) + 1;
}

function later(on: Day, count = '', unit = ''): Day {
  const number = Number.parseInt(count, 10) || counts.indexOf(count) + 1 || 1;
  if (unit === 'day') return on + number;
  if (unit === 'week') return on + number * 7;
  const { year, month, dayOfMonth } = partsOf(on);
  return Math.min(dayOf(year, month + number, dayOfMonth), endOfMonth(on, number));
}

function partOfDay(words: string | undefined): number | undefined {
  if (words === 'morning' || words === 'noon') return midday;
  return words === 'evening' || words === 'night' ? evening : undefined;
}

function timeOfDay(after: string): { minutes: number; length: number } | undefined {
  const match = /^,? (?:at|by|before) (?:(noon)|(\d{1,2})(?::(\d\d))?(?: ?([ap])\.?m\b\.?| o'clock)?)/.exec(
    after,
  );
  if (!match) return undefined;
  const [words, noon, hours = '0', minutes = '0', half] = match;
  if (noon) return { minutes: midday, length: words.length };
  let hour = Number(hours) % 24;
  // "At 3" in a plan for a working day is the afternoon.
  if (half === 'p' ? hour < 12 : !half && hour > 0 && hour < 7) hour += 12;
  if (half === 'a' && hour === 12) hour = 0;
  return { minutes: hour * 60 + Number(minutes), length: words.length };
}
