// The words, or that they are on their way; and their correction.
import { useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { EmptyState } from '../../../core/ui/EmptyState';
import { Spinner } from '../../../core/ui/Spinner';
import { TranscriptCard } from '../../../minutes/transcript/TranscriptCard';
import { noteLine, returnTo } from '../editor/readingPlace';
import { TranscriptEditor } from '../editor/TranscriptEditor';
import { hasTranscriptContent, isTranscriptPending } from './momentContents';
import { SummaryProgressCard } from './SummaryProgressCard';
import type { DrawnMoment } from './SummaryTab';
import { useNaming } from './useNaming';
import { useSummaryCapabilities } from './useSummaryCapabilities';

/**
 * The parent owns isEditing; the tab asks for a change through onEdit and draws whatever it is
 * then given.
 */
interface TranscriptTabProps extends Omit<DrawnMoment, 'progressive'> {
  loading: boolean;
  isEditing: boolean;
  onEdit: (isEditing: boolean) => void;
  onListen: (milliseconds: number) => void;
}

/**
 * One of three views is returned: the editor, a waiting card while nothing can be read and
 * something may still come, or the transcript card, with the empty state in its place when there
 * is nothing to wait for. All hooks stand above the first return, since each render must call them
 * in the same order.
 */
export function TranscriptTab({
  detail,
  loading,
  processing,
  progress,
  isEditing,
  onEdit,
  onListen,
}: TranscriptTabProps) {
  const { t } = useTranslation();
  const { moment, transcript_text, editable_transcript, sources } = detail;
  const capabilities = useSummaryCapabilities();
  const [naming, nameSheet] = useNaming(moment.id);
  // Shared by both views: edit() notes the line here and the editor is handed the same ref. Being
  // a ref, it outlives the swap of views, and writing to it draws nothing anew.
  const place = useRef<string>(undefined);
  // The editor returns there by itself, once it has its lines.
  useLayoutEffect(() => {
    // As a layout effect this runs before the browser paints, so the reader sees no jump. It also
    // runs on the first mount, when no place has been noted yet.
    if (!isEditing) returnTo(place);
  }, [isEditing]);

  function edit() {
    // Noted first, while the card is still what is drawn; onEdit lets the editor take its place.
    noteLine(place);
    onEdit(true);
  }
  const isWhole = editable_transcript !== null && !detail.transcript_incomplete;
  // Asked only for the edit button. An editor that is already open stays when processing begins.
  const isSettled = !processing && moment.status !== 'processing' && moment.status !== 'pending';

  // Until the capabilities are known, isEditing alone opens nothing and the views below are drawn.
  if (isEditing && isWhole && capabilities)
    return (
      <TranscriptEditor
        momentId={moment.id}
        transcript={editable_transcript}
        capabilities={capabilities}
        place={place}
        onDone={() => onEdit(false)}
      />
    );

  // Text wins over waiting: a moment with words that is still processing shows them, with the
  // progress card above.
  const isEmpty = !hasTranscriptContent(detail);
  if (isEmpty && isTranscriptPending(detail, { loading, processing }))
    return (
      <div className="pv-card-soft pv-moment__waiting" role="status">
        <span className="pv-sr-only">{t('detail.transcriptLoading')}</span>
        {processing ? (
          <SummaryProgressCard momentId={moment.id} progress={progress} embedded />
        ) : (
          <Spinner size={24} />
        )}
      </div>
    );
  return (
    <>
      {processing && <SummaryProgressCard momentId={moment.id} progress={progress} />}
      {isEmpty ? (
        <EmptyState
          title={t('detail.noTranscript')}
          hint={
            (moment.status === 'failed' && moment.processing_error?.message) || t('detail.noTranscriptHint')
          }
        />
      ) : (
        <TranscriptCard
          transcript={transcript_text?.trim()}
          editable={editable_transcript}
          sources={sources}
          edited={moment.transcript_user_edited}
          naming={naming}
          onListen={detail.recording ? onListen : undefined}
          action={
            isSettled &&
            isWhole &&
            capabilities?.transcript_editing_supported && (
              <button type="button" className="pv-text-action" onClick={edit}>
                {t('detail.editTranscript')}
              </button>
            )
          }
        />
      )}
      {nameSheet}
    </>
  );
}
