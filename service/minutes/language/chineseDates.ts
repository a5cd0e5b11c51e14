// Days as they are named in Chinese speech, in digits or in characters.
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

const digits = '零一二三四五六七八九';
const numberPattern = '(\\d{1,2}|[一二两三四五六七八九十]{1,3})';

type Found = { day: Day | undefined; precision?: Precision };
type Rule = [pattern: RegExp, find: (match: RegExpExecArray, spokenOn: Day) => Found];

/**
 * Order matters: findChineseDates runs the rules from the top and drops a match that overlaps an
 * earlier find. So 大后天 stands before 后天, and the full date before the bare year and the bare 号.
 */
const rules: Rule[] = [
  [
    new RegExp(`(?<!农历|阴历)(?:(\\d{4})年)?${numberPattern}月${numberPattern}[号日]`, 'g'),
    (m, on) => ({
      day: m[1]
        ? dayOf(Number(m[1]), numberOf(m[2]), numberOf(m[3]))
        : dayInComingYear(on, numberOf(m[2]), numberOf(m[3])),
      precision: 'date',
    }),
  ],
  [
    /(1\d{3}|20\d\d|一[零〇一二三四五六七八九]{3}|二[零〇][零〇一二三四五六七八九]{2})年/g,
    (m) => ({ day: dayOf(yearOf(m[1]), 1, 1), precision: 'year' }),
  ],
  [
    new RegExp(`(?<![月\\d一二三四五六七八九十])${numberPattern}号(?![楼线门院])`, 'g'),
    (m, on) => ({ day: dayOfComingMonth(on, numberOf(m[1])), precision: 'date' }),
  ],
  [/大后天/g, (_, on) => ({ day: on + 3, precision: 'day' })],
  [/后天/g, (_, on) => ({ day: on + 2, precision: 'day' })],
  [/明[天晚早]/g, (_, on) => ({ day: on + 1, precision: 'day' })],
  [/今[天晚]/g, (_, on) => ({ day: on })],
  [
    /(上|这|本|下下|下)?个?(?:周|星期|礼拜)([一二三四五六日天末])/g,
    (m, on) => {
      // Last week's day can't be a date to come; an undefined day makes findChineseDates drop the
      // match.
      if (m[1] === '上') return { day: undefined };
      // The index is the weekday number, 日 0 to 六 6. 天 and 末 aren't in the string, give -1 and
      // fall back to sunday.
      const named = '日一二三四五六'.indexOf(m[2] ?? '');
      const weekday = named < 0 ? sunday : named;
      const ahead = { 下: 1, 下下: 2 }[m[1] ?? ''] ?? 0;
      if (m[1]) return { day: weekdayInWeek(on, weekday, ahead), precision: m[2] === '末' ? 'span' : 'day' };
      return { day: comingWeekday(on, weekday), precision: m[2] === '末' ? 'span' : 'day' };
    },
  ],
  [
    new RegExp(`${numberPattern}(天|个?星期|周|个?礼拜|个月)(?:之内|以内|内|之后|以后|后)`, 'g'),
    (m, on) => {
      const count = numberOf(m[1]);
      if (m[2] === '天') return { day: on + count };
      // What is left here is weeks: 两周后 gives 2 * 7 = 14 days.
      if (m[2] !== '个月') return { day: on + count * 7 };
      const { year, month, dayOfMonth } = partsOf(on);
      // The same day of the month may not exist after count months, as with the 31st, so the
      // result is held to that month's end.
      return { day: Math.min(dayOf(year, month + count, dayOfMonth), endOfMonth(on, count)) };
    },
  ],
  [/(下个?)?(月底|月末|年底|年末)/g, (m, on) => ({ day: endOf(on, m[2] ?? '', m[1] ? 1 : 0) })],
  [
    /(这|本|下)个?(?:周|星期|礼拜)(?![一二三四五六日天末])/g,
    (m, on) => ({ day: Math.max(on, weekdayInWeek(on, friday, m[1] === '下' ? 1 : 0)) }),
  ],
  [/下个月/g, (_, on) => ({ day: endOfMonth(on, 1) })],
];

