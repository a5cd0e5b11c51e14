// Finds the browser that the tests drive.
import fs from 'node:fs';
import path from 'node:path';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** The path of Chromium: PARLEVO_CHROMIUM, else the first one on PATH, else undefined. */
export function chromiumPath() {
  if (process.env.PARLEVO_CHROMIUM) return process.env.PARLEVO_CHROMIUM;
  const folders = (process.env.PATH ?? '').split(path.delimiter);
  return names
    .flatMap((name) => folders.map((folder) => path.join(folder, name)))
    .find((file) => fs.existsSync(file));
}
