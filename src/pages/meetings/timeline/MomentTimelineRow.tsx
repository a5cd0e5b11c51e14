/*
 * Renders one moment as a list item: a large button that opens it, a delete button beside it, and
 * its state and feedback chip. Title, selection and search words come from the list, while the
 * recording state is read from a store and outranks the status in the record. Code elsewhere
 * depends on the markup: `momentRow` finds the row by `data-moment`, and `useListPosition` focuses
 * the first button in it, so the opening button has to stay ahead of the others.
 */
import { Trash2 } from 'lucide-react';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import type { MomentRecord } from '../../../api/records/moment';
import { formatClock, formatHourMinute } from '../../../core/time/format';
import { IconButton } from '../../../core/ui/IconButton';
import { MomentStatusSlot } from '../../../minutes/MomentStatusSlot';
import { momentTime } from '../../../recording/moments/momentTime';
import { useIsRecorded } from '../../../recording/recorder/recorderStore';
import { FeedbackIdChip } from './FeedbackIdChip';
import { FoundWords } from './FoundWords';
import { momentPreviewText, saidIn } from './momentTexts';

export interface MomentRowProps {
  moment: MomentRecord;
  title: string;
  /** What was looked for; empty without a search. */
  query: string;
  /** Where it was found. */
  passage?: string;
  selected: boolean;
  /** @param words that were found in what was said; may be empty */
  onOpen: (moment: MomentRecord, words: string) => void;
  /**
   * Compared by identity by `memo`, as `onOpen` is: a function made anew with each render of the
   * list would draw every row again.
   */
  onDelete: (moment: MomentRecord) => void;
}

/** Drawn anew only when its own moment has changed: the list may hold thousands. */
export const MomentTimelineRow = memo(function MomentTimelineRow({
  moment,
  title,
  query,
  passage = '',
  selected,
  onOpen,
  onDelete,
}: MomentRowProps) {
  const { t } = useTranslation();
  // Must be a valid date, because `toISOString` below throws on an invalid one.
  const time = momentTime(moment);
  const isRecorded = useIsRecorded(moment.id);
  // Without a query the passage is dropped, so one left from an earlier search can't push the
  // summary aside. With a query and a passage, the passage becomes the preview.
  const preview = isRecorded ? t('moment.preview.recording') : momentPreviewText(moment, query && passage);
  // A click hands over the found words without their ellipses: "… fog card …" becomes "fog card",
  // or an empty text if the summary holds them. A duration of 0 is left out like a missing one.
  return (
    <li
      className={`pv-moment-timeline__row ${selected ? 'is-selected' : ''}`}
      data-status={isRecorded ? 'recording' : moment.status}
      data-moment={moment.id}
    >
      <time className="pv-moment-timeline__time pv-clock" dateTime={time.toISOString()}>
        {formatHourMinute(time)}
      </time>
      <span className="pv-moment-timeline__rail" aria-hidden="true">
        <span className="pv-moment-timeline__dot" />
      </span>
      <div className="pv-moment-timeline__body">
        <button
          type="button"
          className="pv-moment-timeline__content"
          aria-current={selected || undefined}
          onClick={() => onOpen(moment, query && saidIn(moment, passage))}
        >
          <span className="pv-moment-timeline__title" title={title}>
            <FoundWords text={title} query={query} />
          </span>
          {preview && (
            <span className="pv-moment-timeline__preview">
              <FoundWords text={preview} query={query} />
            </span>
          )}
          <span className="pv-moment-timeline__meta">
            {t(`moment.type.${moment.type}`)}
            {moment.duration_sec ? ` · ${formatClock(moment.duration_sec)}` : ''}
          </span>
        </button>
        <div className="pv-moment-timeline__actions">
          <MomentStatusSlot moment={moment} className="pv-moment-timeline__status" />
          <IconButton
            label={t('common.delete')}
            aria-description={title}
            className="pv-moment-timeline__delete"
            onClick={() => onDelete(moment)}
          >
            <Trash2 size={16} aria-hidden="true" />
          </IconButton>
        </div>
        {moment.request_trace_id && (
          <FeedbackIdChip traceId={moment.request_trace_id} className="pv-moment-timeline__trace" />
        )}
      </div>
    </li>
  );
});
