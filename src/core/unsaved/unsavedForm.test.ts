/*
 * Rejoins one edited form with three saved versions in turn, feeding each result into the next
 * call.
 */
import { expect, test } from 'vitest';
import { rejoin } from './unsavedForm';

test('what was typed stays, what nobody touched follows, and what was written twice is shown', () => {
  const loaded = { title: 'Walk', note: '', unit: 'km' };
  const typed = { ...loaded, title: 'Walk far' };

  const once = rejoin({ title: 'Run', note: 'By the sea', unit: 'km' }, { loaded, form: typed });
  expect(once.form).toEqual({ title: 'Walk far', note: 'By the sea', unit: 'km' });
  expect(once.elsewhere).toEqual({ title: 'Run' });

  // The title equals the loaded 'Run' by now; it stays listed because `elsewhere` already holds
  // it.
  const twice = rejoin({ title: 'Run', note: 'By the sea', unit: 'miles' }, once);
  expect(twice.form.unit).toBe('miles');
  expect(twice.elsewhere).toEqual({ title: 'Run' });
  // Once the saved title matches the typed one, nothing is left to take over.
  expect(rejoin({ ...twice.loaded, title: 'Walk far' }, twice).elsewhere).toEqual({});
});
