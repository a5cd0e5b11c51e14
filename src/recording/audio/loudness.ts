// How loud sound is, from its samples: for whoever wants to see that he is heard, and to notice a microphone that is muted.

/** As high as a bar at rest, and as a full one. A voice at the table lies at -25, the breath between two words at -50. */
const lowestDb = -55;
const highestDb = -15;

/**
 * One that is muted gives zeros, or the crackle of its last 16-bit step. One that is on hisses ten times as loud in the most
 * silent of rooms, also after the browser has taken the noise away.
 */
const nothing = 0.0001;

/** The root of the mean square, from 0 to 1. */
export function loudnessOf(samples: Float32Array): number {
  let sum = 0;
  for (const sample of samples) sum += Math.min(1, sample * sample);
  return Math.sqrt(sum / samples.length);
}

/** As an ear has it, from 0 to 1. */
export function levelOf(samples: Float32Array): number {
  const db = 20 * Math.log10(loudnessOf(samples));
  return Math.min(1, Math.max(0, (db - lowestDb) / (highestDb - lowestDb)));
}

export function isNothing(samples: Float32Array): boolean {
  return samples.every((sample) => Math.abs(sample) < nothing);
}
