import { ArrowRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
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

/** Points at what deserves attention now. */
export function ConferenceNowBar({ slug, focus, now, timeZone, onBrowse }: ConferenceNowBarProps) {
  const { t } = useTranslation();
  const link = useConferenceLink();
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

  const { kind, session } = focus;
  const start = zonedWallClock(new Date(session.starts_at), timeZone);
  const isToday = localDateKey(start) === localDateKey(zonedWallClock(now, timeZone));
  const page = link(routes.conferenceSession(slug, session.session_id));
  const facts = [speakerNames(session), sessionPlace(session)].filter(Boolean).join('  ·  ');
  return (
    <section className={`pv-card pv-now-bar pv-now-bar--${kind}`}>
      <div className="pv-now-bar__when">
        <p className="pv-now-bar__kicker">
          {kind === 'live' && <LiveRadioIcon />}
          {t(kind === 'live' ? 'conference.cta.liveKicker' : 'conference.cta.nextKicker')}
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
      {kind === 'live' && (
        <Link {...page} className="pv-button pv-button--danger">
          <span className="pv-button__content">
            {t('conference.watchLive')}
            <ArrowRight size={16} aria-hidden="true" />
          </span>
        </Link>
      )}
    </section>
  );
}
