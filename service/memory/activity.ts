// How much the user recorded on which day, and what speaking served in a month.
import { timestampFromMs, timestampNow } from '@bufbuild/protobuf/wkt';
import {
  GetActivityHeatmapRequestSchema,
  GetActivityHeatmapResponseSchema,
  GetConversationCompositionRequestSchema,
  GetConversationCompositionResponseSchema,
} from '../../src/schema/gen/parlevo/v1/activity_pb';
import { ConversationFunction } from '../../src/schema/gen/userprofile/v1/profile_pb';
import { Failure } from '../core/errors';
import { dayOf, instantOf, knownTimeZone, partsOf, type Day } from '../minutes/dates';
import type { Service } from '../pieces';
import type { SpeechFunction } from './learn';
import type { Recollections } from './recollections';

/** The heatmap shows a year; much more would be a mistake. */
const mostDays = 3 * 366;
/** Clocks of the world differ by whole quarters of an hour, so no quarter belongs to two days. */
const slotMs = 15 * 60 * 1000;

/**
 * One row of the query below. slot counts whole quarters of an hour since the epoch, so slot *
 * slotMs gives back the start of the quarter; 3,600,000 ms is slot 4.
 */
interface Slot {
  slot: number;
  moments: number;
  seconds: number;
}

/**
 * Both routes read days in the caller's time zone through readDay and turn them into half-open
 * spans of instants. The index is set on the moments table, so that table has to exist before this
 * runs.
 */
export function addActivity({ database, routes }: Service, recollections: Recollections): void {
  database.tables('activity', [
    // Holds all that is counted here, so that the moments themselves need not be read.
    'CREATE INDEX moments_activity ON moments (user_id, occurred_at, duration_sec)',
  ]);
  // Grouping by quarter keeps the result at about 96 rows a day however many moments there are,
  // and leaves the split into days to activeDays, which knows the time zone. The ORDER BY is
  // required, since activeDays only walks forward.
  const slots = database.prepare<[number, number, number], Slot>(
    `SELECT occurred_at / ${slotMs} AS slot, count(*) AS moments, sum(duration_sec) AS seconds FROM moments
     WHERE user_id = ? AND occurred_at >= ? AND occurred_at < ? GROUP BY slot ORDER BY slot`,
  );

  routes.route(
    'GET /profile/activity',
    { request: GetActivityHeatmapRequestSchema, response: GetActivityHeatmapResponseSchema },
    ({ request: { startDay, endDay, timeZone: zoneName }, caller }) => {
      // An unknown zone doesn't fail the request. The answer carries the zone that was really
      // used, so the client can tell.
      const timeZone = knownTimeZone(zoneName) ?? 'UTC';
      const first = readDay(startDay);
      const last = readDay(endDay);
      // Both ends count, so a difference of 1097 is a range of 1098 days and still passes, while
      // 1098 is refused.
      if (last - first >= mostDays)
        throw new Failure('invalid', 'RANGE_INVALID', 'This range of days is too long.');
      // Each midnight is worked out in the zone itself instead of by adding 24 hours, because a
      // day on which the clocks change is shorter or longer.
      const startOf = (day: Day) => instantOf(day, 0, timeZone).getTime();
      // A range that ends before it starts gives an empty heatmap, not an error. The upper bound
      // is the start of the day after the last, which keeps the last day whole.
      const days = activeDays(
        last < first ? [] : slots.all(caller.userId, startOf(first), startOf(last + 1)),
        first,
        startOf,
      );
      return {
        timeZone,
        days: days.map(({ day, moments, seconds }) => ({
          day: textOf(day),
          momentCount: moments,
          recordingSeconds: seconds,
          intensity: intensityOf(moments, seconds),
        })),
        activeDays: days.length,
        totalRecordingSeconds: BigInt(days.reduce((sum, { seconds }) => sum + seconds, 0)),
        longestStreak: longestStreak(days.map(({ day }) => day)),
      };
    },
  );

  routes.route(
    'GET /profile/conversation-composition',
    {
      request: GetConversationCompositionRequestSchema,
      response: GetConversationCompositionResponseSchema,
    },
    ({ request: { month, timeZone: zoneName }, caller }) => {
      // Completing the month to its first day lets readDay check it too: "2026-13" fails there.
      const first = readDay(`${month}-01`);
      const { year, month: number } = partsOf(first);
      const startOf = (day: Day) => instantOf(day, 0, knownTimeZone(zoneName) ?? 'UTC').getTime();
      // In December this asks for month 13 and relies on dayOf carrying it over into January of
      // the next year.
      const span = { from: startOf(first), to: startOf(dayOf(year, number + 1, 1)) };
      const spokenMs = recollections.spokenMs(caller.userId, span);
      const total = Object.values(spokenMs).reduce((sum, ms) => sum + ms, 0);
      // Without speech there is nothing to share out, and sharesOf would divide by zero.
      if (total === 0) return {};
      return {
        composition: {
          windowStartedAt: timestampFromMs(span.from),
          windowEndedAt: timestampFromMs(span.to),
          functionShares: sharesOf(spokenMs, total),
          expressionDurationMs: BigInt(total),
        },
        generatedAt: timestampNow(),
      };
    },
  );
}

