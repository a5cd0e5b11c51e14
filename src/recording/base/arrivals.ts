// Recordings that reach their moment in the background, long after the stop, or after another sign-in: whoever shows
// moments reads them again.

/** Where a recording was to go beside its owner's moments. */
export interface ConferenceSession {
  conferenceId: number;
  sessionId: number;
}

/** With the session that the moment still has to get into. */
type ArrivalListener = (momentId: number, session: ConferenceSession | undefined) => void;

const listeners: ArrivalListener[] = [];

/** For the life of the page. */
export function onRecordingArrived(listener: ArrivalListener): void {
  listeners.push(listener);
}

/** @param announced the moment that the service had made for it while people spoke */
export function announceArrival(
  momentId: number,
  { session, announced }: { session?: ConferenceSession; announced?: number },
): void {
  // That one is in its session since the first second. If it isn't, its organiser has made room for another recording.
  const toJoin = momentId === announced ? undefined : session;
  for (const listener of listeners) listener(momentId, toJoin);
}
