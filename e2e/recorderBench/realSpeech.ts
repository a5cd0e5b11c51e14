// What the microphone hears: a real voice whose words are known, namely what a telephone system says to its callers.
import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { gunzipSync } from 'node:zlib';
import { sampleRate, toSamples } from '../../service/speech/pcm';
import { openSound } from '../../service/speech/sound';
import { installPrograms, voicePrompts } from '../../tools/machine.mjs';
import { wordsOf } from './words';

export interface RealSpeech {
  /** 16,000 a second. */
  samples: Int16Array;
  words: SpokenWord[];
}

export interface SpokenWord {
  text: string;
  /** Of its last sound. Known exactly before a pause, else to about a tenth of a second. */
  endMs: number;
  isBeforePause: boolean;
}

const samplesPerMs = sampleRate / 1000;
/** The microphone speaks as soon as it is open; somewhat later, it is recorded. */
const firstPauseMs = 3000;
const pauseMs = 700;
/** Shorter ones are parts of sentences. */
const leastWords = 4;
/** A prime: taken with this step, the first minutes are like the whole. */
const step = 101;

const frame = 10 * samplesPerMs;
const voice = 0.04 * 32_768;

/** Without the prompts, it is a short reading without known words. */
export async function realSpeech(): Promise<RealSpeech> {
  installPrograms([voicePrompts]);
  if (!voicePrompts.isThere()) return { samples: await reading(), words: [] };
  const prompts = readPrompts();
  const samples: number[] = [];
  const words: SpokenWord[] = [];
  const pause = (ms: number) => samples.push(...new Int16Array(ms * samplesPerMs));
  pause(firstPauseMs);
  for (let index = 0; index < prompts.length; index++) {
    const { said, sound } = prompts[(index * step) % prompts.length]!;
    words.push(...timesOf(said, sound, samples.length / samplesPerMs));
    for (const sample of sound) samples.push(sample);
    pause(pauseMs);
  }
  return { samples: Int16Array.from(samples), words };
}

function readPrompts(): { said: string[]; sound: Int16Array }[] {
  const lines = gunzipSync(readFileSync(voicePrompts.texts)).toString().split('\n');
  const prompts = lines.flatMap((line) => {
    // Texts in brackets describe sounds, and some names are only for technicians.
    const [, name = '', text = ''] = /^(?!spy-)([\w/-]+): ([^[<(]+)$/.exec(line) ?? [];
    const file = path.join(voicePrompts.sounds, `${name}.g722`);
    const said = wordsOf(text);
    return said.length >= leastWords && existsSync(file) ? [{ said, encoded: readFileSync(file) }] : [];
  });
  const input = Buffer.concat(prompts.map(({ encoded }) => encoded));
  const decode = ['-v', 'error', '-f', 'g722', '-i', '-', '-f', 's16le', '-'];
  const all = toSamples(execFileSync('ffmpeg', decode, { input, maxBuffer: Infinity }));
  let end = 0;
  return prompts.map(({ said, encoded }) => {
    const start = end;
    end += 2 * encoded.length;
    return { said, sound: all.subarray(start, end) };
  });
}

/** Each word takes as much of the voice as it has of the letters. */
function timesOf(said: readonly string[], sound: Int16Array, startMs: number): SpokenWord[] {
  const voiced: number[] = [];
  for (let at = 0; at < sound.length; at += frame)
    if (sound.subarray(at, at + frame).some((sample) => Math.abs(sample) > voice))
      voiced.push(startMs + (at + frame) / samplesPerMs);
  const lengths = said.map((word) => (/\d/.test(word) ? 4 : word.length + 1));
  const all = lengths.reduce((sum, letters) => sum + letters, 0);
  let letters = 0;
  return said.map((text, index) => {
    letters += lengths[index]!;
    const endMs = voiced[Math.max(0, Math.round((voiced.length * letters) / all) - 1)] ?? startMs;
    return { text, endMs, isBeforePause: index === said.length - 1 };
  });
}

async function reading(): Promise<Int16Array> {
  const samples: number[] = [];
  for await (const block of (await openSound('service/speech/fixtures/reading.webm')).blocks)
    samples.push(...block);
  return Int16Array.from(samples);
}

/** Whole sentences for so long, then some silence, after which the microphone begins anew. */
export function beginningOf({ samples, words }: RealSpeech, durationMs: number): RealSpeech {
  const last = words.findLastIndex(({ endMs, isBeforePause }) => isBeforePause && endMs < durationMs);
  if (last < 0) return { samples, words };
  const silenceMs = 15_000;
  const beginning = new Int16Array((durationMs + silenceMs) * samplesPerMs);
  beginning.set(samples.subarray(0, (words[last]!.endMs + pauseMs / 2) * samplesPerMs));
  return { samples: beginning, words: words.slice(0, last + 1) };
}
