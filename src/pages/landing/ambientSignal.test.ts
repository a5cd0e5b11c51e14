import { expect, test } from 'vitest';
import { AmbientSignal, phaseForProgress } from './ambientSignal';

test('scrolling passes through the five phases', () => {
  const phases = [0, 0.0999, 0.1, 0.375, 0.625, 0.875, 1, NaN].map(phaseForProgress);
  expect(phases).toEqual(['wave', 'wave', 'stream', 'grid', 'orbit', 'collapse', 'collapse', 'wave']);

  const signal = new AmbientSignal();
  signal.progress = 1.2;
  signal.progress = 0 / 0; // A page without a height.
  expect([signal.progress, signal.phase]).toEqual([1, 'collapse']);
});

test('pulses add up, and fade however often they are read', () => {
  const signal = new AmbientSignal();
  signal.pulse(0.7, 1000);
  signal.pulse(0.7, 1000);
  expect(signal.pulseAt(1000)).toBe(1);
  for (let now = 1000; now < 1320; now += 16) signal.pulseAt(now);
  expect(signal.pulseAt(1320)).toBeCloseTo(0.5);
  signal.pulse(0.25, 1320);
  expect(signal.pulseAt(1320)).toBeCloseTo(0.75);
  expect(signal.pulseAt(5000)).toBe(0);
});
