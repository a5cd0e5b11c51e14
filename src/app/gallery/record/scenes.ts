// What the record page would have loaded, for each of its states.
import type { ActivityDayRecord } from '../../../api/records/activity';
import type { MomentRecord, MomentType } from '../../../api/records/moment';
import { addDays } from '../../../core/time/calendarDays';
import { fraction } from '../../../core/util/numbers';

export const scenes = [
  'first',
  'idle',
  'starting',
  'saving',
  'saved',
  'recording',
  'stopping',
  'conference',
  'long',
] as const;
export type Scene = (typeof scenes)[number];

const minuteMs = 60_000;
const hour = 60;
const day = 24 * hour;

const titles: readonly (readonly [type: MomentType, minutesAgo: number, en: string, zh: string])[] = [
  ['conversation', 2 * hour, 'Fog card: first drawings', '起雾卡：第一版设计稿'],
  ['note', 3 * hour, 'Questions for the lawyer', '要问律师的几个问题'],
  ['conversation', 22 * hour, 'Interview with a mountain rescuer', '采访一位山地救援队员'],
  ['link', 26 * hour, 'Magnetic declination, explained', '磁偏角是怎么回事'],
  ['conversation', 2 * day, 'Product weekly', '产品周会'],
  ['image', 2 * day + hour, 'Whiteboard after the workshop', '工作坊之后的白板'],
  ['file', 3 * day, 'Rescue reports 2025.pdf', '2025 年救援报告.pdf'],
  ['conversation', 4 * day, 'What people ask at the hut', '大家在山屋里都问什么'],
  ['conversation', 6 * day, 'Tides for coastal walkers', '公开课：潮汐是怎么形成的'],
  ['note', 7 * day, 'Names for the next release', '下个版本叫什么'],
  ['conversation', 8 * day, 'Hiring: second interview', '招聘：第二轮面试'],
  ['conversation', 9 * day, 'Planning the winter release', '冬季版本规划'],
];

export function sampleMoments(now: Date, language: string): MomentRecord[] {
  return titles.map(([type, minutesAgo, english, chinese], index) => {
    const time = new Date(now.getTime() - minutesAgo * minuteMs).toISOString();
    return {
      id: index + 1,
      type,
      title: language.startsWith('zh') ? chinese : english,
      status: index === 0 ? 'processing' : 'done',
      occurred_at: time,
      created_at: time,
      updated_at: time,
      transcript_revision: 1,
      transcript_user_edited: false,
    };
  });
}

/** A year that grows busier, with quiet weekends. */
export function sampleDays(today: string): ActivityDayRecord[] {
  return Array.from({ length: 364 }, (_, ago) => {
    const date = addDays(today, -ago);
    const weekday = new Date(`${date}T00:00:00Z`).getUTCDay();
    const chance = fraction(Math.sin(ago * 12.9898) * 43758.5453);
    const busy = (weekday % 6 === 0 ? 0.25 : 1) * (1.1 - ago / 420);
    const count = ago < 4 ? 2 + (ago % 3) : Math.floor(chance * 5 * busy);
    return {
      day: date,
      moment_count: count,
      recording_seconds: count * 1500,
      intensity: Math.min(4, count),
    };
  });
}
