// What Node has no free and well kept decoder for, above all AAC, in which phones record: ffmpeg reads it where it is installed.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { toSamples } from './pcm';
import { isInstalled } from './programs';

const program = 'ffmpeg';

/**
 * Its names for the formats, by those that `mediabunny` gives them. Told what to expect, it reads nothing else: a playlist that
 * pretends to be a recording could lead it to any file.
 */
const formats: Record<string, string> = {
  MP4: 'mov',
  'QuickTime File Format': 'mov',
  ADTS: 'aac',
  FLAC: 'flac',
  Matroska: 'matroska',
  WebM: 'matroska',
  Ogg: 'ogg',
};

export function canFfmpegRead(format: string): boolean {
  return format in formats && isInstalled(program);
}

/** The sound of a file, mono and 16 bit. */
export async function* readWithFfmpeg(
  file: string,
  format: string,
  sampleRate: number,
): AsyncGenerator<Int16Array, void> {
  const input = ['-protocol_whitelist', 'file', '-f', formats[format] ?? '', '-i', `file:${file}`];
  const output = ['-vn', '-ac', '1', '-ar', String(sampleRate), '-f', 's16le', '-'];
  const reader = spawn(program, ['-nostdin', '-v', 'quiet', ...input, ...output], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  const ended = once(reader, 'close');
  try {
    let rest = Buffer.alloc(0);
    for await (const chunk of reader.stdout as AsyncIterable<Buffer>) {
      const bytes = Buffer.concat([rest, chunk]);
      const whole = bytes.length - (bytes.length % 2);
      rest = bytes.subarray(whole);
      yield toSamples(bytes.subarray(0, whole));
    }
    await ended;
  } finally {
    reader.kill('SIGKILL');
  }
}
