// An hour of sound through the encoder of running recordings.
import { readdir } from 'node:fs/promises';
import path from 'node:path';
import type { Figure } from '../support/figures';
import type { Studio } from './studio';

const hours = 1;
const partMinutes = 10;

export async function benchMp3({ browser, service }: Studio): Promise<Figure[]> {
  const assets = await readdir(path.join(service.settings.clientFolder, 'assets'));
  // Found by how its name begins, as the rest of it isn't known here.
  const worker = assets.find((name) => name.startsWith('mp3Worker'))!;
  const page = await browser.newPage({ baseURL: service.origin, bypassCSP: true });
  // encodeHours reaches the page as text. Should that text call __name, the page must have one;
  // this gives back the function unchanged. It has to be set before goto, as it only takes effect
  // when a page loads.
  await page.addInitScript('globalThis.__name = (named) => named');
  await page.goto('/privacy');
  const encoded = await page.evaluate(encodeHours, { address: `/assets/${worker}`, hours, partMinutes });
  await page.close();
  // An hour encoded in 90 s gives 3600 / 90 = 40 times.
  const factor = (hours * 3600) / encoded.seconds;
  return [
    {
      name: 'MP3 of an hour',
      measured: `${Math.round(factor)} times as fast as people speak, ${Math.round(encoded.bytes / 1e6)} MB`,
      aim: 'at least 20 times',
      isMet: factor >= 20,
    },
  ];
}

/**
 * Runs in the page, so it may use only its argument and what browsers offer, nothing from this
 * module.
 */
async function encodeHours(given: { address: string; hours: number; partMinutes: number }) {
  const sampleRate = 48_000;
  const blockSamples = 4096;
  // At most 9000 + 4000 = 13,000 either way, well within 16 bits.
  const block = Int16Array.from(
    { length: blockSamples },
    (_, at) => Math.sin(at / 17) * 9000 + Math.sin(at / 5) * 4000 * Math.random(),
  );
  const worker = new Worker(given.address, { type: 'module' });
  // Call it before posting the message it answers, or the answer could be missed. Other types are
  // passed over; an error rejects whichever answer is awaited.
  const answer = (type: string) =>
    new Promise<{ blob?: Blob }>((resolve, reject) => {
      worker.addEventListener('message', function listen({ data }) {
        if (data.type === 'error') reject(new Error(data.message));
        if (data.type !== type) return;
        worker.removeEventListener('message', listen);
        resolve(data);
      });
    });
  let bytes = 0;
  const began = performance.now();
  // In parts: the encoder only says at an end that it has caught up.
  for (let part = 0; part < (given.hours * 60) / given.partMinutes; part++) {
    const ready = answer('ready');
    worker.postMessage({ type: 'start', sampleRate });
    // oxlint-disable-next-line no-await-in-loop
    await ready;
    // Ten minutes are 28,800,000 samples, or 7031.25 blocks; the last one is sent whole, so 7032
    // go out. None is waited for: they queue up in the worker.
    for (let sample = 0; sample < given.partMinutes * 60 * sampleRate; sample += blockSamples) {
      // Handing over a buffer empties it on this side, so each message gets a copy and the block
      // stays usable.
      const pcm = block.slice().buffer;
      worker.postMessage({ type: 'encode', pcm }, [pcm]);
    }
    // Messages arrive in the order they were sent, so finish comes after all blocks of this part.
    const finished = answer('finished');
    worker.postMessage({ type: 'finish' });
    // oxlint-disable-next-line no-await-in-loop
    bytes = (await finished).blob!.size;
  }
  worker.terminate();
  return { seconds: (performance.now() - began) / 1000, bytes };
}
