/*
 * Renders a select between two clocks, the visitor's own and the conference's, and nothing at all
 * where the two don't differ. The choice isn't kept here: `clock` comes from the parent, and a
 * change goes back through `onChange`.
 */
import { useTranslation } from 'react-i18next';
import { foreignTimeZoneLabel, userTimeZone } from '../../../core/time/zones';
import type { ConferenceView } from '../conferenceView';

type Clock = ConferenceView['clock'];

interface ClockSelectProps {
  conferenceZone: string;
  clock: Clock;
  onChange: (clock: Clock) => void;
}

/** Only for visitors whose own clock shows another time than the one in the hall. */
export function ClockSelect({ conferenceZone, clock, onChange }: ClockSelectProps) {
  const { t } = useTranslation();
  // Stands below the hook, since hooks have to run in the same order on every render.
  if (!foreignTimeZoneLabel(conferenceZone)) return null;
  const nameOf = (zone: string) => t('conference.localTimeZone', { zone });
  return (
    <select
      className="pv-select pv-select--bare pv-schedule__clock"
      aria-label={nameOf(clock === 'visitor' ? userTimeZone() : conferenceZone)}
      value={clock}
      onChange={(event) => onChange(event.target.value as Clock)}
    >
      <option value="visitor">{nameOf(userTimeZone())}</option>
      <option value="conference">{nameOf(conferenceZone)}</option>
    </select>
  );
}
