/*
 * Offers the recorded moments in a modal, so that one can be chosen for a session. The list lives
 * in a shared store, which is asked to load when the choice is mounted, and a click hands the id
 * and the title to `onSelect`. Closing the dialog and attaching the moment are left to whoever
 * opened it.
 */
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { formatClock, formatFullDateTime } from '../../../core/time/format';
import { EmptyState } from '../../../core/ui/EmptyState';
import { InlineRetry } from '../../../core/ui/ErrorBanner';
import { Modal } from '../../../core/ui/Modal';
import { Skeleton } from '../../../core/ui/Skeleton';
import { momentTime } from '../../../recording/moments/momentTime';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { momentDisplayTitle } from '../../../recording/moments/timelineTitles';

/** The newest; a session is given its recording soon after it was held. */
const mostMoments = 50;

interface MomentPickerProps {
  /**
   * The title is the one shown in the list, so that a question asked afterwards can name the
   * recording in the same words.
   */
  onSelect: (momentId: number, title: string) => void;
}

export function MomentPickerDialog({
  open,
  onClose,
  onSelect,
}: MomentPickerProps & { open: boolean; onClose: () => void }) {
  const { t } = useTranslation();
  return (
    <Modal open={open} onClose={onClose} title={t('conference.manage.attachTitle')} closeOnEscape>
      <p className="pv-moment-picker__hint pv-muted">{t('conference.manage.attachHint')}</p>
      <MomentChoice onSelect={onSelect} />
    </Modal>
  );
}

function MomentChoice({ onSelect }: MomentPickerProps) {
  const { t } = useTranslation();
  const moments = useMomentsStore((store) => store.moments);
  const titles = useMomentsStore((store) => store.timelineAiTitles);
  const loading = useMomentsStore((store) => store.loading);
  const error = useMomentsStore((store) => store.listError);
  // Serves both the effect and the retry button. `void` matters for the effect: React would take a
  // returned promise for a cleanup function and complain.
  const load = () => void useMomentsStore.getState().loadMoments();
  useEffect(load, []);

  // Error, loading and emptiness count only while there is nothing to list, so moments already in
  // the store stay in view during a reload or after a failed one. The error is tested before
  // loading.
  if (moments.length === 0) {
    if (error) return <InlineRetry message={error} onRetry={load} />;
    if (loading) return <Skeleton className="pv-moment-picker__placeholder" />;
    return <EmptyState title={t('conference.manage.noMoments')} />;
  }
  // The first 50 are taken without sorting, so that they are the newest rests on the order in the
  // store.
  return (
    <ul className="pv-moment-picker">
      {moments.slice(0, mostMoments).map((moment) => {
        // A missing or zero duration and the status 'done' add nothing, so a finished moment shows
        // just its date and length.
        const { id, duration_sec: seconds, status } = moment;
        const title = momentDisplayTitle(moment, titles);
        return (
          <li key={id}>
            <button type="button" className="pv-moment-picker__moment" onClick={() => onSelect(id, title)}>
              <span className="pv-moment-picker__title">{title}</span>
              <span className="pv-moment-picker__facts">
                {[
                  formatFullDateTime(momentTime(moment)),
                  seconds ? formatClock(seconds) : '',
                  status === 'done' ? '' : t(`moment.status.${status}`),
                ]
                  .filter(Boolean)
                  .join(' · ')}
              </span>
            </button>
          </li>
        );
      })}
    </ul>
  );
}
