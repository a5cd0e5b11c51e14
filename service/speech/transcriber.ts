// Has stored recordings transcribed by a process of its own, which leaves the processor to whoever speaks right now.
import { fork, type ChildProcess } from 'node:child_process';
import os from 'node:os';
import type { Service } from '../pieces';
import { installedLanguages } from './models';
import { SoundUnreadable } from './sound';
import type { HeardLine, Stretch, Transcription, TranscriptionProgress } from './transcribe';

/** `id` names one of the recordings that are transcribed side by side. */
export type Order =
  { id: number; file: string; only: readonly Stretch[] | undefined } | { id: number; stop: true };

export type Report = { id: number } & (
  | { heard: HeardLine[] }
  | { progress: TranscriptionProgress }
  | { done: true }
  | { failed: string; isUnreadable: boolean }
);

export interface Transcriber {
  /** Empty while no speech model is on this machine. */
  languages(): string[];
  /** Raises `SoundUnreadable`, and the signal's reason once it aborts. */
  transcribe(file: string, transcription: Transcription): Promise<void>;
}

/** Its models take memory, and it is back within a second. */
const idleMs = 30_000;
/** Each piece that is written down takes a thread. Two processors are left to whoever speaks right now. */
export const threads = Math.max(2, os.availableParallelism() - 2);

/** It ends with the service. */
export function createTranscriber({ server }: Pick<Service, 'server'>): Transcriber {
  const going = new Map<number, (report: Report) => void>();
  let helper: ChildProcess | undefined;
  let idle: NodeJS.Timeout | undefined;
  let lastId = 0;

  function startHelper(): ChildProcess {
    const started = fork(new URL('transcriberProcess.ts', import.meta.url), {
      execArgv: ['--import', 'tsx'],
      serialization: 'advanced',
      env: { ...process.env, UV_THREADPOOL_SIZE: String(threads) },
    });
    started.on('message', (report: Report) => going.get(report.id)?.(report));
    // What it can't be sent, it doesn't need: it has ended.
    started.on('error', () => {});
    started.on('exit', (code, signal) => {
      if (helper === started) helper = undefined;
      const failed = `The process that transcribes recordings has ended (${signal ?? code}).`;
      for (const [id, tell] of going) tell({ id, failed, isUnreadable: false });
    });
    return started;
  }

  function stopHelper(): void {
    clearTimeout(idle);
    helper?.kill();
    helper = undefined;
  }

  server.addHook('onClose', async () => stopHelper());

  return {
    languages: installedLanguages,
    async transcribe(file, { signal, only, heard, progress }) {
      signal.throwIfAborted();
      const id = ++lastId;
      const order = (what: Order) => helper?.send(what);
      const stop = () => order({ id, stop: true });
      signal.addEventListener('abort', stop);
      clearTimeout(idle);
      helper ??= startHelper();
      try {
        await new Promise<void>((resolve, reject) => {
          signal.addEventListener('abort', () => reject(signal.reason as Error));
          going.set(id, (report) => {
            if (signal.aborted) return;
            if ('heard' in report) heard(report.heard);
            else if ('progress' in report) progress(report.progress);
            else if ('done' in report) resolve();
            else reject(new (report.isUnreadable ? SoundUnreadable : Error)(report.failed));
          });
          order({ id, file, only });
        });
      } finally {
        signal.removeEventListener('abort', stop);
        going.delete(id);
        if (going.size === 0) idle = setTimeout(stopHelper, idleMs).unref();
      }
    },
  };
}
