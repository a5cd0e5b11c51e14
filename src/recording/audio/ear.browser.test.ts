/*
 * Feeds generated noise through a real audio context into the ear and checks when it reports
 * silence and how loud it finds the sound. Only the timeouts are faked, so the ear's ten seconds
 * can be skipped while blocks still arrive in real time. The callbacks leave their latest news in
 * the variables below, which the tests read after moving the clock. Blocks have to arrive before
 * each jump, or the ear takes the sound for standing still and reports nothing.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openEar, type Ear, type Silence } from './ear';

let sound: AudioContext;
let ear: Ear;
let levels: readonly number[];
let silence: Silence | null;
let blocks: number;

/** What a device gives: noise of this strength, where 1 is the loudest there is. */
function noise(strength: number): MediaStream {
  const buffer = sound.createBuffer(1, sound.sampleRate, sound.sampleRate);
  const samples = buffer.getChannelData(0);
  for (let index = 0; index < samples.length; index++) samples[index] = strength * (2 * Math.random() - 1);
  const device = sound.createMediaStreamDestination();
  const node = new AudioBufferSourceNode(sound, { buffer, loop: true });
  node.connect(device);
  node.start();
  return device.stream;
}

async function listen(streams: { stream: MediaStream; microphone?: MediaStream }): Promise<void> {
  ear = openEar(
    { ...streams, cleanup: () => undefined },
    {
      onBlock: () => void blocks++,
      onLevels: (now) => (levels = now),
      onSilence: (now) => (silence = now),
    },
  );
  await hear();
}

/** The sound comes in its own time, whatever the clock says. */
async function hear(): Promise<void> {
  // Waits for at least five new blocks.
  const before = blocks;
  await expect.poll(() => blocks).toBeGreaterThan(before + 4);
}

/**
 * Six seconds are too few for a report. Sound heard in between starts the ten seconds anew, so the
 * second jump gets past them only if there was nothing but silence.
 */
async function twelveSeconds(): Promise<void> {
  vi.advanceTimersByTime(6000);
  expect(silence).toBeNull();
  await hear();
  vi.advanceTimersByTime(6000);
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  sound = new AudioContext();
  [silence, blocks] = [null, 0];
});
afterEach(async () => {
  ear.close();
  await sound.close();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each([
  { given: 'a muted microphone', strength: 0, isSilent: true },
  { given: 'one whose key only cuts its wire', strength: 0.00004, isSilent: true },
  { given: 'the hiss of a silent room', strength: 0.0005, isSilent: false },
  { given: 'a voice', strength: 0.3, isSilent: false },
])('$given', async ({ strength, isSilent }) => {
  const microphone = noise(strength);
  await listen({ stream: microphone, microphone });
  await twelveSeconds();
  expect(silence !== null).toBe(isSilent);
  expect(Math.max(...levels) > 0.5).toBe(strength === 0.3);
});

test('others who speak in a call don’t pass for the user, and a call in which nobody speaks is no fault of his microphone', async () => {
  await listen({ stream: noise(0.3), microphone: noise(0) });
  await twelveSeconds();
  expect(silence).toMatchObject({ from: 'microphone' });
  // Closing takes the report back, and the next part starts without one.
  ear.close();
  expect(silence).toBeNull();

  await listen({ stream: noise(0) });
  await twelveSeconds();
  expect(silence).toMatchObject({ from: 'computer' });
});

test('where the browser’s sound stands still, nobody is called silent', async () => {
  const microphone = noise(0.3);
  await listen({ stream: microphone, microphone });
  const now = performance.now.bind(performance);
  // Makes the last block look a minute old. The jump below runs without a break, so no new block
  // can come in between, and each time the ear's timer fires it just waits again.
  vi.spyOn(performance, 'now').mockImplementation(() => now() + 60_000);
  vi.advanceTimersByTime(60_000);
  expect(silence).toBeNull();
});
