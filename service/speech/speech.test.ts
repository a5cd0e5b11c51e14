import { expect, onTestFinished, test, vi } from 'vitest';
import { createRecogniser } from './recogniser';
import { isInstalled } from './programs';
import { listen, type Utterance } from './listener';
import { bytesPerSecond, sampleRate } from './pcm';
import { openSound, SoundUnreadable } from './sound';
import { createTranscriber } from './transcriber';
import { transcribe, type Transcription } from './transcribe';
import { createJudge, understoodLines } from './understood';

const recogniser = createRecogniser();
const reading = 'service/speech/fixtures/reading.webm';

/** The sound of the reading: "He was not an ill disposed young man", a pause, "He might even have been made amiable himself". */
async function soundOfReading(): Promise<Buffer> {
  const blocks: Uint8Array[] = [];
  for await (const block of (await openSound(reading)).blocks)
    blocks.push(new Uint8Array(block.slice().buffer));
  return Buffer.concat(blocks);
}

/** A second and a half: enough to be asked for the words of a line that goes on. */
const beforeAnswer = 6 * 8192;

async function hear(sound: Uint8Array, isSpoken = false): Promise<{ lines: Utterance[]; open: Utterance[] }> {
  const lines: Utterance[] = [];
  const open: Utterance[] = [];
  const listener = listen(recogniser, {
    heard: (line) => lines.push(line),
    hearing: (openLine) => open.push(openLine),
  });
  for (let at = 0; at < sound.length; at += 8192) {
    await listener.write(sound.subarray(at, at + 8192));
    if (at === beforeAnswer) await vi.waitUntil(() => open.length > 0 || !isSpoken, { timeout: 10_000 });
  }
  await listener.end();
  return { lines, open };
}

const textOf = (lines: readonly Utterance[]) => lines.map(({ text }) => text).join(' ');
const everything = /^he was not an .*young man\. he might even have been made amiable himself\.$/i;

/** What a transcription is told, and what it tells. */
function listenIn(only?: Transcription['only']) {
  const stopping = new AbortController();
  const heard: Utterance[] = [];
  const reached: number[] = [];
  const transcription: Transcription = {
    signal: stopping.signal,
    ...(only && { only }),
    heard: (lines) => heard.push(...lines),
    progress: ({ processedMs, totalMs }) => reached.push(processedMs / totalMs),
  };
  return { transcription, heard, reached, stop: () => stopping.abort(new Error('Enough')) };
}

/** It ends when the test does, as it ends with its service. */
function startTranscriber() {
  let close = async () => {};
  const server = { addHook: (_name: string, hook: typeof close) => void (close = hook) };
  const transcriber = createTranscriber({ server } as unknown as Parameters<typeof createTranscriber>[0]);
  onTestFinished(() => close());
  return { transcriber, close: () => close() };
}

/** Phones record in m4a, which only a machine with ffmpeg can read. */
const formats = ['webm', 'mp3', ...(isInstalled('ffmpeg') ? ['m4a'] : [])];

test.each(formats)('a recording as %s is heard as it was said, at the right times', async (format) => {
  const { transcription, heard, reached } = listenIn();
  await transcribe(recogniser, `service/speech/fixtures/reading.${format}`, transcription);
  expect(textOf(heard)).toMatch(everything);
  const last = heard.at(-1)!;
  expect(Math.abs(heard[0]!.startMs - 1200)).toBeLessThan(200);
  expect(Math.abs(last.startMs + last.durationMs - 7500)).toBeLessThan(300);
  expect(reached.at(-1)).toBe(1);
});

test('what a live transcript lacks is heard again, and nothing else', async () => {
  const { transcription, heard } = listenIn([{ startMs: 4000, endMs: 60_000 }]);
  await transcribe(recogniser, reading, transcription);
  expect(textOf(heard)).toMatch(/^(\w+ )?he might even have been made/i);
  expect(Math.abs(heard[0]!.startMs - 4700)).toBeLessThan(300);
});

