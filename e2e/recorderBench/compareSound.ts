// Holds a recording that was joined from segments against one that was made in one piece, of the same sound.
import { AudioSampleSink, FilePathSource, Input, WEBM } from 'mediabunny';
// Brings the decoders.
import '../../service/speech/sound';

const rate = 16_000;
const perMs = rate / 1000;
/** As exactly as two encodings of the same sound can be laid over each other. */
const windowSamples = rate;
const firstSearchMs = 1500;
const searchMs = 120;
const frameSamples = 10 * perMs;
const framesApart = 6;
const voice = 0.02;
const crackFactor = 10 ** (10 / 20);
const holeFactor = 10 ** (-20 / 20);

export interface Comparison {
  seconds: number;
  /** By how much the end is earlier or later than it was. */
  driftMs: number;
  /** The largest shift from one second to the next. */
  largestStepMs: number;
  /** Where it is suddenly much louder. */
  cracks: number;
  /** Voice that is not there, all together. */
  missingMs: number;
}

export async function compareSound(joinedFile: string, wholeFile: string): Promise<Comparison> {
  const [joined, whole] = await Promise.all([samplesOf(joinedFile), samplesOf(wholeFile)]);
  const shifts: number[] = [];
  let cracks = 0;
  let missingMs = 0;
  const firstVoice = whole.findIndex((sample) => Math.abs(sample) > 0.1);
  for (let start = firstVoice; start + windowSamples < whole.length; start += windowSamples) {
    const about = shifts.at(-1);
    const found = shiftAt(joined, whole, start, about ?? 0, about === undefined ? firstSearchMs : searchMs);
    if (found === undefined) continue;
    shifts.push(found);
    for (let at = start; at < start + windowSamples; at += frameSamples) {
      const was = loudnessOf(whole, at);
      const is = loudnessOf(joined, at + found);
      if (is > Math.max(loudestAround(whole, at), voice) * crackFactor) cracks += 1;
      if (was > voice && is < was * holeFactor) missingMs += 10;
    }
  }
  const steps = shifts.slice(1).map((shift, index) => Math.abs(shift - shifts[index]!) / perMs);
  return {
    seconds: joined.length / rate,
    driftMs: (shifts.at(-1)! - shifts[0]!) / perMs,
    largestStepMs: Math.max(0, ...steps),
    cracks,
    missingMs,
  };
}

/** Every sample at its time: a gap is silence, however short. */
async function samplesOf(file: string): Promise<Float32Array> {
  const input = new Input({ formats: [WEBM], source: new FilePathSource(file) });
  const track = (await input.getPrimaryAudioTrack())!;
  const samples = new Float32Array(Math.ceil(((await input.computeDuration()) + 1) * rate));
  let end = 0;
  for await (const sample of new AudioSampleSink(track).samples()) {
    const channel = new Float32Array(sample.numberOfFrames);
    sample.copyTo(channel, { planeIndex: 0, format: 'f32-planar' });
    const step = sample.sampleRate / rate;
    const start = Math.round(sample.timestamp * rate);
    end = start + Math.floor(channel.length / step);
    for (let at = Math.max(0, start); at < end; at++) samples[at] = channel[Math.floor((at - start) * step)]!;
    sample.close();
  }
  input.dispose();
  return samples.subarray(0, end);
}

/** By how many samples this second lies later in the joined recording; undefined where nobody speaks. */
function shiftAt(
  joined: Float32Array,
  whole: Float32Array,
  start: number,
  about: number,
  withinMs: number,
): number | undefined {
  if (loudnessOf(whole, start, windowSamples) < voice) return undefined;
  const best = (from: number, to: number, step: number, stride: number) => {
    let shift = from;
    let most = -Infinity;
    for (let candidate = from; candidate <= to; candidate += step) {
      let sum = 0;
      for (let at = start; at < start + windowSamples; at += stride)
        sum += whole[at]! * (joined[at + candidate] ?? 0);
      if (sum > most) [shift, most] = [candidate, sum];
    }
    return shift;
  };
  const roughly = best(about - withinMs * perMs, about + withinMs * perMs, 4, 5);
  return best(roughly - 8, roughly + 8, 1, 1);
}

/** Within a second, the two may lie a little apart: a word that begins earlier is no crack. */
function loudestAround(samples: Float32Array, start: number): number {
  const frames = Array.from({ length: 2 * framesApart + 1 }, (_, index) => index - framesApart);
  return Math.max(...frames.map((frame) => loudnessOf(samples, start + frame * frameSamples)));
}

function loudnessOf(samples: Float32Array, start: number, length = frameSamples): number {
  let sum = 0;
  for (let at = start; at < start + length; at++) sum += (samples[at] ?? 0) ** 2;
  return Math.sqrt(sum / length);
}
