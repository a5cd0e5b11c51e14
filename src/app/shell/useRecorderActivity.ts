import { useShallow } from 'zustand/react/shallow';
import { useRecorderStore } from '../../recording/recorder/recorderStore';

/** What the frame needs to know of a recording that runs behind the other pages. */
interface RecorderActivity {
  /** Recording, or about to. */
  recording: boolean;
  /** From the start until everything is saved. */
  busy: boolean;
}

export function useRecorderActivity(): RecorderActivity {
  return useRecorderStore(
    useShallow(({ recording, starting, stopping, saving }) => ({
      recording: recording || starting,
      busy: recording || starting || stopping || saving,
    })),
  );
}
