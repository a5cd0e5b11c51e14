// What it takes to record: the client with short segments, speech for the made-up microphone, the presses, and a look at what
// has arrived.
import { execFile } from 'node:child_process';
import { writeFile } from 'node:fs/promises';
import path from 'node:path';
import { promisify } from 'node:util';
import type { Page } from '@playwright/test';
import { wavOf } from '../../service/demo/files/speech';
import type { RunningService } from '../../service/service';
import { openSound } from '../../service/speech/sound';
import { clientOf } from '../../service/testing';
import { pageLaunch } from '../../tools/chromium.mjs';

const run = promisify(execFile);

/**
 * In a process of its own: a build changes the settings of the one that it runs in.
 * @param segmentSeconds the usual minute unless given
 */
export async function buildClient(folder: string, segmentSeconds?: number): Promise<void> {
  const env = {
    ...process.env,
    ...(segmentSeconds && { PARLEVO_BUILD_SEGMENT_SECONDS: String(segmentSeconds) }),
  };
  const vite = 'node_modules/vite/bin/vite.js';
  // Another build may be under way; each has a folder of its own.
  const options = ['--bypass-lock', '--logLevel=error', `--outDir=${folder}`];
  await run(process.execPath, [vite, 'build', ...options], { env });
}

/** A browser whose microphone hears this folder's speech, again and again. */
export function speakingBrowser(folder: string) {
  const speech = path.join(folder, 'speech.wav');
  return { ...pageLaunch, args: [...pageLaunch.args, `--use-file-for-fake-audio-capture=${speech}`] };
}

/** "He was not an ill disposed young man …" */
export async function writeSpeech(folder: string): Promise<void> {
  const { blocks } = await openSound('service/speech/fixtures/reading.webm');
  const samples: number[] = [];
  for await (const block of blocks) samples.push(...block);
  await writeMicrophone(folder, Int16Array.from(samples));
}

/** What the made-up microphone hears, 16,000 samples a second; it wants three times as many. */
export async function writeMicrophone(folder: string, samples: Int16Array): Promise<void> {
  const thrice = new Int16Array(3 * samples.length);
  samples.forEach((sample, index) => {
    const next = samples[index + 1] ?? sample;
    thrice.set([sample, sample + (next - sample) / 3, sample + ((next - sample) * 2) / 3], 3 * index);
  });
  await writeFile(path.join(folder, 'speech.wav'), wavOf(thrice, 48_000));
}

export async function startRecording(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Start recording' }).click();
  const guide = page.getByRole('button', { name: 'Continue to record' });
  const stop = page.getByRole('button', { name: 'Stop recording' });
  await guide.or(stop).first().waitFor();
  if (await guide.isVisible()) await guide.click();
  await stop.waitFor();
}

export async function stopRecording(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Stop recording' }).click();
}

export interface ArrivedRecording {
  id: number;
  title: string;
  status: string;
  occurredAt: string;
  /** As the service knows it; 0 without any sound. */
  seconds: number;
  sizeBytes: number;
  /** Of the sound. */
  address?: string;
}

/** What the account has in the service, newest first. */
export async function recordingsOf(
  { origin }: RunningService,
  accessToken: string,
): Promise<ArrivedRecording[]> {
  const { call } = clientOf(origin);
  const { moments = [] } = (await call('GET /moments', undefined, accessToken)).body;
  return Promise.all(
    moments.map(
      async ({ id, title, status, occurredAt }: Record<'id' | 'title' | 'status' | 'occurredAt', string>) => {
        const includes = 'includes=MOMENT_INCLUDE_RECORDING_URL';
        const { recording } = (await call(`GET /moments/${id}?${includes}`, undefined, accessToken)).body;
        return {
          id: Number(id),
          title,
          status,
          occurredAt,
          seconds: recording?.asset?.durationSec ?? 0,
          sizeBytes: Number(recording?.asset?.sizeBytes ?? 0),
          address: recording?.downloadUrl,
        };
      },
    ),
  );
}
