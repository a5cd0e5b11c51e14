import { execFileSync } from 'node:child_process';
import { expect, onTestFinished, test } from 'vitest';
import type { Service } from '../pieces';
import { listenLive } from './liveLines';
import { bytesPerSecond, sampleRate } from './pcm';
import { createRecogniser, createWordReader, type Utterance } from './recogniser';
import { isInstalled } from './programs';
import { openSound } from './sound';
import { passagesOf, transcribe } from './transcribe';
import { createJudge } from './understood';

/** A recogniser that ends when the test does, as it ends with its service. */
function startRecogniser() {
  let close = async () => {};
  const server = { addHook: (_name: string, hook: typeof close) => void (close = hook) };
  const recogniser = createRecogniser({ server } as unknown as Pick<Service, 'server'>);
  onTestFinished(() => close());
  return { recogniser, close: () => close() };
}

test('lines end where people pause, and noise is no word', () => {
  const lines: Utterance[] = [];
  const words = createWordReader((line) => lines.push(line));
  for (const line of [
    'and i said(2) yes and(2) then i left',
    '<s> 1.000 1.100 0.99',
    'and(2) 1.110 1.300 0.5',
    "i'm 1.310 1.400 0.7",
    '<sil> 1.410 1.500 0.99',
    'late(2) 1.510 1.900 0.9',
    '<sil> 1.910 2.400 0.99',
    '[NOISE] 2.410 2.500 0.99',
    'thigh 2.510 4.500 1.00',
    'sorry 4.600 5.000 0.8',
    '</s> 5.010 5.100 1.000',
    '++COUGH++ 6.010 6.100 1.000',
    '</s> 6.110 6.200 1.000',
    'cut 7.010 7.100 1.000',
  ])
    words.read(line);
  words.finish();
  expect(lines).toEqual([
    { text: "And I'm late", startMs: 1110, durationMs: 790, confidence: expect.closeTo(0.7) },
    { text: 'Sorry', startMs: 4600, durationMs: 400, confidence: 0.8 },
    { text: 'Cut', startMs: 7010, durationMs: 90, confidence: 1 },
  ]);
});

/** Phones record in m4a, which only a machine with ffmpeg can read. */
const formats = ['webm', 'mp3', ...(isInstalled('ffmpeg') ? ['m4a'] : [])];

test.each(formats)(
  'a recording as %s is heard as it was said, at the right times',
  async (format) => {
    const { recogniser } = startRecogniser();
    const heard: Utterance[] = [];
    const reached: number[] = [];
    await transcribe(recogniser, `service/speech/fixtures/reading.${format}`, {
      signal: new AbortController().signal,
      heard: (utterances) => heard.push(...utterances),
      progress: ({ processedMs, totalMs }) => reached.push(processedMs / totalMs),
    });
    expect(heard.map(({ text }) => text).join(' ')).toMatch(
      /^He was not an ill.* he might even have been made/i,
    );
    const last = heard.at(-1)!;
    expect(Math.abs(heard[0]!.startMs - 1200)).toBeLessThan(200);
    expect(Math.abs(last.startMs + last.durationMs - 7000)).toBeLessThan(300);
    expect(reached.at(-1)).toBe(1);
  },
  30_000,
);

test('whoever speaks without a pause can be read meanwhile, each word once and at its time', async () => {
  const { recogniser } = startRecogniser();
  const blocks: Int16Array[] = [];
  for await (const block of (await openSound('service/speech/fixtures/reading.webm')).blocks)
    blocks.push(block);
  const recording = Buffer.concat(blocks.map((block) => new Uint8Array(block.slice().buffer)));
  const sentenceMs = 5800;
  const sentence = recording.subarray(1.2 * bytesPerSecond, 7 * bytesPerSecond);
  const speech = Buffer.concat([sentence, sentence, sentence]);
  const lines: Utterance[] = [];
  const open: Utterance[] = [];
  const listener = listenLive(
    recogniser,
    (line) => lines.push(line),
    (openLine) => open.push(openLine),
  );
  for (let at = 0; at < speech.length; at += 8192) await listener.write(speech.subarray(at, at + 8192));
  await listener.end();

  const text = lines.map((line) => line.text).join(' ');
  expect(text.match(/he was not an ill/gi)).toHaveLength(3);
  expect(text.match(/he might even have been made/gi)).toHaveLength(3);
  expect(open.length).toBeGreaterThan(0);
  const last = lines.at(-1)!;
  expect(Math.abs(last.startMs + last.durationMs - 3 * sentenceMs)).toBeLessThan(300);
  for (const line of lines) expect(line.durationMs).toBeLessThan(10_000);
});

test('what a live transcript lacks is heard again, and nothing else', async () => {
  const { recogniser } = startRecogniser();
  const heard: Utterance[] = [];
  await transcribe(recogniser, 'service/speech/fixtures/reading.webm', {
    signal: new AbortController().signal,
    only: [{ startMs: 4000, endMs: 60_000 }],
    heard: (utterances) => heard.push(...utterances),
    progress() {},
  });
  expect(heard.map(({ text }) => text).join(' ')).toMatch(/^(\w+ )?he might even have been made/i);
  expect(Math.abs(heard[0]!.startMs - 4200)).toBeLessThan(300);
});

test('music in a meeting is left out, a badly understood line is not', () => {
  const isUnderstood = createJudge();
  const show = (text: string, confidence: number) =>
    isUnderstood({ text, startMs: 0, durationMs: 3000, confidence });
  const meeting = [0.7, 0.8, 0.2, 0.7, 0.7].map((confidence) => show('We meet again on Monday', confidence));
  const music = Array.from({ length: 20 }, () => show('The uh', 0.4));
  const afterwards = Array.from({ length: 10 }, () => show('We meet again on Monday', 0.7));
  expect(meeting).not.toContain(false);
  expect(music.slice(10)).not.toContain(true);
  expect(afterwards.slice(5)).not.toContain(false);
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

test('a long recording is cut where nobody speaks, and nothing of it is lost', async () => {
  const minutes = 7;
  const quietAt = [170, 345];
  async function* blocks() {
    for (let second = 0; second < minutes * 60; second++)
      yield new Int16Array(sampleRate).fill(quietAt.includes(second) ? second : 10_000 + second);
  }
  const passages: Int16Array[] = [];
  for await (const passage of passagesOf(blocks())) passages.push(passage);
  let length = 0;
  const cuts = passages.map((passage) => (length += passage.length) / sampleRate);
  expect(cuts.map(Math.floor)).toEqual([...quietAt, minutes * 60]);
  const whole = passages.flatMap((passage) => Array.from(passage.filter((_value, at) => at % 4000 === 0)));
  expect(whole).toEqual([...whole].sort((one, other) => (one % 10_000) - (other % 10_000)));
});

test('the program ends with the service, in the middle of a word', async () => {
  const { recogniser, close } = startRecogniser();
  const mine = () =>
    execFileSync('ps', ['-eo', 'ppid,args'])
      .toString()
      .split('\n')
      .filter((line) => line.trim().startsWith(`${process.pid} `) && line.includes('pocketsphinx')).length;
  const listener = recogniser.listen('live', () => {});
  await listener.write(new Uint8Array(sampleRate));
  expect(mine()).toBe(1);
  const ended = listener.end();
  await close();
  await expect(ended).rejects.toThrow('stopped');
  expect(mine()).toBe(0);
});
