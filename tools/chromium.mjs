// Finds the browser that the tests drive.
import { findProgram } from './programs.mjs';

/**
 * The path of Chromium: PARLEVO_CHROMIUM, else the first one on PATH, else undefined. The one without a window needs half the
 * processor time.
 */
export function chromiumPath() {
  return (
    process.env.PARLEVO_CHROMIUM ||
    findProgram(
      'chromium-headless-shell',
      'chromium',
      'chromium-browser',
      'google-chrome',
      'google-chrome-stable',
    )
  );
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

/** For whole pages: without WebGL, which costs half a core a browser and is tested piece by piece. */
export const pageLaunch = { ...chromiumLaunch, args: [...chromiumLaunch.args, '--disable-gpu'] };
