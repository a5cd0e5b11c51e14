// Which moments the user has named: lists show his title, and not what the minutes are called. What he renamed on this device is
// noted; on another one the title itself tells.
import type { MomentRecord } from '../../api/records/moment';
import { readStoredJson, writeStoredJson } from '../../core/util/storage';
import { isMadeUpTitle } from './defaultTitle';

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

export function hasChosenTitle({ id, title }: Pick<MomentRecord, 'id' | 'title'>): boolean {
  return renamedMoments().includes(id) || !isMadeUpTitle(title);
}

export function noteChosenTitle(momentId: number, isChosen: boolean): void {
  // Another tab may have added to it.
  renamed = undefined;
  if (renamedMoments().includes(momentId) === isChosen) return;
  const others = renamedMoments().filter((id) => id !== momentId);
  renamed = isChosen ? [momentId, ...others].slice(0, mostMoments) : others;
  writeStoredJson(storageKey, renamed);
}
