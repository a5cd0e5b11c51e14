/*
 * Checks who gets a kept draft back as users change, with localStorage held in memory and an empty
 * navigator.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { discardHeldTokens, storeTokens } from '../http/tokens';
import { findDraft, keepDraft } from './drafts';

beforeEach(() => {
  const stored: Record<string, string> = {};
  const methods = {
    getItem: (key: string) => stored[key] ?? null,
    setItem: (key: string, value: string) => void (stored[key] = value),
    removeItem: (key: string) => void delete stored[key],
  };
  // Defined this way the methods aren't enumerable, so Object.keys on the storage lists stored
  // entries alone.
  for (const [name, value] of Object.entries(methods)) Object.defineProperty(stored, name, { value });
  vi.stubGlobal('localStorage', stored);
  vi.stubGlobal('navigator', {});
});

function signIn(uid: number): void {
  const access_token = `.${btoa(JSON.stringify({ uid }))}.`;
  storeTokens({ access_token, refresh_token: `of ${uid}`, expires_in: 60 });
}

it('waits for its owner when the session ends, and shows itself to nobody else', async () => {
  const draft = { title: 'Find another job' };
  signIn(1);
  // This call makes the drafts remember user 1, so the one kept after the tokens are discarded
  // still goes under that id.
  keepDraft('goal.new', {});
  discardHeldTokens();
  keepDraft('goal.new', draft);
  signIn(2);
  expect(await findDraft('goal.new')).toBeUndefined();
  signIn(1);
  expect(await findDraft('goal.new')).toEqual(draft);
});
