// Somebody speaks for four minutes: what the page has to do meanwhile, how soon words and moment come, and how many words are
// right.
import { fromBinary } from '@bufbuild/protobuf';
import type { Browser, Page } from '@playwright/test';
import {
  RealtimeTranscribeRequestType as RequestType,
  StreamRealtimeTranscribeRequestSchema,
} from '../../src/schema/gen/parlevo/v1/realtime_transcribe_pb';
import { startRecording, stopRecording } from '../support/equipment';
import { median, ms, percentile, seconds, type Figure } from '../support/figures';
import type { RealSpeech } from './realSpeech';
import { withStudio } from './studio';
import { loudness, pauseMs } from './watcher';
import { wordsOnScreen } from './wordsOnScreen';

/**
 * Lets a page record a long speech, then turns what the page's watcher noted into figures with
 * their aims. After settledMs a browser trace covers half a minute, and the rest of recordedMs
 * runs out before the notes are copied. Then the first minute is read from the browser's database.
 * The stop comes last, because the wait for the saved text is a figure of its own.
 */
export const spokenMs = 230_000;
/** The last words have their time, too. */
const recordedMs = spokenMs + 8000;
/** The page has opened, and its code is warm. */
const settledMs = 5000;
/**
 * Lies within the recording: 5 s of settling and 30 s of trace leave about 203 s of the 238 s.
 */
const tracedMs = 30_000;
/**
 * Turns counts of samples into milliseconds, for the microphone's sound and for the sound on the
 * line: 4000 samples are 250 ms.
 */
const liveSamplesPerMs = 16;

/** Also answers the first minute as it was recorded, for the benches that need many. */
export async function benchSpeech({
  samples,
  words,
}: RealSpeech): Promise<{ figures: Figure[]; minute: Buffer }> {
  return withStudio({ microphone: samples }, async (studio) => {
    const { page } = await studio.enter();
    await startRecording(page);
    const began = Date.now();
    await page.waitForTimeout(settledMs);
    const ownMs = await blockCosts(studio.browser, page);
    // Subtracts what settling and the trace have used, however long the trace took to start and
    // stop.
    await page.waitForTimeout(recordedMs - (Date.now() - began));
    // The notes have to survive the way out of the page: stream and sockets stay behind, and
    // messages become plain arrays of numbers, which heardIn turns back into bytes.
    const watched = await page.evaluate(() => ({
      ...window.watched,
      microphone: undefined,
      connections: [],
      sent: window.watched.connections.flatMap(({ sent }) =>
        sent.map(({ at, message }) => ({ at, message: [...message] })),
      ),
    }));
    // After the look at the page: reading it keeps the page busy.
    const minute = await firstMinute(page);
    const settledAt = watched.startedAt! + settledMs;
    const saved = await untilSaved(page);

    const wallMs = watched.blocks.filter(({ at }) => at > settledAt).map(({ tookMs }) => tookMs);
    const long = watched.longScripts.filter(({ at }) => at > settledAt);
    // The watcher may note a beginning a little after the frame has left, so a frame up to 250 ms
    // earlier still counts.
    const frameDelays = delaysOf(watched.beginnings, heardIn(watched.sent), -pauseMs);
    // Samples are 16-bit integers and loudness is a share of full scale: 0.05 * 32,768 = 1638.4.
    const firstVoice = samples.findIndex((sample) => Math.abs(sample) > loudness * 32_768);
    // Goes back by the silence before the first voice. If sample 8000 is the first loud one, the
    // words' zero lies 500 ms before the first beginning.
    const beganAt = watched.beginnings[0]! - firstVoice / liveSamplesPerMs;
    const figures = [
      {
        name: 'Page thread per block of sound, its own time',
        measured: `p95 ${ms(percentile(ownMs, 95))}, median ${ms(median(ownMs))} (${ownMs.length} blocks)`,
        aim: 'p95 under 1 ms',
        isMet: percentile(ownMs, 95) < 1,
      },
      {
        name: '  by the clock, other programs included',
        measured: `p95 ${ms(percentile(wallMs, 95))}, median ${ms(median(wallMs))}`,
        aim: '',
      },
      {
        name: 'Scripts that kept the page busy for 50 ms, in 4 min',
        measured: [`${long.length}`, ...long.map(({ name, tookMs }) => `${name} ${ms(tookMs)}`)].join(', '),
        aim: 'none',
        isMet: long.length === 0,
      },
      {
        name: 'From a sound to its frame on the line',
        measured: `p95 ${ms(percentile(frameDelays, 95))}, median ${ms(median(frameDelays))} (${frameDelays.length})`,
        aim: 'p95 under 400 ms',
        isMet: percentile(frameDelays, 95) < 400,
      },
      ...wordsOnScreen(words, beganAt, watched.screens),
      {
        name: 'From stop to the moment, after 4 min',
        measured: seconds(saved),
        aim: 'under 3 s',
        isMet: saved < 3000,
      },
    ];
    return { figures, minute };
  });
}

