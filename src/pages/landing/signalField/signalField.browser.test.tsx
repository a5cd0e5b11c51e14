import { beforeAll, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { readPromoPalette } from '../promoPalette';
import { openFieldCanvas, type FieldPicture } from './fieldCanvas';
import { nodeGraphAt, stageFor } from './nodeGraph';
import { SignalField } from './SignalField';

const [width, height] = [320, 180];
const stage = stageFor(width / height);
let opacityAt: (picture: Partial<FieldPicture>) => (x: number, y: number) => number;

beforeAll(() => {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const field = openFieldCanvas(canvas)!;
  const gl = canvas.getContext('webgl2')!;
  opacityAt = (picture) => {
    const pointer = { x: 0, y: 0, presence: 0 };
    field.paint({
      seconds: 8,
      form: 0,
      intensity: 0.5,
      pulse: 0,
      pointer,
      palette: readPromoPalette(),
      ...picture,
    });
    const pixels = new Uint8Array(4 * width * height);
    gl.readPixels(0, 0, width, height, gl.RGBA, gl.UNSIGNED_BYTE, pixels);
    return (x, y) => {
      const column = Math.round(((x * height) / width + 1) * 0.5 * (width - 1));
      const row = Math.round((y + 1) * 0.5 * (height - 1));
      return pixels[4 * (row * width + column) + 3]! / 255;
    };
  };
  return () => field.close();
});

test('each form is painted where it belongs', () => {
  const line = opacityAt({ form: 4, intensity: 1 });
  expect(line(0.3, 0)).toBeGreaterThan(0.5);
  expect(line(0.3, 0.7)).toBeLessThan(0.05);

  const voice = opacityAt({ form: 1, voice: { stage, graph: nodeGraphAt(8, 0.42, stage) } });
  const post = Math.max(...[0.07, 0.08, 0.09, 0.1].map((away) => voice(stage.gateX + away, 0.3)));
  expect(post).toBeGreaterThan(0.3);
  expect(voice(1, 0.3)).toBeLessThan(0.05);
});

/** Drawn by software here: the whole window would keep every core busy. */
function SmallWindow() {
  return (
    <div style={{ width: 64, height: 36, transform: 'translate(0)' }}>
      <SignalField />
    </div>
  );
}

test('without a GPU, and when the browser takes it away, a still picture stands in', async () => {
  const { container } = await render(<SmallWindow />);
  await vi.waitFor(() => expect(container.querySelector('canvas')).not.toBeNull());
  const gl = container.querySelector('canvas')!.getContext('webgl2')!;
  gl.getExtension('WEBGL_lose_context')!.loseContext();
  await vi.waitFor(() => expect(container.querySelector('.pv-promo-fallback')).not.toBeNull());
  expect(container.querySelector('canvas')).toBeNull();

  const noContext = vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
  const second = await render(<SmallWindow />);
  await vi.waitFor(() => expect(second.container.querySelector('.pv-promo-fallback')).not.toBeNull());
  noContext.mockRestore();
});
