// Which moments the user has renamed on this device: lists show his title, and no longer what the minutes are called.
import { readStoredJson, writeStoredJson } from '../../core/util/storage';

const storageKey = 'parlevo.renamed-moments';
const mostMoments = 1000;

/** Newest first. Lists ask for each of their rows, so it is read only before it changes. */
let renamed: number[] | undefined;

function renamedMoments(): number[] {
  if (!renamed) {
    const stored = readStoredJson(storageKey);
    renamed = Array.isArray(stored) ? stored.filter(Number.isSafeInteger) : [];
  }
  return renamed;
}

export function hasChosenTitle(momentId: number): boolean {
  return renamedMoments().includes(momentId);
}

export function noteChosenTitle(momentId: number, isChosen: boolean): void {
  // Another tab may have added to it.
  renamed = undefined;
  if (hasChosenTitle(momentId) === isChosen) return;
  const others = renamedMoments().filter((id) => id !== momentId);
  renamed = isChosen ? [momentId, ...others].slice(0, mostMoments) : others;
  writeStoredJson(storageKey, renamed);
}
