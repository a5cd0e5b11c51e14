// The moving background of the sign-in page. It watches the form by itself, so that the form needs to know nothing of it,
// and does its work in animation frames, never in a key press.
import { fitCanvas, runWhileVisible, type Frame } from '../../../core/ui/canvasLoop';
import { watchDesignTokens } from '../../../core/ui/designTokens';
import { prefersReducedMotion, watchReducedMotion } from '../../../core/ui/reducedMotion';
import * as drawing from './drawing';
import { createEffects } from './effects';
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
import { hasRiver, isNarrow, isNearForm, isOpenPlace, type Stage } from './stage';
import { canBeQuoted, createWhisper } from './whisper';

interface RiverElements {
  canvas: HTMLCanvasElement;
  /** Lies on the fragment of this minute. */
  beacon: HTMLElement;
  /** Holds the quote. */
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

/** Quotes that follow each other faster can't be read. */
const leastMsBetweenReveals = 600;
const revealAfterEchoMs = 760;
/** Whoever only looks at the page shall see what the points are. */
const firstRevealAfterMs = 1400;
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
/** Soft light looks the same with more, and a window full of pixels is what a picture costs. */
const mostPixelRatio = 1.5;

export function startMemoryRiver({ canvas, beacon, whisper: quote, form }: RiverElements): MemoryRiver {
  const context = canvas.getContext('2d')!;
  const listening = new AbortController();
  const { signal } = listening;
  const effects = createEffects();
  const whisper = createWhisper(quote, drawIfStill);

  let stage = measureStage();
  let tones = drawing.readTones();
  let grains: Grain[] = [];
  let fragments: Fragment[] = [];
  let pointer: { x: number; y: number } | undefined;
  let hovered: Fragment | undefined;
  let lastRevealAt = -Infinity;
  let revealTimer = setTimeout(() => {
    if (!isTyping()) reveal(featured());
  }, firstRevealAfterMs);
  /** None while the picture stands still. */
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
      whisper.hide();
    }
    drawIfStill();
  }

  function setMotion(reduced: boolean) {
    stopFrames?.();
    stopFrames = reduced ? undefined : runWhileVisible(canvas, drawFrame);
    drawIfStill();
  }

  // Pictures

  function drawIfStill() {
    if (stopFrames) return;
    for (const fragment of fragments) moveFragment(fragment, stage, 0, 0);
    draw(performance.now());
  }

  function drawFrame({ time, elapsed }: Frame): number {
    const isLively = effects.isLively(time);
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
    const isGathering = effects.isGathering(time);
    for (const [index, grain] of grains.entries()) {
      if (isGathering) gatherGrain(grain, index, grains.length, stage);
      else moveGrain(grain, stage, time, elapsed);
    }
    for (const fragment of fragments) moveFragment(fragment, stage, time, elapsed);
    effects.advance(time, fragments.length);
  }

  function draw(time: number) {
    // What lasts a moment would stay in a picture that stands still.
    const isStill = stopFrames === undefined;
    const { ripples, sparks, signal: typing } = effects.shown();
    context.clearRect(0, 0, stage.width, stage.height);
    const pen: drawing.Pen = { context, stage, quote: whisper.box(), tones, time };
    if (hasRiver(stage)) {
      drawing.drawRiver(pen, isStill ? 0 : effects.gateEnergy(time));
      if (pointer && !isNearForm(stage, pointer.x, pointer.y)) drawing.drawPointerGlow(pen, pointer);
      drawing.drawGrains(pen, grains, pointer, !isStill && effects.isGathering(time));
      drawing.drawFragments(pen, fragments, { active: whisper.fragment(), pointer, signal: typing });
    }
    if (!isStill) {
      drawing.drawRipples(pen, ripples);
      drawing.drawSparks(pen, sparks);
    }
    if (placeBeacon()) drawing.drawBeacon(pen, featured(), isStill);
    whisper.follow(stage);
    const quoted = whisper.fragment();
    if (quoted) drawing.drawThread(pen, quoted, whisper.box()!.bottom);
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

  /** The fragment of this minute. */
  function featured(): Fragment {
    return fragments[minuteOfDay() % fragments.length]!;
  }

  function reveal(fragment: Fragment) {
    if (!hasRiver(stage)) return;
    const now = performance.now();
    if (now - lastRevealAt < leastMsBetweenReveals) return;
    lastRevealAt = now;
    whisper.show(fragment, stage);
    effects.pulse(fragment.x, fragment.y, 88, 0.24);
  }

  function findFragment(place: { x: number; y: number }, reach: number): Fragment | undefined {
    return nearestFragment(fragments, place, reach, (fragment) => canBeQuoted(stage, fragment));
  }

  // What the user does

  const isTyping = () => document.activeElement instanceof HTMLInputElement;

  function onPointerMove({ clientX: x, clientY: y, pointerType }: PointerEvent) {
    pointer = { x, y };
    effects.enliven(pointerMs);
    if (pointerType === 'touch' || isTyping()) return;
    const nearest = findFragment(pointer, isNarrow(stage) ? 14 : 10);
    if (nearest && nearest !== hovered) whisper.show(nearest, stage);
    hovered = nearest;
  }

  function onPointerDown({ clientX: x, clientY: y, target }: PointerEvent) {
    if ((target as Element).closest('button, input, select, a, form, [tabindex]')) return;
    const nearest = findFragment({ x, y }, isNarrow(stage) ? 38 : 42);
    if (!nearest) return;
    whisper.show(nearest, stage);
    effects.pulse(nearest.x, nearest.y, 72, 0.22);
  }

  function onFocus({ target }: FocusEvent) {
    if (!(target instanceof HTMLInputElement)) return;
    whisper.hide();
    const { left, width, bottom } = target.getBoundingClientRect();
    effects.pulse(left + 0.55 * width, bottom, 58, 0.12);
  }

  function onInput({ target }: Event) {
    if (target instanceof HTMLInputElement && target.dataset.digits) effects.typed(target);
  }

  function onSubmit() {
    effects.signInSent();
    effects.pulse((stage.form.left + stage.form.right) / 2, stage.form.bottom - 90, 190, 0.32);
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
    drawIfStill();
  });
  const stopMotionWatch = watchReducedMotion(setMotion);
  setUp();
  setMotion(prefersReducedMotion());

  return {
    echo(button) {
      const { left, top, width, height } = button.getBoundingClientRect();
      effects.pulse(left + width / 2, top + height / 2, 150, 0.28);
      effects.gather();
      clearTimeout(revealTimer);
      revealTimer = setTimeout(() => reveal(featured()), revealAfterEchoMs);
    },
    chargeGate: effects.codeRequested,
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
      whisper.hide();
      clearTimeout(revealTimer);
    },
  };
}
