// Reads a recording of any common format as the recogniser wants it: mono, 16 kHz, 16 bit, from the first second on.
import {
  ADTS,
  AudioSample,
  AudioSampleSink,
  CustomAudioDecoder,
  FilePathSource,
  FLAC,
  Input,
  MATROSKA,
  MP3,
  MP4,
  OGG,
  QTFF,
  WAVE,
  WEBM,
  registerDecoder,
  type AudioCodec,
  type EncodedPacket,
  type InputAudioTrack,
} from 'mediabunny';
import { setImmediate as letOthersWork } from 'node:timers/promises';
import { MPEGDecoder } from 'mpg123-decoder';
import { OpusDecoder } from 'opus-decoder';
import { canFfmpegRead, readWithFfmpeg } from './ffmpeg';
import { createResampler, sampleRate } from './pcm';

/** Files only: a playlist would lead to other files of this machine. */
const formats = [WEBM, MATROSKA, MP4, QTFF, MP3, WAVE, OGG, ADTS, FLAC];

/** A recording whose format this service can't decode, or that is damaged. */
export class SoundUnreadable extends Error {}

export interface Sound {
  durationMs: number;
  /** In order and without gaps: where the recording has one, there is silence. To be read to its end or returned. */
  blocks: AsyncGenerator<Int16Array, void>;
}

export async function openSound(file: string): Promise<Sound> {
  const input = new Input({ formats, source: new FilePathSource(file) });
  try {
    const track = await input.getPrimaryAudioTrack();
    if (!track) throw new SoundUnreadable('There is no sound in this file.');
    const durationMs = Math.round((await input.computeDuration()) * 1000);
    if (await track.canDecode()) return { durationMs, blocks: blocksOf(input, track) };
    const { name } = await input.getFormat();
    if (!canFfmpegRead(name))
      throw new SoundUnreadable(`This machine can't read sound of the format ${track.codec ?? name}.`);
    input.dispose();
    return { durationMs, blocks: readWithFfmpeg(file, name, sampleRate) };
  } catch (error) {
    input.dispose();
    if (error instanceof SoundUnreadable) throw error;
    throw new SoundUnreadable(`This recording can't be read: ${(error as Error).message}`);
  }
}

/** Times of samples are rounded; what is missing beyond that is a gap. */
const leastGap = sampleRate / 20;
/** So much is decoded in some milliseconds; without a break, live recordings would stand still meanwhile. */
const decodedAtOnce = sampleRate;

async function* blocksOf(input: Input, track: InputAudioTrack): AsyncGenerator<Int16Array, void> {
  let resample: ReturnType<typeof createResampler> | undefined;
  let written = 0;
  let lastBreak = 0;
  try {
    for await (const sample of new AudioSampleSink(track).samples()) {
      const start = Math.round(sample.timestamp * sampleRate);
      resample ??= createResampler(sample.sampleRate);
      const block = resample(monoOf(sample));
      sample.close();
      if (start - written >= leastGap)
        for (; written < start; written += sampleRate)
          yield new Int16Array(Math.min(sampleRate, start - written));
      yield block;
      written += block.length;
      if (written - lastBreak < decodedAtOnce) continue;
      lastBreak = written;
      await letOthersWork();
    }
  } finally {
    input.dispose();
  }
}

function monoOf(sample: AudioSample): Float32Array {
  const { numberOfChannels, numberOfFrames } = sample;
  const mono = new Float32Array(numberOfFrames);
  const channel = new Float32Array(numberOfFrames);
  for (let planeIndex = 0; planeIndex < numberOfChannels; planeIndex++) {
    sample.copyTo(channel, { planeIndex, format: 'f32-planar' });
    for (let at = 0; at < numberOfFrames; at++) mono[at]! += channel[at]! / numberOfChannels;
  }
  return mono;
}

interface Decoded {
  channelData: Float32Array[];
  samplesDecoded: number;
  sampleRate: number;
}

/** Node has no decoders of its own. A damaged packet is left out; the others keep their times. */
function addDecoder(
  decodes: AudioCodec,
  start: (config: AudioDecoderConfig) => {
    ready: Promise<void>;
    decodeFrame(frame: Uint8Array): Decoded;
    free(): void;
  },
): void {
  class Decoder extends CustomAudioDecoder {
    #decoder?: ReturnType<typeof start>;
    static override supports(codec: AudioCodec): boolean {
      return codec === decodes;
    }
    init(): Promise<void> {
      this.#decoder = start(this.config);
      return this.#decoder.ready;
    }
    decode({ data, timestamp }: EncodedPacket): void {
      const decoded = this.#decoder?.decodeFrame(data);
      if (!decoded?.samplesDecoded) return;
      const { channelData, samplesDecoded, sampleRate } = decoded;
      const planes = new Float32Array(channelData.length * samplesDecoded);
      channelData.forEach((channel, index) => planes.set(channel, index * samplesDecoded));
      const numberOfChannels = channelData.length;
      this.onSample(
        new AudioSample({ format: 'f32-planar', data: planes, numberOfChannels, sampleRate, timestamp }),
      );
    }
    flush(): void {}
    close(): void {
      this.#decoder?.free();
    }
  }
  registerDecoder(Decoder);
}

addDecoder('opus', ({ numberOfChannels }) => new OpusDecoder({ sampleRate, channels: numberOfChannels }));
addDecoder('mp3', () => new MPEGDecoder());
