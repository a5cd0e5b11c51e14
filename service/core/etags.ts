// Etags tell whether two copies are the same: of what somebody is about to change, and of what a browser has kept.
import { createHash, randomBytes } from 'node:crypto';
import { Failure } from './errors';

/** For a new row, and again at every change of it. */
export function newEtag(): string {
  return randomBytes(9).toString('base64url');
}

/** A change made on top of an outdated copy must not undo what somebody else changed. `code` is the one that the client knows for this kind of row, such as "CONFERENCE_ETAG_MISMATCH". */
export function checkEtag(expected: string, current: string, code: string): void {
  if (expected !== current)
    throw new Failure('conflict', code, 'This was changed elsewhere. Reload it and try again.');
}

/** For the `etag` header: the same content always has the same. */
export function etagOfContent(content: string | Uint8Array): string {
  return `"${createHash('sha256').update(content).digest('base64url').slice(0, 20)}"`;
}
