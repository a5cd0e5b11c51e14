/*
 * Lets an administrator correct a conference's slug, name and signature, or hand it to another
 * organiser. The dialog is open as long as it is given a record, and the form inside copies that
 * record into its own state. Saving checks the entries and passes the record as it was read,
 * together with the new input, to `onSubmit`. If that rejects, the form stays with what was typed
 * and tells an edit conflict, which needs a reload, from other failures.
 */
import { useState, type FormEvent } from 'react';
import type { AdminUserRecord } from '../../../../api/records/admin';
import type { AdminConferenceRecord } from '../../../../api/records/conference';
import {
  conferenceToInput,
  isConferenceEtagConflict,
  type AdminConferenceInput,
} from '../../../../core/conference/editing';
import { apiErrorMessage } from '../../../../core/errors/apiError';
import { Button } from '../../../../core/ui/Button';
import { ErrorBanner } from '../../../../core/ui/ErrorBanner';
import { Modal } from '../../../../core/ui/Modal';
import { TextField } from '../../../../core/ui/TextField';
import { keepComposing } from '../../../../core/util/keys';
import { contactText } from '../contactText';
import { readSlug, slugFault, slugLabel } from './conferenceAddress';
import { OrganizerPicker } from './OrganizerPicker';

interface OwnershipFormProps {
  item: AdminConferenceRecord;
  /** The list is being replaced or changed. */
  busy: boolean;
  /**
   * Asked for after a conflict; what was typed is not carried over.
   */
  onReload: () => void;
  /** Fails when the service refuses the change. */
  onSubmit: (item: AdminConferenceRecord, input: AdminConferenceInput) => Promise<void>;
}

interface ConferenceOwnershipDialogProps extends Omit<OwnershipFormProps, 'item'> {
  /** Null while the dialog is closed. */
  item: AdminConferenceRecord | null;
  onClose: () => void;
}

/**
 * The key gives each conference a fresh form. A newer record of the same conference would not
 * refill the fields, so the caller has to close the dialog before it loads again.
 */
export function ConferenceOwnershipDialog({ item, onClose, ...form }: ConferenceOwnershipDialogProps) {
  return (
    <Modal open={item !== null} onClose={onClose} title="会议归属">
      {item && <OwnershipForm key={item.conference.conference_id} item={item} {...form} />}
    </Modal>
  );
}

function OwnershipForm({ item, busy, onReload, onSubmit }: OwnershipFormProps) {
  // Read once, when the form mounts. Fields without a control here stay in this copy and are sent
  // back with the rest.
  const [input, setInput] = useState(() => conferenceToInput(item));
  // Null means that the conference stays with its present organiser.
  const [successor, setSuccessor] = useState<AdminUserRecord | null>(null);
  const [saving, setSaving] = useState(false);
  const [failure, setFailure] = useState<{ isConflict: boolean; message: string } | null>(null);
  // The id comes first, so this is not empty even for an account without contact details: user 42
  // with neither gives `#42`.
  const contact = contactText(`#${item.organizer_user_id}`, item.organizer_email, item.organizer_phone);

  async function save(event: FormEvent) {
    event.preventDefault();
    // Compared and sent in its normal form: ' Weekly-Sync ' becomes 'weekly-sync', so a change of
    // case or outer spaces alone does not count as a new address.
    const slug = readSlug(input.slug);
    const name = input.name.trim();
    // An address from before it had to be readable may stay.
    const fault = slug === item.conference.slug ? '' : slugFault(slug);
    // A missing slug or name is reported before a malformed slug, so the fault text shows only
    // when both are filled in.
    if (!slug || !name || fault) {
      setFailure({ isConflict: false, message: slug && name ? fault : '会议标识与名称必填' });
      return;
    }
    setSaving(true);
    setFailure(null);
    try {
      const organizerId = successor?.id ?? item.organizer_user_id;
      // The untouched record goes along because the caller takes the id and the etag from it; the
      // edited values travel in the second argument.
      await onSubmit(item, { ...input, slug, name, organizer_user_id: organizerId });
    } catch (reason) {
      // On a conflict another save from this copy would carry the same old etag, so that banner
      // offers a reload instead.
      setFailure({ isConflict: isConferenceEtagConflict(reason), message: apiErrorMessage(reason) });
    } finally {
      setSaving(false);
    }
  }

  return (
    <form
      className="pv-ownership pv-stack"
      lang="zh-CN"
      onSubmit={(event) => void save(event)}
      onKeyDown={keepComposing}
    >
      {failure?.isConflict && (
        <ErrorBanner
          message="这场会议刚被改过（多半是主办方在会议站点动了资料），你手上的是旧副本。重新载入后再改一次。"
          retryLabel="重新载入"
          onRetry={onReload}
        />
      )}
      {failure && !failure.isConflict && <ErrorBanner message={failure.message} />}
      <TextField
        label={slugLabel}
        autoComplete="off"
        autoCapitalize="none"
        spellCheck={false}
        value={input.slug}
        onChange={({ target }) => setInput({ ...input, slug: target.value })}
      />
      <TextField
        label="会议名称"
        autoComplete="off"
        value={input.name}
        onChange={({ target }) => setInput({ ...input, name: target.value })}
      />
      <TextField
        label="主办方署名"
        autoComplete="off"
        value={input.organizer_display_name ?? ''}
        onChange={({ target }) => setInput({ ...input, organizer_display_name: target.value })}
      />
      <p className="pv-ownership__present">当前主办方 {contact}</p>
      <OrganizerPicker
        id="conference-transfer-organizer"
        label="转交给（不选则不转交）"
        value={successor}
        onChange={setSuccessor}
      />
      <p className="pv-ownership__note pv-muted">
        简介、地点、会期与发布状态由主办方在会议站点维护，这里原样保留。
      </p>
      <div className="pv-modal__actions">
        <Button type="submit" loading={saving} disabled={busy}>
          保存
        </Button>
      </div>
    </form>
  );
}
