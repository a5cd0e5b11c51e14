import { formatMonthDay } from '../../core/time/format';

/** The day of an instant that the service may not know. */
export function MonthDay({ at }: { at: string | undefined }) {
  if (!at) return null;
  return (
    <time className="pv-profile-date" dateTime={at}>
      {formatMonthDay(new Date(at))}
    </time>
  );
}
