/*
 * Lets the organiser pick the conference's time zone from a list grouped by the part of the zone's
 * name before the first slash.
 */
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import { SavedElsewhere } from '../../../core/unsaved/SavedElsewhere';
import type { FormFields } from '../../../core/unsaved/useUnsavedForm';
import type { ConferenceForm } from './conferenceForm';

/**
 * Changes the zone alone: the start and end fields keep their text, so fromConferenceForm reads
 * the same hours by the new zone's clock.
 */
export function TimeZoneField({ fields }: { fields: FormFields<ConferenceForm> }) {
  const { t } = useTranslation();
  const id = useId();
  const { timeZone } = fields.form;
  // Some platforms leave out UTC, and another one may know the conference's zone by an older name.
  const zones = [...new Set([...Intl.supportedValuesOf('timeZone'), 'UTC', timeZone])].toSorted();
  // A Set keeps the order of first appearance, so the groups come sorted as the zones are.
  const regions = [...new Set(zones.map(regionOf))];
  return (
    <div className="pv-field">
      <label htmlFor={id} className="pv-label">
        {t('conference.manage.timeZone')}
      </label>
      <select
        id={id}
        className="pv-select"
        value={timeZone}
        onChange={({ target }) => fields.change({ timeZone: target.value })}
      >
        {regions.map((region) => (
          <optgroup key={region} label={region}>
            {zones
              .filter((zone) => regionOf(zone) === region)
              .map((zone) => (
                <option key={zone} value={zone}>
                  {cityOf(zone)}
                </option>
              ))}
          </optgroup>
        ))}
      </select>
      <SavedElsewhere fields={fields} name="timeZone" />
    </div>
  );
}

/**
 * Europe/Madrid gives Europe. UTC has no slash and gives itself; cityOf returns it whole too, as
 * indexOf yields -1 and the slice starts at 0.
 */
const regionOf = (zone: string) => zone.split('/', 1)[0]!;

/** Whoever types it while the list is open finds it. */
function cityOf(zone: string): string {
  return zone.slice(zone.indexOf('/') + 1).replaceAll('_', ' ');
}
