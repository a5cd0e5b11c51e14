import { useTranslation } from 'react-i18next';
import type { FormFields } from '../../../core/unsaved/useUnsavedForm';
import { foreignTimeZoneLabel, userTimeZone } from '../../../core/time/zones';
import { UnsavedField } from '../../../core/unsaved/UnsavedField';
import { useMovingEnd } from './movingPeriod';
import type { SessionForm } from './sessionForm';

interface SessionDetailsProps {
  fields: FormFields<SessionForm>;
  /** Of the session; the fields show the user's own. */
  timeZone?: string;
  inert: boolean;
}

export function SessionDetailsCard({ fields, timeZone, inert }: SessionDetailsProps) {
  const { t } = useTranslation();
  const movingEnd = useMovingEnd(fields.form);
  return (
    <div className="pv-card pv-session-details" inert={inert}>
      <UnsavedField fields={fields} name="title" label={t('conference.manage.title')} required />
      <UnsavedField
        fields={fields}
        name="start"
        label={t('conference.manage.startsAt')}
        kind="datetime-local"
        required
        {...movingEnd}
      />
      <UnsavedField fields={fields} name="end" label={t('conference.manage.endsAt')} kind="datetime-local" />
      {foreignTimeZoneLabel(timeZone) && (
        <p className="pv-session-details__zone pv-muted">
          {t('conference.localTimeZone', { zone: userTimeZone() })}
        </p>
      )}
      <UnsavedField fields={fields} name="track" label={t('conference.manage.track')} />
      <UnsavedField fields={fields} name="room" label={t('conference.manage.room')} />
      <UnsavedField
        fields={fields}
        name="description"
        label={t('conference.manage.description')}
        kind="long"
      />
    </div>
  );
}