/**
 * The pattern checks only the shape. Whether the day exists shows when it is written out again:
 * 2026-02-30 comes back as another date and is refused. When the pattern doesn't match, year is
 * undefined and the check stops before textOf sees a day made of NaN.
 */
function readDay(text: string): Day {
  const [, year, month, dayOfMonth] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(text) ?? [];
  const day = dayOf(Number(year), Number(month), Number(dayOfMonth));
  if (!year || textOf(day) !== text)
    throw new Failure('invalid', 'DAY_INVALID', `"${text}" is no day such as 2026-03-09.`);
  return day;
}

function textOf(day: Day): string {
  const { year, month, dayOfMonth } = partsOf(day);
  return [year, month, dayOfMonth].map((part) => String(part).padStart(2, '0')).join('-');
}

/** Sorts slots, which come in order, into the days of the user. */
function activeDays(slots: readonly Slot[], first: Day, startOf: (day: Day) => number) {
  const days: { day: Day; moments: number; seconds: number }[] = [];
  let day = first;
  let end = startOf(first + 1);
  for (const { slot, moments, seconds } of slots) {
    // A loop and not a single step, since days without moments lie between slots. A slot that
    // starts exactly at the end belongs to the next day. Skipped days get no entry.
    while (slot * slotMs >= end) {
      day += 1;
      end = startOf(day + 1);
    }
    const latest = days.at(-1);
    if (latest?.day === day) {
      latest.moments += moments;
      latest.seconds += seconds;
    } else days.push({ day, moments, seconds });
  }
  return days;
}

/** From 1 to 4. A day of notes counts as well as a day of long meetings. */
function intensityOf(moments: number, seconds: number): number {
  // Each step is reached by either measure: three moments in half an hour pass 1 and 2 and give 3,
  // and so does a single moment of two hours. One short note gives 1.
  const hours = seconds / 3600;
  return 1 + [1, 2, 4].filter((step) => moments > step || hours >= step).length;
}

/**
 * Needs distinct days in rising order, as activeDays returns them. Days 10, 11 and 13 give 2; no
 * days give 0.
 */
function longestStreak(days: readonly Day[]): number {
  let longest = 0;
  let current = 0;
  days.forEach((day, index) => {
    current = days[index - 1] === day - 1 ? current + 1 : 1;
    longest = Math.max(longest, current);
  });
  return longest;
}

/**
 * The order of the keys is also the order of the shares in the response, and it decides between
 * equal remainders.
 */
const functions: Record<SpeechFunction, ConversationFunction> = {
  informing: ConversationFunction.INFORMATION_ORGANIZATION,
  exploring: ConversationFunction.EXPLORATION,
  deciding: ConversationFunction.DECISION,
  acting: ConversationFunction.ACTION,
  relating: ConversationFunction.RELATIONSHIP_EMOTION,
};

/** Whole per cent that make a hundred together: what is left after rounding down goes to those that lost most by it. */
function sharesOf(spokenMs: Record<SpeechFunction, number>, total: number) {
  // Three purposes with equal time get 33 each, which leaves 1 missing, so the first of them
  // becomes 34. The sorted copy holds the same objects, so raising a share there changes it here.
  // A purpose without time has lost nothing and stands last in that order, so dropping it at the
  // end takes no per cent away.
  const shares = (Object.keys(functions) as SpeechFunction[]).map((purpose) => {
    const exact = (100 * spokenMs[purpose]) / total;
    return {
      function: functions[purpose],
      percent: Math.floor(exact),
      lost: exact % 1,
      durationMs: BigInt(spokenMs[purpose]),
    };
  });
  const missing = 100 - shares.reduce((sum, { percent }) => sum + percent, 0);
  for (const share of shares.toSorted((one, other) => other.lost - one.lost).slice(0, missing))
    share.percent += 1;
  return shares.filter(({ durationMs }) => durationMs > 0n).map(({ lost: _lost, ...share }) => share);
}
