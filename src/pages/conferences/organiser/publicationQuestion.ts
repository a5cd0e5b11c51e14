// For `useConfirm`, before a press that changes who can read along while a recording runs.
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { endLiveQuestion } from '../../../core/conference/endLiveQuestion';
import { i18n } from '../../../core/language/i18n';

/** @param title of the session or the conference that everybody sees then */
export function publishLiveQuestion(title: string, action: string) {
  return {
    title: i18n.t('conference.manage.publishLiveConfirm', { title }),
    description: i18n.t('conference.manage.publishLiveHint'),
    confirmLabel: action,
  };
}

/** Before a live session is published or hidden. */
export function publicationQuestion({ title, published }: ConferenceSessionRecord) {
  return published
    ? endLiveQuestion(title, i18n.t('conference.manage.unpublish'))
    : publishLiveQuestion(title, i18n.t('conference.manage.publish'));
}
