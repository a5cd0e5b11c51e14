/*
 * Plays an hour of sound to the clock in blocks of 256 ms, over lines that are slow, restless or
 * cut off and from sound cards that run too slow or too fast. The place that the clock gives a
 * block is compared with when it was really recorded, and the worst block of the hour decides.
 */
import { expect, test } from 'vitest';
import { createSoundClock } from './clock';

const blockMs = 256;
const hourMs = 3_600_000;

/** An hour of blocks; `delayOf` tells how long each is on its way, `lost` after which one a block is missing. */
function record({ delayOf = (_endMs: number) => 20, speed = 1, lostEveryMs = Infinity }) {
  const clock = createSoundClock({ beganAt: null, endMs: 0 });
  let lostMs = 0;
  let furthestOff = 0;
  for (let endMs = blockMs; endMs < hourMs; endMs += blockMs) {
    // With lostEveryMs at 120,000, the first block goes missing past 120,000 ms and the second
    // past 240,000. Infinity makes the left side 0, so none is lost.
    if (endMs / lostEveryMs > lostMs / blockMs + 1) lostMs += blockMs;
    const recordedMs = endMs / speed + lostMs;
    clock.arrived(endMs, 1000 + recordedMs + delayOf(endMs));
    furthestOff = Math.max(furthestOff, Math.abs(endMs + clock.lateMs - recordedMs));
  }
  return { beganAt: clock.beganAt, furthestOff };
}

test.each([
  ['a good line', {}, 1],
  ['a restless line', { delayOf: (endMs: number) => 20 + (endMs % 1999) }, 100],
  ['a sound card that is too slow', { speed: 0.9988 }, 150],
  ['a sound card that is too fast', { speed: 1.0012 }, 100],
  ['a page that loses a block every two minutes', { lostEveryMs: 120_000 }, 2 * blockMs],
  [
    'a service that slept for half an hour',
    { delayOf: (endMs: number) => (endMs > hourMs / 2 ? hourMs / 2 : 20) },
    1,
  ],
  [
    'two minutes offline, and a slow line afterwards',
    { delayOf: (endMs: number) => 20 + Math.max(0, endMs > 600_000 ? 120_000 - (endMs - 600_000) / 4 : 0) },
    5000,
  ],
])('the place of the sound is known with %s', (_name, line, mostOff) => {
  expect(record(line).furthestOff).toBeLessThanOrEqual(mostOff);
});
