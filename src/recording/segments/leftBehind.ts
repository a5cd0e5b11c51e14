// Recordings that lie on this device without anybody working on them: their page was closed, or died, or their owner's session
// has ended. They are taken up when he is back, and deleted when he says so.
import { onSignOut, onUserLoaded } from '../../core/auth/userHooks';
import { reportRuntimeError } from '../../core/errors/report';
import { onSessionReset } from '../../core/session/generation';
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
import { withoutFailure, type RecordingManifest } from './manifest';
import { sealRescued } from './rescue';
import { forgetRecording, syncInBackground } from './sync';

/** A recording that the service refuses, its owner may still want to save by other means. */
const refusedLifeMs = 30 * 24 * 60 * 60_000;

export function installSegmentedRecordings(): void {
  onUserLoaded((userId) => void resumeSegmentedRecordingsForUser(userId));
  onSignOut(clearSegmentedRecordings);
  onSessionReset(letGoOfStoredRecordings);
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
  for (const manifest of manifests) {
    const { localId, ownerId, phase } = manifest;
    if (!owner.alive()) return;
    if (ownerId !== owner.ownerId || isHeld(localId) || (phase === 'FAILED' && !withRefused)) continue;
    if (!(await holdRecording(localId))) continue;
    try {
      await takeUp(manifest);
    } catch (failure) {
      // A disk without room, for example: the others come all the same, and this one when the user is back.
      reportRuntimeError(failure);
      letGoOfRecording(localId);
    }
  }
}

async function takeUp({ localId, phase, createdAt }: RecordingManifest): Promise<void> {
  const isGivenUp = phase === 'FAILED' && createdAt < Date.now() - refusedLifeMs;
  if (isGivenUp || !(await sealRescued(localId))) {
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

/** Whether signing out would delete sound that the service doesn't have yet, whoever recorded it. */
export async function hasUnsentRecordings(): Promise<boolean> {
  const manifests = await getAllManifests().catch(() => []);
  return manifests.length > 0;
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

/** What another tab is recording stays: that tab hears of the sign-out, and puts it away for its owner. */
async function clearSegmentedRecordings(): Promise<void> {
  endSegmentedOwner();
  const clear = async ({ localId, phase }: RecordingManifest) => {
    const isRecorded = phase === 'CAPTURING' || phase === 'STOPPING';
    if (!isRecorded || (await holdRecording(localId))) await forgetRecording(localId);
  };
  await Promise.all((await getAllManifests()).map(clear));
}
