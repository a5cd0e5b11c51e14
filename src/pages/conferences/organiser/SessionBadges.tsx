import { useTranslation } from 'react-i18next';
import type { ConferenceSessionRecord } from '../../../api/records/conference';
import { sessionBadgeKeys, sessionBadges } from '../../../core/conference/schedule';
import { lacksMinutes } from './sessionStanding';

interface SessionBadgesProps {
  session: ConferenceSessionRecord;
  now: Date;
}

export function SessionBadges({ session, now }: SessionBadgesProps) {
  const { t } = useTranslation();
  const missing = lacksMinutes(session, now) ? 'is-missing' : '';
  return (
    <span className="pv-session-badges">
      {sessionBadges(session).map((badge) => (
        <span key={badge} className={`pv-badge pv-badge--${badge} ${badge === 'no-minutes' ? missing : ''}`}>
          {t(sessionBadgeKeys[badge])}
        </span>
      ))}
    </span>
  );
}
