/*
 * Draws one session as a row with its times, facts, badges and buttons. The row changes nothing by
 * itself: edit, minutes, publish and delete hand the session to `actions`, and the `busy` key
 * comes back to disable them and to show which one is at work. The state of the session and `now`
 * decide on labels, emphasis and the extra button for going live again.
 */
import { Trash2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ConferenceRecord, ConferenceSessionRecord } from '../../../api/records/conference';
import { Button } from '../../../core/ui/Button';
import { IconButton } from '../../../core/ui/IconButton';
import { Spinner } from '../../../core/ui/Spinner';
import { sessionPlace, sessionTimes, speakerNames } from '../SessionMeta';
import { conferenceTimeZone } from './conferenceForm';
import { SessionBadges } from './SessionBadges';
import { SessionMainAction, StartLiveButton } from './SessionMainAction';
import { sessionRowId } from './sessionRows';
import { isDue, lacksMinutes } from './sessionStanding';

/**
 * The row drops what is returned, so an action has to deal with its own outcome, toasts included.
 */
type SessionAction = (session: ConferenceSessionRecord) => unknown;

/**
 * `attach` and `detach` share one button, chosen by `has_minutes`, and both run under the busy key
 * `attach`. `togglePublished` runs under `publish`.
 */
export type SessionActions = Record<
  'edit' | 'attach' | 'detach' | 'togglePublished' | 'remove',
  SessionAction
>;

interface ManagedSessionRowProps {
  conference: ConferenceRecord;
  session: ConferenceSessionRecord;
  now: Date;
  /** Its editor was left just now. */
  isEdited: boolean;
  busy: string | undefined;
  actions: SessionActions;
}

export function ManagedSessionRow({
  conference,
  session,
  now,
  isEdited,
  busy,
  actions,
}: ManagedSessionRowProps) {
  const { t } = useTranslation();
  const { session_id, title, status, has_minutes, published } = session;
  // `end` can be empty, and the start then stands alone.
  const { start, end } = sessionTimes(session, conferenceTimeZone(conference));
  // Empty parts are dropped before joining: without a place the speakers stand there with no stray
  // dot, and with neither the whole line is left out.
  const facts = [sessionPlace(session), speakerNames(session)].filter(Boolean).join('  ·  ');

  // Spread first on the three text buttons, so that a `variant` written after it wins. `disabled`
  // holds for any operation, also one on another row, and the title tells a screen reader which
  // session a button like "Edit" belongs to.
  const common = {
    type: 'button',
    size: 'sm',
    variant: 'ghost',
    disabled: busy !== undefined,
    'aria-description': title,
  } as const;
  // Has to match the keys that the console builds: with `7:publish` only the publish button of
  // session 7 spins. The bulk key `7:publishAll` is another text and sets no row spinning.
  const isBusyWith = (action: string) => busy === `${session_id}:${action}`;
  return (
    <li
      id={sessionRowId(session_id)}
      className={`pv-managed-session ${isEdited ? 'is-edited' : ''}`}
      tabIndex={-1}
    >
      <time className="pv-managed-session__time pv-clock" dateTime={session.starts_at}>
        {start}
        {end && <span>{end}</span>}
      </time>
      <div className="pv-managed-session__what">
        <h4 className="pv-managed-session__title">{status === 'cancelled' ? <s>{title}</s> : title}</h4>
        {facts && <p className="pv-managed-session__facts">{facts}</p>}
      </div>
      <SessionBadges session={session} now={now} />
      <div className="pv-managed-session__actions">
        {has_minutes && !session.live && isDue(session, now) && (
          // Its page was closed, or died, in the middle of the talk.
          <StartLiveButton conference={conference} session={session} variant="secondary" />
        )}
        <SessionMainAction conference={conference} session={session} />
        <Button {...common} onClick={() => void actions.edit(session)}>
          {t('common.edit')}
        </Button>
        <Button
          {...common}
          variant={lacksMinutes(session, now) ? 'secondary' : 'ghost'}
          loading={isBusyWith('attach')}
          onClick={() => void actions[has_minutes ? 'detach' : 'attach'](session)}
        >
          {t(`conference.manage.${has_minutes ? 'detach' : 'attach'}`)}
        </Button>
        <Button
          {...common}
          loading={isBusyWith('publish')}
          onClick={() => void actions.togglePublished(session)}
        >
          {t(`conference.manage.${published ? 'unpublish' : 'publish'}`)}
        </Button>
        <IconButton
          aria-description={title}
          label={t('common.delete')}
          className="pv-managed-session__delete"
          disabled={busy !== undefined}
          onClick={() => void actions.remove(session)}
        >
          {isBusyWith('remove') ? <Spinner size={14} /> : <Trash2 size={16} aria-hidden="true" />}
        </IconButton>
      </div>
    </li>
  );
}
