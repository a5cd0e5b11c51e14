// The sound of a stream in blocks of samples, for whatever sends or encodes it while people speak.
// oxlint-disable-next-line import/default -- the bundler answers the processor's address
import processorAddress from './blockProcessor?worker&url';

/** What is shorter comes and goes with the load of the machine. */
const leastStandstillMs = 1000;

interface BlockSourceOptions {
  /** What the caller would like; the source says what it got. */
  sampleRate?: number;
  /**
   * One channel, from -1 to 1.
   * @param pauseMs for so long nothing was heard before, as while the machine slept
   */
  onBlock(samples: Float32Array, pauseMs: number): void;
}

export interface BlockSource {
  readonly context: AudioContext;
  /** Of the blocks. */
  readonly sampleRate: number;
  /** Lets go of the context; the stream stays as it is. */
  close(): void;
}

/** Fetches the processor before somebody wants to speak: until it is there, nothing is heard. */
export function prefetchBlockProcessor(): void {
  void fetch(processorAddress).catch(() => undefined);
}

/** Raises where the browser has no audio context. */
export function openBlockSource(
  stream: MediaStream,
  { sampleRate, onBlock }: BlockSourceOptions,
): BlockSource {
  const { context, microphone } = connect(stream, sampleRate);
  const silence = context.createGain();
  silence.gain.value = 0;
  silence.connect(context.destination);
  const pauseMs = watchStandstills(context);
  const closed = keepAwake(context, stream);

  async function listen(): Promise<void> {
    await context.audioWorklet.addModule(processorAddress);
    if (closed.signal.aborted) return;
    const options: AudioWorkletNodeOptions = { channelCount: 1, channelCountMode: 'explicit' };
    const processor = new AudioWorkletNode(context, 'blocks', options);
    processor.port.addEventListener(
      'message',
      ({ data }: MessageEvent<Float32Array>) => onBlock(data, pauseMs()),
      { signal: closed.signal },
    );
    processor.port.start();
    // Without a way to the speakers the processor would stand still.
    microphone.connect(processor).connect(silence);
  }
  listen().catch(() => undefined);
  // Never awaited: on a machine without speakers it stays pending for ever.
  context.resume().catch(() => undefined);

  return {
    context,
    sampleRate: context.sampleRate,
    close() {
      closed.abort();
      microphone.disconnect();
      if (context.state !== 'closed') context.close().catch(() => undefined);
    },
  };
}

/** Answers for how long the context has stood still since it was asked last. It goes on while the page is busy. */
function watchStandstills(context: AudioContext): () => number {
  const behindMs = () => performance.now() - context.currentTime * 1000;
  let lastMs = behindMs();
  return () => {
    const standstillMs = behindMs() - lastMs;
    lastMs += standstillMs;
    return standstillMs < leastStandstillMs ? 0 : standstillMs;
  };
}

/** A call or a locked screen interrupts a context, and it only goes on when it is asked to, on a page that is seen. */
export function keepAwake(context: AudioContext, stream: MediaStream): AbortController {
  const closed = new AbortController();
  const wake = () => {
    const isAsleep = context.state !== 'running' && context.state !== 'closed';
    if (isAsleep && document.visibilityState === 'visible') context.resume().catch(() => undefined);
  };
  const untilClosed = { signal: closed.signal };
  context.addEventListener('statechange', wake, untilClosed);
  document.addEventListener('visibilitychange', wake, untilClosed);
  stream.getAudioTracks()[0]?.addEventListener('unmute', wake, untilClosed);
  return closed;
}

/** Some browsers refuse any rate but the device's, and only once the stream is connected. */
function connect(stream: MediaStream, sampleRate: number | undefined) {
  let context: AudioContext | undefined;
  try {
    context = new AudioContext({ sampleRate });
    return { context, microphone: context.createMediaStreamSource(stream) };
  } catch (failure) {
    context?.close().catch(() => undefined);
    if (sampleRate === undefined) throw failure;
    return connect(stream, undefined);
  }
}
