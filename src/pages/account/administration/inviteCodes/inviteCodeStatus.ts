/*
 * Derives label, badge and revocability from the timestamps of a code; the first match wins, so a
 * used code that was also revoked reads as used.
 */
import type { InviteCodeRecord } from '../../../../api/records/admin';

interface InviteCodeStatus {
  label: string;
  /** Of the badge. */
  className: string;
  revocable: boolean;
}

export function inviteCodeStatus(code: InviteCodeRecord, now = Date.now()): InviteCodeStatus {
  if (code.used_at) return { label: '已使用', className: '', revocable: false };
  if (code.revoked_at) return { label: '已吊销', className: 'pv-badge--failed', revocable: false };
  // Without expires_at a code doesn't expire.
  if (code.expires_at && Date.parse(code.expires_at) <= now)
    return { label: '已过期', className: 'pv-badge--pending', revocable: false };
  return { label: '可用', className: 'pv-badge--decision', revocable: true };
}
