// The folder that holds everything, and the secret from which all signing keys come.
import { createHmac, randomBytes } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { StartError } from './errors';

export type KeyPurpose =
  'access token' | 'refresh token' | 'verification code' | 'known browser' | 'object store';

export type SigningKeys = (purpose: KeyPurpose) => Buffer;

const secretBytes = 32;

export function openDataFolder(folder: string): SigningKeys {
  try {
    fs.mkdirSync(folder, { recursive: true, mode: 0o700 });
    const secret = readOrMakeSecret(path.join(folder, 'signing-key'));
    return (purpose) => createHmac('sha256', secret).update(purpose).digest();
  } catch (error) {
    if (error instanceof StartError) throw error;
    throw new StartError(`Parlevo can't write to its data folder ${folder}: ${(error as Error).message}`);
  }
}

function readOrMakeSecret(file: string): Buffer {
  if (!fs.existsSync(file)) writeFileSafely(file, randomBytes(secretBytes).toString('hex'));
  const secret = Buffer.from(fs.readFileSync(file, 'utf8'), 'hex');
  if (secret.length !== secretBytes)
    throw new StartError(`${file} is damaged. Delete it to make a new one; everyone then signs in again.`);
  // An unwritable folder that holds a key from earlier days would otherwise fail at the first write only.
  fs.accessSync(path.dirname(file), fs.constants.W_OK);
  return secret;
}

/** Either the whole file is there after a crash or nothing. Only this user can read it. */
function writeFileSafely(file: string, content: string): void {
  const unfinished = `${file}.new`;
  const handle = fs.openSync(unfinished, 'w', 0o600);
  fs.writeSync(handle, content);
  fs.fsyncSync(handle);
  fs.closeSync(handle);
  fs.renameSync(unfinished, file);
  syncFolder(path.dirname(file));
}

/** A new name in a folder is itself something that must reach the disk. */
export function syncFolder(folder: string): void {
  if (process.platform === 'win32') return;
  const handle = fs.openSync(folder, 'r');
  fs.fsyncSync(handle);
  fs.closeSync(handle);
}
