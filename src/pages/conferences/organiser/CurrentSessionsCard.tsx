/*
 * Shows an organiser the live, due and next sessions, in that order, or no card when there are
 * none. currentSessions sorts them by the time passed in, and a row then gets a badge, its start
 * on the conference's clock and a next step. The next step is either the reason why recording
 * can't start or a button. Badge and next step both consult recordingObstacle, so its answers
 * shape the wording as well as the action.
 */
import { useTranslation } from 'react-i18next';
import type { ConferenceRecord, ConferenceSessionRecord } from '../../../api/records/conference';
import { formatDayHeading, formatHourMinute } from '../../../core/time/format';
import { zonedWallClock } from '../../../core/time/zones';
import { LiveDot, sessionPlace } from '../SessionMeta';
import { conferenceTimeZone } from './conferenceForm';
import { SessionMainAction, StartLiveButton } from './SessionMainAction';
import { currentSessions, recordingObstacle } from './sessionStanding';

interface CurrentSessionsProps {
  conference: ConferenceRecord;
  sessions: ConferenceSessionRecord[];
  now: Date;
}

/** What an organiser looks for first: what is live, what should be, and what comes next. */
export function CurrentSessionsCard({ conference, sessions, now }: CurrentSessionsProps) {
  const { t } = useTranslation();
  const { live, due, next } = currentSessions(sessions, now);
  if (live.length + due.length + next.length === 0) return null;

  const timeZone = conferenceTimeZone(conference);
  // The start and the present go through the same zone, so the day heading compares days as the
  // conference counts them.
  const read = (instant: Date) => zonedWallClock(instant, timeZone);

  // The first match wins, so the order matters. A next session with an obstacle still gets the
  // 'next' badge; the obstacle is then told by NextStep.
  function standing(session: ConferenceSessionRecord) {
    if (session.live) return <LiveDot label={t('conference.badge.live')} />;
    if (next.includes(session)) return <span className="pv-badge">{t('conference.cta.nextKicker')}</span>;
    // Live and next sessions have left by now, so this concerns those that are due.
    if (session.has_minutes) return <span className="pv-badge">{t('conference.badge.minutes')}</span>;
    // With an obstacle the badge says draft; without one it says that recording can start.
    const obstacle = recordingObstacle(conference, session);
    return (
      <span className="pv-badge pv-badge--pending">
        {t(obstacle ? 'conference.badge.draft' : 'conference.manage.readyToStart')}
      </span>
    );
  }
  return (
    <section className="pv-card pv-current-sessions" aria-label={t('conference.sectionCurrent')}>
      <header className="pv-current-sessions__head">
        <h2 className="pv-kicker">{t('conference.sectionCurrent')}</h2>
        <p className="pv-console__zone">{t('conference.localTimeZone', { zone: timeZone })}</p>
      </header>
      <ul>
        {[...live, ...due, ...next].map((session) => (
          <li key={session.session_id} className="pv-current-session">
            <div className="pv-current-session__when">
              {standing(session)}
              <time className="pv-clock" dateTime={session.starts_at}>
                {formatDayHeading(read(new Date(session.starts_at)), read(now))}{' '}
                {formatHourMinute(read(new Date(session.starts_at)))}
              </time>
            </div>
            <p className="pv-current-session__what">
              <strong>{session.title}</strong>
              <span className="pv-muted">{sessionPlace(session)}</span>
            </p>
            <NextStep conference={conference} session={session} isDue={due.includes(session)} />
          </li>
        ))}
      </ul>
    </section>
  );
}

interface NextStepProps {
  conference: ConferenceRecord;
  session: ConferenceSessionRecord;
  isDue: boolean;
}

function NextStep({ conference, session, isDue }: NextStepProps) {
  const { t } = useTranslation();
  // A live session skips the check: what would keep it from starting no longer matters, and it
  // must keep its button.
  const obstacle = session.live ? undefined : recordingObstacle(conference, session);
  // The obstacle is itself the last part of a translation key, so a new kind needs a text under
  // conference.manage.
  if (obstacle)
    return <p className="pv-current-session__obstacle pv-muted">{t(`conference.manage.${obstacle}`)}</p>;
  // Its recorder may be gone in the middle of the talk.
  const Action = isDue ? StartLiveButton : SessionMainAction;
  // Both candidates take the same props, which lets one element serve for either. A due session
  // gets the primary look.
  return <Action conference={conference} session={session} variant={isDue ? 'primary' : 'secondary'} />;
}