/** What the thread itself spent on each block, by the browser's trace. */
async function blockCosts(browser: Browser, page: Page): Promise<number[]> {
  await browser.startTracing(page, { categories: ['devtools.timeline'] });
  await page.waitForTimeout(tracedMs);
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString()) as {
    traceEvents: { name: string; tdur?: number; args: { data?: { functionName?: string } } }[];
  };
  // The watcher's handler is found by its function name. tdur counts the thread's own time in
  // microseconds, hence the division by 1000.
  return traceEvents
    .filter(({ name, args }) => name === 'FunctionCall' && args.data?.functionName === 'takeSoundBlock')
    .map(({ tdur = NaN }) => tdur / 1000);
}

/**
 * Reads the parts while the recording still runs. getAll answers them in the order of their keys,
 * and base64 carries the bytes through evaluate.
 */
async function firstMinute(page: Page): Promise<Buffer> {
  const base64 = await page.evaluate(async () => {
    const opening = indexedDB.open('parlevo-segmented-recordings');
    const database = await new Promise<IDBDatabase>((resolve) => {
      opening.onsuccess = () => resolve(opening.result);
    });
    const reading = database.transaction('parts').objectStore('parts').getAll();
    const parts = await new Promise<{ sequence: number; bytes: ArrayBuffer }[]>((resolve) => {
      reading.onsuccess = () => resolve(reading.result);
    });
    database.close();
    const first = parts.filter(({ sequence }) => sequence === 1).map(({ bytes }) => bytes);
    const bytes = new Uint8Array(await new Blob(first).arrayBuffer());
    return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
  });
  return Buffer.from(base64, 'base64');
}

/**
 * The clock starts before the stop is pressed, so the time stopRecording takes is part of the
 * figure.
 */
async function untilSaved(page: Page): Promise<number> {
  const stoppedAt = performance.now();
  await stopRecording(page);
  await page.getByText('Saved to timeline, summarizing', { exact: false }).first().waitFor();
  return performance.now() - stoppedAt;
}

/** When the frame was sent in which somebody begins to speak. */
function heardIn(sent: readonly { at: number; message: number[] }[]): number[] {
  const beginnings: number[] = [];
  // Kept from frame to frame, since a pause may span several of them.
  let quietSamples = 0;
  for (const { at, message } of sent) {
    const request = fromBinary(StreamRealtimeTranscribeRequestSchema, Uint8Array.from(message));
    if (request.type !== RequestType.AUDIO) continue;
    // The slice gives the sound a buffer of its own; the buffer behind a view could hold the rest
    // of the message, too.
    for (const sample of new Int16Array(request.audio.slice().buffer)) {
      if (Math.abs(sample) / 32_768 <= loudness) {
        quietSamples += 1;
        continue;
      }
      if (quietSamples > pauseMs * liveSamplesPerMs) beginnings.push(at);
      quietSamples = 0;
    }
  }
  return beginnings;
}

/** How long after each event the next of the others came, as long as it came before the next event. */
function delaysOf(events: readonly number[], others: readonly number[], earliestMs: number): number[] {
  // Events at 1000 and 5000, others at 900 and 5100, earliestMs -250: the first window runs from
  // 750 to 4750 and gives -100, the second gives 100. An event without a match adds nothing.
  return events.flatMap((event, index) => {
    const next = events[index + 1] ?? Infinity;
    const other = others.find((at) => at >= event + earliestMs && at < next + earliestMs);
    return other === undefined ? [] : [other - event];
  });
}
