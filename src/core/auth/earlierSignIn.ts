// Whether anybody has ever signed in in this browser: who hasn't is greeted as a newcomer. Says nothing of who it was.
import { readStored, writeStored } from '../util/storage';

const key = 'parlevo.signed_in_before';

export function hasSignedInBefore(): boolean {
  return readStored(key) !== null;
}

export function rememberSignIn(): void {
  writeStored(key, 'yes');
}
