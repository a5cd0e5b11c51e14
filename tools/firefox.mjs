// Finds the browser of the one test that isn't driven in Chromium.
import { findProgram } from './programs.mjs';

/** The path of Firefox: PARLEVO_FIREFOX, else the first one on PATH, else undefined. */
export function firefoxPath() {
  return process.env.PARLEVO_FIREFOX || findProgram('firefox-esr', 'firefox');
}
