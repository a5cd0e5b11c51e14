// Recordings that reach their moment in the background, long after the stop, or after another sign-in: whoever shows
// moments reads them again.

/** Where a recording was to go beside its owner's moments. */
export interface ConferenceSession {
  conferenceId: number;
  sessionId: number;
}

type ArrivalListener = (momentId: number, session: ConferenceSession | undefined) => void;

const listeners: ArrivalListener[] = [];

/** For the life of the page. */
export function onRecordingArrived(listener: ArrivalListener): void {
  listeners.push(listener);
}

export function announceArrival(momentId: number, session?: ConferenceSession): void {
  for (const listener of listeners) listener(momentId, session);
}
