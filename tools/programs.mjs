// Finds programs as a shell does.
import fs from 'node:fs';
import path from 'node:path';

/** The path of the first of these names that is on PATH, else undefined. */
export function findProgram(...names) {
  const folders = (process.env.PATH ?? '').split(path.delimiter);
  return names
    .flatMap((name) => folders.map((folder) => path.join(folder, name)))
    .find((file) => fs.existsSync(file));
}
