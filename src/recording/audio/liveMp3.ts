// A second copy of the running recording, as MP3: ready at the stop when the segments can't be used.
import { abortReason } from '../../core/util/abort';
import { openBlockSource } from './blockSource';
import { mp3SampleRates } from './mp3Format';
// oxlint-disable-next-line import/default -- the bundler answers the worker's address
import workerAddress from './mp3Worker?worker&url';
import { floatToPcm16le } from './pcm';

const wantedSampleRate = 48_000;

export type ToMp3Worker =
  | { type: 'start'; sampleRate: number }
  /** 16-bit samples; the worker takes the buffer over. */
  | { type: 'encode'; pcm: ArrayBuffer }
  | { type: 'finish' }
  | { type: 'abort' };
export type FromMp3Worker =
  { type: 'ready' } | { type: 'finished'; blob: Blob } | { type: 'error'; message: string };

export interface LiveMp3Encoder {
  /** Of sound heard so far: none where the browser's audio context stands still. */
  readonly seconds: number;
  /** The recording so far; asked again, the same. */
  stop(): Promise<Blob>;
  abort(): void;
}

/** Fetches the encoder before somebody wants to speak: over a slow line, he would have to wait for it. */
export function prefetchMp3Encoder(): void {
  void fetch(workerAddress).catch(() => undefined);
}

export async function startLiveMp3Encoder(stream: MediaStream, signal: AbortSignal): Promise<LiveMp3Encoder> {
  signal.throwIfAborted();
  const worker = new Worker(workerAddress, { type: 'module' });
  const send = (message: ToMp3Worker, transfer: Transferable[] = []) => worker.postMessage(message, transfer);
  let isReady = false;
  let sampleCount = 0;
  const source = openBlockSource(stream, {
    sampleRate: wantedSampleRate,
    onBlock(samples) {
      if (!isReady) return;
      sampleCount += samples.length;
      const pcm = floatToPcm16le(samples).buffer;
      send({ type: 'encode', pcm }, [pcm]);
    },
  });
  const end = () => {
    source.close();
    worker.terminate();
  };
  try {
    if (!mp3SampleRates.includes(source.sampleRate))
      throw new Error(`Unsupported MP3 recording sample rate: ${source.sampleRate}`);
    send({ type: 'start', sampleRate: source.sampleRate });
    await answerOf(worker, 'ready', signal);
    isReady = true;
  } catch (failure) {
    end();
    throw failure;
  }

  async function finish(): Promise<Blob> {
    source.close();
    send({ type: 'finish' });
    try {
      const { blob } = await answerOf(worker, 'finished');
      // Even then the encoder delivers a few bytes.
      if (sampleCount === 0) throw new Error('MP3 encoder produced no audio');
      return blob;
    } finally {
      worker.terminate();
    }
  }
  let result: Promise<Blob> | undefined;
  return {
    get seconds() {
      return sampleCount / source.sampleRate;
    },
    stop: () => (result ??= finish()),
    abort: end,
  };
}

type Answer<Type> = Extract<FromMp3Worker, { type: Type }>;

function answerOf<Type extends FromMp3Worker['type']>(
  worker: Worker,
  type: Type,
  signal?: AbortSignal,
): Promise<Answer<Type>> {
  return new Promise<Answer<Type>>((resolve, reject) => {
    const listening = new AbortController();
    const options = { signal: listening.signal };
    const settle = (settled: () => void) => {
      listening.abort();
      settled();
    };
    worker.addEventListener(
      'message',
      ({ data }: MessageEvent<FromMp3Worker>) => {
        if (data.type === type) settle(() => resolve(data as Answer<Type>));
        else if (data.type === 'error') settle(() => reject(new Error(data.message)));
      },
      options,
    );
    worker.addEventListener(
      'error',
      ({ message }) => settle(() => reject(new Error(message || 'MP3 encoder worker failed'))),
      options,
    );
    signal?.addEventListener('abort', () => settle(() => reject(abortReason(signal))), options);
  });
}
