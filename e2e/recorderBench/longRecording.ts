// As many segments as three hours have, in three minutes: what they leave in the page's memory, and how they sound joined.
import { writeFile } from 'node:fs/promises';
import path from 'node:path';
import type { CDPSession } from '@playwright/test';
import { startRecording, stopRecording } from '../support/equipment';
import { compareSound } from './compareSound';
import { seconds, type Figure } from '../support/figures';
import { download, soundsOf, type Studio } from './studio';

const segments = 180;
/**
 * 180 / 30 makes six waits of 30 s, and with the look at the very beginning seven measurements.
 */
const segmentsBetweenLooks = 30;
const megabyte = 1024 * 1024;
const arrivalLimitMs = 60_000;
/** From here on, the service puts sound and clock together again. */
const mostDriftMs = 250;

/** The studio's segments last a second. */
export async function benchLongRecording(studio: Studio): Promise<Figure[]> {
  const visitor = await studio.enter();
  const { page, context } = visitor;
  const session = await context.newCDPSession(page);
  await startRecording(page);
  // A second recorder listens to the same microphone. It begins somewhat later than the page's
  // own, which compareSound bears: it searches the first shift within 1.5 s and afterwards counts
  // only changes.
  await page.evaluate(() => {
    const recorder = new MediaRecorder(window.watched.microphone!, { mimeType: 'audio/webm;codecs=opus' });
    const whole = new Promise<Blob>((resolve) => {
      recorder.addEventListener('dataavailable', ({ data }) => resolve(data));
    });
    // Without a time slice, the data comes in one piece after stop, so the first dataavailable
    // holds everything.
    recorder.start();
    // The recorder can't leave the page, so a function on window keeps it within reach of the
    // later evaluate. It stops first, then hands out the promise that this fulfils.
    Object.assign(window, { stopWhole: () => (recorder.stop(), whole) });
  });
  const heaps: number[] = [];
  for (let look = 0; look <= segments / segmentsBetweenLooks; look++) {
    // oxlint-disable-next-line no-await-in-loop
    if (look > 0) await page.waitForTimeout(segmentsBetweenLooks * 1000);
    // oxlint-disable-next-line no-await-in-loop
    heaps.push(await memoryOf(session));
  }
  // Only what can be serialised comes back from the page, so the blob travels as base64. The text
  // grows byte by byte, since that many bytes as arguments of a single call could exceed the
  // engine's limit.
  const whole = await page.evaluate(async () => {
    const { stopWhole } = window as unknown as { stopWhole(): Promise<Blob> };
    const bytes = new Uint8Array(await (await stopWhole()).arrayBuffer());
    let text = '';
    for (const byte of bytes) text += String.fromCharCode(byte);
    return btoa(text);
  });
  // Taken only now, so that fetching the whole recording doesn't count as time to arrival. The
  // page's own recorder runs on meanwhile and is a little longer at the end.
  const stoppedAt = Date.now();
  await stopRecording(page);
  let recordings: string[] = [];
  // Looks come 200 ms apart, so the measured arrival can be late by that much and the time of one
  // request.
  while (recordings.length === 0) {
    if (Date.now() - stoppedAt > arrivalLimitMs) throw new Error('The long recording did not arrive');
    // oxlint-disable-next-line no-await-in-loop
    await page.waitForTimeout(200);
    // oxlint-disable-next-line no-await-in-loop
    recordings = await soundsOf(studio, visitor);
  }
  const arrivedMs = Date.now() - stoppedAt;
  await context.close();

  const wholeFile = path.join(studio.service.settings.dataFolder, 'whole.webm');
  await writeFile(wholeFile, Buffer.from(whole, 'base64'));
  // The order matters: the joined one comes first, and a positive drift means that its end lies
  // later than in the whole.
  const sound = await compareSound(await download(studio, recordings[0]!), wholeFile);
  // Last look minus first, not the highest: 12 MB at first and 19 MB at last give +7.0, whatever
  // lay between. The single looks are printed beside it.
  const growth = (heaps.at(-1)! - heaps[0]!) / megabyte;
  return [
    {
      name: `Page memory after ${segments} segments, as in 3 hours`,
      measured: `${growth >= 0 ? '+' : ''}${growth.toFixed(1)} MB (${heaps.map((heap) => (heap / megabyte).toFixed(0)).join(' ')})`,
      aim: 'under 10 MB more',
      isMet: growth < 10,
    },
    {
      name: `Drift of the joined sound over ${segments} segments`,
      measured: `${sound.driftMs.toFixed(0)} ms, never more than ${sound.largestStepMs.toFixed(0)} ms at once`,
      aim: `at most ${mostDriftMs} ms`,
      isMet: Math.abs(sound.driftMs) <= mostDriftMs,
    },
    {
      name: '  seams that crack; voice missing at all seams',
      measured: `${sound.cracks}; ${sound.missingMs} ms of ${seconds(sound.seconds * 1000)}`,
      aim: '0; under 10 ms a seam',
      isMet: sound.cracks === 0 && sound.missingMs < 10 * segments,
    },
    {
      name: `  from stop to its arrival, ${segments} segments joined`,
      measured: seconds(arrivedMs),
      aim: '',
    },
  ];
}

/** Of scripts and their buffers, without what this bench itself has noted. */
async function memoryOf(session: CDPSession): Promise<number> {
  // The lists are emptied in place, not replaced, so whoever holds them goes on writing into the
  // same ones. Left full, they would grow with the recording and look like its memory.
  await session.send('Runtime.evaluate', {
    expression: `
      for (const { sent } of watched.connections) sent.length = 0;
      for (const list of ['blocks', 'longScripts', 'beginnings', 'screens']) watched[list].length = 0;`,
  });
  // Has to come before the measurement, or garbage not yet collected would count as growth.
  await session.send('HeapProfiler.collectGarbage');
  const usage = (await session.send('Runtime.getHeapUsage')) as {
    usedSize: number;
    backingStorageSize?: number;
  };
  // The contents of array buffers lie outside the script heap and are reported separately; where
  // the browser doesn't say, they count as 0.
  return usage.usedSize + (usage.backingStorageSize ?? 0);
}
