/** Kilobits a second: plenty for speech. */
export const mp3Bitrate = 64;

export const mp3SampleRates = [8000, 11_025, 12_000, 16_000, 22_050, 24_000, 32_000, 44_100, 48_000];

/** Between two, the lower one. */
export function nearestMp3SampleRate(rate: number): number {
  const distance = (candidate: number) => Math.abs(candidate - rate);
  return mp3SampleRates.reduce((best, candidate) =>
    distance(candidate) < distance(best) ? candidate : best,
  );
}
