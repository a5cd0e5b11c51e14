// People speak, pause and go on. Whatever happened meanwhile, their lines lead to their words in the stored recording.
import {
  ALL_FORMATS,
  EncodedAudioPacketSource,
  EncodedPacketSink,
  FilePathSource,
  FilePathTarget,
  Input,
  Output,
  WebMOutputFormat,
} from 'mediabunny';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { bytesPerSecond } from '../speech/pcm';
import { openSound } from '../speech/sound';
import { startTestService, type TestService } from '../testing';
import { joinSegments } from '../uploads/joinSegments';
import { createRecorder, frameMs, readingSound } from './testing';

/**
 * Both the recorder and the stored files take their words from the start of this reading, so lines
 * and voices can be compared by time alone.
 */
const reading = 'service/speech/fixtures/reading.webm';
/**
 * A whole number of frames. The sent sound is cut at this length, and the stored one at the last
 * packet that begins before it.
 */
const spokenMs = 30 * frameMs;
const minute = 60_000;

interface Pause {
  ms: number;
  /** The page hears silence meanwhile. Else it stands still, and hears nothing. */
  isHeard?: boolean;
  /** What happens to the service's clock. */
  clockMs?: number;
  restarts?: boolean;
}

let service: TestService;
beforeAll(async () => {
  service = await startTestService({ accessTokenSeconds: 10_000 });
});
afterEach(() => vi.useRealTimers());
afterAll(() => service.close());

// A row with n pauses gives n + 1 passages, since words come before the first pause and after the
// last.
test.each<[string, ...Pause[]]>([
  ['a microphone that gives nothing', { ms: 15_000, isHeard: true }, { ms: 2 * minute, isHeard: true }],
  ['a phone call, and a browser that stands still', { ms: 5 * minute }, { ms: 20_000 }],
  ['a machine that sleeps', { ms: 30 * minute, clockMs: 30 * minute }],
  [
    'a clock that is put back, and forward again',
    { ms: 5 * minute, clockMs: -minute },
    { ms: 5 * minute, clockMs: minute },
  ],
  [
    'all of it, and a restart of the service',
    { ms: 12_000, isHeard: true },
    { ms: 2 * minute, clockMs: -minute, restarts: true },
    { ms: 20_000 },
  ],
])('words and sound keep in step through %s', async (_, ...pauses) => {
  const me = await service.signIn();
  const places = [0];
  // Pauses of 15,000 and 120,000 ms give the places 0, spokenMs + 15,000 and 2 * spokenMs +
  // 135,000.
  for (const { ms } of pauses) places.push(places.at(-1)! + spokenMs + ms);
  const recorder = createRecorder(await soundWith(places));
  // Reads the received events anew at each call, so polling sees lines that came since. While
  // there are none, their maximum is -Infinity and the polling goes on.
  const lines = () =>
    recorder.received.flatMap(({ event }) =>
      event.case === 'transcribe' && event.value.payload.case === 'segment'
        ? Number(event.value.payload.value.startMs)
        : [],
    );
  await recorder.connect(service, me);
  for (const [index, place] of places.entries()) {
    const { ms = 0, isHeard, clockMs, restarts } = pauses[index] ?? {};
    // A heard pause is sent as silence after the words. One that isn't heard is left out, and the
    // next passage begins further on in the sound.
    await recorder.send(place, place + spokenMs + (isHeard ? ms : 0));
    await expect.poll(() => Math.max(...lines())).toBeGreaterThan(place);
    // Only Date is replaced, so timers still run in real time. Date.now() may be shifted already,
    // so shifts add up: a minute back and then a minute forward ends at the true time.
    if (clockMs) vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + clockMs, shouldAdvanceTime: true });
    if (!restarts) continue;
    // The shared variable takes the new service, because store() and afterAll use it later.
    service = await service.restart();
    await recorder.connect(service, me);
  }

  const voices = await voicesIn(await store(places));
  expect(voices).toHaveLength(places.length);
  // Each voice is held against its nearest line, and the worst distance counts. Passages are at
  // least 12 s apart, so a neighbour's line can't stand in for one that drifted.
  const distances = voices.map((voice) => Math.min(...lines().map((line) => Math.abs(line - voice))));
  expect(Math.max(...distances)).toBeLessThan(500);
});

/** The same words at each of these places, and silence between them. */
async function soundWith(places: readonly number[]): Promise<Buffer> {
  const bytesIn = (ms: number) => (ms / 1000) * bytesPerSecond;
  const spoken = (await readingSound()).subarray(0, bytesIn(spokenMs));
  // Zero bytes are silence, so nothing is heard but the passages copied in below.
  const sound = Buffer.alloc(bytesIn(places.at(-1)! + spokenMs));
  for (const place of places) spoken.copy(sound, bytesIn(place));
  return sound;
}

/** As a browser records and the service joins it, two passages a segment. */
async function store(places: readonly number[]): Promise<string> {
  const folder = service.settings.dataFolder;
  const segments = [];
  // Three places give segment-0 with the first two and segment-2 with the last alone. Places in a
  // file count from its own start, and startMs leads back to the recording.
  for (let first = 0; first < places.length; first += 2) {
    const startMs = places[first]!;
    const file = path.join(folder, `segment-${first}.webm`);
    await record(
      places.slice(first, first + 2).map((place) => place - startMs),
      file,
    );
    segments.push({ file, startMs });
  }
  const joined = path.join(folder, 'joined.webm');
  await joinSegments(segments, joined);
  return joined;
}

/** Where the microphone gives nothing, the file has a gap. */
async function record(places: readonly number[], file: string): Promise<void> {
  const input = new Input({ formats: ALL_FORMATS, source: new FilePathSource(reading) });
  const track = (await input.getPrimaryAudioTrack())!;
  const decoderConfig = (await track.getDecoderConfig())!;
  const output = new Output({ format: new WebMOutputFormat(), target: new FilePathTarget(file) });
  const sound = new EncodedAudioPacketSource('opus');
  output.addAudioTrack(sound);
  await output.start();
  for (const place of places)
    for await (const packet of new EncodedPacketSink(track).packets()) {
      // The encoded sound stays as it is and only moves in time. A start below zero becomes 0, so
      // no packet lands before its place.
      const timestamp = Math.max(0, packet.timestamp) + place / 1000;
      if (packet.timestamp * 1000 < spokenMs) await sound.add(packet.clone({ timestamp }), { decoderConfig });
    }
  await output.finalize();
  input.dispose();
}

/** Where somebody begins to speak after a pause. */
async function voicesIn(file: string): Promise<number[]> {
  const voices: number[] = [];
  let samples = 0;
  // Lets the first loud sample count as a beginning, however early it comes.
  let lastLoud = -Infinity;
  for await (const block of (await openSound(file)).blocks)
    for (const value of block) {
      samples += 1;
      if (Math.abs(value) < 3000) continue;
      // At 16 samples a millisecond, 32,000 are 2 s. Shorter breaks belong to the same voice. A
      // voice that begins at sample 480,000 is noted at 30,000 ms.
      if (samples - lastLoud > 32_000) voices.push(samples / 16);
      lastLoud = samples;
    }
  return voices;
}
