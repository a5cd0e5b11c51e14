// Where a session stands between its planning and its minutes, as the organiser sees it.
import type { ConferenceRecord, ConferenceSessionRecord } from '../../../api/records/conference';
import { nextUpcomingSession } from '../../../core/conference/schedule';

type Session = ConferenceSessionRecord;

/** Where no end is planned. */
const usualLengthMs = 60 * 60_000;

/** Why no recording can be started into the session; none when it can. Live ones and those with minutes don't ask. */
export function recordingObstacle(
  conference: Pick<ConferenceRecord, 'status'>,
  { status, published }: Pick<Session, 'status' | 'published'>,
): 'sessionNotScheduled' | 'publishToStart' | undefined {
  if (status !== 'scheduled') return 'sessionNotScheduled';
  return published && conference.status === 'published' ? undefined : 'publishToStart';
}

export function isOver({ status, starts_at, ends_at }: Session, now: Date): boolean {
  return status === 'ended' || endOf({ starts_at, ends_at }) <= now.getTime();
}

/** By the schedule, whatever is recorded of it. */
export function isDue(session: Session, now: Date): boolean {
  const hasBegun = Date.parse(session.starts_at) <= now.getTime();
  return session.status === 'scheduled' && hasBegun && !isOver(session, now);
}

function endOf({ starts_at, ends_at }: Pick<Session, 'starts_at' | 'ends_at'>): number {
  const start = Date.parse(starts_at);
  const end = Date.parse(ends_at ?? '');
  return end > start ? end : start + usualLengthMs;
}

/** It was held, and nothing remains of it. */
export function lacksMinutes(session: Session, now: Date): boolean {
  return session.status !== 'cancelled' && !session.live && !session.has_minutes && isOver(session, now);
}

/** Of those that begin together; the schedule has the others. */
const mostNext = 3;

export interface CurrentSessions {
  live: Session[];
  /** Going on, and not recorded, or not any more. */
  due: Session[];
  /** Those that begin at the next start. */
  next: Session[];
}

export function currentSessions(sessions: Session[], now: Date): CurrentSessions {
  const scheduled = sessions.filter(
    ({ status, live, has_minutes }) => status === 'scheduled' && !live && !has_minutes,
  );
  const start = nextUpcomingSession(scheduled, now)?.starts_at;
  return {
    live: sessions.filter(({ live }) => live),
    due: sessions.filter((session) => !session.live && isDue(session, now)),
    next: scheduled.filter(({ starts_at }) => starts_at === start).slice(0, mostNext),
  };
}

export const sessionFilters = {
  all: () => true,
  draft: ({ published }) => !published,
  'no-minutes': lacksMinutes,
} satisfies Record<string, (session: Session, now: Date) => boolean>;

export type SessionFilter = keyof typeof sessionFilters;
