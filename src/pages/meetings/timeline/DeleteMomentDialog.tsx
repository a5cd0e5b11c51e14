/*
 * Asks before a moment is deleted, and deletes it through the moments store. The dialog is open as
 * long as a moment is handed in. Confirming waits for the store, then tells onDeleted before
 * onClose, and lastly moves the focus to a neighbouring row. A failure shows its reason in a toast
 * and leaves the dialog open for another try.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { MomentRecord } from '../../../api/records/moment';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { ConfirmDialog } from '../../../core/ui/ConfirmDialog';
import { useToast } from '../../../core/ui/toast';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { useIsRecorded } from '../../../recording/recorder/recorderStore';
import { momentDisplayTitle } from '../../../recording/moments/timelineTitles';

interface DeleteMomentDialogProps {
  /** Whose deletion was asked for. */
  moment: MomentRecord | null;
  onDeleted: (moment: MomentRecord) => void;
  /**
   * The moment goes along so that the caller can tell whether the close still concerns the one it
   * is asking about.
   */
  onClose: (moment: MomentRecord | null) => void;
}

export function DeleteMomentDialog({ moment, onDeleted, onClose }: DeleteMomentDialogProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  const [deleting, setDeleting] = useState(false);
  const isRecorded = useIsRecorded(moment?.id);
  const title = useMomentsStore(({ timelineAiTitles }) =>
    moment ? momentDisplayTitle(moment, timelineAiTitles) : '',
  );

  const session = moment?.conference_session;
  // Without a session the first entry is falsy and is filtered out before the lines are joined, so
  // the description has one line or two.
  const consequences = [
    session && t('timeline.deleteMinutesHint', { session }),
    t(isRecorded ? 'timeline.deleteRunningHint' : 'timeline.deleteHint'),
  ];

  async function deleteMoment(unwanted: MomentRecord) {
    // Looked up before the deletion, as the place in the list can't be found once the row is gone.
    const neighbour = neighbourOf(unwanted);
    setDeleting(true);
    try {
      await useMomentsStore.getState().deleteMoment(unwanted.id);
      onDeleted(unwanted);
      onClose(unwanted);
      // The button that asked is gone; who works by keyboard goes on where it was.
      requestAnimationFrame(() => neighbour?.focus({ preventScroll: true }));
    } catch (failure) {
      showToast(t('timeline.deleteFailed', { reason: apiErrorMessage(failure) }), 'error');
    } finally {
      setDeleting(false);
    }
  }

  return (
    <ConfirmDialog
      open={moment !== null}
      title={t('timeline.deleteTitle', { title })}
      description={consequences.filter(Boolean).join('\n')}
      confirmLabel={t('common.delete')}
      danger
      loading={deleting}
      onConfirm={() => moment && void deleteMoment(moment)}
      onCancel={() => onClose(moment)}
    />
  );
}

/** The next moment of the list, or the last one before it. */
function neighbourOf({ id }: MomentRecord): HTMLElement | undefined {
  const rows = [...document.querySelectorAll<HTMLElement>('[data-moment]')];
  const place = rows.findIndex(({ dataset }) => dataset.moment === String(id));
  // With rows 7, 8 and 9, deleting 8 leads to 9, and deleting 9 leads back to 8. A row that was
  // alone has no neighbour, and the focus isn't moved.
  return (rows[place + 1] ?? rows[place - 1])?.querySelector('button') ?? undefined;
}
