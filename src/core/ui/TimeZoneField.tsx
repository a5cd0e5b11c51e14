import { useId, type ReactNode } from 'react';

interface TimeZoneFieldProps {
  label: string;
  value: string;
  onChange: (timeZone: string) => void;
  /** Stands below it. */
  children?: ReactNode;
}

export function TimeZoneField({ label, value, onChange, children }: TimeZoneFieldProps) {
  const id = useId();
  // Some platforms leave out UTC, and another one may know the zone by an older name.
  const zones = [...new Set([...Intl.supportedValuesOf('timeZone'), 'UTC', value])].toSorted();
  const regions = [...new Set(zones.map(regionOf))];
  return (
    <div className="pv-field">
      <label htmlFor={id} className="pv-label">
        {label}
      </label>
      <select id={id} className="pv-select" value={value} onChange={({ target }) => onChange(target.value)}>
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
      {children}
    </div>
  );
}

const regionOf = (zone: string) => zone.split('/', 1)[0]!;

/** Whoever types it while the list is open finds it. */
function cityOf(zone: string): string {
  return zone.slice(zone.indexOf('/') + 1).replaceAll('_', ' ');
}
