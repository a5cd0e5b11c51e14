// Makes the recording of a conversation: every line is spoken at the time at which the transcript has it.
import { spawn } from 'node:child_process';
import os from 'node:os';
import { Worker } from 'node:worker_threads';
import type { Talk } from '../content/script';

/** What the speaking program gives: mono, 16 bit, after a header. */
const sampleRate = 22_050;
const headerBytes = 44;

/** Everybody else speaks with one of the other voices. */
const menVoices: Record<string, string> = {
  'Tom Okafor': 'm3',
  'Jonas Weller': 'm7',
  'Rui Tavares': 'm1',
  陈立: 'm2',
  李浩然: 'm4',
};
const womenVoices = ['f2', 'f4', 'f3', 'f5'];

/** Words a minute; a line that takes longer than its place is said again faster. */
const usualSpeed = 175;
const highestSpeed = 400;

/** MP3. */
export async function recordingOf({ segments, durationMs }: Talk): Promise<Uint8Array> {
  const sound = new Float32Array(Math.ceil((durationMs / 1000) * sampleRate));
  const speakers = [...new Set(segments.map(({ speaker }) => speaker?.displayName ?? ''))];
  await inTurns(segments, async ({ text, speaker, startMs, durationMs: lineMs = 0n }) => {
    const name = speaker?.displayName ?? '';
    const voice = menVoices[name] ?? womenVoices[speakers.indexOf(name) % womenVoices.length] ?? '';
    const words = await say(text, voice, Number(lineMs) / 1000);
    const start = Math.round((Number(startMs) / 1000) * sampleRate);
    sound.set(words.subarray(0, Math.max(0, sound.length - start)), start);
  });
  return encode(sound);
}

/** As many at once as there are processors. */
async function inTurns<Item>(items: readonly Item[], work: (item: Item) => Promise<void>): Promise<void> {
  const waiting = items.values();
  await Promise.all(
    Array.from({ length: os.availableParallelism() }, async () => {
      // Each of them takes the next one when it has finished the last.
      // oxlint-disable-next-line no-await-in-loop
      for (const item of waiting) await work(item);
    }),
  );
}

async function say(text: string, voice: string, seconds: number): Promise<Float32Array> {
  const words = await speak(text, voice, usualSpeed);
  if (!words) return hum(text, voice, seconds);
  const tooLong = words.length / sampleRate / seconds;
  if (tooLong <= 1) return words;
  return (await speak(text, voice, Math.min(highestSpeed, Math.ceil(usualSpeed * tooLong * 1.05)))) ?? words;
}

/** Undefined on a machine without the program. */
function speak(text: string, voice: string, speed: number): Promise<Float32Array | undefined> {
  const language = /\p{Script=Han}/u.test(text) ? 'cmn' : 'en-gb';
  const program = spawn('espeak-ng', ['-v', `${language}+${voice}`, '-s', String(speed), '--stdout'], {
    stdio: ['pipe', 'pipe', 'ignore'],
  });
  const pieces: Buffer[] = [];
  program.stdout.on('data', (piece: Buffer) => pieces.push(piece));
  program.stdin.on('error', () => {});
  program.stdin.end(text);
  return new Promise((resolve) => {
    program.on('error', () => resolve(undefined));
    program.on('close', (code) => {
      const sound = Buffer.concat(pieces).subarray(headerBytes);
      if (code !== 0 || sound.length < 2) return resolve(undefined);
      resolve(Float32Array.from({ length: sound.length >> 1 }, (_, at) => sound.readInt16LE(at * 2) / 32768));
    });
  });
}

/** Somebody talks behind a wall: a tone of the speaker's own that rises and falls with the syllables. */
function hum(text: string, voice: string, seconds: number): Float32Array {
  const pitch = voice.startsWith('m') ? 105 + voice.charCodeAt(1) : 180 + voice.charCodeAt(1);
  const syllables = Math.max(1, Math.round(text.length / (/\p{Script=Han}/u.test(text) ? 1 : 3)));
  return Float32Array.from({ length: Math.floor(seconds * sampleRate) }, (_, at) => {
    const time = at / sampleRate;
    const loudness = Math.sin((Math.PI * time * syllables) / seconds) ** 2;
    const phase = 2 * Math.PI * pitch * time + Math.sin(time * 3);
    return 0.12 * loudness * (Math.sin(phase) + Math.sin(2 * phase) / 2 + Math.sin(3 * phase) / 4);
  });
}

/** Beside the main thread: an hour of sound takes ten seconds. */
function encode(sound: Float32Array<ArrayBuffer>): Promise<Uint8Array> {
  return new Promise((resolve, reject) => {
    const worker = new Worker(new URL('./mp3Worker.mjs', import.meta.url), {
      workerData: { sound, sampleRate },
      transferList: [sound.buffer],
      // It needs nothing that this process was started with.
      execArgv: [],
    });
    worker.on('message', resolve);
    worker.on('error', reject);
  });
}
