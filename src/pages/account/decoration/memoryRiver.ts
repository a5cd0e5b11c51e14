// The moving background of the sign-in page. It watches the form by itself, so that the form needs to know nothing of it,
// and does its work in animation frames, never in a key press.
import { currentLanguage } from '../../../core/language/i18n';
import { fitCanvas, runWhileVisible, type Frame } from '../../../core/ui/canvasLoop';
import { watchDesignTokens } from '../../../core/ui/designTokens';
import { prefersReducedMotion, watchReducedMotion } from '../../../core/ui/reducedMotion';
import * as drawing from './drawing';
import { memoryFragments } from './memoryFragments';
import { minuteOfDay, minutesPerDay } from './minutes';
import {
  createFragments,
  createGrains,
  gatherGrain,
  moveFragment,
  moveGrain,
  nearestFragment,
  type Fragment,
  type Grain,
} from './points';
import {
  clamp,
  hasRiver,
  isNarrow,
  isNearForm,
  isOpenPlace,
  placeWhisper,
  whisperWidth,
  type Box,
  type Stage,
} from './stage';

export interface RiverElements {
  canvas: HTMLCanvasElement;
  /** Lies on the fragment of this minute. */
  beacon: HTMLElement;
  /** The quote; its children take the sentence, its second language and the code. */
  whisper: HTMLElement;
  form: HTMLFormElement;
}

export interface MemoryRiver {
  /** The button's press runs as a ring through the points, which gather to the brand's. */
  echo(button: HTMLElement): void;
  /** The end of the river shines: something has been sent. */
  chargeGate(): void;
  revealFeatured(): void;
  revealAtMinute(minute: number): void;
  stop(): void;
}

const whisperMs = 5200;
/** Quotes that follow each other faster can't be read. */
const leastMsBetweenReveals = 600;
const gatheringMs = 3600;
const revealAfterEchoMs = 760;
/** Whoever only looks at the page shall see what the points are. */
const firstRevealAfterMs = 1400;
const codeChargeMs = 560;
const signInChargeMs = 1200;
/** The glow under the pointer follows it closely while it moves. */
const pointerMs = 150;
/**
 * While nobody does anything, the light drifts by a pixel from one picture to the next. With more of them the page would
 * warm the machine of somebody who only reads it.
 */
const calmRestMs = 80;
/** Longer than one frame of a screen with 60 a second. */
const lateFrameMs = 24;
/** So many late frames, not made up for by four times as many punctual ones, are no accident. */
const lateFrameLimit = 15;
const slowMachineRestMs = 30;
const sparkLimit = 60;
/** Soft light looks the same with more, and a window full of pixels is what a picture costs. */
const mostPixelRatio = 1.5;

