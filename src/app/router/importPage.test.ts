/*
 * Runs importPageWithReload against a guard held in memory, so that a reload is only a counted
 * call and the marks live in a set. Each test builds its own tab, which keeps one test's marks out
 * of the next. Within a test the calls share that guard, and their order matters: an earlier call
 * decides whether a later one may still reload.
 */
import { expect, test, vi } from 'vitest';
import { importPageWithReload, type ReloadGuard } from './importPage';

/**
 * Rejects afresh on every call, so the second try inside the loader fails too. The message has to
 * count as a chunk load error, or no reload would follow.
 */
const gone = () => Promise.reject(new TypeError('Importing a module script failed.'));

function tab({ storage = true, obstacle = undefined as string | undefined } = {}) {
  const marks = new Set<string>();
  const reload = vi.fn();
  const guard: ReloadGuard = {
    wasReloaded: (name) => marks.has(name),
    // Without storage the set stays untouched and the answer is false, which makes the loader
    // throw instead of reloading.
    markReloaded: (name) => storage && marks.add(name).has(name),
    clearReloaded: (name) => marks.delete(name),
    obstacle: async () => obstacle,
    reload,
  };
  return { guard, reload };
}

/** "waiting" while the reload is on its way. */
const outcome = (page: Promise<unknown>) =>
  Promise.race([
    page.catch((error: Error) => error.message),
    new Promise((r) => setTimeout(r, 5, 'waiting')),
  ]);

test('a page that cannot be fetched gets one reload between two successful loads', async () => {
  const { guard, reload } = tab();
  expect(await outcome(importPageWithReload('chat', gone, guard))).toBe('waiting');
  // The first call left its mark, so this one rethrows the failure. Its message holds no address,
  // so no request is sent for a trace.
  expect(await outcome(importPageWithReload('chat', gone, guard))).toBe('Importing a module script failed.');
  expect(reload).toHaveBeenCalledTimes(1);

  // Success clears the mark, which is what allows the second reload below.
  expect(await outcome(importPageWithReload('chat', async () => 'page', guard))).toBe('page');
  expect(await outcome(importPageWithReload('chat', gone, guard))).toBe('waiting');
  expect(reload).toHaveBeenCalledTimes(2);
});

test('a file that got lost on the way is asked for again before the page reloads', async () => {
  const { guard, reload } = tab();
  const load = vi.fn(async () => 'page').mockImplementationOnce(gone);
  expect(await outcome(importPageWithReload('chat', load, guard))).toBe('page');
  expect(reload).not.toHaveBeenCalled();
});

test('without storage the failure shows at once, or the tab would reload for ever', async () => {
  const { guard, reload } = tab({ storage: false });
  expect(await outcome(importPageWithReload('chat', gone, guard))).toBe('Importing a module script failed.');
  expect(reload).not.toHaveBeenCalled();
});

test('where a reload would cost something, the page says why it must wait', async () => {
  const { guard, reload } = tab({ obstacle: 'recording' });
  expect(await outcome(importPageWithReload('chat', gone, guard))).toBe('recording');
  expect(reload).not.toHaveBeenCalled();
  // The obstacle is thrown before a mark is set, so the one reload is still to be had later.
  expect(guard.wasReloaded('chat')).toBe(false);
});

test('a fault in the page’s own code is no reason to reload', async () => {
  const { guard, reload } = tab();
  const faulty = () => Promise.reject(new Error('x is not a function'));
  expect(await outcome(importPageWithReload('chat', faulty, guard))).toBe('x is not a function');
  expect(reload).not.toHaveBeenCalled();
});
