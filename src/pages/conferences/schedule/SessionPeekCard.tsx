/*
 * Lays out one session in short, from title, date and status to speakers, place and description,
 * and ends in a link to the session's own page. It holds no state and does not close itself; the
 * surface around it does that through onNavigate.
 */
import { ArrowRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { routes } from '../../../core/routes';
import { formatMonthDayWeekday } from '../../../core/time/format';
import { zonedWallClock } from '../../../core/time/zones';
import { useConferenceLink } from '../conferenceLinks';
import { SessionPlace, SessionSpeakers, SessionStatusChip, SessionTimeRange } from '../SessionMeta';

interface SessionPeekCardProps {
  slug: string;
  session: ConferenceSessionRecord;
  timeZone: string;
  /**
   * Runs on a press of the link. SessionPeekPopover passes its onClose here, so the card goes away
   * as the page changes.
   */
  onNavigate: () => void;
}

export function SessionPeekCard({ slug, session, timeZone, onNavigate }: SessionPeekCardProps) {
  const { t } = useTranslation();
  const link = useConferenceLink();
  // The formatter below is given no time zone, so the start is moved to the zone's wall clock
  // first. Otherwise a session near midnight could show the date of the viewer's own zone.
  const start = zonedWallClock(new Date(session.starts_at), timeZone);
  return (
    <div className="pv-session-card">
      <h3 className="pv-session-card__title">{session.title}</h3>
      <p className="pv-session-card__when">
        {formatMonthDayWeekday(start)}
        <SessionTimeRange session={session} timeZone={timeZone} />
        <SessionStatusChip session={session} />
      </p>
      <SessionSpeakers session={session} />
      <SessionPlace session={session} />
      {session.description && <p className="pv-session-card__description">{session.description}</p>}
      <Link
        {...link(routes.conferenceSession(slug, session.session_id))}
        className="pv-button pv-button--primary"
        onClick={onNavigate}
      >
        <span className="pv-button__content">
          {t('conference.openSession')}
          <ArrowRight size={16} aria-hidden="true" />
        </span>
      </Link>
    </div>
  );
}
