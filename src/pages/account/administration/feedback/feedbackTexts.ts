/*
 * Holds the wording for feedback; since both tables are Records over the union types, a status or
 * category without an entry doesn't compile.
 */
import type { FeedbackCategory, FeedbackStatus } from '../../../../api/records/admin';

export const statusLabels: Record<FeedbackStatus, string> = {
  NEW: '待处理',
  HANDLING: '处理中',
  DONE: '已完成',
  WONTFIX: '不处理',
};

/** With the class of its badge. */
export const categories: Record<FeedbackCategory, { label: string; className: string }> = {
  BUG: { label: '功能坏了', className: 'pv-badge--failed' },
  EXPERIENCE: { label: '不好用', className: 'pv-badge--pending' },
  FEATURE: { label: '希望增加', className: 'pv-badge--processing' },
  OTHER: { label: '其他', className: '' },
};
