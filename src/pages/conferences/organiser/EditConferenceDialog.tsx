/*
 * Edits the details of a conference in a modal and keeps unsaved input as a draft. The draft is
 * looked up first, and the fields wait for it behind Suspense before they set up the form. Saving
 * sends the input with the etag of the record being edited. A conflict either proves to be an
 * earlier save of the same values, which counts as success, or is shown with an offer to read the
 * record again. A successful save and the cancel button drop the draft; closing the modal itself
 * only calls onClose.
 */
import { Suspense, use, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConferenceRecord } from '../../../api/records/conference';
import { dropDraft } from '../../../core/unsaved/drafts';
import { findUnsavedForm, useUnsavedForm } from '../../../core/unsaved/useUnsavedForm';
import { isConferenceEtagConflict } from '../../../core/conference/editing';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { api } from '../../../core/http/api';
import { Button } from '../../../core/ui/Button';
import { ErrorBanner } from '../../../core/ui/ErrorBanner';
import { Modal } from '../../../core/ui/Modal';
import { TimeZoneField } from '../../../core/ui/TimeZoneField';
import { useToast } from '../../../core/ui/toast';
import { SavedElsewhere } from '../../../core/unsaved/SavedElsewhere';
import { changedFields, type UnsavedForm } from '../../../core/unsaved/unsavedForm';
import { hasHalfTypedTime, UnsavedField } from '../../../core/unsaved/UnsavedField';
import {
  conferenceTimeZone,
  fromConferenceForm,
  toConferenceForm,
  type ConferenceForm,
} from './conferenceForm';
import { EditsRestored } from './EditsRestored';
import { useMovingEnd } from './movingPeriod';

interface DialogContentProps {
  conference: ConferenceRecord;
  onClose: () => void;
  onSaved: () => void;
}

export function EditConferenceDialog({ open, ...content }: DialogContentProps & { open: boolean }) {
  const { t } = useTranslation();
  return (
    <Modal open={open} onClose={content.onClose} title={t('conference.manage.editConference')}>
      <DialogContent {...content} />
    </Modal>
  );
}

function DialogContent(properties: DialogContentProps) {
  const { conference } = properties;
  // The id keeps the drafts of two conferences apart. Looking up and dropping must use this same
  // key.
  const subject = `conference.${conference.conference_id}`;
  // The initialiser runs once per mount, so the child's use() gets the same promise on each
  // render; a new one each time would suspend it again and again. It is held above the Suspense
  // boundary because a component that suspends on its first render loses its state.
  const [draft] = useState(() => findUnsavedForm(subject, toConferenceForm(conference)));
  return (
    <Suspense>
      <ConferenceFields {...properties} subject={subject} draft={draft} />
    </Suspense>
  );
}

interface ConferenceFieldsProps extends DialogContentProps {
  subject: string;
  /**
   * Resolves to undefined when there is no draft, and then no notice of restored edits appears.
   */
  draft: Promise<UnsavedForm<ConferenceForm> | undefined>;
}

