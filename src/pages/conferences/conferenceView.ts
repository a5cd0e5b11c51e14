// What a visitor has set on a conference's page. Reading about a session and coming back must not cost the day that was open.
import { useCallback, useEffect, useRef, useState } from 'react';
import { useLocation } from 'react-router';
import type { ConferenceRecord } from '../../api/records/conference';
import { userTimeZone } from '../../core/time/zones';
import { useComesBack } from '../../core/ui/useComesBack';

export interface ConferenceView {
  layout: 'list' | 'calendar';
  /** Whose clock shows the times: those who are there, and those who watch from elsewhere, need different ones. */
  clock: 'visitor' | 'conference';
  /** The day that was chosen, by `localDateKey`. */
  dayKey?: string;
  /** All sessions of a long day are shown. */
  isExpanded: boolean;
  /** Only the sessions in this room are listed. */
  room?: string;
}

export type ChangeView = (changes: Partial<ConferenceView>) => void;

const untouched: ConferenceView = { layout: 'list', clock: 'visitor', isExpanded: false };

/** As the pages were left last. */
const left = new Map<string, ConferenceView>();

/** For the pages of its sessions: a talk must not begin at another hour there than in the schedule. */
export function chosenTimeZone(slug: string, conference: ConferenceRecord | undefined): string {
  const isByConferenceClock = left.get(slug)?.clock === 'conference';
  return (isByConferenceClock && conference?.time_zone) || userTimeZone();
}

/** The address of the schedule, to which the pages of its sessions lead back. */
export const scheduleHash = '#schedule';

export function useConferenceView(slug: string): [ConferenceView, ChangeView] {
  const comesBack = useComesBack();
  const toSchedule = useLocation().hash === scheduleHash;
  const [view, setView] = useState(() => ((comesBack || toSchedule) && left.get(slug)) || untouched);

  const latest = useRef(view);
  useEffect(() => {
    latest.current = view;
  });
  useEffect(() => () => void left.set(slug, latest.current), [slug]);
  return [view, useCallback((changes) => setView((present) => ({ ...present, ...changes })), [])];
}
