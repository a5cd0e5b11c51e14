// Recordings that lie on this device until the service can be reached. Nobody waits for them any more, but whoever spoke
// wants to know where his words are.
import { create } from 'zustand';

const useWaiting = create<{ localIds: readonly string[] }>()(() => ({ localIds: [] }));

export function noteWaiting(localId: string, isWaiting: boolean): void {
  const { localIds } = useWaiting.getState();
  if (localIds.includes(localId) === isWaiting) return;
  useWaiting.setState({
    localIds: isWaiting ? [...localIds, localId] : localIds.filter((other) => other !== localId),
  });
}

export const hasWaitingRecordings = () => useWaiting.getState().localIds.length > 0;

export function useHasWaitingRecordings(): boolean {
  return useWaiting(({ localIds }) => localIds.length > 0);
}