function ConferenceFields({ conference: opened, subject, draft, onClose, onSaved }: ConferenceFieldsProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  const restored = use(draft);
  /** The one that was read last doesn't count: nobody has seen yet what changed in it. */
  const [conference, setConference] = useState(opened);
  // The form is measured against the record in state, so replacing that record after a conflict
  // gives it a new base.
  const fields = useUnsavedForm(subject, toConferenceForm(conference), restored);
  const { timeZone } = fields.form;
  const movingEnd = useMovingEnd(fields.form);
  const form = useRef<HTMLDivElement>(null);
  const [isSaving, setSaving] = useState(false);
  const [problem, setProblem] = useState<'conflict' | { message: string }>();

  // Wraps both saving and reading again: it clears the old problem, locks the fields and turns a
  // failure into a banner. As it catches what the work throws, callers can drop its promise.
  async function run(work: () => Promise<void>) {
    setSaving(true);
    setProblem(undefined);
    try {
      await work();
    } catch (failure) {
      // A conflict is kept apart from other failures because its banner offers to read the record
      // again.
      setProblem(isConferenceEtagConflict(failure) ? 'conflict' : { message: apiErrorMessage(failure) });
    } finally {
      // Runs after a failure too; otherwise the fields would stay inert and the buttons blocked.
      setSaving(false);
    }
  }

  const readAgain = async () => (await api.getOrganizerConference(conference.conference_id)).conference;

  // Resolves when the server holds the wanted values, whether from this request or an earlier one,
  // and throws otherwise.
  async function send() {
    const input = fromConferenceForm(fields.form, conference);
    try {
      await api.updateConference(conference.conference_id, input, conference.etag);
    } catch (failure) {
      if (!isConferenceEtagConflict(failure)) throw failure;
      // Perhaps with our own earlier save, whose answer was lost on the way.
      const latest = toConferenceForm(await readAgain());
      // Compares the server's record with this one as it would be after the save. If the name was
      // changed from 'Spring' to 'Summer' and the server already says 'Summer' with all else
      // equal, nothing differs and the save counts as done. If the location there differs as well,
      // the conflict is passed on.
      if (changedFields(latest, toConferenceForm({ ...conference, ...input })).length > 0) throw failure;
    }
  }

  function save() {
    // Browsers report a partly filled datetime field as empty, so saving now could send a blank
    // where a time was begun. The ref is set by the time the button can be pressed.
    if (hasHalfTypedTime(form.current!)) return;
    void run(async () => {
      // The order matters: if this throws, the lines after it are skipped, so the draft survives
      // and the dialog stays open with the input.
      await send();
      dropDraft(subject);
      showToast(t('common.saved'));
      onSaved();
      onClose();
    });
  }

  // The fresh record brings its etag along, so the next save is checked against the version just
  // read instead of failing on the old one.
  const rejoin = () => run(async () => setConference(await readAgain()));

  function cancel() {
    // Cancelling gives the edits up for good; without this they would be offered again at the next
    // opening.
    dropDraft(subject);
    onClose();
  }

  return (
    <>
      <div ref={form} className="pv-conference-fields" inert={isSaving}>
        {restored && <EditsRestored fields={fields} />}
        <UnsavedField fields={fields} name="name" label={t('conference.manage.conferenceName')} />
        <UnsavedField fields={fields} name="organizer" label={t('conference.manage.organizerName')} />
        <UnsavedField fields={fields} name="location" label={t('conference.manage.location')} />
        <UnsavedField fields={fields} name="website" label={t('conference.manage.website')} kind="url" />
        <TimeZoneField
          label={t('conference.manage.timeZone')}
          value={timeZone}
          onChange={(chosen) => fields.change({ timeZone: chosen })}
        >
          {conference.session_count > 0 && timeZone !== conferenceTimeZone(conference) && (
            <p className="pv-muted" role="status">
              {t('conference.manage.timeZoneHint')}
            </p>
          )}
          <SavedElsewhere fields={fields} name="timeZone" />
        </TimeZoneField>
        <UnsavedField
          fields={fields}
          name="start"
          label={t('conference.manage.startsOn')}
          kind="datetime-local"
          {...movingEnd}
        />
        <UnsavedField
          fields={fields}
          name="end"
          label={t('conference.manage.endsOn')}
          kind="datetime-local"
        />
        <UnsavedField
          fields={fields}
          name="description"
          label={t('conference.manage.description')}
          kind="long"
        />
        {problem === 'conflict' ? (
          <ErrorBanner
            message={t('conference.manage.conflict')}
            retryLabel={t('conference.manage.conflictReload')}
            onRetry={() => void rejoin()}
          />
        ) : (
          problem && <ErrorBanner message={problem.message} />
        )}
      </div>
      <div className="pv-modal__actions">
        <Button type="button" variant="secondary" disabled={isSaving} onClick={cancel}>
          {t('common.cancel')}
        </Button>
        <Button type="button" loading={isSaving} disabled={!fields.form.name.trim()} onClick={save}>
          {t('common.save')}
        </Button>
      </div>
    </>
  );
}
