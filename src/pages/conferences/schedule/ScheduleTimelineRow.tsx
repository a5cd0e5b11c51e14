/*
 * Draws one session as a row of the schedule's timeline: its times, a rail that fills as the
 * session goes on, and a button with title, status and facts. The status kind names the rail's
 * classes and also steers how sessionProgress counts. The row keeps no state: selection, opening
 * and the current time come in as props, and a press goes out through onPick.
 */
import type { CSSProperties } from 'react';
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { sessionPhase, sessionStatusKind, type SessionStatusKind } from '../../../core/conference/schedule';
import { sessionTimes, SessionStatusChip, speakerNames } from '../SessionMeta';

interface ScheduleTimelineRowProps {
  session: ConferenceSessionRecord;
  /** The row above. */
  before?: ConferenceSessionRecord;
  now: Date;
  timeZone: string;
  /**
   * Decides what the button tells assistive technology: a toggle that is pressed or not, or else
   * the opener of a dialog. isOpen is read only in the second case.
   */
  isSplit: boolean;
  isSelected: boolean;
  isOpen: boolean;
  onPick: () => void;
}

export function ScheduleTimelineRow(props: ScheduleTimelineRowProps) {
  const { session, before, now, timeZone, isSplit, isSelected, isOpen, onPick } = props;
  const kind = sessionStatusKind(session);
  const { start, end } = sessionTimes(session, timeZone);
  // Empty parts drop out before the join, so no separator is left dangling.
  const facts = [speakerNames(session), session.room?.trim()].filter(Boolean).join(' · ');
  // Parallel sessions read as one group when their time stands there once.
  const isParallel = before?.starts_at === session.starts_at && before.ends_at === session.ends_at;

  return (
    <li
      className={`pv-timeline-row ${isParallel ? 'is-parallel' : ''} ${!session.live && sessionPhase(session, now) === 'ended' ? 'is-over' : ''}`}
    >
      <div className="pv-timeline-time pv-clock">
        <time dateTime={session.starts_at}>{start}</time>
        {end && <time dateTime={session.ends_at}>{end}</time>}
      </div>
      <span className="pv-timeline-rail" aria-hidden="true">
        <span
          className={`pv-timeline-progress-segment pv-timeline-progress-segment--${kind}`}
          style={{ '--pv-seg': sessionProgress(session, kind, now) } as CSSProperties}
        />
        <span className={`pv-timeline-node pv-timeline-node--${kind}`} />
      </span>
      <button
        type="button"
        className={`pv-session-row ${isSelected ? 'is-selected' : ''}`}
        data-session-id={session.session_id}
        {...(isSplit
          ? { 'aria-pressed': isSelected }
          : { 'aria-expanded': isOpen, 'aria-haspopup': 'dialog' })}
        onClick={onPick}
      >
        <span className="pv-session-row__title">{session.title}</span>
        <SessionStatusChip session={session} />
        {facts && <span className="pv-session-row__facts">{facts}</span>}
      </button>
    </li>
  );
}

/** How much of the session is over, from 0 to 1. */
function sessionProgress(
  { starts_at, ends_at }: ConferenceSessionRecord,
  kind: SessionStatusKind,
  now: Date,
): number {
  if (kind === 'done') return 1;
  // Without an end there is no length to divide by, so the segment stays empty.
  if (kind === 'upcoming' || !ends_at) return 0;
  const start = Date.parse(starts_at);
  // From 10:00 to 11:00, at 10:15, this is 900000 / 3600000 = 0.25. The lower bound of 1 ms keeps
  // the divisor above zero when the end is not after the start.
  const share = (now.getTime() - start) / Math.max(1, Date.parse(ends_at) - start);
  // A session that overruns stays at 1, and one that goes live early stays at 0.
  return Math.min(Math.max(share, 0), 1);
}
