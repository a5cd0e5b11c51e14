/*
 * Lays out the fields of a session apart from its speakers. The card keeps no form of its own: the
 * fields work on the `fields` passed in, and a clash over the room is looked for on each render
 * from what is typed at that moment. Names already known are offered for track and room.
 */
import { useTranslation } from 'react-i18next';
import type { FormFields } from '../../../core/unsaved/useUnsavedForm';
import { UnsavedField } from '../../../core/unsaved/UnsavedField';
import { useMovingEnd } from './movingPeriod';
import type { OpenedSession } from './openSession';
import { sessionInTheWay, type SessionForm } from './sessionForm';

interface SessionDetailsProps extends Pick<OpenedSession, 'timeZone' | 'known' | 'others'> {
  fields: FormFields<SessionForm>;
  isNew: boolean;
  /**
   * Set on the wrapper, it takes all fields away from pointer and keyboard at once, so none needs
   * a `disabled` of its own.
   */
  inert: boolean;
}

export function SessionDetailsCard({ fields, timeZone, known, others, isNew, inert }: SessionDetailsProps) {
  const { t } = useTranslation();
  // Spread last on the start field, so what it brings wins over the props written there.
  const movingEnd = useMovingEnd(fields.form);
  // A clash is only reported and holds back nothing here. Its paragraph stays on the page while
  // empty, because a screen reader announces text that comes into an existing status more reliably
  // than a new one.
  const inTheWay = sessionInTheWay(fields.form, timeZone, others);
  return (
    <div className="pv-card pv-session-details" inert={inert}>
      <UnsavedField
        fields={fields}
        name="title"
        label={t('conference.manage.title')}
        required
        autoFocus={isNew}
      />
      <UnsavedField
        fields={fields}
        name="start"
        label={t('conference.manage.startsAt')}
        kind="datetime-local"
        required
        {...movingEnd}
      />
      <UnsavedField fields={fields} name="end" label={t('conference.manage.endsAt')} kind="datetime-local" />
      <p className="pv-session-details__zone pv-muted">{t('conference.localTimeZone', { zone: timeZone })}</p>
      <UnsavedField fields={fields} name="track" label={t('conference.manage.track')} list="known-tracks" />
      <KnownNames id="known-tracks" names={known.tracks} />
      <UnsavedField fields={fields} name="room" label={t('conference.manage.room')} list="known-rooms" />
      <KnownNames id="known-rooms" names={known.rooms} />
      <p className="pv-session-details__zone pv-session-details__clash" role="status">
        {inTheWay && t('conference.manage.roomTaken', { title: inTheWay.title })}
      </p>
      <UnsavedField
        fields={fields}
        name="description"
        label={t('conference.manage.description')}
        kind="long"
      />
    </div>
  );
}

/** Offered while one types: written in another way, a room would have a second door. */
function KnownNames({ id, names }: { id: string; names: string[] }) {
  // A datalist only suggests, so a new name can still be typed. `id` must equal the `list` of the
  // field, and a name may occur once, as it is the key too.
  return (
    <datalist id={id}>
      {names.map((name) => (
        <option key={name} value={name} />
      ))}
    </datalist>
  );
}
