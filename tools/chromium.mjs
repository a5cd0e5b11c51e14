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

/** How every test starts it: with a made-up microphone that needs no permission, and a GPU drawn in software. */
export const chromiumLaunch = {
  executablePath: chromiumPath(),
  args: [
    '--use-fake-device-for-media-stream',
    '--use-fake-ui-for-media-stream',
    '--enable-unsafe-swiftshader',
    '--autoplay-policy=no-user-gesture-required',
    '--disable-background-networking',
  ],
};
