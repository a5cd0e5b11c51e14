// One moment, once it can be had: on a page of its own or beside the timeline.
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { routes } from '../../../core/routes';
import { EmptyState } from '../../../core/ui/EmptyState';
import { InlineRetry } from '../../../core/ui/ErrorBanner';
import { Spinner } from '../../../core/ui/Spinner';
import { LiveSummaryPane } from '../../../minutes/live/LiveSummaryPane';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { RecordingPlayer } from '../player/RecordingPlayer';
import { loadFound } from './foundInMoment';
import { pickLiveSummary, useRecordedNotes } from './liveNotes';
import { LoadedMoment } from './LoadedMoment';
import './moment.css';

interface MeetingDetailProps {
  meetingId: number;
  /** Embedded, it stands beside the timeline. */
  variant: 'page' | 'embedded';
}

/** Nothing of one moment's view carries over to the next. */
export function MeetingDetail({ meetingId, variant }: MeetingDetailProps) {
  return (
    <div className={`pv-moment pv-moment--${variant}`}>
      <OpenMoment key={meetingId} momentId={meetingId} hasBackButton={variant === 'page'} />
    </div>
  );
}

function OpenMoment({ momentId, hasBackButton }: { momentId: number; hasBackButton: boolean }) {
  const isValid = Number.isSafeInteger(momentId) && momentId > 0;
  const detail = useMomentsStore(({ currentDetail }) =>
    currentDetail?.moment.id === momentId ? currentDetail : null,
  );
  const failure = useMomentsStore(({ unopenedMoment }) =>
    unopenedMoment?.id === momentId ? unopenedMoment : null,
  );

  useEffect(() => {
    if (!isValid) return;
    const { loadMoment, cancelMomentLoad } = useMomentsStore.getState();
    void loadMoment(momentId);
    // Above the minutes stands what was found in them: coming later, it would push them away from who reads.
    loadFound(momentId);
    return cancelMomentLoad;
  }, [momentId, isValid]);

  if (detail) return <LoadedMoment detail={detail} hasBackButton={hasBackButton} />;
  if (!isValid || failure?.isGone) return <GoneMoment hasBackButton={hasBackButton} />;
  if (failure) return <UnreachableMoment momentId={momentId} />;
  return <LoadingMoment momentId={momentId} />;
}

function GoneMoment({ hasBackButton }: { hasBackButton: boolean }) {
  const { t } = useTranslation();
  return (
    <EmptyState
      title={t('detail.gone')}
      hint={t('detail.goneHint')}
      action={
        hasBackButton && (
          <Link className="pv-text-action" to={routes.timeline}>
            {t('nav.timeline')}
          </Link>
        )
      }
    />
  );
}

/** The recording may be on this computer. */
function UnreachableMoment({ momentId }: { momentId: number }) {
  const title = useMomentsStore(({ moments }) => moments.find(({ id }) => id === momentId)?.title);
  return (
    <>
      {title && <h2 className="pv-h1">{title}</h2>}
      <InlineRetry onRetry={() => useMomentsStore.getState().loadMoment(momentId)} />
      <RecordingPlayer momentId={momentId} recording={null} />
    </>
  );
}

/** A moment that was just recorded has its notes already. */
function LoadingMoment({ momentId }: { momentId: number }) {
  const { t } = useTranslation();
  const recorded = useRecordedNotes(momentId);
  const notes = pickLiveSummary(recorded);
  if (!notes)
    return (
      <div className="pv-moment__loading">
        <Spinner size={32} />
      </div>
    );
  return (
    <LiveSummaryPane
      summary={notes}
      live
      title={t('record.liveSummary')}
      pendingLabel={t('detail.progressiveSummaryPending')}
      onJumpToSegment={() => undefined}
    />
  );
}
