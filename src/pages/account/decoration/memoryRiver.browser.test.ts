/*
 * Counts the pictures that the river draws in a real browser, to see when it rests, wakes or
 * stands still. The mocked `clearRect`, which `draw` calls once a picture, raises a counter that
 * runs on through all tests, so most checks compare it with an earlier reading. `open` must come
 * before `send`, since it builds the form and starts the river that listens to it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../../core/ui/styles/main.css';
import { startMemoryRiver, type MemoryRiver } from './memoryRiver';

const wide = { width: 1280, height: 720 };
/** Its form leaves no room for the river. */
const shortPhone = { width: 390, height: 640 };

let form: HTMLFormElement;
let river: MemoryRiver;
let pictures = 0;

beforeEach(() => {
  const clear = vi.spyOn(CanvasRenderingContext2D.prototype, 'clearRect');
  clear.mockImplementation(() => void pictures++);
});

// Stopping comes first: the river also listens on the window, and emptying the body would leave
// those listeners in place.
afterEach(() => {
  river.stop();
  vi.restoreAllMocks();
  document.body.replaceChildren();
});

async function open({ width, height }: { width: number; height: number }) {
  await page.viewport(width, height);
  document.body.innerHTML = `
    <canvas style="position: fixed; inset: 0; width: 100%; height: 100%"></canvas>
    <button></button><div><p></p><p></p><code></code></div>
    <form style="position: fixed; right: 20px; top: 60px; width: 350px; height: 520px"></form>`;
  const [canvas, beacon, whisper] = Array.from(document.body.children) as HTMLElement[];
  form = document.querySelector('form')!;
  river = startMemoryRiver({ canvas: canvas as HTMLCanvasElement, beacon: beacon!, whisper: whisper!, form });
}

/** How many pictures were drawn in the next frames, and the time that these took. */
async function watch() {
  const before = pictures;
  const start = performance.now();
  for (let frame = 0; frame < 20; frame++) await new Promise(requestAnimationFrame);
  return { drawn: pictures - before, ms: performance.now() - start };
}

/**
 * An event made by script runs the river's submit listener but sends no form, so the page stays.
 */
const send = () => form.dispatchEvent(new Event('submit'));

test('while nobody does anything, twelve pictures a second are enough', async () => {
  await open(wide);
  await expect.poll(() => pictures).toBeGreaterThan(0);
  const isCalm = async () => {
    const { drawn, ms } = await watch();
    // Twenty frames at 60 a second take about 333 ms, which allows 333 / 80 + 1, so at most five
    // pictures.
    return drawn > 0 && drawn <= ms / 80 + 1;
  };
  await expect.poll(isCalm).toBe(true);
});

test('where there is no room for the river, only what the user does is drawn', async () => {
  // The form ends at 580, and 640 - 64 - 580 leaves -4, far below the 60 that a river needs.
  await open(shortPhone);
  const drawnSoon = async () => (await watch()).drawn;
  await expect.poll(drawnSoon).toBe(0);
  send();
  await expect.poll(drawnSoon).toBeGreaterThan(0);
  await expect.poll(drawnSoon).toBe(0);
});

test('the gate opens on a slow device, whose frames come later than their time says', async () => {
  const errors: unknown[] = [];
  const keep = (event: ErrorEvent) => (errors.push(event.message), event.preventDefault());
  addEventListener('error', keep);
  await open(wide);
  // Bound before the spy takes its place, or the mock would call itself without end.
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() + 500);
  send();
  const before = pictures;
  await expect.poll(() => pictures).toBeGreaterThan(before + 3);
  removeEventListener('error', keep);
  expect(errors).toEqual([]);
});

test('a picture that stands still keeps no trace of what passes', async () => {
  const { matchMedia } = window;
  vi.spyOn(window, 'matchMedia').mockImplementation((query) =>
    query.includes('motion')
      ? (Object.assign(new EventTarget(), { matches: true }) as MediaQueryList)
      : matchMedia(query),
  );
  await open(wide);
  const arcs = vi.spyOn(CanvasRenderingContext2D.prototype, 'arc');
  send();
  const before = pictures;
  // No frames run under reduced motion; the resize observer is what brings the next picture.
  form.style.height = '400px';
  await expect.poll(() => pictures).toBeGreaterThan(before);
  // The points are smaller than the rings that a press sends out.
  expect(Math.max(...arcs.mock.calls.map(([, , radius]) => radius))).toBeLessThan(10);
});
