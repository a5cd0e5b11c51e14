// Where to go from a session: the one before, the one after, and the schedule.
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { prevNextSession } from '../../../core/conference/schedule';
import { routes } from '../../../core/routes';
import { useConferenceLink } from '../conferenceLinks';
import { roomOf } from '../schedule/scheduleDays';
import { sessionTimes } from '../SessionMeta';

interface SessionNeighbourNavProps {
  slug: string;
  /**
   * Empty until the page has loaded the schedule.
   */
  sessions: ConferenceSessionRecord[];
  sessionId: number;
  timeZone: string;
}

/**
 * A neighbour that doesn't exist is left out, while the link to the whole schedule is drawn in any
 * case, so there is a way on even before the sessions are known.
 */
export function SessionNeighbourNav({ slug, sessions, sessionId, timeZone }: SessionNeighbourNavProps) {
  const { t } = useTranslation();
  const link = useConferenceLink();
  const { prev, next } = prevNextSession(sessions, sessionId);
  // A plain function that returns an element, not a component: it uses the link helper and slug
  // from around it and calls no hooks, so it may be called under a condition.
  const neighbour = (session: ConferenceSessionRecord, kicker: string, className: string) => (
    <Link
      {...link(routes.conferenceSession(slug, session.session_id))}
      className={`pv-card pv-session-neighbour ${className}`}
    >
      <span className="pv-session-neighbour__kicker">{kicker}</span>
      <span className="pv-truncate">{session.title}</span>
      {/* It may be the one behind the next door. */}
      <span className="pv-session-neighbour__kicker">
        {[sessionTimes(session, timeZone).start, roomOf(session)].filter(Boolean).join(' · ')}
      </span>
    </Link>
  );
  // The arrows belong to the translated kickers here, pointing left for the session before and
  // right for the one after.
  return (
    <nav className="pv-session-nav" aria-label={t('conference.scheduleTitle')}>
      {prev && neighbour(prev, `← ${t('conference.nav.prev')}`, '')}
      {next && neighbour(next, `${t('conference.nav.next')} →`, 'is-next')}
      <Link {...link(routes.conferenceSchedule(slug))} className="pv-text-action pv-session-nav__all">
        {t('conference.nav.allSessions')}
      </Link>
    </nav>
  );
}
