/*
 * Shows an empty timeline: the usual heading and upload button above an empty state, whose action
 * is a link to the recording page. It takes no props and holds no state. MeetingsPage returns it
 * instead of its list once loading has ended with no moments and no list error.
 */
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { routes } from '../../../core/routes';
import { EmptyState } from '../../../core/ui/EmptyState';
import { UploadQueueButton } from '../uploads/UploadQueueButton';

/** In the place of list and moment, while there is none. */
export function FirstDay() {
  const { t } = useTranslation();
  return (
    <section className="pv-timeline-start" aria-label={t('timeline.title')}>
      <header className="pv-timeline__head">
        <h2 className="pv-h1">{t('timeline.title')}</h2>
        <UploadQueueButton />
      </header>
      <EmptyState
        title={t('timeline.empty')}
        hint={t('timeline.emptyHint')}
        action={
          <Link className="pv-button pv-button--primary" to={routes.record}>
            {t('record.startRecording')}
          </Link>
        }
      />
    </section>
  );
}
