/*
 * Shows the badges that `sessionBadges` gives for a session, each with its translated label. Time
 * matters for 'no-minutes' alone: it stands as plain words while `lacksMinutes` says no, and turns
 * into a real badge once `now` makes it say yes.
 */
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
  // Nobody waits for the minutes of a talk that is yet to come.
  const isWords = (badge: string) => badge === 'no-minutes' && !lacksMinutes(session, now);
  return (
    <span className="pv-session-badges">
      {sessionBadges(session).map((badge) => (
        <span
          key={badge}
          className={isWords(badge) ? 'pv-session-badges__words' : `pv-badge pv-badge--${badge}`}
        >
          {t(sessionBadgeKeys[badge])}
        </span>
      ))}
    </span>
  );
}
