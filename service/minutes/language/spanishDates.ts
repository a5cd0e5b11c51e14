// Days as they are named in Spanish talk.
import {
  comingWeekday,
  dayInComingYear,
  dayOfComingMonth,
  friday,
  sunday,
  weekdayInWeek,
  type Day,
  type FoundDate,
} from '../dates';
import { weekdays, word } from './spanishWords';

const months =
  'enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre'.split(' ');
const daysOfMonth =
  'uno|dos|tres|cuatro|cinco|seis|siete|ocho|nueve|diez|once|doce|trece|catorce|quince|dieciséis|diecisiete|dieciocho|diecinueve|veinte|veintiuno|veintidós|veintitrés|veinticuatro|veinticinco|veintiséis|veintisiete|veintiocho|veintinueve|treinta|treinta y uno'.split(
    '|',
  );
const dayOfMonth = `\\d\\d?|${daysOfMonth.toReversed().join('|')}`;

const date = new RegExp(
  word(
    `(?:(?<until>para|hasta|antes del?) )?(?:el |este )?(?:${[
      '(?<today>hoy(?: mismo)?|esta (?:mañana|tarde|noche))',
      '(?<afterTomorrow>pasado mañana)',
      // "Cada mañana", "por la mañana"
      '(?<!(?:la|cada|una) )(?<tomorrow>mañana)',
      '(?<week>esta semana)',
      '(?<weekend>(?:fin de semana|finde))',
      `(?<!(?:los|cada|un) )(?<weekday>${weekdays.join('|')})(?: (?<number>${dayOfMonth}))?`,
      `(?<=(?:el|del|día) )(?:día )?(?<day>${dayOfMonth})(?= de (?:${months.join('|')})|[,.]|$)`,
    ].join('|')})(?: de (?<month>${months.join('|')}))?`,
  ),
  'giu',
);
/** "El sábado de la boda" may be far away, "hoy no está" tells why it can't be today. */
const namesNoDeadline = /^ (?:de(?:l| la)(?! semana)|(?:ya )?no|cierra|libra|está)(?!\p{L})/iu;

export function findDates(text: string, spokenOn: Day): FoundDate[] {
  return [...text.matchAll(date)].flatMap(({ 0: found, index, groups = {} }): FoundDate[] => {
    const end = index + found.length;
    const day = dayOf(groups, spokenOn);
    if (day === undefined || namesNoDeadline.test(text.slice(end))) return [];
    return [
      {
        day,
        start: index,
        end,
        deadline: groups.until !== undefined,
        precision: groups.week || groups.weekend ? 'span' : groups.month ? 'date' : 'day',
      },
    ];
  });
}

function dayOf(named: Record<string, string | undefined>, on: Day): Day | undefined {
  const words = (named.number ?? named.day ?? '').toLowerCase();
  const number = Number(words) || daysOfMonth.indexOf(words) + 1;
  if (named.month) return dayInComingYear(on, months.indexOf(named.month.toLowerCase()) + 1, number);
  if (number > 0) return dayOfComingMonth(on, number);
  if (named.weekday) return comingWeekday(on, weekdays.indexOf(named.weekday.toLowerCase()));
  if (named.week) return Math.max(on, weekdayInWeek(on, friday, 0));
  if (named.weekend) return weekdayInWeek(on, sunday, 0);
  return on + (named.afterTomorrow ? 2 : named.tomorrow ? 1 : 0);
}
