// Moving pictures on a canvas that cost nothing while nobody sees them.

export interface Frame {
  /** Milliseconds of the browser's animation clock. */
  time: number;
  /** Since the frame before, in milliseconds; capped, so that nothing jumps after a sleep. */
  elapsed: number;
}

/** Longer gaps come from a page in the background or a stalled one. */
const longestStep = 50;

/**
 * Calls `draw` on every animation frame while the element is in view and the page is visible. Returns the function
 * that ends it.
 */
export function runWhileVisible(element: Element, draw: (frame: Frame) => void): () => void {
  let request = 0;
  let previous: number | undefined;
  let inView = false;

  const step = (time: number) => {
    request = requestAnimationFrame(step);
    const elapsed = Math.min(time - (previous ?? time), longestStep);
    previous = time;
    draw({ time, elapsed });
  };
  const update = () => {
    const awake = inView && !document.hidden;
    if (awake && request === 0) request = requestAnimationFrame(step);
    else if (!awake) sleep();
  };
  const sleep = () => {
    cancelAnimationFrame(request);
    request = 0;
    previous = undefined;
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
