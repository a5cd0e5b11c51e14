/*
 * Plays through createTurns with room for one at a time: first the order in which live and stored
 * work gets in, then a wait that is aborted.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { createTurns } from './turns';

test('whoever speaks right now goes before stored recordings', async () => {
  const turns = createTurns(1);
  const order: string[] = [];
  const { signal } = new AbortController();
  const giveBack = await turns.take('stored', signal);
  const later = turns.take('stored', signal).then((end) => (order.push('stored'), end));
  // Resolves although a stored recording is still running, since live work counts only other live
  // work.
  const endLive = await turns.take('live', signal);
  const nextLive = turns.take('live', signal).then((end) => (order.push('live'), end));
  giveBack();
  // Gives a wrongly admitted waiter time to show up in the order.
  await wait(5);
  expect(order).toEqual([]);
  endLive();
  (await nextLive)();
  (await later)();
  expect(order).toEqual(['live', 'stored']);

  const impatient = new AbortController();
  const kept = await turns.take('live', signal);
  const given = turns.take('live', impatient.signal);
  impatient.abort(new Error('No longer needed'));
  await expect(given).rejects.toThrow('No longer needed');
  kept();
  // Would hang if the aborted wait had kept a place.
  (await turns.take('stored', signal))();
});
