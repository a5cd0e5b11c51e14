// Moving pictures on a canvas that cost nothing while nobody sees them.

export interface Frame {
  /** Milliseconds of the browser's animation clock. */
  time: number;
  /** Since the frame before, in milliseconds; capped, so that nothing jumps after a sleep. */
  elapsed: number;
}

/** Longer gaps come from a page in the background or a stalled one. */
const longestStep = 50;
/** Longer than one frame of a screen with 60 a second. */
const lateFrameMs = 24;
/** So many late frames, not made up for by four times as many punctual ones, are no accident. */
const lateFrameLimit = 15;

/**
 * Calls `draw` on every animation frame while the element is in view and the page is visible. A picture that hardly
 * changes costs less when `draw` answers how many milliseconds the next one can wait. Returns the function that ends it.
 */
export function runWhileVisible(element: Element, draw: (frame: Frame) => number | void): () => void {
  let request = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let previous: number | undefined;
  let rest = 0;
  let inView = false;
  let awake = false;

  const step = (time: number) => {
    const elapsed = Math.min(time - (previous ?? time), rest + longestStep);
    previous = time;
    rest = 0;
    try {
      rest = draw({ time, elapsed }) ?? 0;
    } finally {
      if (awake) next();
    }
  };
  const next = () => {
    // A frame that is asked for is work for the browser, even if nothing is drawn in it.
    if (rest > 0) timer = setTimeout(requestStep, rest);
    else requestStep();
  };
  const requestStep = () => {
    request = requestAnimationFrame(step);
  };
  const update = () => {
    const wasAwake = awake;
    awake = inView && !document.hidden;
    if (awake && !wasAwake) requestStep();
    else if (!awake) sleep();
  };
  const sleep = () => {
    awake = false;
    cancelAnimationFrame(request);
    clearTimeout(timer);
    previous = undefined;
    rest = 0;
  };

  const observer = new IntersectionObserver((entries) => {
    inView = entries.at(-1)?.isIntersecting ?? false;
    update();
  });
  observer.observe(element);
  document.addEventListener('visibilitychange', update);
  return () => {
    observer.disconnect();
    document.removeEventListener('visibilitychange', update);
    sleep();
  };
}

/**
 * Gives the canvas as many pixels as the screen shows of it, up to `maxRatio` a CSS pixel (more costs time and isn't
 * seen). Says whether the size changed, which also clears the canvas.
 */
export function fitCanvas(
  canvas: HTMLCanvasElement,
  maxRatio = 2,
): { width: number; height: number; ratio: number; changed: boolean } {
  const ratio = Math.min(window.devicePixelRatio || 1, maxRatio);
  const { clientWidth: width, clientHeight: height } = canvas;
  const pixelWidth = Math.max(1, Math.round(width * ratio));
  const pixelHeight = Math.max(1, Math.round(height * ratio));
  const changed = canvas.width !== pixelWidth || canvas.height !== pixelHeight;
  if (changed) Object.assign(canvas, { width: pixelWidth, height: pixelHeight });
  return { width, height, ratio, changed };
}

/**
 * The share of the way to its goal that a follower goes in one frame, so that it is as quick on every screen: after a
 * second, `left` of the way is left.
 */
export function followShare(left: number, elapsed: number): number {
  return 1 - left ** (elapsed / 1000);
}

/** Asked once a frame, tells whether a picture is too much for the machine (one without a graphics processor, say). */
export function watchPace(): (elapsed: number) => boolean {
  let lateFrames = 0;
  return (elapsed) => {
    lateFrames = Math.max(0, lateFrames + (elapsed > lateFrameMs ? elapsed / lateFrameMs : -0.25));
    return lateFrames > lateFrameLimit;
  };
}
