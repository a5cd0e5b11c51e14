// Recordings that reach their moment in the background, long after the stop, or after another sign-in: whoever shows
// moments reads them again.

type ArrivalListener = (momentId: number) => void;

const listeners: ArrivalListener[] = [];

/** For the life of the page. */
export function onRecordingArrived(listener: ArrivalListener): void {
  listeners.push(listener);
}

export function announceArrival(momentId: number): void {
  for (const listener of listeners) listener(momentId);
}
