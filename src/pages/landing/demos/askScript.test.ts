/*
 * Pins down the timing of the graph scene, which can be asked for any second without playing it.
 */
import { expect, test } from 'vitest';
import { askLength, graphSceneAt, hopTime } from './askScript';

const length = askLength(170);
const linesAt = (seconds: number) =>
  graphSceneAt(seconds, length).lines.map(({ share, grows }) => (grows ? 'grows' : share));

test('the search goes from hop to hop, and only then to the answer', () => {
  // At 1.85 seconds the first line, begun at 1.1, is complete, the second, begun at 1.65, is still
  // growing, and the third waits until 2.2.
  expect(linesAt(hopTime(1) + 0.2)).toEqual([1, 'grows', 0]);
  expect(graphSceneAt(hopTime(3), length).beam).toBe(0);
  expect(graphSceneAt(hopTime(3) + 1, length)).toMatchObject({ beam: 1, light: { owner: 1, risk: 0.1 } });
});

test('the end leads over to the next beginning', () => {
  expect(graphSceneAt(length, length)).toEqual(graphSceneAt(0, length));
});
