import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { routes } from '../../core/routes';
import { formatClock } from '../../core/time/format';
import { useRecorderStore } from '../../recording/recorder/recorderStore';
import { useNavLabel } from './useNavLabel';

/** How long the recording behind the page has been running. Its link says in words that there is one. */
export function RecordingClock() {
  const elapsed = useRecorderStore((state) => state.elapsed);
  return (
    <span className="pv-recording-clock pv-clock" aria-hidden="true">
      {formatClock(elapsed)}
    </span>
  );
}

/** Leads back to the recording from pages without the navigation. */
export function RecordingLink() {
  const { t } = useTranslation();
  const { recording, accessibleName } = useNavLabel('record');
  if (!recording) return null;
  return (
    <Link
      className="pv-live-chip pv-recording-link"
      to={routes.record}
      aria-label={accessibleName}
      title={t('nav.record')}
    >
      <RecordingClock />
    </Link>
  );
}
