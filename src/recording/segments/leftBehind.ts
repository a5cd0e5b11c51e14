// Recordings that lie on this device without anybody working on them: their page was closed, or died, or their owner's session
// has ended. They are taken up when he is back, and deleted when he says so.
import { onSignOut, onUserLoaded } from '../../core/auth/userHooks';
import { reportRuntimeError } from '../../core/errors/report';
import { onServiceReturn } from '../../core/http/outage';
import { onSessionReset } from '../../core/session/generation';
import { isRecoveryJobDurable } from '../assets/recovery';
import { noteWaiting, refusedRecordings } from '../base/waiting';
import { deleteUnwantedMoments, discardMoments } from '../moments/unwantedMoments';
import { abortRecordingUpload } from './calls';
import { getAllManifests, getManifest, updateManifest } from './database';
import {
  cancelAttempt,
  endSegmentedOwner,
  heldRecordings,
  holdRecording,
  isHeld,
  letGoOfRecording,
  letGoOfStoredRecordings,
  segmentedOwner,
  setSegmentedOwner,
} from './held';
import { withoutFailure } from './manifest';
import { sealRescued } from './rescue';
import { forgetRecording, syncInBackground } from './sync';

/**
 * For so long, a recording that the service refuses stays, since its owner may want to save it by other means, and one
 * whose owner never comes back.
 */
const longestStayMs = 30 * 24 * 60 * 60_000;

export function installSegmentedRecordings(): void {
  onUserLoaded((userId) => void resumeSegmentedRecordingsForUser(userId));
  onSessionReset(letGoOfStoredRecordings);
  onServiceReturn(() => void goOnNow());
  addEventListener('online', () => void goOnNow());
  document.addEventListener('visibilitychange', () => {
    // Its timers slept, and the event of the network may have been missed.
    if (document.visibilityState === 'visible' && navigator.onLine) void goOnNow();
  });
  // The window beside this one may have been closed with a recording in it.
  addEventListener('focus', () => void takeUpRecordings());
}

async function resumeSegmentedRecordingsForUser(ownerId: number): Promise<void> {
  setSegmentedOwner(ownerId);
  void deleteUnwantedMoments(ownerId);
  await takeUpRecordings({ withRefused: true });
}

/** The network or the user is back. */
async function goOnNow(): Promise<void> {
  for (const localId of heldRecordings()) {
    cancelAttempt(localId);
    await updateManifest(localId, () => withoutFailure).catch(() => undefined);
    syncInBackground(localId);
  }
  await takeUpRecordings();
}

/** Those that no tab works on. What the service has refused is tried again only when asked for. */
async function takeUpRecordings({ withRefused = false } = {}): Promise<void> {
  const owner = segmentedOwner();
  if (!owner?.alive()) return;
  const manifests = await getAllManifests().catch(() => []);
  // Another tab may have brought them home.
  const isHere = (id: string) => isRecoveryJobDurable(id) || manifests.some(({ localId }) => localId === id);
  for (const id of refusedRecordings()) if (!isHere(id)) noteWaiting(id, undefined);
  for (const manifest of manifests) {
    const { localId, ownerId, phase, createdAt } = manifest;
    if (!owner.alive()) return;
    const isOwn = ownerId === owner.ownerId;
    const isGivenUp = createdAt < Date.now() - longestStayMs && (phase === 'FAILED' || !isOwn);
    if (isHeld(localId) || (phase === 'FAILED' && !withRefused) || !(isOwn || isGivenUp)) continue;
    if (!(await holdRecording(localId))) continue;
    try {
      if (isGivenUp) await forgetRecording(localId);
      else await takeUp(localId);
    } catch (failure) {
      // A disk without room, for example: the others come all the same, and this one when the user is back.
      reportRuntimeError(failure);
      letGoOfRecording(localId);
    }
  }
}

async function takeUp(localId: string): Promise<void> {
  if (!(await sealRescued(localId))) {
    await discardSegmentedRecording(localId);
    return;
  }
  // What it was to be put into when the page went away, holds.
  await updateManifest(localId, () => ({
    ...withoutFailure,
    attachmentTargetConfirmed: true,
    isFreshUpload: false,
  }));
  syncInBackground(localId);
}

/** Whether this device holds sound of his that the service doesn't have yet, that of other tabs included. */
export async function hasUnsentRecordings(userId: number): Promise<boolean> {
  const manifests = await getAllManifests().catch(() => []);
  return manifests.some(({ ownerId }) => ownerId === userId);
}

/** The user has deleted the moment: its sound would only bring it back. */
export async function discardRecordingsOfMoment(momentId: number): Promise<void> {
  for (const { localId, target, phase } of await getAllManifests())
    if (target?.momentId === momentId && phase !== 'CAPTURING') await discardSegmentedRecording(localId);
}

export async function discardSegmentedRecording(localId: string): Promise<void> {
  const manifest = await getManifest(localId);
  await forgetRecording(localId);
  if (manifest?.recordingUploadId && !manifest.asset) void abortRecordingUpload(manifest.recordingUploadId);
}

/** Also what another tab is recording, which hears of the sign-out and stops. */
async function clearSegmentedRecordings(userId: number, accessToken?: string): Promise<void> {
  endSegmentedOwner();
  const own = (await getAllManifests()).filter(({ ownerId }) => ownerId === userId);
  // The words that were heard live, too. A refused recording has had its minutes from them for long.
  const begun = own.filter(({ phase }) => phase !== 'FAILED').flatMap(({ target }) => target?.momentId ?? []);
  await Promise.all([
    discardMoments(userId, begun, accessToken),
    ...own.map(({ localId }) => forgetRecording(localId)),
  ]);
}
onSignOut(clearSegmentedRecordings);
