// Loads a page's code. After a deployment the files that an open tab knows may be gone: one reload then brings the new
// ones. A second failure is shown instead of reloading for ever.
import { traceIdFromHeaders } from '../../core/errors/apiError';
import { recordFailedRequestTrace } from '../../core/errors/traceLog';
import { watchForReturn } from '../../core/http/outage';
import { i18n } from '../../core/language/i18n';
import { abortableDelay } from '../../core/util/abort';
import { ComesLater, isChunkLoadError } from '../../core/util/importing';
import { isPageNeeded } from '../../core/util/leaving';
import { readStored, removeStored, writeStored } from '../../core/util/storage';

export interface ReloadGuard {
  wasReloaded(name: string): boolean;
  /** False when the mark could not be kept: a reload would then not be the only one. */
  markReloaded(name: string): boolean;
  clearReloaded(name: string): void;
  /** Why a reload would now cost more than it brings, in words for the user; nothing when it would not. */
  obstacle(): Promise<string | undefined>;
  reload(): void;
}

/** Longer than a slow network takes to bring the next page. */
const leavingMs = 15_000;
let leftAt = -Infinity;
globalThis.addEventListener?.('beforeunload', () => {
  leftAt = performance.now();
});

const answerWaitMs = 3000;

const markKey = (name: string) => `parlevo.chunk-reload.${name}`;

const chunkReloadGuard: ReloadGuard = {
  wasReloaded: (name) => readStored(markKey(name), 'tab') === '1',
  markReloaded: (name) => writeStored(markKey(name), '1', 'tab') && chunkReloadGuard.wasReloaded(name),
  clearReloaded: (name) => removeStored(markKey(name), 'tab'),
  async obstacle() {
    // A page that is being left breaks off what it still fetches. That is no missing file, and a reload would break off the
    // leaving. If the user stays after all, it goes on a little later.
    if (performance.now() - leftAt < leavingMs) await abortableDelay(leavingMs);
    // Instead of the whole client, the user would see what the browser says about his connection.
    if (!(await isPageServed())) {
      watchForReturn();
      return i18n.t('errors.serviceUnreachable');
    }
    if (isPageNeeded('recording')) return i18n.t('errors.pageAfterRecording');
    return isPageNeeded() ? i18n.t('errors.pageAfterSaving') : undefined;
  },
  reload: () => location.reload(),
};

/** Ahead of its time: what can't be had yet is no reason to reload. */
export async function importPageAhead<Module>(
  name: string,
  load: () => Promise<Module>,
  guard = chunkReloadGuard,
): Promise<Module> {
  const module = await load();
  guard.clearReloaded(name);
  return module;
}

export async function importPageWithReload<Module>(
  name: string,
  load: () => Promise<Module>,
  guard = chunkReloadGuard,
): Promise<Module> {
  try {
    return await importPageAhead(name, () => load().catch((failure) => loadAgain(failure, load)), guard);
  } catch (failure) {
    if (!isChunkLoadError(failure)) throw failure;
    const obstacle = await guard.obstacle();
    // Empty as long as the texts themselves are what is missing.
    if (obstacle !== undefined) throw new ComesLater(obstacle);
    if (guard.wasReloaded(name) || !guard.markReloaded(name)) {
      await recordMissingFile(failure);
      throw failure;
    }
    guard.reload();
    // The page waits as it is for the reload to replace it.
    return new Promise(() => {});
  }
}

/** Of a page's many files, one is easily lost on a poor connection, and mostly comes when it is asked for once more. */
function loadAgain<Module>(failure: unknown, load: () => Promise<Module>): Promise<Module> {
  if (!isChunkLoadError(failure)) throw failure;
  return load();
}

async function isPageServed(): Promise<boolean> {
  try {
    return (await askFor(location.href)).status < 500;
  } catch {
    return false;
  }
}

/** Browsers don't tell scripts how an import failed. Asked again, the server names the trace that support needs. */
async function recordMissingFile(failure: unknown): Promise<void> {
  const message = failure instanceof Error ? failure.message : String(failure);
  const address = /https?:\/\/\S+/.exec(message)?.[0];
  if (!address) return;
  try {
    const { status, headers } = await askFor(address);
    recordFailedRequestTrace({ trace_id: traceIdFromHeaders(headers), status, code: '', message });
  } catch {
    // Offline, there is no trace either.
  }
}

function askFor(address: string): Promise<Response> {
  return fetch(address, { method: 'HEAD', cache: 'no-store', signal: AbortSignal.timeout(answerWaitMs) });
}
