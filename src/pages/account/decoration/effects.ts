// What passes over the river when the user does something: rings and sparks, a signal through the fragments, points that
// gather, and light at the river's end.
import { clamp } from '../../../core/util/numbers';
import { rippleMs, sparkMs, type FragmentLights, type Ripple, type Spark } from './drawing';

const gatheringMs = 3600;
const codeChargeMs = 560;
const signInChargeMs = 1200;
const sparkLimit = 60;

export function createEffects() {
  let ripples: Ripple[] = [];
  let sparks: Spark[] = [];
  let signal: FragmentLights['signal'];
  let gatheringUntil = 0;
  let gateChargedUntil = 0;
  let livelyUntil = 0;
  /** What was typed since the last frame. */
  const typedInto = new Set<HTMLInputElement>();
  const lengths = new WeakMap<HTMLInputElement, number>();

  function enliven(ms: number) {
    livelyUntil = Math.max(livelyUntil, performance.now() + ms);
  }

  function pulse(x: number, y: number, size: number, strength: number) {
    ripples.push({ x, y, size, strength, startedAt: performance.now() });
    enliven(rippleMs);
  }

  function chargeGate(ms: number) {
    gateChargedUntil = Math.max(gateChargedUntil, performance.now() + ms);
    enliven(ms);
  }

  function throwSparks(x: number, y: number, count: number) {
    const startedAt = performance.now();
    for (let index = 0; index < count && sparks.length < sparkLimit; index++) {
      const direction = Math.random() * 2 * Math.PI;
      const speed = 0.3 + Math.random() * 0.7;
      sparks.push({
        x,
        y,
        velocity: { x: Math.cos(direction) * speed, y: Math.sin(direction) * speed },
        tone: index % 3 === 0 ? 'blue' : 'accent',
        startedAt,
      });
    }
  }

  /** Sparks leave the end of the text, and a signal runs through the fragments. */
  function followTyping(input: HTMLInputElement, time: number, fragmentCount: number) {
    const { length } = input.value;
    const wholeLength = Number(input.dataset.digits);
    const isCode = wholeLength === 6;
    const isJustComplete = length === wholeLength && lengths.get(input) !== wholeLength;
    lengths.set(input, length);
    const { left, right, width, bottom } = input.getBoundingClientRect();
    signal = {
      start: ((isCode ? 43 : 7) + 17 * length) % fragmentCount,
      startedAt: time,
      tone: isCode ? 'accent' : 'blue',
    };
    const textEnd = left + Math.min(width - 4, 8 + 12 * length);
    throwSparks(textEnd, bottom, isCode ? 10 : 8);
    // Fast typing would draw rings over rings behind the labels.
    if (ripples.length < 2) pulse(textEnd, bottom, 32, 0.14);
    if (isJustComplete) {
      pulse(right - 3, bottom, 82, 0.22);
      throwSparks(textEnd, bottom, isCode ? 15 : 12);
    }
  }

  return {
    enliven,
    pulse,
    codeRequested: () => chargeGate(codeChargeMs),
    signInSent: () => chargeGate(signInChargeMs),
    gather() {
      gatheringUntil = performance.now() + gatheringMs;
      enliven(gatheringMs);
    },
    typed(input: HTMLInputElement) {
      typedInto.add(input);
      enliven(sparkMs);
    },

    /** Something shows that the user has done. */
    isLively: (time: number) => time < livelyUntil,
    isGathering: (time: number) => time < gatheringUntil,
    /** From 1 to 0. On a slow device the frame's clock lies behind the one by which the gate was charged. */
    gateEnergy: (time: number) => clamp((gateChargedUntil - time) / signInChargeMs, 0, 1),
    /** For the next picture. */
    advance(time: number, fragmentCount: number) {
      for (const input of typedInto) followTyping(input, time, fragmentCount);
      typedInto.clear();
      ripples = ripples.filter(({ startedAt }) => time - startedAt < rippleMs);
      sparks = sparks.filter(({ startedAt }) => time - startedAt < sparkMs);
    },
    shown: () => ({ ripples, sparks, signal }),
  };
}
