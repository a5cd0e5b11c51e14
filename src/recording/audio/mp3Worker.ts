// Encodes a running recording, away from the page's thread. The messages stand in `liveMp3.ts`.
import { createMp3Encoder } from 'wasm-media-encoders';
import type { FromMp3Worker, ToMp3Worker } from './liveMp3';
import { mp3Bitrate } from './mp3Format';

let encoder: Awaited<ReturnType<typeof createMp3Encoder>> | undefined;
let parts: Uint8Array<ArrayBuffer>[] = [];

const answer = (message: FromMp3Worker) => postMessage(message);

/** The encoder answers with a view of its own memory, which the next block overwrites. */
function keep(encoded: Uint8Array): void {
  if (encoded.length > 0) parts.push(new Uint8Array(encoded));
}

async function receive(message: ToMp3Worker): Promise<void> {
  switch (message.type) {
    case 'start':
      encoder = await createMp3Encoder();
      encoder.configure({ channels: 1, sampleRate: message.sampleRate as 48_000, bitrate: mp3Bitrate });
      answer({ type: 'ready' });
      break;
    case 'encode': {
      const samples = Float32Array.from(new Int16Array(message.pcm), (sample) => sample / 32_768);
      keep(encoder!.encode([samples]));
      break;
    }
    case 'finish':
      keep(encoder!.finalize());
      answer({ type: 'finished', blob: new Blob(parts, { type: 'audio/mpeg' }) });
      break;
    case 'abort':
      parts = [];
  }
}

addEventListener('message', ({ data }: MessageEvent<ToMp3Worker>) => {
  receive(data).catch((failure: unknown) => answer({ type: 'error', message: String(failure) }));
});
