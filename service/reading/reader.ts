// Reads in a thread of its own: what hours of talk come to takes seconds, in which everybody else would wait.
import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import { within } from '../core/timeLimit';
import { createTurns } from '../core/turns';
import type { Service } from '../pieces';
import type { Reading } from './read';
import type { ToRead } from './thread';

export interface Reader {
  /** One after the other; `begin` is called when it is one's turn. Undefined when there is nothing that can be read. */
  read(toRead: ToRead, signal: AbortSignal, begin?: () => void): Promise<Reading | undefined>;
}

/** A day of talk takes some seconds. What takes so long will never end. */
const mostMs = 2 * 60 * 1000;
const mostMemoryMb = 1024;

export function createReader({ server }: Pick<Service, 'server'>): Reader {
  const turns = createTurns(1);
  let thread: Worker | undefined;

  function startThread(): Worker {
    const started = new Worker(new URL('thread.mjs', import.meta.url), {
      resourceLimits: { maxOldGenerationSizeMb: mostMemoryMb },
    });
    // It ends with the failure, which reaches whoever waits for it.
    started.on('error', stopThread);
    return started;
  }

  function stopThread(): void {
    void thread?.terminate();
    thread = undefined;
  }

  server.addHook('onClose', async () => stopThread());

  return {
    async read(toRead, signal, begin) {
      const endTurn = await turns.take('stored', signal);
      const worker = (thread ??= startThread());
      try {
        begin?.();
        worker.postMessage(toRead);
        const answer = await within(mostMs, signal, (limit) => once(worker, 'message', { signal: limit }));
        return answer[0] as Reading | undefined;
      } catch (error) {
        stopThread();
        throw error;
      } finally {
        endTurn();
      }
    },
  };
}
