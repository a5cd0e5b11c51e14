/*
 * Lists the sessions as rows and sends a press one of two ways: beside a preview it goes to the
 * parent's selection, without one it opens a card at the row. The open card is state of this
 * component, while the selection belongs to the parent.
 */
import { useRef, useState } from 'react';
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { ScheduleTimelineRow } from './ScheduleTimelineRow';
import { SessionPeekPopover } from './SessionPeekPopover';
import { useScheduleEntrance } from './scheduleEntrance';

interface ScheduleTimelineProps {
  slug: string;
  sessions: ConferenceSessionRecord[];
  now: Date;
  timeZone: string;
  /** A press selects a session for the preview beside the list; otherwise it opens a card at the row. */
  isSplit: boolean;
  selectedId?: number;
  onSelect: (sessionId: number) => void;
}

export function ScheduleTimeline(props: ScheduleTimelineProps) {
  const { slug, sessions, now, timeZone, isSplit, selectedId, onSelect } = props;
  const list = useRef<HTMLOListElement>(null);
  const [peekedId, setPeekedId] = useState<number>();
  // Closes the card when the list becomes split, so that it doesn't reappear once the space gets
  // narrow again. Setting state while rendering is fine here, as the condition is false on the
  // next pass.
  if (isSplit && peekedId !== undefined) setPeekedId(undefined);
  useScheduleEntrance(list, sessions);

  function pick(id: number) {
    // Beside the preview a second press changes nothing. With cards, pressing 12 opens it,
    // pressing 12 again closes it, and pressing 15 instead moves the card there.
    if (isSplit) onSelect(id);
    else setPeekedId(id === peekedId ? undefined : id);
  }

  // Each row also gets the session before it, which is undefined for the first.
  return (
    <>
      <ol ref={list} className="pv-timeline pv-timeline--compact">
        {sessions.map((session, index) => (
          <ScheduleTimelineRow
            key={session.session_id}
            session={session}
            before={sessions[index - 1]}
            now={now}
            timeZone={timeZone}
            isSplit={isSplit}
            isSelected={isSplit && session.session_id === selectedId}
            isOpen={session.session_id === peekedId}
            onPick={() => pick(session.session_id)}
          />
        ))}
      </ol>
      {!isSplit && (
        <SessionPeekPopover
          slug={slug}
          session={sessions.find(({ session_id }) => session_id === peekedId)}
          timeZone={timeZone}
          findAnchor={(id) => list.current?.querySelector(`[data-session-id="${id}"]`)}
          onClose={() => setPeekedId(undefined)}
        />
      )}
    </>
  );
}
