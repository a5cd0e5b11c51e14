// The areas of the service, in the order in which they build on each other.
import { addAccounts } from './accounts/accounts';
import { addAdministration } from './administration/administration';
import { addClientErrors } from './clientErrors/clientErrors';
import { addConferences } from './conferences/conferences';
import { addFeedback } from './feedback/feedback';
import { addDictation } from './live/dictation';
import { addLive } from './live/live';
import { addMemory } from './memory/memory';
import { addMoments } from './moments/moments';
import { addReleases } from './releases/releases';
import { addRunCalls } from './runs/runCalls';
import { createReader } from './reading/reader';
import { createRuns } from './runs/runs';
import { startWork } from './runs/work';
import type { Service } from './pieces';
import { addShares } from './shares/shares';
import { createRecogniser } from './speech/recogniser';
import { createTranscriber } from './speech/transcriber';
import { addThemes } from './themes/themes';
import { addUploads } from './uploads/uploads';

/** What some of them offer to the others, and to tests. */
export type Areas = ReturnType<typeof addAreas>;

/**
 * Builds the areas one after another and hands each the earlier ones it works with. The order is a
 * rule: a call can only move up as far as the results it takes are already there. The first five
 * take nothing but the service.
 */
export function addAreas(service: Service) {
  addAccounts(service);
  addClientErrors(service);
  addFeedback(service);
  addReleases(service);
  addThemes(service);

  // Comes before moments, which take it, and is passed on to most of what follows.
  const runs = createRuns(service);
  const moments = addMoments(service, runs);
  addUploads(service, moments.assets);
  addShares(service, { moments, runs });
  const memory = addMemory(service, { moments, runs });
  // One recogniser serves both live recordings and dictation.
  const recogniser = createRecogniser();
  const transcriber = createTranscriber(service);
  const reader = createReader(service);
  addRunCalls(service, { runs, moments, memory, reader });
  // Before the live area, which is given the conferences.
  const conferences = addConferences(service, { moments, runs });
  const live = addLive(service, { moments, runs, recogniser, conferences });
  addDictation(service, recogniser);
  // Work starts only once the areas that it is handed exist, live and reader included.
  startWork(service, { runs, moments, memory, transcriber, live, reader });
  addAdministration(service, { moments, memory });
  // The recogniser, transcriber, reader and live area stay inside; adding one here also widens the
  // Areas type, which is derived from this result.
  return { runs, moments, memory, conferences };
}
