/** What the frame needs to know of a recording that runs behind the other pages. */
export interface RecorderActivity {
  /** Recording, or about to. */
  recording: boolean;
  /** From the start until everything is saved. */
  busy: boolean;
}

const idle: RecorderActivity = { recording: false, busy: false };

/** Nothing records yet: the recorder's own store takes this place when it comes. */
export function useRecorderActivity(): RecorderActivity {
  return idle;
}