/** "今天的课件" names a thing, "他今天不在" tells why it has to wait. */
const isNoDeadline = /^(?:的|[^，。]{0,3}(?:不在|没空|没[带来]|有没有|休息|放假|出差|不上班|关门))/;
/** "每周三", "别又周末才想起来", and "让他二十号之前交", which is for others to keep. */
const isSomethingElse = /(?:每|别又|别等到?|[让叫][他她]们?)$/;

export function findChineseDates(text: string, spokenOn: Day): FoundDate[] {
  if (!/[年月周号天晚]|星期|礼拜/.test(text)) return [];
  const found: FoundDate[] = [];
  for (const [pattern, find] of rules) {
    for (const match of text.matchAll(pattern)) {
      // A rule that names no precision, such as 今天 or 三天内, counts as a span.
      const { day, precision = 'span' } = find(match, spokenOn);
      let end = match.index + match[0].length;
      // Ranges are half open. After 大后天 is found at 0 to 3, 后天 at 1 to 3 overlaps it and is
      // skipped.
      if (day === undefined || found.some((other) => match.index < other.end && end > other.start)) continue;
      if (isNoDeadline.test(text.slice(end)) || isSomethingElse.test(text.slice(0, match.index))) continue;
      const time = timeOfDay(text.slice(end), match[0]);
      // The time has to be taken in before the deadline word is looked for: in "周五下午三点之前" the day
      // ends at 2, the time at 6 and 之前 at 8.
      end += time?.length ?? 0;
      const deadline = /^(?:之前|以前|前|为止)/.exec(text.slice(end));
      found.push({
        day,
        minutes: time?.minutes,
        start: match.index - (/(?:在|到|等)$/.test(text.slice(0, match.index)) ? 1 : 0),
        end: end + (deadline?.[0].length ?? 0),
        deadline: deadline !== null,
        precision,
      });
    }
  }
  // Finds come in the order of the rules, not of the text; readDuty takes the first one and needs
  // the earliest.
  return found.sort((one, other) => one.start - other.start);
}

/**
 * Digits go through parseInt. Otherwise 十 splits tens from ones: 二十三 is 2 * 10 + 3, 十五 has no tens
 * character and counts as 一, and 十 alone is 10.
 */
function numberOf(words = ''): number {
  const plain = Number.parseInt(words, 10);
  if (plain) return plain;
  const [tens, ones = ''] = words.includes('十') ? words.split('十') : ['', words];
  const tensValue = words.includes('十') ? digits.indexOf(tens || '一') * 10 : 0;
  return tensValue + (ones === '两' ? 2 : Math.max(0, digits.indexOf(ones)) * (ones ? 1 : 0));
}

function yearOf(words = ''): number {
  // Years are read digit by digit, without place words: 二〇二五 becomes "2025". 〇 isn't in digits and
  // needs its own case.
  return Number(words.replace(/[^\d]/g, (digit) => String(digit === '〇' ? 0 : digits.indexOf(digit))));
}

function endOf(on: Day, words: string, ahead: number): Day {
  return words.startsWith('月') ? endOfMonth(on, ahead) : dayOf(partsOf(on).year + ahead, 12, 31);
}

function timeOfDay(after: string, dayWords: string): { minutes?: number; length: number } | undefined {
  const match = new RegExp(`^(早上|上午|中午|下午|晚上|晚)?(?:${numberPattern}点(半)?)?`).exec(after);
  // 今晚 and 明晚 carry the part of the day in the day word, so "今晚八点" is 20:00 although nothing
  // stands before 八点.
  const part = match?.[1] ?? (dayWords.endsWith('晚') ? '晚' : undefined);
  if (!match || (!part && !match[2])) return undefined;
  const length = match[0].length;
  // Without an hour, 下午 is taken into the span but sets no minutes.
  if (!match[2]) {
    if (part === '下午') return { length };
    return { minutes: part?.startsWith('晚') ? evening : midday, length };
  }
  let hour = numberOf(match[2]);
  const inTheMorning = part === '早上' || part === '上午';
  // Without a part of the day, hours below 7 are taken as afternoon: 三点 is 15:00 and 八点 stays
  // 8:00. 下午三点半 gives 15 * 60 + 30 = 930.
  if (hour < 12 && (part ? !inTheMorning && part !== '中午' : hour < 7)) hour += 12;
  return { minutes: hour * 60 + (match[3] ? 30 : 0), length };
}
