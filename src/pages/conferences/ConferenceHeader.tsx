/*
 * Draws the top of a conference's page: its name, a link to manage it if `manageable` is set, a
 * list of facts and the description. The facts are gathered as strings, where an empty one stands
 * for something that doesn't apply. Those are dropped before drawing, and if none is left the list
 * is left out too.
 */
import { Settings2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { ConferenceRecord } from '../../api/records/conference';
import { conferenceDateRange, type sessionCounts } from '../../core/conference/schedule';
import { routes } from '../../core/routes';
import { foreignTimeZoneLabel } from '../../core/time/zones';
import { useConferenceLink } from './conferenceLinks';

interface ConferenceHeaderProps {
  conference: ConferenceRecord;
  /**
   * Counted from the sessions that have been loaded. With 50 loaded and a `session_count` of 120,
   * the header says 120, the larger of the two.
   */
  counts: ReturnType<typeof sessionCounts>;
  /** Of the times on the page. */
  timeZone: string;
  /** The organiser's console asks for itself who may use it. */
  manageable: boolean;
}

export function ConferenceHeader({ conference, counts, timeZone, manageable }: ConferenceHeaderProps) {
  const { t } = useTranslation();
  const link = useConferenceLink();
  // Only the first sessions of a long schedule are there to be counted.
  const sessionCount = Math.max(counts.total, conference.session_count);
  // The page's zone is mentioned only if the conference's own zone gets a label as a foreign one.
  const isElsewhere = foreignTimeZoneLabel(conference.time_zone) !== undefined;
  // Each string is also its list item's React key, so no two facts may read the same.
  const facts = [
    // Elsewhere, a day may end on the next one.
    conferenceDateRange(conference, conference.time_zone || timeZone),
    conference.location,
    sessionCount > 0 ? t('conference.sessionCount', { n: sessionCount, count: sessionCount }) : '',
    counts.withMinutes > 0 ? t('conference.minutesCount', { n: counts.withMinutes }) : '',
    isElsewhere ? t('conference.localTimeZone', { zone: timeZone }) : '',
  ].filter(Boolean);

  return (
    <header className="pv-conf__header">
      <div className="pv-conf__title">
        <h1 className="pv-display">{conference.name}</h1>
        {manageable && (
          <Link
            {...link(routes.conferenceManage(conference.slug))}
            className="pv-button pv-button--secondary"
          >
            <span className="pv-button__content">
              <Settings2 size={16} aria-hidden="true" />
              {t('conference.manageEntry')}
            </span>
          </Link>
        )}
      </div>
      {facts.length > 0 && (
        <ul className="pv-conf__facts">
          {facts.map((fact) => (
            <li key={fact}>{fact}</li>
          ))}
        </ul>
      )}
      {conference.description && <p className="pv-conf__description">{conference.description}</p>}
    </header>
  );
}
