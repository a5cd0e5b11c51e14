// What the sound of a voice is like: how its spectrum is distributed over many moments.
import { sampleRate } from './pcm';

const windowLength = 400;
const step = 160;
const spectrumSize = 512;
/** As on the telephone: higher tones tell more about the microphone than about the voice. */
const [lowestTone, highestTone] = [150, 3700];
const bandCount = 24;
/** Numbers that describe one moment of a voice: its cepstrum without the loudness. */
export const traitCount = 18;
/** Moments that are this much quieter than the loud ones of a line are room and noise. */
const quieterBy = Math.log(10 ** 2.2);

/** The moments of a voice: how many, and the sums of their traits and of the products of each two. */
export interface Voice {
  moments: number;
  sums: Float64Array;
  products: Float64Array;
}

/** Where a product stands; only those with column <= row are there. */
export const at = (row: number, column: number) => row * traitCount + column;

/** The voice of each second of a line. */
export function voicesOf(pcm: Int16Array): Voice[] {
  const moments: { loudness: number; traits: Float64Array }[] = [];
  for (let start = 0; start + windowLength <= pcm.length; start += step)
    moments.push(momentOf(pcm.subarray(start, start + windowLength)));
  const loud = moments.map(({ loudness }) => loudness).sort((one, other) => one - other);
  const quietest = (loud[Math.floor(loud.length * 0.95)] ?? 0) - quieterBy;
  const seconds = Array.from({ length: Math.ceil(moments.length / 100) }, emptyVoice);
  moments.forEach(({ loudness, traits }, index) => {
    if (loudness <= quietest) return;
    const voice = seconds[Math.floor(index / 100)]!;
    voice.moments += 1;
    for (let row = 0; row < traitCount; row++) {
      voice.sums[row]! += traits[row]!;
      for (let column = 0; column <= row; column++)
        voice.products[at(row, column)]! += traits[row]! * traits[column]!;
    }
  });
  return seconds.filter(({ moments }) => moments > 0);
}

export const sumOf = (voices: readonly Voice[]) =>
  voices.reduce((one, other) => combine(one, other), emptyVoice());

function emptyVoice(): Voice {
  return { moments: 0, sums: new Float64Array(traitCount), products: new Float64Array(traitCount ** 2) };
}

export function combine(one: Voice, other: Voice, sign = 1): Voice {
  return {
    moments: one.moments + sign * other.moments,
    sums: one.sums.map((sum, index) => sum + sign * other.sums[index]!),
    products: one.products.map((sum, index) => sum + sign * other.products[index]!),
  };
}

/** A voice in few bytes: its moments, its sums, and the products that are there. */
const packedNumbers = 1 + traitCount + (traitCount * (traitCount + 1)) / 2;

export function packVoices(voices: readonly Voice[]): Uint8Array {
  const packed = new Float32Array(voices.length * packedNumbers);
  voices.forEach(({ moments, sums, products }, index) => {
    const used = products.filter((_, place) => place % traitCount <= Math.floor(place / traitCount));
    packed.set([moments, ...sums, ...used], index * packedNumbers);
  });
  return new Uint8Array(packed.buffer);
}

export function unpackVoices(bytes: Uint8Array): Voice[] {
  const packed = new Float32Array(new Uint8Array(bytes).buffer);
  return Array.from({ length: packed.length / packedNumbers }, (_, index) => {
    const numbers = packed.subarray(index * packedNumbers, (index + 1) * packedNumbers);
    const voice = {
      ...emptyVoice(),
      moments: numbers[0]!,
      sums: Float64Array.from(numbers.subarray(1, 1 + traitCount)),
    };
    let next = 1 + traitCount;
    for (let row = 0; row < traitCount; row++)
      for (let column = 0; column <= row; column++) voice.products[at(row, column)] = numbers[next++]!;
    return voice;
  });
}

const window = Float64Array.from(
  { length: windowLength },
  (_, index) => 0.54 - 0.46 * Math.cos((2 * Math.PI * index) / (windowLength - 1)),
);

/** How much of each tone belongs to each band. The bands are as wide as the ear's. */
const bands = Array.from({ length: bandCount }, (_, band) => {
  const pitchOf = (tone: number) => Math.log(1 + tone / 700);
  const pitchStep = (pitchOf(highestTone) - pitchOf(lowestTone)) / (bandCount + 1);
  const shares: { tone: number; share: number }[] = [];
  for (let tone = 0; tone < spectrumSize / 2; tone++) {
    const pitch = (pitchOf((tone * sampleRate) / spectrumSize) - pitchOf(lowestTone)) / pitchStep;
    const share = 1 - Math.abs(pitch - band - 1);
    if (share > 0) shares.push({ tone, share });
  }
  return shares;
});

const waves = Array.from({ length: traitCount }, (_, trait) =>
  Float64Array.from(
    { length: bandCount },
    (_, band) => Math.cos((Math.PI * (trait + 1) * (band + 0.5)) / bandCount) * Math.sqrt(2 / bandCount),
  ),
);

function momentOf(pcm: Int16Array): { loudness: number; traits: Float64Array } {
  const real = new Float64Array(spectrumSize);
  const imaginary = new Float64Array(spectrumSize);
  for (let index = 1; index < windowLength; index++)
    real[index] = (pcm[index]! - 0.97 * pcm[index - 1]!) * window[index]!;
  transform(real, imaginary);
  let power = 0;
  const levels = bands.map((shares) => {
    let sum = 1;
    for (const { tone, share } of shares) sum += share * (real[tone]! ** 2 + imaginary[tone]! ** 2);
    power += sum;
    return Math.log(sum);
  });
  const traits = Float64Array.from(waves, (wave) =>
    levels.reduce((sum, level, band) => sum + level * wave[band]!, 0),
  );
  return { loudness: Math.log(power), traits };
}

const cosines = Float64Array.from({ length: spectrumSize }, (_, index) =>
  Math.cos((2 * Math.PI * index) / spectrumSize),
);

/** The fast Fourier transform, in place. */
function transform(real: Float64Array, imaginary: Float64Array): void {
  const size = spectrumSize;
  for (let half = size / 2; half >= 1; half /= 2)
    for (let offset = 0; offset < half; offset++) {
      const turn = (offset * size) / (2 * half);
      const cos = cosines[turn]!;
      const sin = cosines[turn + size / 4]!;
      for (let one = offset; one < size; one += 2 * half) {
        const other = one + half;
        const realGap = real[one]! - real[other]!;
        const imaginaryGap = imaginary[one]! - imaginary[other]!;
        real[one]! += real[other]!;
        imaginary[one]! += imaginary[other]!;
        real[other] = realGap * cos - imaginaryGap * sin;
        imaginary[other] = realGap * sin + imaginaryGap * cos;
      }
    }
  // The tones come out in the order of their mirrored numbers.
  for (let index = 0, mirrored = 0; index < size; index++) {
    if (index < mirrored) {
      [real[index], real[mirrored]] = [real[mirrored]!, real[index]!];
      [imaginary[index], imaginary[mirrored]] = [imaginary[mirrored]!, imaginary[index]!];
    }
    let bit = size / 2;
    for (; mirrored & bit; bit /= 2) mirrored -= bit;
    mirrored += bit;
  }
}
