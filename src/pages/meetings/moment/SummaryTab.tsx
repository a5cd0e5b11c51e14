// The minutes, or how far they are.
import { RefreshCw } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { MomentDetailRecord, MomentRecord } from '../../../api/records/moment';
import type { MomentProgressView } from '../../../api/records/shared';
import { api } from '../../../core/http/api';
import { Button } from '../../../core/ui/Button';
import { EmptyState } from '../../../core/ui/EmptyState';
import { useConfirm } from '../../../core/ui/useConfirm';
import { useLoad } from '../../../core/ui/useLoad';
import type { JumpToSegment } from '../../../minutes/live/LiveSummaryNode';
import { LiveSummaryPane } from '../../../minutes/live/LiveSummaryPane';
import { FinalSummary } from '../../../minutes/summary/FinalSummary';
import type { LiveSummaryState } from '../../../recording/live/liveSummary';
import { canRetryMoment } from '../../../recording/moments/canRetry';
import { useIsRecorded } from '../../../recording/recorder/recorderStore';
import { isEmptyLiveSummary, pickLiveSummary, useRecordedNotes } from './liveNotes';
import { hasMomentSummary, hasSummarizableContent, shownTitle } from './momentContents';
import { MomentSuggestionsCard } from './MomentSuggestionsCard';
import { SummaryProgressCard } from './SummaryProgressCard';
import { useSummaryCapabilities } from './useSummaryCapabilities';

/**
 * What the tabs draw from. It travels as one object so that the detail, the progress and the notes
 * belong to the same state of the moment.
 */
export interface DrawnMoment {
  detail: MomentDetailRecord;
  /** Minutes are being made. */
  processing: boolean;
  /** How far they are; null until the service has told. */
  progress: MomentProgressView | null | undefined;
  /** What there is of them. */
  progressive: LiveSummaryState | undefined;
}

interface SummaryTabProps extends DrawnMoment {
  onGenerate: () => void;
  /** Gets the revision of the transcript that the new minutes are to rest on. */
  onRegenerate: (transcriptRevision: number) => void;
  onJumpToSegment: JumpToSegment;
}

/**
 * Decides in this order: live notes, with the progress in them while a job runs; the progress
 * alone; and otherwise the finished minutes or an offer to make some, with a failure told above
 * them. While a job runs, the finished minutes aren't drawn.
 */
export function SummaryTab({
  detail,
  processing,
  progress,
  progressive,
  onGenerate,
  onRegenerate,
  onJumpToSegment,
}: SummaryTabProps) {
  const { t } = useTranslation();
  const [confirm, dialog] = useConfirm();
  const { moment, summary_document, live_summary_markdown } = detail;
  const recorded = useRecordedNotes(moment.id);
  // Notes can come from the running job, from the recorder or from the stored markdown. They are
  // picked again only when one of the three changes.
  const notes = useMemo(
    () => pickLiveSummary(progressive, recorded, live_summary_markdown),
    [progressive, recorded, live_summary_markdown],
  );
  // The revision is what onRegenerate hands on, so it has to be above 0. Until the capabilities
  // are known this is undefined, and the buttons stay away.
  const canRegenerate =
    useSummaryCapabilities()?.transcript_editing_supported && moment.transcript_revision > 0;
  const hasSummary = hasMomentSummary(detail);
  // Stands above the early returns because hooks must run in every render, also in those that
  // don't use the answer.
  const isOutdated = useIsOutdated(moment);

  /** The present minutes are gone for good then. */
  async function regenerate() {
    const title = t('detail.regenerateSummary');
    const description = t('detail.regenerateHint');
    // The revision belongs to the render in which the button was clicked, even if the transcript
    // changes while the question is open.
    if (await confirm({ title, description, confirmLabel: t('common.regenerate') }))
      onRegenerate(moment.transcript_revision);
  }
  // notes alone doesn't tell where they came from. This is true only if the recorder itself has
  // some that aren't empty.
  const recorderShows = recorded !== undefined && !isEmptyLiveSummary(recorded);

  // Without a job, notes are shown only if the recorder has some and no minutes exist yet. This
  // bridges the time between the end of a recording and the start of its job. Notes known only
  // from the stored markdown don't count here and give way to what follows below.
  if (notes && (processing || (recorderShows && !hasSummary)))
    return (
      <>
        <LiveSummaryPane
          summary={notes}
          live
          title={t('record.liveSummary')}
          pendingLabel={t('detail.progressiveSummaryPending')}
          onJumpToSegment={onJumpToSegment}
          status={processing && <SummaryProgressCard momentId={moment.id} progress={progress} embedded />}
        />
        {!processing && moment.status === 'failed' && <FailedCard moment={moment} onRetry={onGenerate} />}
      </>
    );
  // Reached with a running job only when there are no notes to show yet.
  if (processing) return <SummaryProgressCard momentId={moment.id} progress={progress} />;
  // A failed moment that still has minutes shows both, the failure first. Without minutes the
  // failure card stands alone, so that the empty state doesn't offer the same thing a second time.
  return (
    <>
      {moment.status === 'failed' && <FailedCard moment={moment} onRetry={onGenerate} />}
      {hasSummary ? (
        <>
          {isOutdated && (
            <p className="pv-card-soft pv-moment__outdated" role="status">
              {t('detail.summaryOutdated')}
              {canRegenerate && (
                <button type="button" className="pv-text-action" onClick={regenerate}>
                  {t('detail.regenerateSummary')}
                </button>
              )}
            </p>
          )}
          <MomentSuggestionsCard momentId={moment.id} />
          <FinalSummary
            document={summary_document}
            summary={moment.summary}
            momentTitle={shownTitle(detail)}
          />
          {canRegenerate && (
            <Button variant="secondary" className="pv-moment__regenerate" onClick={regenerate}>
              <RefreshCw size={15} aria-hidden="true" /> {t('detail.regenerateSummary')}
            </Button>
          )}
          {dialog}
        </>
      ) : (
        moment.status !== 'failed' && <NoSummary detail={detail} onGenerate={onGenerate} />
      )}
    </>
  );
}

