/*
 * Renders the card that a focus value calls for: nothing for 'none', a button for 'browse', and
 * otherwise a list of sessions. The caller works out the focus and hands in the current time and
 * the time zone, so no clock is read here. Both are passed down to one row per session, which
 * turns them into a kicker, a date, a time range and links. The live flag of a session outranks
 * the focus kind, for the style of the card as for the wording of a row.
 */
import { ArrowRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { ConferenceSessionRecord } from '../../api/records/conference';
import type { ConferenceFocus } from '../../core/conference/schedule';
import { routes } from '../../core/routes';
import { localDateKey } from '../../core/time/dayKeys';
import { formatMonthDayWeekday } from '../../core/time/format';
import { zonedWallClock } from '../../core/time/zones';
import { useConferenceLink } from './conferenceLinks';
import { LiveRadioIcon } from './LiveRadioIcon';
import { sessionPlace, SessionTimeRange, speakerNames } from './SessionMeta';

interface ConferenceNowBarProps {
  slug: string;
  focus: ConferenceFocus;
  now: Date;
  timeZone: string;
  onBrowse: () => void;
}

/** Points at what deserves attention now: for whoever stands in the corridor, all that is on behind its doors. */
export function ConferenceNowBar({ slug, focus, now, timeZone, onBrowse }: ConferenceNowBarProps) {
  const { t } = useTranslation();
  // The hook above has to stay before this return, since React needs the same hooks in the same
  // order on each render.
  if (focus.kind === 'none') return null;
  if (focus.kind === 'browse')
    return (
      <section className="pv-card pv-now-bar pv-now-bar--browse">
        <p className="pv-now-bar__kicker">{t('conference.cta.endedKicker')}</p>
        <button type="button" className="pv-button pv-button--primary" onClick={onBrowse}>
          <span className="pv-button__content">
            {t('conference.cta.browse')}
            <ArrowRight size={16} aria-hidden="true" />
          </span>
        </button>
      </section>
    );

  const { kind, sessions } = focus;
  // One live session turns the whole card live: kind 'next' with one live session among two gives
  // the class ending in --live, not --next.
  const isLive = sessions.some(({ live }) => live);
  return (
    <section className={`pv-card pv-now-bar pv-now-bar--${isLive ? 'live' : kind}`}>
      <ul className="pv-now-bar__sessions">
        {sessions.map((session) => (
          <CurrentSession
            key={session.session_id}
            slug={slug}
            session={session}
            isNext={kind === 'next'}
            now={now}
            timeZone={timeZone}
          />
        ))}
      </ul>
    </section>
  );
}

interface CurrentSessionProps {
  slug: string;
  session: ConferenceSessionRecord;
  isNext: boolean;
  now: Date;
  timeZone: string;
}

function CurrentSession({ slug, session, isNext, now, timeZone }: CurrentSessionProps) {
  const { t } = useTranslation();
  const link = useConferenceLink();
  const { live } = session;
  const start = zonedWallClock(new Date(session.starts_at), timeZone);
  // Both instants are moved to the wall clock of timeZone before their days are compared. 23:30
  // UTC and 00:30 UTC an hour later fall on two days in UTC, but on the same day two hours further
  // east, at 01:30 and 02:30.
  const isToday = localDateKey(start) === localDateKey(zonedWallClock(now, timeZone));
  // Spread into the title link and the live button, so both lead to the same path with the same
  // navigation state.
  const page = link(routes.conferenceSession(slug, session.session_id));
  // An empty place or empty names drop out together with their separator; when both are empty, the
  // paragraph is left out.
  const facts = [sessionPlace(session), speakerNames(session)].filter(Boolean).join('  ·  ');
  return (
    <li className={`pv-now-bar__session ${live ? 'is-live' : ''}`}>
      <div className="pv-now-bar__when">
        <p className="pv-now-bar__kicker">
          {live && <LiveRadioIcon />}
          {t(
            live
              ? 'conference.cta.liveKicker'
              : isNext
                ? 'conference.cta.nextKicker'
                : 'conference.phase.ongoing',
          )}
          {!isToday && <span>{formatMonthDayWeekday(start)}</span>}
        </p>
        <SessionTimeRange session={session} timeZone={timeZone} className="pv-now-bar__time" />
      </div>
      <div className="pv-now-bar__what">
        <h2 className="pv-now-bar__title">
          <Link {...page}>{session.title}</Link>
        </h2>
        {facts && <p className="pv-now-bar__facts">{facts}</p>}
      </div>
      {live && (
        <Link {...page} className="pv-button pv-button--danger">
          <span className="pv-button__content">
            {t('conference.watchLive')}
            <ArrowRight size={16} aria-hidden="true" />
          </span>
        </Link>
      )}
    </li>
  );
}
