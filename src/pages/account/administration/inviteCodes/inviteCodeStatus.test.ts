/*
 * Checks the label of each status, whether it can be revoked, and which one wins when several
 * apply. The clock is fixed at the moment of issue: expiry one millisecond later is still usable,
 * expiry at that moment isn't.
 */
import { expect, test } from 'vitest';
import type { InviteCodeRecord } from '../../../../api/records/admin';
import { inviteCodeStatus } from './inviteCodeStatus';

const at = '2026-03-05T09:00:00Z';

test.each<[string, Partial<InviteCodeRecord>, boolean]>([
  ['可用', {}, true],
  ['可用', { expires_at: '2026-03-05T09:00:00.001Z' }, true],
  ['已过期', { expires_at: at }, false],
  ['已吊销', { revoked_at: at, expires_at: at }, false],
  ['已使用', { used_at: at, revoked_at: at, expires_at: at }, false],
])('%s: %j', (label, changes, revocable) => {
  const code = { code: 'A', note: '', created_at: at, ...changes };
  expect(inviteCodeStatus(code, Date.parse(at))).toMatchObject({ label, revocable });
});
