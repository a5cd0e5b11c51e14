// Keeps the background moving: it glides after the visitor's scrolling and pointer instead of jumping with them.
import { fitCanvas, followShare, runWhileVisible, watchPace, type Frame } from '../../../core/ui/canvasLoop';
import { watchDesignTokens } from '../../../core/ui/designTokens';
import { ambientPhases, ambientSignal } from '../ambientSignal';
import { readPromoPalette } from '../promoPalette';
import { openFieldCanvas } from './fieldCanvas';
import { nodeGraphAt, stageFor } from './nodeGraph';

/** Pixels of the canvas for one of the page. A machine that can't keep up gets fewer, and in the end a still picture. */
const ratios = [1.5, 1, 0.6];
/** What is left of the way to the next form after a second, and of the way to the pointer. */
const formLag = 0.08;
const pointerLag = 0.002;
const voiceForm = ambientPhases.indexOf('stream');

/** Draws into a canvas of its own in `place`, until it is stopped or calls `onFailure`: at once, or when the GPU is gone. */
export function startSignalField(place: HTMLElement, onFailure: () => void): () => void {
  const canvas = document.createElement('canvas');
  const field = openFieldCanvas(canvas);
  if (!field) {
    onFailure();
    return () => {};
  }
  place.append(canvas);

  const seed = Math.random();
  let seconds = 0;
  let form = ambientPhases.indexOf(ambientSignal.phase);
  let { intensity } = ambientSignal;
  const pointer = { x: 0, y: 0, presence: 0 };
  let palette = readPromoPalette();
  let quality = 0;
  let isFitted = false;
  let isTooMuch = watchPace();

  const draw = ({ time, elapsed }: Frame) => {
    if (isTooMuch(elapsed)) {
      quality++;
      if (quality === ratios.length) return onFailure();
      isTooMuch = watchPace();
      isFitted = false;
    }
    if (!isFitted) fitCanvas(canvas, ratios[quality]);
    isFitted = true;
    const aspect = canvas.width / canvas.height;

    const toForm = followShare(formLag, elapsed);
    const toPointer = followShare(pointerLag, elapsed);
    const { x, y, active } = ambientSignal.pointer;
    form += (ambientPhases.indexOf(ambientSignal.phase) - form) * toForm;
    intensity += (ambientSignal.intensity - intensity) * toPointer;
    pointer.x += ((2 * x - 1) * aspect - pointer.x) * toPointer;
    pointer.y += (1 - 2 * y - pointer.y) * toPointer;
    pointer.presence += (Number(active) - pointer.presence) * toPointer;
    seconds += elapsed / 1000;

    const stage = stageFor(aspect);
    const isVoiceNear = Math.abs(form - voiceForm) < 1;
    const voice = isVoiceNear ? { stage, graph: nodeGraphAt(seconds, seed, stage) } : undefined;
    const pulse = ambientSignal.pulseAt(time);
    try {
      field.paint({ seconds, form, intensity, pulse, pointer, palette, voice });
    } catch (error) {
      console.warn('[SignalField]', error);
      onFailure();
    }
  };

  // Fitted in the next frame: a new size clears the canvas, which must then be drawn at once.
  const size = new ResizeObserver(() => (isFitted = false));
  size.observe(canvas);
  const stopTokens = watchDesignTokens(() => (palette = readPromoPalette()));
  const stopFrames = runWhileVisible(canvas, draw);
  canvas.addEventListener('webglcontextlost', onFailure);

  return () => {
    canvas.removeEventListener('webglcontextlost', onFailure);
    stopFrames();
    stopTokens();
    size.disconnect();
    field.close();
    canvas.remove();
  };
}
