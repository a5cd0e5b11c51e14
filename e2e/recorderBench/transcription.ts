// How fast the service understands stored recordings, and how much of them.
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import fastify from 'fastify';
import { wavOf } from '../../service/demo/files/speech';
import { sampleRate } from '../../service/speech/pcm';
import { createTranscriber } from '../../service/speech/transcriber';
import { understoodLines } from '../../service/speech/understood';
import { joinSegments } from '../../service/uploads/joinSegments';
import { seconds, type Figure } from '../support/figures';
import type { RealSpeech } from './realSpeech';
import { compareWords, wordsOf } from './words';
import { wordsWrong } from './wordsOnScreen';

/**
 * Joins sixty copies of one recorded minute into an hour and times how long the transcriber needs
 * for it. If the words of the speech are known, the speech is transcribed as well and compared
 * with them; the hour serves for speed alone. Both files go through wordsIn and the same
 * transcriber, and the server and the folder are cleared away even after a failure.
 */
const minutesOfHour = 60;

/** @param minute as a browser has recorded it */
export async function benchTranscription({ samples, words }: RealSpeech, minute: Buffer): Promise<Figure[]> {
  const folder = await mkdtemp(path.join(tmpdir(), 'parlevo-bench-'));
  const [speechFile, minuteFile, hourFile] = ['speech.wav', 'minute.webm', 'hour.webm'].map((name) =>
    path.join(folder, name),
  ) as [string, string, string];
  const server = fastify();
  const transcriber = createTranscriber({ server });

  // Gathers the lines as they are heard and filters them once the transcription has ended. The
  // controller is not kept, so nothing here can cancel it.
  async function wordsIn(file: string): Promise<string[]> {
    const lines: Parameters<typeof understoodLines>[0][number][] = [];
    const { signal } = new AbortController();
    await transcriber.transcribe(file, { signal, heard: (more) => lines.push(...more), progress: () => {} });
    return understoodLines(lines).flatMap(({ text }) => wordsOf(text));
  }

  try {
    await writeFile(minuteFile, minute);
    // Each copy starts where the one before it ends: index 2 at 120,000 ms.
    const segments = Array.from({ length: minutesOfHour }, (_, index) => ({
      file: minuteFile,
      startMs: index * 60_000,
    }));
    await joinSegments(segments, hourFile);
    // Joining the segments is done by now and does not count.
    const began = Date.now();
    await wordsIn(hourFile);
    const tookMs = Date.now() - began;
    const figures: Figure[] = [
      {
        name: 'An hour of speech, understood',
        measured: seconds(tookMs),
        aim: 'within 60 s',
        isMet: tookMs < 60_000,
      },
    ];
    // Without known words there is nothing to compare, and the share of wrong ones would divide by
    // zero.
    if (words.length === 0) return figures;
    await writeFile(speechFile, wavOf(samples, sampleRate));
    const said = words.map(({ text }) => text);
    const { wrong } = compareWords(said, await wordsIn(speechFile));
    return [...figures, wordsWrong('Words wrong in a stored recording', wrong, said.length)];
  } finally {
    await server.close();
    await rm(folder, { recursive: true, force: true });
  }
}
