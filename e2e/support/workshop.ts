// What a test needs to record: the client with short segments, and speech for the made-up microphone.
import { writeFile } from 'node:fs/promises';
import path from 'node:path';
import { build } from 'vite';
import { openSound } from '../../service/speech/sound';
import { pageLaunch } from '../../tools/chromium.mjs';

/** @param segmentSeconds the usual minute unless given */
export async function buildClient(folder: string, segmentSeconds?: number): Promise<void> {
  if (segmentSeconds) process.env.PARLEVO_BUILD_SEGMENT_SECONDS = String(segmentSeconds);
  else delete process.env.PARLEVO_BUILD_SEGMENT_SECONDS;
  await build({ logLevel: 'error', build: { outDir: folder } });
}

/** A browser whose microphone hears this folder's speech, again and again. */
export function speakingBrowser(folder: string) {
  const speech = path.join(folder, 'speech.wav');
  return { ...pageLaunch, args: [...pageLaunch.args, `--use-file-for-fake-audio-capture=${speech}`] };
}

/** "He was not an ill disposed young man …", as the made-up microphone wants it. */
export async function writeSpeech(folder: string): Promise<void> {
  const { blocks } = await openSound('service/speech/fixtures/reading.webm');
  const samples: number[] = [];
  for await (const block of blocks) samples.push(...block);
  const thrice = samples.flatMap((sample, index) => {
    const next = samples[index + 1] ?? sample;
    return [sample, sample + (next - sample) / 3, sample + ((next - sample) * 2) / 3];
  });
  const sound = Buffer.from(Int16Array.from(thrice).buffer);
  const head = Buffer.alloc(44);
  head.write('RIFF', 0);
  head.writeUInt32LE(36 + sound.length, 4);
  head.write('WAVEfmt ', 8);
  head.writeUInt32LE(16, 16);
  head.writeUInt16LE(1, 20);
  head.writeUInt16LE(1, 22);
  head.writeUInt32LE(48_000, 24);
  head.writeUInt32LE(96_000, 28);
  head.writeUInt16LE(2, 32);
  head.writeUInt16LE(16, 34);
  head.write('data', 36);
  head.writeUInt32LE(sound.length, 40);
  await writeFile(path.join(folder, 'speech.wav'), Buffer.concat([head, sound]));
}
