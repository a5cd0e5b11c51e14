// Writes a running recording into its file in the desktop shell. What can't be written at the moment, as on a full disk or into a
// folder that is away, waits here and goes first as soon as it can.
import { i18n } from '../../core/language/i18n';
import { recordingStorageBridge } from '../../core/platform/desktopBridge';
import { retry } from '../base/retry';

/** How long the end of a recording waits for its folder, in tries a second apart. */
const lastTries = 60;

export interface ShellWriter {
  add(data: Blob): void;
  /** Nothing more comes. Fails when the end could not be written. */
  finish(): Promise<void>;
}

/** @param onTrouble tells the user where his words are; null once they are written */
export function createShellWriter(id: string, onTrouble: (text: string | null) => void): ShellWriter {
  let unwritten: Blob[] = [];
  let writing: Promise<void> = Promise.resolve();
  let isInTrouble = false;

  function note(trouble: boolean): void {
    if (trouble !== isInTrouble) onTrouble(trouble ? i18n.t('errors.recordingFolderAway') : null);
    isInTrouble = trouble;
  }

  async function write(): Promise<void> {
    const data = new Blob(unwritten);
    if (data.size === 0) return;
    const count = unwritten.length;
    try {
      const bytes = new Uint8Array(await data.arrayBuffer());
      const isWritten = await recordingStorageBridge()?.appendActive(id, bytes);
      if (!isWritten) throw new Error(i18n.t('errors.localSessionLost'));
    } catch (failure) {
      note(true);
      throw failure;
    }
    unwritten = unwritten.slice(count);
    note(false);
  }

  return {
    add(data) {
      unwritten.push(data);
      writing = writing.then(write).catch(() => undefined);
    },
    async finish() {
      await writing;
      try {
        await retry(write, { tries: lastTries, delayMs: () => 1000, isRetryable: () => true });
      } catch (cause) {
        throw new Error(i18n.t('errors.chunkSaveFailed'), { cause });
      }
    },
  };
}
