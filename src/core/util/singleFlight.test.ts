import { expect, test } from 'vitest';
import { sharedRuns, singleFlight } from './singleFlight';

test('whoever asks during a run gets the next one, and all of them the same', async () => {
  const ends: (() => void)[] = [];
  let runs = 0;
  const flight = singleFlight(async () => {
    const run = ++runs;
    await new Promise<void>((resolve) => ends.push(resolve));
    if (run === 1) throw new Error('the first fails');
    return run;
  });

  const first = flight('a');
  const [second, third] = [flight('a'), flight('a')];
  void flight('b');
  expect(runs).toBe(2);

  ends[0]!();
  await expect(first).rejects.toThrow('the first fails');
  await expect.poll(() => ends.length).toBe(3);
  ends[2]!();
  expect(await Promise.all([second, third])).toEqual([3, 3]);

  void flight('a');
  expect(runs).toBe(4);
});

test('views share what is under way, but not with the next user', async () => {
  const ends: (() => void)[] = [];
  const runs = sharedRuns();
  const ask = () => runs.share('list', () => new Promise<void>((resolve) => ends.push(resolve)));

  const before = ask();
  expect(ask()).toBe(before);
  runs.clear();
  const own = ask();
  expect(own).not.toBe(before);

  ends[0]!();
  await before;
  expect(ask()).toBe(own);
  ends[1]!();
  await own;
  expect(runs.get('list')).toBeUndefined();
});
