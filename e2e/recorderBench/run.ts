// What the recorder costs, and what it loses: npm run bench:recorder
// Everything happens in a real browser with a speaking microphone, against a service of its own.
import os from 'node:os';
import { benchKills } from './kills';
import { benchLongRecording } from './longRecording';
import { benchLostConnection } from './lostConnection';
import { benchMp3 } from './mp3';
import { printFigure, type Figure } from '../support/figures';
import { beginningOf, realSpeech } from './realSpeech';
import { benchSpeech, spokenMs } from './speech';
import { benchStoredRecording } from './storedRecording';
import { withStudio } from './studio';
import { benchTranscription } from './transcription';

const killingMs = 150_000;
/** So that three minutes have the segments of three hours. A recorder delivers its sound once a second. */
const shortSegmentSeconds = 0.9;

const began = Date.now();
let isMet = true;

function report(figures: readonly Figure[]): void {
  figures.forEach(printFigure);
  isMet &&= figures.every((figure) => figure.isMet !== false);
}

const cores = os.availableParallelism();
const load = () => os.loadavg()[0]!.toFixed(0);
console.log(`${cores} cores, ${load()} programs at work before the first measure\n`);

const speech = await realSpeech();
const { figures, minute } = await benchSpeech(beginningOf(speech, spokenMs));
report(figures);
report(await benchTranscription(speech, minute));
await withStudio({ segmentSeconds: shortSegmentSeconds }, async (studio) => {
  report(await benchMp3(studio));
  report(await benchStoredRecording(studio, minute));
  // These mostly wait for people who speak.
  await Promise.all([
    benchLongRecording(studio).then(report),
    benchKills(studio, killingMs).then(report),
    benchLostConnection(studio).then((figure) => report([figure])),
  ]);
});
console.log(`\n${Math.round((Date.now() - began) / 1000)} s, ${load()} programs at work at the end`);
process.exit(isMet ? 0 : 1);
