import { i18n } from '../language/i18n';

/** For `useConfirm`, before a press that takes a live session from those who follow it. `action` is what the button said. */
export function endLiveQuestion(title: string, action: string) {
  return {
    title: i18n.t('conference.manage.endLiveConfirm', { title }),
    description: i18n.t('conference.manage.endLiveHint'),
    confirmLabel: action,
    danger: true,
  };
}
