// Makes the recordings of conversations: every line is spoken at the time at which the transcript has it.
import { spawn } from 'node:child_process';
import fs from 'node:fs/promises';
import os from 'node:os';
import path from 'node:path';
import type { Talk } from '../content/script';

/** The speaking program gives mono with 16 bit and twice as many samples. Half is enough for speech, and writes faster. */
const sampleRate = 11_025;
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

interface Line {
  text: string;
  voice: string;
  /** Words a minute. */
  speed: number;
}

/** In samples. */
interface Place {
  start: number;
  length: number;
}

/** A WAV file for each: large, but there at once, where encoding an hour would take many seconds. */
export async function recordingsOf(talks: readonly Talk[]): Promise<Uint8Array[]> {
  const linesOfTalks = talks.map(linesOf);
  // Whoever says the same thing again says it in the same way.
  const keyOf = ({ voice, text }: Line) => `${voice} ${text}`;
  const lines = [...new Map(linesOfTalks.flat().map((line) => [keyOf(line), line])).values()];
  const spoken = new Map<string, Int16Array>();
  const listen = async (some: readonly Line[]) =>
    (await speak(some)).forEach((words, index) => words && spoken.set(keyOf(some[index]!), words));
  await listen(lines);
  await listen(
    lines.flatMap((line) => {
      const factor = (spoken.get(keyOf(line))?.length ?? 0) / line.length;
      return factor > 1 ? { ...line, speed: Math.min(highestSpeed, usualSpeed * factor * 1.05) } : [];
    }),
  );

  return linesOfTalks.map((own, index) => {
    const sound = new Int16Array(samplesIn(talks[index]!.durationMs));
    for (const line of own) {
      const words = spoken.get(keyOf(line)) ?? hum(line);
      sound.set(words.subarray(0, Math.max(0, sound.length - line.start)), line.start);
    }
    return wavOf(sound);
  });
}

const samplesIn = (ms: number | bigint) => Math.round((Number(ms) / 1000) * sampleRate);

function linesOf({ segments }: Talk): (Line & Place)[] {
  const speakers = [...new Set(segments.map(({ speaker }) => speaker?.displayName ?? ''))];
  return segments.map(({ text, speaker, startMs, durationMs = 0n }) => {
    const name = speaker?.displayName ?? '';
    const voice = menVoices[name] ?? womenVoices[speakers.indexOf(name) % womenVoices.length]!;
    return { text, voice, speed: usualSpeed, start: samplesIn(startMs), length: samplesIn(durationMs) };
  });
}

/** Undefined for lines that could not be spoken: the program is not on every machine. */
async function speak(lines: readonly Line[]): Promise<(Int16Array | undefined)[]> {
  if (lines.length === 0) return [];
  const folder = await fs.mkdtemp(path.join(os.tmpdir(), 'parlevo-speech-'));
  const fileOf = (index: number) => path.join(folder, `${index}.wav`);
  try {
    const commands = lines.map(({ text, voice, speed }, index) => {
      const language = /\p{Script=Han}/u.test(text) ? 'cmn' : 'en-gb';
      return ['-v', `${language}+${voice}`, '-s', String(Math.ceil(speed)), '-w', fileOf(index), text];
    });
    // Starts one program a line, which takes this process ten times as long.
    const starter = spawn(
      'xargs',
      ['-0', '-n', String(commands[0]!.length), '-P', String(os.availableParallelism()), 'espeak-ng'],
      { stdio: ['pipe', 'ignore', 'ignore'] },
    );
    starter.stdin.on('error', () => {});
    starter.stdin.end(commands.flat().join('\0'));
    await new Promise((resolve) => starter.on('error', resolve).on('close', resolve));
    return await Promise.all(
      lines.map((_, index) => fs.readFile(fileOf(index)).then(samplesOf, () => undefined)),
    );
  } finally {
    await fs.rm(folder, { recursive: true });
  }
}

function samplesOf(file: Buffer): Int16Array {
  const twice = new Int16Array(Uint8Array.from(file.subarray(headerBytes)).buffer);
  const samples = new Int16Array(twice.length >> 1);
  for (let at = 0; at < samples.length; at += 1) samples[at] = (twice[at * 2]! + twice[at * 2 + 1]!) / 2;
  return samples;
}

/** Somebody talks behind a wall: a tone of the speaker's own that rises and falls with the syllables. */
function hum({ text, voice, length }: Line & Place): Int16Array {
  const seconds = length / sampleRate;
  const pitch = voice.startsWith('m') ? 105 + voice.charCodeAt(1) : 180 + voice.charCodeAt(1);
  const syllables = Math.max(1, Math.round(text.length / (/\p{Script=Han}/u.test(text) ? 1 : 3)));
  return Int16Array.from({ length }, (_, at) => {
    const time = at / sampleRate;
    const loudness = Math.sin((Math.PI * time * syllables) / seconds) ** 2;
    const phase = 2 * Math.PI * pitch * time + Math.sin(time * 3);
    return 4000 * loudness * (Math.sin(phase) + Math.sin(2 * phase) / 2 + Math.sin(3 * phase) / 4);
  });
}

/** One channel of plain samples. */
export function wavOf(sound: Int16Array, rate = sampleRate): Uint8Array {
  const header = Buffer.alloc(headerBytes);
  header.write('RIFF');
  header.writeUInt32LE(headerBytes - 8 + sound.byteLength, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(1, 22);
  header.writeUInt32LE(rate, 24);
  header.writeUInt32LE(rate * 2, 28);
  header.writeUInt16LE(2, 32);
  header.writeUInt16LE(16, 34);
  header.write('data', 36);
  header.writeUInt32LE(sound.byteLength, 40);
  return Buffer.concat([header, new Uint8Array(sound.buffer)]);
}
