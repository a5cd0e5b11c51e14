// The facts about a session, as all conference pages write them: when, how far, who and where.
import { MapPin, Users } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ConferenceSessionRecord } from '../../api/records/conference';
import { sessionPhase, sessionStatusKind } from '../../core/conference/schedule';
import { currentLanguage } from '../../core/language/i18n';
import { formatHourMinute } from '../../core/time/format';
import { zonedWallClock } from '../../core/time/zones';
import './sessionMeta.css';

type Session = ConferenceSessionRecord;

interface TimeRangeProps {
  /**
   * Narrowed to three fields, so a caller needs no full session record. sessionTimes takes the
   * same type.
   */
  session: Pick<Session, 'starts_at' | 'ends_at' | 'time_zone'>;
  /** Whose clock shows the time; without one, that of the session's own zone. */
  timeZone?: string;
  className?: string;
}

/** "09:30–10:15" */
export function SessionTimeRange({ session, timeZone, className = '' }: TimeRangeProps) {
  // The dateTime attribute below keeps the raw instant, while the visible text depends on the
  // chosen zone.
  const { start, end } = sessionTimes(session, timeZone);
  return (
    <time dateTime={session.starts_at} className={`pv-clock ${className}`}>
      {end ? `${start}–${end}` : start}
    </time>
  );
}

/**
 * The same times as plain text, for callers that want no markup. Without ends_at, end is undefined
 * and the range shrinks to its start.
 */
export function sessionTimes(
  { starts_at, ends_at, time_zone }: TimeRangeProps['session'],
  timeZone?: string,
): { start: string; end?: string } {
  // An empty timeZone falls back to the session's own zone too, because of || rather than ??. An
  // instant of 07:30 UTC reads 09:30 in a zone two hours ahead.
  const read = (instant: string) =>
    formatHourMinute(zonedWallClock(new Date(instant), timeZone || time_zone));
  return { start: read(starts_at), end: ends_at ? read(ends_at) : undefined };
}

/** Live, with minutes, or else what the clock says. */
export function SessionStatusChip({ session }: { session: Session }) {
  const { t } = useTranslation();
  // The recorded state comes first: the clock is asked only when the session is neither live nor
  // done.
  const kind = sessionStatusKind(session);
  if (kind === 'live') return <LiveDot label={t('conference.liveBadge')} />;
  if (kind === 'done')
    return <span className="pv-badge pv-badge--decision">{t('conference.minutesReady')}</span>;
  // Only 'upcoming' has a key of its own; other phases are looked up under conference.phase, so a
  // new phase needs a translation there.
  const phase = sessionPhase(session);
  return (
    <span className={`pv-badge ${phase === 'ongoing' ? 'pv-badge--processing' : ''}`}>
      {t(phase === 'upcoming' ? 'conference.sessionUpcoming' : `conference.phase.${phase}`)}
    </span>
  );
}

export function LiveDot({ label }: { label: string }) {
  return (
    <span className="pv-badge pv-badge--live pv-live-badge">
      <span className="pv-live-dot__dot" aria-hidden="true" />
      {label}
    </span>
  );
}

/** Nothing without speakers, like the place without one. */
export function SessionSpeakers({ session }: { session: Pick<Session, 'speakers'> }) {
  // Joining no names gives an empty string, which is what hides the line.
  const names = speakerNames(session);
  if (!names) return null;
  return (
    <p className="pv-session-fact">
      <Users size={15} aria-hidden="true" />
      {names}
    </p>
  );
}

export function SessionPlace({ session }: { session: Pick<Session, 'track' | 'room'> }) {
  const place = sessionPlace(session);
  if (!place) return null;
  return (
    <p className="pv-session-fact">
      <SessionPlaceIcon />
      {place}
    </p>
  );
}

export function SessionPlaceIcon({ size = 15 }: { size?: number }) {
  return <MapPin size={size} aria-hidden="true" />;
}

/** "People · Harbour Hall" */
export function sessionPlace({ track, room }: Pick<Session, 'track' | 'room'>): string {
  // Missing and blank parts drop out: track 'People' with a room of spaces gives 'People' without
  // a dot, and neither gives an empty string, which callers test for.
  return [track?.trim(), room?.trim()].filter(Boolean).join(' · ');
}

/** As the interface language lists names. */
export function speakerNames({ speakers }: Pick<Session, 'speakers'>): string {
  // Two names A and B read 'A、B' in Chinese and Japanese, and 'A, B' elsewhere.
  const separator = ['zh', 'ja'].includes(currentLanguage()) ? '、' : ', ';
  return speakers.map(({ name }) => name).join(separator);
}
