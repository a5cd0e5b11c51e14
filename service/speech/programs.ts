// Programs that may be on this machine or not, and may be installed while the service runs.
import fs from 'node:fs';
import path from 'node:path';

export function isInstalled(program: string): boolean {
  const folders = (process.env.PATH ?? '').split(path.delimiter);
  return folders.some((folder) => fs.existsSync(path.join(folder, program)));
}
