/*
 * Offers the one action that suits a session's state. SessionMainAction picks between a link to
 * the public session page and StartLiveButton, which leads on to the recording page. Publication
 * decides whether the link may show, and recordingObstacle decides whether the button can be
 * pressed.
 */
import { Radio } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Link, useNavigate } from 'react-router';
import type { ConferenceRecord, ConferenceSessionRecord } from '../../../api/records/conference';
import { routes } from '../../../core/routes';
import { Button, type ButtonVariant } from '../../../core/ui/Button';
import { useConferenceLink } from '../conferenceLinks';
import { recordingObstacle } from './sessionStanding';

interface SessionMainActionProps {
  conference: ConferenceRecord;
  session: ConferenceSessionRecord;
  variant?: ButtonVariant;
}

/** What the session is for just now: to be recorded, watched or read. */
export function SessionMainAction(props: SessionMainActionProps) {
  const { conference, session, variant = 'secondary' } = props;
  const { t } = useTranslation();
  const link = useConferenceLink();
  const { session_id: id, live, has_minutes, published } = session;
  const page = routes.conferenceSession(conference.slug, id);
  // Both have to be published: a published session in a draft conference counts as hidden here.
  const isPublic = published && conference.status === 'published';

  // The public page would say that there is no such session.
  if ((live || has_minutes) && !isPublic) return null;
  // Tested before has_minutes, because a live session can have minutes already and still needs the
  // live label and the new tab.
  if (live)
    // As the audience sees it, and the console stays open.
    return (
      <Link
        to={page}
        target="_blank"
        rel="noreferrer"
        className={`pv-button pv-button--sm pv-button--${variant}`}
      >
        {t('conference.manage.viewLive')}
      </Link>
    );
  if (has_minutes)
    return (
      <Link {...link(page)} className={`pv-button pv-button--sm pv-button--${variant}`}>
        {t('conference.manage.viewMinutes')}
      </Link>
    );

  // Sessions with minutes have returned above, so the continueLive label appears only where
  // StartLiveButton is used directly.
  return <StartLiveButton {...props} />;
}

/** A session that has minutes already gets more of them. */
export function StartLiveButton({ conference, session, variant = 'secondary' }: SessionMainActionProps) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  // Undefined means that recording can start. Otherwise it is the end of a translation key, such
  // as publishToStart, whose text becomes the disabled button's title.
  const obstacle = recordingObstacle(conference, session);
  return (
    <Button
      type="button"
      size="sm"
      variant={obstacle ? 'ghost' : variant}
      className="pv-start-live"
      disabled={obstacle !== undefined}
      title={obstacle && t(`conference.manage.${obstacle}`)}
      onClick={() => void navigate(routes.conferenceRecord(conference.slug, session.session_id))}
    >
      <Radio size={15} aria-hidden="true" />
      {t(`conference.manage.${session.has_minutes ? 'continueLive' : 'startLive'}`)}
    </Button>
  );
}
