/*
 * Draws the head of a session's page: its state, title, times, place, speakers and description.
 * Instants pass through one helper that reads them by the clock of the given zone before they are
 * formatted, while the time element keeps the original instant for machines. Optional parts, such
 * as the end, the speakers and the description, leave no empty element behind when they are
 * missing.
 */
import { CircleCheck, Clock } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ConferenceSessionDetailRecord, ConferenceSpeakerRecord } from '../../../api/records/conference';
import { speakerInitials } from '../../../core/conference/speakers';
import { formatFullDateTime, formatHourMinute } from '../../../core/time/format';
import { foreignTimeZoneLabel, zonedWallClock } from '../../../core/time/zones';
import { toneClassForName } from '../../../core/ui/tone';
import { LiveDot, SessionPlace } from '../SessionMeta';

interface SessionHeadProps {
  detail: ConferenceSessionDetailRecord;
  /**
   * Decided by the page and not read from the session, whose own live flag may still be set after
   * the end of the recording was noticed. It also keeps the note about finished minutes away
   * during a talk.
   */
  isLive: boolean;
  /** Of the times on the page. */
  timeZone: string;
}

export function SessionHead({ detail, isLive, timeZone }: SessionHeadProps) {
  const { t } = useTranslation();
  const { session, summary_document, conference } = detail;
  const { title, starts_at, ends_at, speakers, description } = session;
  // Expects an instant that is there: the end is optional and is checked before it is read.
  const read = (instant: string) => zonedWallClock(new Date(instant), timeZone);
  // A speaker without a usable id is keyed by the place in the list, so that several of them don't
  // share one key.
  return (
    <header className={`pv-session-head ${isLive ? 'pv-session-head--live' : ''}`}>
      {isLive && <LiveDot label={t('conference.liveBadge')} />}
      {!isLive && summary_document && (
        <p className="pv-session-head__ready">
          <CircleCheck size={15} aria-hidden="true" />
          {t('conference.minutesReady')}
        </p>
      )}
      <h1 className="pv-h1">{title}</h1>
      <div className="pv-session-head__facts">
        <p className="pv-session-fact">
          <Clock size={15} aria-hidden="true" />
          <span>
            <time dateTime={starts_at}>
              {formatFullDateTime(read(starts_at))}
              {ends_at && `\u00A0–\u00A0${formatHourMinute(read(ends_at))}`}
            </time>
            {foreignTimeZoneLabel(conference.time_zone) &&
              ` · ${t('conference.localTimeZone', { zone: timeZone })}`}
          </span>
        </p>
        <SessionPlace session={session} />
      </div>
      {speakers.length > 0 && (
        <ul className="pv-session-speakers">
          {speakers.map((speaker, place) => (
            <Speaker key={speaker.speaker_id || place} speaker={speaker} />
          ))}
        </ul>
      )}
      {description && <p className="pv-session-head__about">{description}</p>}
    </header>
  );
}

/**
 * The initials are hidden from screen readers, as the full name follows them.
 */
function Speaker({ speaker: { name, title, affiliation } }: { speaker: ConferenceSpeakerRecord }) {
  // Empty parts are dropped before joining, so no dot is left hanging: 'Professor' without an
  // affiliation stays 'Professor', and with neither the line is left out.
  const role = [title, affiliation].filter(Boolean).join(' · ');
  return (
    <li className="pv-session-speaker">
      <span className={`pv-avatar pv-avatar--tinted ${toneClassForName(name)}`} aria-hidden="true">
        {speakerInitials(name)}
      </span>
      <span>
        <strong>{name}</strong>
        {role && <small>{role}</small>}
      </span>
    </li>
  );
}
