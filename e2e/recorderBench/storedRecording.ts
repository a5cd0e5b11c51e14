// Three hours that were recorded without a network lie on the device: how quickly each minute was stored, and how quickly all
// of them reach the service once their owner is back.
import type { Page } from '@playwright/test';
import type * as database from '../../src/recording/segments/database';
import type * as manifests from '../../src/recording/segments/manifest';
import type * as rescue from '../../src/recording/segments/rescue';
import { serveSources } from '../support/sources';
import { median, ms, percentile, seconds, type Figure } from '../support/figures';
import type { Studio } from './studio';

/**
 * Stores copies of one recorded minute in a page's database, then opens the app and times the
 * requests that bring them to the service. This happens twice, each time for a new user: first
 * with 180 segments on an unthrottled line, then with five on a line held to 1 Mbit/s. The sources
 * server must stay up while store imports the recorder's modules from it, and is closed even if a
 * measure fails.
 */
const threeHours = 180;
const slowSegments = 5;
const slowMegabits = 1;
/**
 * One part for each second: store gives every part a span of 1000 ms.
 */
const partsOfMinute = 60;
const uploadLimitMs = 180_000;

/** @param minute as a browser has recorded it */
export async function benchStoredRecording(studio: Studio, minute: Buffer): Promise<Figure[]> {
  const sources = await serveSources(studio.service.origin);
  try {
    const fast = await upload(studio, sources.origin, minute, threeHours);
    const slow = await upload(studio, sources.origin, minute, slowSegments, slowMegabits);
    // Five segments of 500,000 bytes in 25 s are 100,000 bytes a second, which is 80 % of 1
    // Mbit/s.
    const lineShare = (slow.bytesPerSecond * 8) / (slowMegabits * 1e6);
    const { storedMs } = fast;
    return [
      {
        name: `End of a minute on the disk, ${threeHours} in a row`,
        measured: `p95 ${ms(percentile(storedMs, 95))}, median ${ms(median(storedMs))}`,
        aim: 'p95 under 50 ms',
        isMet: percentile(storedMs, 95) < 50,
      },
      {
        name: 'From the sign-in to the first upload of 3 hours',
        measured: ms(fast.firstCallMs),
        aim: 'within 1 s',
        isMet: fast.firstCallMs < 1000,
      },
      {
        name: `Upload of ${threeHours} minutes, on this machine`,
        measured: `${fast.segmentsPerSecond.toFixed(1)} segments a second`,
        aim: 'at least 10',
        isMet: fast.segmentsPerSecond >= 10,
      },
      {
        name: `Upload of ${slowSegments} minutes at ${slowMegabits} Mbit/s`,
        measured: `${Math.round(lineShare * 100)} % of the line, ${seconds(slow.tookMs)}`,
        aim: 'at least 85 %',
        isMet: lineShare >= 0.85,
      },
    ];
  } finally {
    await sources.close();
  }
}

async function upload(studio: Studio, sources: string, minute: Buffer, segments: number, megabits?: number) {
  const { page, context } = await studio.enter();
  const ownerId = await ownerOf(page);
  // No page of its own may begin with the upload before everything is stored.
  await page.goto('/objects/none');
  // The function runs in the page and can use nothing from this module, so its input comes as
  // plain values, the minute as base64.
  const storedMs = await page.evaluate(store, {
    sources,
    ownerId,
    segments,
    parts: partsOfMinute,
    minute: minute.toString('base64'),
  });
  // Slowed down after storing, just for the upload: 1 Mbit/s becomes 125,000 bytes a second, and
  // -1 leaves downloads without a limit.
  if (megabits) {
    const session = await context.newCDPSession(page);
    const bytesPerSecond = (megabits * 1e6) / 8;
    await session.send('Network.enable');
    await session.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: 20,
      downloadThroughput: -1,
      uploadThroughput: bytesPerSecond,
    });
  }
  // These waits begin before the page is opened, so that no early request is missed. Each notes
  // its time on arrival, so the order in which they are awaited below makes no difference.
  const userLoaded = page.waitForResponse((answer) => answer.url().endsWith('/users/me')).then(Date.now);
  const firstCall = page.waitForRequest((call) => call.url().includes('/recording-uploads')).then(Date.now);
  const firstPost = page.waitForRequest((call) => call.url().includes('segments:initiate')).then(Date.now);
  const finalized = page
    .waitForRequest((call) => call.url().endsWith(':finalize'), { timeout: uploadLimitMs })
    .then(Date.now);
  await page.goto('/');
  // Ends when the call to finalize goes out; the service's work on that call is not included.
  const tookMs = (await finalized) - (await firstPost);
  const firstCallMs = (await firstCall) - (await userLoaded);
  await context.close();
  return {
    storedMs,
    firstCallMs,
    tookMs,
    segmentsPerSecond: (segments * 1000) / tookMs,
    bytesPerSecond: (segments * minute.length * 1000) / tookMs,
  };
}

