// What the user thinks of a moment. It stays on this device.
import { readStoredJson, writeStoredJson } from '../../../core/util/storage';

export interface MomentReaction {
  /** 1 likes it, -1 doesn't. */
  vote: 1 | 0 | -1;
  fav: boolean;
}

const keyOf = (momentId: number) => `parlevo.moment_reaction.${momentId}`;

export function readMomentReaction(momentId: number): MomentReaction {
  return { vote: 0, fav: false, ...(readStoredJson(keyOf(momentId)) as Partial<MomentReaction> | null) };
}

export function writeMomentReaction(momentId: number, reaction: MomentReaction): void {
  writeStoredJson(keyOf(momentId), reaction);
}
