import { expect, test } from 'vitest';
import { edgesByReveal, gateLength, gateSceneAt, motes, revealLevel } from './gateScene';

test('the edges appear in their order, and all have appeared at the end', () => {
  const order = (kind: 'outer' | 'inner' | 'link') =>
    edgesByReveal[kind].map(({ a, b }) => `${a}-${b}`).join(' ');
  expect(order('outer')).toBe('0-1 0-2 1-3 2-3 0-4 1-5 2-6 3-7 4-5 4-6 5-7 6-7');
  expect(order('inner')).toBe('8-9 8-10 9-11 10-11 8-12 9-13 10-14 11-15 12-13 12-14 13-15 14-15');
  expect(order('link')).toBe('1-9 5-13 4-12 0-8 6-14 2-10 3-11 7-15');

  expect(revealLevel(11 / 15.4, 11, 12, 3.4)).toBeCloseTo(0);
  expect(revealLevel(1, 11, 12, 3.4)).toBe(1);
});

test('the intro begins with nothing but its ground, and leaves nothing', () => {
  const start = gateSceneAt(0);
  expect(start.edges.outer.lines.every(({ shown }) => shown === 0)).toBe(true);
  expect([start.nodes.shown, start.dust.opacity, start.glow.opacity, start.curtain.opacity]).toEqual([
    0, 0, 0, 1,
  ]);
  expect(gateSceneAt(gateLength).curtain.opacity).toBeCloseTo(0);
});

test('the dust lies where it was composed', () => {
  expect(motes[0]).toMatchObject({
    angle: expect.closeTo(2.2999, 4),
    radius: expect.closeTo(459.32, 2),
    size: expect.closeTo(5.3605, 4),
  });
});
