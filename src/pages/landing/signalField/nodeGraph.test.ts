import { expect, test } from 'vitest';
import { graphLimits, nodeGraphAt, stageFor } from './nodeGraph';

test('gate and graph keep to their places on wide and upright screens', () => {
  expect(stageFor(16 / 9).gateX).toBeCloseTo(-0.6044, 4);
  expect(stageFor(0.5)).toEqual({ gateX: expect.closeTo(-0.2448), cardEdge: 0.02, span: 0.62 });
  expect(stageFor(2.5)).toEqual({ gateX: -0.72, cardEdge: 0.02, span: 0.74 });
});

test('every graph of an hour has room in the shader and between the gate and the card', () => {
  const stage = stageFor(16 / 9);
  for (let seconds = 0; seconds < 3600; seconds += 6.4) {
    const { lines, dots, chains } = nodeGraphAt(seconds, 0.42, stage);
    expect(lines.length).toBeLessThanOrEqual(graphLimits.lines);
    expect(dots.length).toBeLessThanOrEqual(graphLimits.dots);
    expect(chains.length).toBeLessThanOrEqual(graphLimits.chains);
    expect(dots.filter((dot) => dot.warm)).toHaveLength(2);
    for (const { at } of dots) {
      expect(at[0]).toBeGreaterThan(stage.gateX);
      expect(at[0]).toBeLessThan(stage.cardEdge);
    }
  }
  expect(nodeGraphAt(5, 0.1, stage)).not.toEqual(nodeGraphAt(5, 0.2, stage));
});

test('a graph changes its shape only while it is unseen', () => {
  const stage = stageFor(16 / 9);
  const light = (seconds: number) =>
    nodeGraphAt(seconds, 0.42, stage).lines.reduce((sum, { strength }) => sum + strength, 0);
  for (let cycle = 1; cycle < 20; cycle++) {
    const birth = 6.5 * cycle;
    expect(Math.abs(light(birth + 0.005) - light(birth - 0.005))).toBeLessThan(0.05);
  }
});