/** Whether words were corrected since the minutes were made of them. */
function useIsOutdated({ summary_run_id, transcript_revision, transcript_user_edited }: MomentRecord) {
  // Falsy unless words were edited by the user and the run is known; the loader then answers null
  // without a request. The revision is part of the key, so the run is asked for again after each
  // correction.
  const runId = (transcript_user_edited && summary_run_id) || '';
  // A voice that gets its name changes the words and the minutes at once.
  const { value: run } = useLoad(`${runId}/${transcript_revision}`, async () =>
    runId ? api.getSummaryRun(runId) : null,
  );
  // Minutes made from revision 3 are outdated when the transcript is at 5, as 3 < 5. While the run
  // is loading or unknown, the present revision is compared with itself, 5 < 5, and no notice
  // appears.
  return (run?.transcript_revision ?? transcript_revision) < transcript_revision;
}

function FailedCard({ moment, onRetry }: { moment: MomentRecord; onRetry: () => void }) {
  const { t } = useTranslation();
  // Decides the text and the button together, so that the card never asks for a retry it doesn't
  // offer.
  const canRetry = canRetryMoment(moment);
  return (
    <div className="pv-card-soft pv-moment__failed" role="status">
      <div>
        <p className="pv-moment__failure">
          {canRetry ? t('detail.generateFailedRetry') : t('errors.summaryFailed')}
        </p>
        <p>{moment.processing_error?.message}</p>
      </div>
      {canRetry && (
        <Button size="sm" onClick={onRetry}>
          {t('common.retry')}
        </Button>
      )}
    </div>
  );
}

function NoSummary({ detail, onGenerate }: { detail: MomentDetailRecord; onGenerate: () => void }) {
  const { t } = useTranslation();
  const { id, status } = detail.moment;
  // Asked before the content: while the recorder is at this moment, the card shows its link to the
  // recording, and the null progress isn't used.
  if (useIsRecorded(id)) return <SummaryProgressCard momentId={id} progress={null} />;
  if (hasSummarizableContent(detail))
    return (
      <EmptyState
        title={t('detail.noSummary')}
        hint={t('detail.noSummaryHint')}
        action={<Button onClick={onGenerate}>{t('detail.generate')}</Button>}
      />
    );
  // A recording that is still going on somewhere else.
  const isComing = status === 'pending' || status === 'processing';
  // A coming moment takes its title and hint from its status. Otherwise the hint about attachments
  // appears only if there is at least one source; with none it is false.
  return (
    <EmptyState
      title={isComing ? t(`moment.status.${status}`) : t('detail.noSummary')}
      hint={
        isComing ? t(`moment.preview.${status}`) : detail.sources.length > 0 && t('detail.attachmentOnlyHint')
      }
    />
  );
}
