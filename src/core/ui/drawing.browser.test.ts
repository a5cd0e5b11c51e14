import { afterEach, expect, test, vi } from 'vitest';
import { runWhileVisible } from './canvasLoop';
import { designTokenHex, designTokenRgbList, readDesignTokenRgb } from './designTokens';

const root = document.documentElement;

afterEach(() => {
  root.removeAttribute('style');
  document.body.replaceChildren();
});

test('a colour of the skin is read as numbers, and a malformed one named', () => {
  root.style.setProperty('--tone', ' 12, 34, 5.6 ');
  expect(readDesignTokenRgb('--tone')).toEqual([12, 34, 5.6]);
  expect([designTokenHex('--tone'), designTokenRgbList('--tone')]).toEqual(['#0c2206', '12, 34, 6']);

  root.style.setProperty('--tone', '#123456');
  expect(() => designTokenHex('--tone')).toThrow('Design token --tone is no "R G B" value: "#123456"');
  expect(() => designTokenHex('--missing')).toThrow('value: ""');
});

test('a picture out of view or on a hidden page costs no frames', async () => {
  const canvas = document.createElement('canvas');
  canvas.style.marginTop = '300vh';
  document.body.append(canvas);
  const draw = vi.fn();
  const stop = runWhileVisible(canvas, draw);
  const drawnSoon = async () => {
    draw.mockClear();
    for (let frame = 0; frame < 10; frame++) await new Promise(requestAnimationFrame);
    return draw.mock.calls.length;
  };

  expect(await drawnSoon()).toBe(0);
  canvas.scrollIntoView({ behavior: 'instant' });
  await expect.poll(drawnSoon).toBeGreaterThan(2);

  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  expect(await drawnSoon()).toBe(0);
  hidden.mockRestore();
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(drawnSoon).toBeGreaterThan(2);

  stop();
  expect(await drawnSoon()).toBe(0);
});
