// Loads a page's code. After a deployment the files that an open tab knows may be gone: one reload then brings the new
// ones. A second failure is shown instead of reloading for ever.
import { traceIdFromHeaders } from '../../core/errors/apiError';
import { recordFailedRequestTrace } from '../../core/errors/traceLog';
import { readStored, removeStored, writeStored } from '../../core/util/storage';

export interface ReloadGuard {
  wasReloaded(name: string): boolean;
  /** False when the mark could not be kept: a reload would then not be the only one. */
  markReloaded(name: string): boolean;
  clearReloaded(name: string): void;
  reload(): void;
}

/** Longer than a slow network takes to bring the next page. */
const leavingMs = 15_000;
let leftAt = -Infinity;
globalThis.addEventListener?.('beforeunload', () => (leftAt = performance.now()));

const markKey = (name: string) => `parlevo.chunk-reload.${name}`;

export const chunkReloadGuard: ReloadGuard = {
  wasReloaded: (name) => readStored(markKey(name), 'tab') === '1',
  markReloaded: (name) => writeStored(markKey(name), '1', 'tab') && chunkReloadGuard.wasReloaded(name),
  clearReloaded: (name) => removeStored(markKey(name), 'tab'),
  reload() {
    // A page that is being left breaks off what it still fetches. That is no missing file, and a reload would break off the
    // leaving. If the user stays after all, it comes a little later.
    const isLeaving = performance.now() - leftAt < leavingMs;
    setTimeout(() => location.reload(), isLeaving ? leavingMs : 0);
  },
};

export async function importPageWithReload<Module>(
  name: string,
  load: () => Promise<Module>,
  guard = chunkReloadGuard,
): Promise<Module> {
  try {
    const module = await load();
    guard.clearReloaded(name);
    return module;
  } catch (failure) {
    if (!isChunkLoadError(failure)) throw failure;
    if (guard.wasReloaded(name) || !guard.markReloaded(name)) {
      await recordMissingFile(failure);
      throw failure;
    }
    guard.reload();
    // The page waits as it is for the reload to replace it.
    return new Promise(() => {});
  }
}

/** How the browsers and bundlers say that a script could not be fetched. */
const chunkLoadMessages = [
  'Failed to fetch dynamically imported module',
  'Importing a module script failed',
  'error loading dynamically imported module',
  'ChunkLoadError',
  'Loading chunk',
  'Unable to preload CSS',
];

export function isChunkLoadError(failure: unknown): boolean {
  const message = messageOf(failure);
  return chunkLoadMessages.some((text) => message.includes(text));
}

/** Browsers don't tell scripts how an import failed. Asked again, the server names the trace that support needs. */
async function recordMissingFile(failure: unknown): Promise<void> {
  const message = messageOf(failure);
  const address = /https?:\/\/\S+/.exec(message)?.[0];
  if (!address) return;
  try {
    const { status, headers } = await fetch(address, { method: 'HEAD', signal: AbortSignal.timeout(3000) });
    recordFailedRequestTrace({ trace_id: traceIdFromHeaders(headers), status, code: '', message });
  } catch {
    // Offline, there is no trace either.
  }
}

function messageOf(failure: unknown): string {
  return failure instanceof Error ? failure.message : String(failure);
}