/**
 * Listens before the reload, because the answer with the user's id comes while the page loads.
 */
async function ownerOf(page: Page): Promise<number> {
  const answer = page.waitForResponse((response) => response.url().endsWith('/users/me'));
  await page.reload();
  return Number((await (await answer).json()).user.id);
}

/** With the recorder's own code. Answers how long the end of each segment has taken. */
async function store(given: {
  sources: string;
  ownerId: number;
  segments: number;
  parts: number;
  minute: string;
}): Promise<number[]> {
  // Imports at run time, inside the page. The type imports at the top of the file describe these
  // modules without loading them.
  const load = (name: string) =>
    import(/* @vite-ignore */ `${given.sources}/src/recording/segments/${name}.ts`);
  const { addManifest, putParts, putSegments, updateManifest } = (await load('database')) as typeof database;
  const { newManifest } = (await load('manifest')) as typeof manifests;
  const { segmentOfParts } = (await load('rescue')) as typeof rescue;
  const fallback = {
    title: 'Three hours',
    occurredAt: new Date().toISOString(),
    idempotencyKey: 'three-hours',
  };
  const manifest = newManifest({
    ownerId: given.ownerId,
    filename: 'recording.webm',
    mimeType: 'audio/webm;codecs=opus',
    target: { fallback },
  });
  const { localId } = manifest;
  await addManifest(manifest);
  const minute = Uint8Array.from(atob(given.minute), (character) => character.charCodeAt(0));
  // Rounded up so that the parts cover the whole minute: 500,001 bytes make 59 parts of 8334 and a
  // last one of 8295.
  const partBytes = Math.ceil(minute.length / given.parts);
  const storedMs: number[] = [];
  for (let sequence = 1; sequence <= given.segments; sequence++) {
    // Sequences count from 1 and offsets from 0: segment 3 runs from 120,000 to 180,000 ms.
    const startOffsetMs = (sequence - 1) * 60_000;
    const parts = Array.from({ length: given.parts }, (_, index) => ({
      localId,
      sequence,
      part: index + 1,
      startOffsetMs,
      endOffsetMs: startOffsetMs + (index + 1) * 1000,
      bytes: minute.slice(index * partBytes, (index + 1) * partBytes).buffer,
    }));
    // While people speak, this has happened second by second.
    // oxlint-disable-next-line no-await-in-loop
    await putParts(localId, parts);
    // oxlint-disable-next-line no-await-in-loop
    const segment = (await segmentOfParts(localId, sequence))!;
    // The clock covers what the end of a minute costs: storing the last part, here once more, and
    // the finished segment. Putting the segment together has happened before.
    const began = performance.now();
    // oxlint-disable-next-line no-await-in-loop
    await putParts(localId, parts.slice(-1));
    // oxlint-disable-next-line no-await-in-loop
    await putSegments(localId, [segment]);
    storedMs.push(performance.now() - began);
  }
  // Comes after the loop, when the segments it counts are stored: 180 of them last 10,800,000 ms.
  await updateManifest(localId, () => ({
    expectedSegmentCount: given.segments,
    durationMs: given.segments * 60_000,
  }));
  return storedMs;
}