test('whoever speaks without a pause can be read meanwhile, each word once and at its time', async () => {
  const sentence = (await soundOfReading()).subarray(1.2 * bytesPerSecond, 7.5 * bytesPerSecond);
  const { lines, open } = await hear(Buffer.concat([sentence, sentence, sentence]), true);
  expect(textOf(lines).match(/he was not an/gi)).toHaveLength(3);
  expect(textOf(lines).match(/he might even have been made/gi)).toHaveLength(3);
  expect(textOf(open)).toMatch(/^he was/i);
  const last = lines.at(-1)!;
  expect(Math.abs(last.startMs + last.durationMs - 3 * 6300)).toBeLessThan(300);
  for (const line of lines) expect(line.durationMs).toBeLessThan(14_000);
});

test('a faint voice is heard, and silence, a hum and hiss are no words', async () => {
  const sound = await soundOfReading();
  const samples = new Int16Array(sound.buffer, sound.byteOffset, sound.length / 2);
  const bytesOf = (pcm: Int16Array) => new Uint8Array(pcm.buffer);
  expect(textOf((await hear(bytesOf(samples.map((value) => value / 20)))).lines)).toMatch(/he was not an/i);

  const seconds = 5;
  let noise = 1;
  const made = [
    () => 0,
    (at: number) => 8000 * Math.sin((2 * Math.PI * 100 * at) / sampleRate),
    () => ((noise = (noise * 16_807) % 2_147_483_647) / 2_147_483_647 - 0.5) * 4000,
  ];
  for (const valueAt of made) {
    const { lines } = await hear(
      bytesOf(Int16Array.from({ length: seconds * sampleRate }, (_, at) => valueAt(at))),
    );
    expect(understoodLines(lines)).toEqual([]);
  }
});

/** Lines of three words, as sure as these numbers. */
const linesOf = (...confidences: number[]) =>
  confidences.map((confidence) => ({ text: 'We meet again', confidence }));
/** What the models invent for other languages is the same now and then. */
const invented = linesOf(...Array.from({ length: 60 }, (_, index) => [1, 0, 0.2, 0, 0.6][index % 5]!));

test('words that were invented are left out, a badly understood line is not', () => {
  const meeting = linesOf(0.9, 1, 0.4, 0.8, 0.9, 0.3, 1, 0.7, 0.9, 0.8, 0.9);
  expect(meeting.filter(createJudge())).toHaveLength(meeting.length);
  expect(invented.slice(1).filter(createJudge())).toEqual([]);
  expect(understoodLines(invented)).toEqual([]);

  // By chance, some lines in a row were the same.
  const lucky = [...invented.slice(0, 30), ...linesOf(1, 0.8, 1, 0.7, 0.9, 1), ...invented.slice(0, 30)];
  expect(understoodLines(lucky)).toEqual([]);
  // Somebody goes on in a language that is known.
  const mixed = [...invented, ...linesOf(...Array.from({ length: 60 }, () => 0.9))];
  expect(mixed.filter(createJudge()).length).toBeGreaterThan(30);
  expect(Math.abs(understoodLines(mixed).length - 60)).toBeLessThan(8);
});

test('stored recordings are transcribed side by side by a process that ends with the service', async () => {
  const { transcriber, close } = startTranscriber();
  const [one, other, unreadable, stopped, late] = Array.from({ length: 5 }, () => listenIn());
  const stops = transcriber.transcribe(reading, stopped!.transcription);
  stopped!.stop();
  await Promise.all([
    transcriber.transcribe(reading, one!.transcription),
    transcriber.transcribe('service/speech/fixtures/reading.mp3', other!.transcription),
    expect(stops).rejects.toThrow('Enough'),
    expect(transcriber.transcribe('package.json', unreadable!.transcription)).rejects.toThrow(
      SoundUnreadable,
    ),
  ]);
  expect(textOf(one!.heard)).toMatch(everything);
  expect(textOf(other!.heard)).toMatch(everything);
  const isEnded = expect(transcriber.transcribe(reading, late!.transcription)).rejects.toThrow('has ended');
  await close();
  await isEnded;
});

test('decoded sound is as long as the recording, whatever its rate', async () => {
  for (const format of formats) {
    const { durationMs, blocks } = await openSound(`service/speech/fixtures/reading.${format}`);
    let samples = 0;
    for await (const block of blocks) samples += block.length;
    expect(Math.abs((samples / sampleRate) * 1000 - durationMs)).toBeLessThan(60);
  }
  await expect(openSound('package.json')).rejects.toThrow("can't be read");
});
