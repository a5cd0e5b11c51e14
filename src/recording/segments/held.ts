// Which recordings this page works on, and for whom. Other tabs leave them alone until the page lets go of them, or dies.
import { takeFreeLock, type Release } from '../../core/util/locks';
import { createOwnerScope, type OwnerScope } from '../base/ownerScope';
import { forgetWaiting, noteWaiting } from '../base/waiting';

interface HeldRecording {
  release: Release;
  /** From the first sound until the recording is sealed, given up or deleted. */
  isCapturing: boolean;
  nextAttempt?: ReturnType<typeof setTimeout>;
}

const held = new Map<string, HeldRecording>();
/** Ends with his session. */
let owner: OwnerScope | undefined;

export const segmentedOwner = () => owner;

export function setSegmentedOwner(ownerId: number): OwnerScope {
  if (owner?.ownerId === ownerId && owner.alive()) return owner;
  owner?.end();
  owner = createOwnerScope(ownerId);
  return owner;
}

export function endSegmentedOwner(): void {
  owner?.end();
  owner = undefined;
}

/** False when another tab has it. */
export async function holdRecording(localId: string): Promise<boolean> {
  if (held.has(localId)) return true;
  const release = await takeFreeLock(`recording/${localId}`);
  if (release) held.set(localId, { release, isCapturing: false });
  return release !== undefined;
}

export const isHeld = (localId: string) => held.has(localId);

export const heldRecordings = () => [...held.keys()];

/** Whoever signs in next, in whatever tab, may go on with it. */
export function letGoOfRecording(localId: string): void {
  const recording = held.get(localId);
  clearTimeout(recording?.nextAttempt);
  noteWaiting(localId, undefined);
  held.delete(localId);
  recording?.release();
}

/** The session has ended. What is still being recorded follows as soon as it is sealed. */
export function letGoOfStoredRecordings(): void {
  for (const [localId, { isCapturing }] of held) if (!isCapturing) letGoOfRecording(localId);
  forgetWaiting();
}

export function noteCapture(localId: string, isCapturing: boolean): void {
  const recording = held.get(localId);
  if (recording) recording.isCapturing = isCapturing;
  if (!isCapturing && !owner?.alive()) letGoOfRecording(localId);
}

/** Takes the place of the attempt that was planned before. */
export function attemptIn(milliseconds: number, localId: string, attempt: () => void): void {
  const recording = held.get(localId);
  if (!recording) return;
  clearTimeout(recording.nextAttempt);
  recording.nextAttempt = setTimeout(attempt, milliseconds);
}

export function cancelAttempt(localId: string): void {
  clearTimeout(held.get(localId)?.nextAttempt);
}
