import { expect, test } from 'vitest';
import { hypercubeEdges, projectHypercube } from './hypercube';

test('two cubes of twelve edges, joined corner by corner', () => {
  const count = (kind: string) => hypercubeEdges.filter((edge) => edge.kind === kind).length;
  expect([count('outer'), count('inner'), count('link')]).toEqual([12, 12, 8]);
  expect(hypercubeEdges[9]).toEqual({ a: 2, b: 10, kind: 'link' });
  expect(hypercubeEdges.at(-1)).toEqual({ a: 14, b: 15, kind: 'inner' });
});

test('what is near looks large, and a half turn through the fourth dimension swaps the cubes', () => {
  const still = projectHypercube({ xw: 0, yz: 0, xy: 0 });
  expect(still[0]).toEqual({
    x: expect.closeTo(-0.6015, 4),
    y: expect.closeTo(-0.6015, 4),
    depth: expect.closeTo(0.6015, 4),
  });
  expect(still[15]!.depth).toBeCloseTo(2.962, 3);
  const turned = projectHypercube({ xw: Math.PI, yz: 0, xy: 0 });
  expect(turned[15]!.depth).toBeLessThan(turned[0]!.depth);
});
