/*
 * Shows one invite code with its badge, note and history, and copies the code when it is pressed.
 * What inviteCodeStatus derives from the record decides the badge and whether there is a button to
 * revoke. The row changes nothing itself: it hands the code to onRevoke, and the owner of the list
 * does the rest.
 */
import type { InviteCodeRecord } from '../../../../api/records/admin';
import { formatFullDateTime } from '../../../../core/time/format';
import { useCopyText } from '../../../../core/ui/useCopyText';
import { inviteCodeStatus } from './inviteCodeStatus';

interface InviteCodeRowProps {
  invite: InviteCodeRecord;
  onRevoke: (code: string) => void;
}

export function InviteCodeRow({ invite, onRevoke }: InviteCodeRowProps) {
  const copy = useCopyText({ copied: '已复制' });
  const { code, note } = invite;
  const { label, className, revocable } = inviteCodeStatus(invite);
  return (
    <li className="pv-invite">
      <button
        type="button"
        className="pv-invite__code pv-mono"
        title="点击复制"
        onClick={() => void copy(code)}
      >
        {code}
      </button>
      <span className={`pv-badge ${className}`}>{label}</span>
      <span className="pv-invite__note">{note}</span>
      <span className="pv-invite__history pv-muted">{historyText(invite)}</span>
      {revocable && (
        <button
          type="button"
          className="pv-text-action pv-invite__revoke"
          aria-label={`吊销 ${code}`}
          onClick={() => onRevoke(code)}
        >
          吊销
        </button>
      )}
    </li>
  );
}

/**
 * A use outweighs the issue. A revoked or expired code that nobody used still shows when it was
 * issued, as its badge tells the rest.
 */
function historyText({ created_at, used_at, used_by }: InviteCodeRecord): string {
  if (used_at) return `${formatFullDateTime(new Date(used_at))} 被 #${used_by} 使用`;
  return `签发于 ${formatFullDateTime(new Date(created_at))}`;
}
