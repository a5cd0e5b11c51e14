/*
 * Renders the head of an organiser's console: name, status, dates and place, with actions to edit
 * the conference and to publish or unpublish it. A status change may ask for confirmation first,
 * then goes through the shared run function, whose busy value disables both buttons while an
 * operation is under way. Editing is left to a dialog that gets onReload as its saved callback.
 * What is shown comes from the conference prop, so a change appears once the parent passes a new
 * record.
 */
import { ArrowLeft } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { ConferenceRecord } from '../../../api/records/conference';
import { conferenceDateRange } from '../../../core/conference/schedule';
import { api } from '../../../core/http/api';
import { routes } from '../../../core/routes';
import { Button } from '../../../core/ui/Button';
import { useToast } from '../../../core/ui/toast';
import { useConfirm } from '../../../core/ui/useConfirm';
import { useConferenceLink } from '../conferenceLinks';
import { conferenceTimeZone, toConferenceInput } from './conferenceForm';
import { EditConferenceDialog } from './EditConferenceDialog';
import { publishLiveQuestion } from './publicationQuestion';
import type { Operations } from './useManagedConference';

interface ConsoleHeadProps {
  conference: ConferenceRecord;
  /** One of its published sessions is being recorded. */
  isLive: boolean;
  /**
   * Shared with the rest of the console: busy holds the key of the running operation and is
   * undefined when there is none.
   */
  operations: Operations;
  onReload: () => Promise<void>;
}

export function ConsoleHead({ conference, isLive, operations: { busy, run }, onReload }: ConsoleHeadProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  const link = useConferenceLink();
  const [isEditing, setEditing] = useState(false);
  const [confirm, confirmDialog] = useConfirm();
  const { conference_id: id, slug, name, location, etag } = conference;
  const isPublished = conference.status === 'published';
  // The dates are read in the conference's own zone, not in that of the organiser's device.
  const dates = conferenceDateRange(conference, conferenceTimeZone(conference));

  // Asks if needed, sends the update, then reports it. A declined question ends it before anything
  // is sent.
  async function togglePublished() {
    const question = isPublished
      ? {
          title: t('conference.manage.unpublishConferenceConfirm', { name }),
          description: t('conference.manage.unpublishConferenceHint'),
          confirmLabel: t('conference.manage.unpublishConference'),
          danger: true,
        }
      : publishLiveQuestion(name, t('conference.manage.publishConference'));
    // A draft with nothing live is published without a question. Unpublishing asks in any case,
    // and so does publishing while a session is live, because && reaches confirm only then.
    if ((isPublished || isLive) && !(await confirm(question))) return;
    // The input is built from the whole record with the other status: 'published' becomes 'draft',
    // and anything else becomes 'published'.
    const input = toConferenceInput(conference, isPublished ? 'draft' : 'published');
    // The etag belongs to the record on screen, so a version changed elsewhere can be told apart
    // from it. The key must match the one the publish button compares with busy, or its spinner
    // won't show.
    const isDone = await run('conference:status', () => api.updateConference(id, input, etag));
    // A failed run gets no success message. isPublished still holds the value from before the
    // update, so true picks the 'unpublished' text.
    if (isDone)
      showToast(t(`conference.manage.${isPublished ? 'conferenceUnpublished' : 'conferencePublished'}`));
  }

  // The confirm dialog has to be part of this tree, or the question awaited in togglePublished has
  // nowhere to appear.
  return (
    <header className="pv-console__head">
      {confirmDialog}
      <Link {...link(routes.conferences)} className="pv-text-action pv-console__up">
        <ArrowLeft size={14} aria-hidden="true" /> {t('conference.manage.allConferences')}
      </Link>
      <h1 className="pv-h1">{name}</h1>
      <p className="pv-console__facts">
        <span className="pv-sr-only">{t('conference.manage.statusLabel')}: </span>
        <span className={`pv-badge pv-badge--${conference.status}`}>
          {t(`conference.manage.${isPublished ? 'statusPublished' : 'statusDraft'}`)}
        </span>
        <span>{[dates, location].filter(Boolean).join(' · ')}</span>
        {isPublished && (
          <Link {...link(routes.conference(slug))} className="pv-text-action">
            {t('conference.manage.viewPublic')}
          </Link>
        )}
      </p>
      <div className="pv-console__actions">
        <Button
          type="button"
          variant="secondary"
          disabled={busy !== undefined}
          onClick={() => setEditing(true)}
        >
          {t('conference.manage.editConference')}
        </Button>
        <Button
          type="button"
          variant={isPublished ? 'secondary' : 'primary'}
          loading={busy === 'conference:status'}
          disabled={busy !== undefined}
          onClick={() => void togglePublished()}
        >
          {t(`conference.manage.${isPublished ? 'unpublishConference' : 'publishConference'}`)}
        </Button>
      </div>
      {!isPublished && <p className="pv-console__draft">{t('conference.manage.draftHint')}</p>}
      <EditConferenceDialog
        open={isEditing}
        conference={conference}
        onClose={() => setEditing(false)}
        onSaved={onReload}
      />
    </header>
  );
}
