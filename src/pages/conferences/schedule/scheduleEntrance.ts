// How the rows of a schedule come in: first the rows, then the line along them from node to node.
import { useLayoutEffect, useRef, type RefObject } from 'react';
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { prefersReducedMotion } from '../../../core/ui/reducedMotion';

const rowMs = 420;
const rowStepMs = 55;
/** The line sets out before the last row stands. */
const overlapMs = 220;
/** The line takes as long for a short day as for a long one, within reason for each step. */
const chaseMs = 1600;
const [shortestStepMs, longestStepMs] = [70, 220];
/** A node outlasts its step a little. */
const nodeShare = 1.35;

const easeOut = 'cubic-bezier(0.33, 1, 0.68, 1)';
/** They shoot past their size and come back, a live one further. */
const bounce = 'cubic-bezier(0.34, 1.56, 0.64, 1)';
const liveBounce = 'cubic-bezier(0.34, 1.8, 0.64, 1)';

/**
 * Only rows that weren't there come in, and only a session that has changed its state moves again: a page that reads
 * the schedule every few seconds must not flicker.
 */
export function useScheduleEntrance(
  list: RefObject<HTMLElement | null>,
  sessions: ConferenceSessionRecord[],
): void {
  const shown = useRef(new Map<number, string>());

  useLayoutEffect(() => {
    const known = shown.current;
    shown.current = new Map(
      sessions.map(({ session_id, live, has_minutes }) => [session_id, `${live}:${has_minutes}`]),
    );
    if (prefersReducedMotion()) return;

    const rows = [...list.current!.children].map((row, index) => ({ row, session: sessions[index]! }));
    const fresh = rows.filter(({ session }) => !known.has(session.session_id));
    for (const [index, { row }] of fresh.entries())
      row.animate([{ opacity: 0, transform: 'translateY(12px)' }, {}], {
        duration: rowMs,
        delay: index * rowStepMs,
        easing: easeOut,
        fill: 'backwards',
      });

    const changed = rows.filter(
      ({ session: { session_id } }) => known.get(session_id) !== shown.current.get(session_id),
    );
    const start = fresh.length > 0 ? (fresh.length - 1) * rowStepMs + rowMs - overlapMs : 0;
    const stepMs = Math.min(longestStepMs, Math.max(shortestStepMs, chaseMs / changed.length));
    for (const [index, { row, session }] of changed.entries()) {
      const delay = start + index * stepMs;
      row.querySelector('.pv-timeline-node')!.animate([{ opacity: 0, transform: 'scale(0.3)' }, {}], {
        duration: nodeShare * stepMs,
        delay,
        easing: session.live ? liveBounce : bounce,
        fill: 'backwards',
      });
      row
        .querySelector('.pv-timeline-progress-segment')!
        .animate([{ transform: 'scaleY(0)' }, {}], { duration: stepMs, delay, fill: 'backwards' });
    }
  }, [list, sessions]);
}
