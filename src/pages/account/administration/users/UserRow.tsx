/*
 * Shows one user with contact, activity and the two actions an administrator has: exporting the KG
 * data and switching to that account. The row starts neither itself but hands the user to onExport
 * or onSwitch. The owner tells it through running which of its buttons shows progress, and through
 * disabled that all rows have to wait.
 */
import { Download } from 'lucide-react';
import type { AdminUserRecord } from '../../../../api/records/admin';
import { formatFullDate } from '../../../../core/time/format';
import { Avatar } from '../../../../core/ui/Avatar';
import { Button } from '../../../../core/ui/Button';
import { Card } from '../../../../core/ui/Card';
import { contactText, noContact } from '../contactText';

/**
 * The names under which the owner records what runs; each belongs to one button of the row.
 */
export type UserAction = 'export' | 'switch';

interface UserRowProps {
  user: AdminUserRecord;
  /** What runs for this user. */
  running: UserAction | undefined;
  /** Something runs for any user. */
  disabled: boolean;
  /**
   * Gets the whole record, since the owner needs the name for its message besides the id.
   */
  onExport: (user: AdminUserRecord) => void;
  onSwitch: (user: AdminUserRecord) => void;
}

export function UserRow({ user, running, disabled, onExport, onSwitch }: UserRowProps) {
  // Some of these can be missing. Without last_active_at the row shows the date of registration,
  // without any contact the text of noContact, and with an empty username the button labels fall
  // back to "#" and the id.
  const { id, username, phone, email, avatar_url, created_at, moment_count, last_active_at } = user;
  // The record has its times as text, while the formatter takes a Date.
  const date = (time: string) => formatFullDate(new Date(time));
  return (
    <li>
      <Card className="pv-user">
        <Avatar name={username} src={avatar_url} size={34} />
        <div>
          <p className="pv-user__name">
            <strong>{username}</strong> <span className="pv-muted">#{id}</span>
          </p>
          <p className="pv-user__contact pv-muted">{contactText(phone, email) || noContact}</p>
        </div>
        <div className="pv-user__activity pv-muted">
          <p>{moment_count} 条记录</p>
          <p>{last_active_at ? `最近 ${date(last_active_at)}` : `注册于 ${date(created_at)}`}</p>
        </div>
        <div className="pv-user__actions">
          <Button
            type="button"
            variant="secondary"
            size="sm"
            loading={running === 'export'}
            disabled={disabled}
            aria-label={`导出 KG：${username || `#${id}`}`}
            onClick={() => onExport(user)}
          >
            <Download size={14} aria-hidden="true" />
            导出 KG
          </Button>
          <Button
            type="button"
            variant="secondary"
            size="sm"
            loading={running === 'switch'}
            disabled={disabled}
            aria-label={`切换身份：${username || `#${id}`}`}
            onClick={() => onSwitch(user)}
          >
            切换身份
          </Button>
        </div>
      </Card>
    </li>
  );
}
