/*
 * Floods takeTurn with tries on a fake clock and checks which go ahead, which wait and which are
 * refused. The floods aren't awaited: their promises note how they settle while the clock is moved
 * on by hand. A single awaited try moves no clock, so it ends only if its turn comes at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createGuesses } from './guesses';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('ten tries are free, a few more wait longer and longer, and the rest of a flood is sent away', async () => {
  const guesses = createGuesses();
  const turns: string[] = [];
  for (let count = 1; count <= 20; count++)
    guesses.takeTurn('mei', 'here').then(
      () => turns.push(`after ${performance.now()}`),
      ({ message }: Error) => turns.push(message),
    );
  const start = performance.now();
  await vi.advanceTimersByTimeAsync(0);
  expect(turns.filter((turn) => turn === `after ${start}`)).toHaveLength(10);
  // Tries 11 to 14 wait 1, 3, 7 and 15 seconds. Try 15 would wait 31, which is 11 over the limit
  // of 20; a refused try isn't counted, so the last six get the same answer.
  expect(turns.filter((turn) => turn === 'Please wait 11 seconds and try again.')).toHaveLength(6);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(turns.slice(16)).toEqual([1, 3, 7, 15].map((seconds) => `after ${start + seconds * 1000}`));

  // Nobody else waits, and whoever knew the password begins anew.
  await guesses.takeTurn('lin', 'here');
  await guesses.takeTurn('mei', 'there');
  // Without this, the next try would still have 11 seconds to wait.
  guesses.forget('mei', 'here');
  await guesses.takeTurn('mei', 'here');
});

test('with ever new addresses, there are no more than some thousand tries a day, and the owner still needn’t wait', async () => {
  const guesses = createGuesses();
  let tries = 0;
  for (let minute = 0; minute < 24 * 60; minute++) {
    for (let count = 0; count < 30; count++)
      guesses.takeTurn('mei', `${minute}.${count}`).then(
        () => (tries += 1),
        () => {},
      );
    await vi.advanceTimersByTimeAsync(60_000);
  }
  expect(tries).toBeLessThan(5000);
  await guesses.takeTurn('mei', undefined);
});
