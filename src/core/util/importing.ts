// Code that is fetched when it is first needed. The network may be away then, and after a deployment the files that an open
// tab knows may be gone.
import { abortableDelay } from './abort';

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
  const message = failure instanceof Error ? failure.message : String(failure);
  return chunkLoadMessages.some((text) => message.includes(text));
}

/** The code can be had later. The message tells the user why not now. */
export class ComesLater extends Error {
  override name = 'ComesLater';
}

const retryMs = 5000;

/** For what a page can do without until it is there: tries again for as long as it takes. */
export async function importEventually<Module>(load: () => Promise<Module>): Promise<Module> {
  try {
    return await load();
  } catch (failure) {
    if (!isChunkLoadError(failure) && !(failure instanceof ComesLater)) throw failure;
    await abortableDelay(retryMs);
    return importEventually(load);
  }
}
