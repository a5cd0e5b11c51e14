// Recordings that lie on this device although nobody waits for them any more. Whoever spoke wants to know where his words are.
import { create } from 'zustand';

/** The service can't be reached, or it didn't take the recording: then it is sent again at the next sign-in. */
type Reason = 'unreachable' | 'refused';

const useWaiting = create<{ recordings: ReadonlyMap<string, Reason> }>()(() => ({ recordings: new Map() }));

/** @param reason none when it no longer waits */
export function noteWaiting(id: string, reason: Reason | undefined): void {
  const { recordings } = useWaiting.getState();
  if (recordings.get(id) === reason) return;
  const changed = new Map(recordings);
  if (reason) changed.set(id, reason);
  else changed.delete(id);
  useWaiting.setState({ recordings: changed });
}

/** For the next user. */
export function forgetWaiting(): void {
  useWaiting.setState({ recordings: new Map() });
}

export function refusedRecordings(): string[] {
  const { recordings } = useWaiting.getState();
  return [...recordings.keys()].filter((id) => recordings.get(id) === 'refused');
}

export const hasWaitingRecordings = () => useWaiting.getState().recordings.size > 0;

/** Of all that wait, the reason that the user can do least about. */
export function useWaitingReason(): Reason | undefined {
  return useWaiting(({ recordings }) => {
    const reasons = [...recordings.values()];
    return reasons.find((reason) => reason === 'refused') ?? reasons[0];
  });
}