export function startMemoryRiver({ canvas, beacon, whisper, form }: RiverElements): MemoryRiver {
  const context = canvas.getContext('2d')!;
  const listening = new AbortController();
  const { signal } = listening;

  let stage = measureStage();
  let tones = drawing.readTones();
  let grains: Grain[] = [];
  let fragments: Fragment[] = [];
  let ripples: drawing.Ripple[] = [];
  let sparks: drawing.Spark[] = [];
  let pointer: { x: number; y: number } | undefined;
  let hovered: Fragment | undefined;
  let active: Fragment | undefined;
  let inputSignal: drawing.FragmentLights['signal'];
  let gatheringUntil = 0;
  let gateChargedUntil = 0;
  /** Until then something shows that the user has done. */
  let livelyUntil = 0;
  let lastRevealAt = -Infinity;
  let revealTimer = setTimeout(() => {
    if (!isTyping()) reveal(featured());
  }, firstRevealAfterMs);
  let whisperTimer: ReturnType<typeof setTimeout> | undefined;
  let whisperHeight = 0;
  /** While it shows; nothing else is drawn there. */
  let whisperBox: Box | undefined;
  /** What was typed since the last frame. */
  const typedInto = new Set<HTMLInputElement>();
  const lengths = new WeakMap<HTMLInputElement, number>();
  let stopFrames: (() => void) | undefined;
  /** Nothing is on the canvas, and nothing will be. */
  let isBlank = false;
  let lateFrames = 0;
  let isSlowMachine = false;

  function measureStage(): Stage {
    const { left, top, right, bottom } = form.getBoundingClientRect();
    return { width: innerWidth, height: innerHeight, form: { left, top, right, bottom } };
  }

  function setUp() {
    const previous = stage;
    stage = measureStage();
    // Only here: asking for the size in every frame would make the browser lay out the page in every frame.
    const { ratio } = fitCanvas(canvas, mostPixelRatio);
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    // A phone's address bar comes and goes with every scroll: that is no reason to begin anew.
    if (grains.length === 0 || stage.width !== previous.width) {
      grains = createGrains(stage);
      fragments = createFragments(stage);
      hideWhisper();
    }
    if (!stopFrames) drawStill();
  }

  function setMotion(reduced: boolean) {
    stopFrames?.();
    stopFrames = reduced ? undefined : runWhileVisible(canvas, drawFrame);
    if (reduced) drawStill();
  }

  function drawStill() {
    for (const fragment of fragments) moveFragment(fragment, stage, 0, 0);
    draw(performance.now());
  }

  function drawFrame({ time, elapsed }: Frame): number {
    const isLively = time < livelyUntil;
    const isSeen = hasRiver(stage) || isLively;
    if (isSeen || !isBlank) {
      moveAll(time, elapsed);
      draw(time);
    }
    isBlank = !isSeen;
    return isLively ? restOfMachine(elapsed) : calmRestMs;
  }

  /**
   * What the user types comes before any picture: a machine that can't keep up (one without a graphics processor, say)
   * rests between two pictures from then on.
   */
  function restOfMachine(elapsed: number): number {
    lateFrames = Math.max(0, lateFrames + (elapsed > lateFrameMs ? 1 : -0.25));
    isSlowMachine ||= lateFrames > lateFrameLimit;
    return isSlowMachine ? slowMachineRestMs : 0;
  }

  function moveAll(time: number, elapsed: number) {
    const gathering = time < gatheringUntil;
    for (const [index, grain] of grains.entries()) {
      if (gathering) gatherGrain(grain, index, grains.length, stage);
      else moveGrain(grain, stage, time, elapsed);
    }
    for (const fragment of fragments) moveFragment(fragment, stage, time, elapsed);
    followTyping(time);
    ripples = ripples.filter(({ startedAt }) => time - startedAt < drawing.rippleMs);
    sparks = sparks.filter(({ startedAt }) => time - startedAt < drawing.sparkMs);
  }

  function draw(time: number) {
    // What lasts a moment would stay in a picture that stands still.
    const isStill = stopFrames === undefined;
    context.clearRect(0, 0, stage.width, stage.height);
    const pen: drawing.Pen = { context, stage, quote: whisperBox, tones, time };
    if (hasRiver(stage)) {
      // On a slow device the frame's clock lies behind the one by which the gate was charged.
      const gateEnergy = isStill ? 0 : clamp((gateChargedUntil - time) / signInChargeMs, 0, 1);
      drawing.drawRiver(pen, gateEnergy);
      if (pointer && !isNearForm(stage, pointer.x, pointer.y)) drawing.drawPointerGlow(pen, pointer);
      drawing.drawGrains(pen, grains, pointer, !isStill && time < gatheringUntil);
      drawing.drawFragments(pen, fragments, { active, pointer, signal: inputSignal });
    }
    if (!isStill) {
      drawing.drawRipples(pen, ripples);
      drawing.drawSparks(pen, sparks);
    }
    if (placeBeacon()) drawing.drawBeacon(pen, featured(), isStill);
    if (active) followFragment(active);
    if (active && whisperBox) drawing.drawThread(pen, active, whisperBox.bottom);
  }

  /** Answers whether it shows. */
  function placeBeacon(): boolean {
    const { x, y } = featured();
    const visible = isOpenPlace(stage, x, y) && x > 0 && y > 0 && y < stage.height;
    beacon.style.visibility = visible ? 'visible' : 'hidden';
    if (visible) beacon.style.translate = `${x}px ${y}px`;
    return visible;
  }

  // Quotes

  function featured(): Fragment {
    return fragments[minuteOfDay() % fragments.length]!;
  }

  function isVisible({ x, y }: Fragment): boolean {
    return isOpenPlace(stage, x, y, 28);
  }

  function showWhisper(fragment: Fragment) {
    const { zh, en, code } = memoryFragments[fragment.index]!;
    const chinese = currentLanguage() === 'zh';
    const texts = [chinese ? zh : en, chinese ? en : ''];
    whisper.firstElementChild!.setAttribute('lang', chinese ? 'zh-CN' : 'en');
    whisper.style.width = `${whisperWidth(stage)}px`;
    writeWhisper([...texts, code]);
    if (!placeWhisperAt(fragment)) {
      writeWhisper([...texts, '']);
      if (!placeWhisperAt(fragment)) return hideWhisper();
    }
    active = isVisible(fragment) ? fragment : undefined;
    whisper.classList.add('is-visible');
    clearTimeout(whisperTimer);
    whisperTimer = setTimeout(hideWhisper, whisperMs);
    if (!stopFrames) drawStill();
  }

  function writeWhisper(texts: string[]) {
    for (const [index, line] of [...whisper.children].entries()) line.textContent = texts[index]!;
    whisperHeight = whisper.offsetHeight;
  }

  function followFragment(fragment: Fragment) {
    if (!isVisible(fragment) || !placeWhisperAt(fragment)) hideWhisper();
  }

  function placeWhisperAt({ x, y }: Fragment): boolean {
    // In a low window the stylesheet hides quotes.
    const place = whisperHeight > 0 ? placeWhisper(stage, x, y, whisperHeight) : undefined;
    if (place) whisper.style.translate = `${place.left}px ${place.top}px`;
    whisperBox = place;
    return place !== undefined;
  }

  function hideWhisper() {
    clearTimeout(whisperTimer);
    const wasDrawn = active !== undefined;
    active = whisperBox = undefined;
    whisper.classList.remove('is-visible');
    // Or its thread would go on hanging there.
    if (wasDrawn && !stopFrames) drawStill();
  }

  function reveal(fragment: Fragment) {
    if (!hasRiver(stage)) return;
    const now = performance.now();
    if (now - lastRevealAt < leastMsBetweenReveals) return;
    lastRevealAt = now;
    showWhisper(fragment);
    pulse(fragment.x, fragment.y, 88, 0.24);
  }

  // Effects

  function enliven(ms: number) {
    livelyUntil = Math.max(livelyUntil, performance.now() + ms);
  }

  function pulse(x: number, y: number, size: number, strength: number) {
    ripples.push({ x, y, size, strength, startedAt: performance.now() });
    enliven(drawing.rippleMs);
  }

  function chargeGate(ms: number) {
    gateChargedUntil = Math.max(gateChargedUntil, performance.now() + ms);
    enliven(ms);
  }

  /** Sparks leave the end of the text, and a signal runs through the fragments. */
  function followTyping(time: number) {
    for (const input of typedInto) {
      const isCode = input.dataset.digits === '6';
      const { length } = input.value;
      const wasComplete = lengths.get(input) === Number(input.dataset.digits);
      const isComplete = length === Number(input.dataset.digits);
      lengths.set(input, length);
      const { left, right, width, bottom } = input.getBoundingClientRect();
      inputSignal = {
        start: ((isCode ? 43 : 7) + 17 * length) % fragments.length,
        startedAt: time,
        tone: isCode ? 'accent' : 'blue',
      };
      const textEnd = left + Math.min(width - 4, 8 + 12 * length);
      throwSparks(textEnd, bottom, isCode ? 10 : 8);
      // Fast typing would draw rings over rings behind the labels.
      if (ripples.length < 2) pulse(textEnd, bottom, 32, 0.14);
      if (isComplete && !wasComplete) {
        pulse(right - 3, bottom, 82, 0.22);
        throwSparks(textEnd, bottom, isCode ? 15 : 12);
      }
    }
    typedInto.clear();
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

  // What the user does

  const isTyping = () => document.activeElement instanceof HTMLInputElement;

  function onPointerMove({ clientX: x, clientY: y, pointerType }: PointerEvent) {
    pointer = { x, y };
    enliven(pointerMs);
    if (pointerType === 'touch' || isTyping()) return;
    const nearest = nearestFragment(fragments, pointer, isNarrow(stage) ? 14 : 10, isVisible);
    if (nearest && nearest !== hovered) showWhisper(nearest);
    hovered = nearest;
  }

  function onPointerDown({ clientX: x, clientY: y, target }: PointerEvent) {
    if ((target as Element).closest('button, input, select, a, form, [tabindex]')) return;
    const nearest = nearestFragment(fragments, { x, y }, isNarrow(stage) ? 38 : 42, isVisible);
    if (!nearest) return;
    showWhisper(nearest);
    pulse(nearest.x, nearest.y, 72, 0.22);
  }

  function onFocus({ target }: FocusEvent) {
    if (!(target instanceof HTMLInputElement)) return;
    hideWhisper();
    const { left, width, bottom } = target.getBoundingClientRect();
    pulse(left + 0.55 * width, bottom, 58, 0.12);
  }

  function onInput({ target }: Event) {
    if (!(target instanceof HTMLInputElement && target.dataset.digits)) return;
    typedInto.add(target);
    enliven(drawing.sparkMs);
  }

  function onSubmit() {
    chargeGate(signInChargeMs);
    pulse((stage.form.left + stage.form.right) / 2, stage.form.bottom - 90, 190, 0.32);
  }

  const onPageMoved = () => void (stage = measureStage());
  addEventListener('resize', setUp, { signal });
  addEventListener('scroll', onPageMoved, { signal, passive: true });
  addEventListener('pointermove', onPointerMove, { signal, passive: true });
  addEventListener('pointerdown', onPointerDown, { signal, passive: true });
  document.documentElement.addEventListener('pointerleave', () => (pointer = undefined), { signal });
  form.addEventListener('focusin', onFocus, { signal });
  form.addEventListener('input', onInput, { signal });
  form.addEventListener('submit', onSubmit, { signal });
  const formSize = new ResizeObserver(setUp);
  formSize.observe(form);
  const stopTokens = watchDesignTokens(() => {
    tones = drawing.readTones();
    if (!stopFrames) drawStill();
  });
  const stopMotionWatch = watchReducedMotion(setMotion);
  setUp();
  setMotion(prefersReducedMotion());

  return {
    echo(button) {
      const { left, top, width, height } = button.getBoundingClientRect();
      pulse(left + width / 2, top + height / 2, 150, 0.28);
      gatheringUntil = performance.now() + gatheringMs;
      enliven(gatheringMs);
      clearTimeout(revealTimer);
      revealTimer = setTimeout(() => reveal(featured()), revealAfterEchoMs);
    },
    chargeGate: () => chargeGate(codeChargeMs),
    revealFeatured: () => reveal(featured()),
    revealAtMinute(minute) {
      const index = Math.floor((minute / minutesPerDay) * fragments.length);
      reveal(fragments[Math.min(fragments.length - 1, index)]!);
    },
    stop() {
      listening.abort();
      formSize.disconnect();
      stopTokens();
      stopMotionWatch();
      stopFrames?.();
      clearTimeout(whisperTimer);
      clearTimeout(revealTimer);
    },
  };
}
