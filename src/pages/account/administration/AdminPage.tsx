// Where administrators work every day. All of them read Chinese, so its texts stand here and in no dictionary.
import { useState } from 'react';
import { SegmentedTabs } from '../../../core/ui/SegmentedTabs';
import './administration.css';
import { ConferencesTab } from './conferences/ConferencesTab';
import { FeedbackTab } from './feedback/FeedbackTab';
import { InviteCodesTab } from './inviteCodes/InviteCodesTab';
import { ThemesTab } from './themes/ThemesTab';
import { UsersTab } from './users/UsersTab';

/**
 * The switcher and the body below are both drawn from this one list, so a further tab is one more
 * entry here. `as const` keeps each `value` a literal type, from which the state type in AdminPage
 * is built; without it any string could be set as the shown tab.
 */
const tabs = [
  { value: 'invites', label: '邀请码', View: InviteCodesTab },
  { value: 'users', label: '用户', View: UsersTab },
  { value: 'feedback', label: '反馈', View: FeedbackTab },
  { value: 'themes', label: '主题', View: ThemesTab },
  { value: 'conferences', label: '会议', View: ConferencesTab },
] as const;

export function AdminPage() {
  // Only the view that matches is mounted, so changing tabs drops the local state of the one that
  // is left.
  const [shown, setShown] = useState<(typeof tabs)[number]['value']>('invites');
  return (
    <div className="pv-admin" lang="zh-CN">
      <header>
        <h2 className="pv-h1">管理台</h2>
        <p className="pv-muted">邀请码签发、用户排查与反馈处理</p>
      </header>
      <SegmentedTabs ariaLabel="管理台" value={shown} onChange={setShown} tabs={tabs} />
      {tabs.map(({ value, View }) => value === shown && <View key={value} />)}
    </div>
  );
}
