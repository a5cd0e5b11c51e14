// One moment: what became of it, its words, its sound and its files. It shows what the store holds, so that minutes grow
// here while they are written.
import { Activity, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link, useNavigate, useSearchParams } from 'react-router';
import type { MomentDetailRecord } from '../../../api/records/moment';
import { routes } from '../../../core/routes';
import { formatClock, formatFullDate } from '../../../core/time/format';
import { BackButton } from '../../../core/ui/BackButton';
import { EmptyState } from '../../../core/ui/EmptyState';
import { InlineRetry } from '../../../core/ui/ErrorBanner';
import { SegmentedTabs } from '../../../core/ui/SegmentedTabs';
import { Spinner } from '../../../core/ui/Spinner';
import { useWideViewport } from '../../../core/ui/useMediaQuery';
import { useSuccession } from '../../../core/ui/useSuccession';
import { useUserReturn } from '../../../core/ui/useReturn';
import { LiveSummaryPane } from '../../../minutes/live/LiveSummaryPane';
import { useSuggestionStore } from '../../../memory/suggestions/suggestionStore';
import { SourceJumpProvider } from '../../../minutes/transcript/SourceLink';
import { useMinutesMaking } from '../../../minutes/useMinutesMaking';
import { betterTitle } from '../../../recording/moments/defaultTitle';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { useTranscriptEditing } from '../editor/useTranscriptEditing';
import { ReactionBar } from '../share/ReactionBar';
import { ShareSheet } from '../share/ShareSheet';
import { AttachmentList } from './AttachmentList';
import { pickLiveSummary, useRecordedNotes } from './liveNotes';
import './moment.css';
import { MomentTitle } from './MomentTitle';
import { RecordingPlayer, type PlayerControl } from './RecordingPlayer';
import { SummaryTab, type DrawnMoment } from './SummaryTab';
import { TranscriptTab } from './TranscriptTab';
import { useJumpToWords, useLinkedWords } from './useJumpToWords';

interface MeetingDetailProps {
  meetingId: number;
  /** Embedded, it stands beside the timeline. */
  variant: 'page' | 'embedded';
}

/** Nothing of one moment's view carries over to the next. */
export function MeetingDetail({ meetingId, variant }: MeetingDetailProps) {
  // The key is what separates them: when the id changes, React drops the old OpenMoment with its
  // state, cancels its load through the effect's cleanup, and only then runs the effect of the new
  // one.
  return (
    <div className={`pv-moment pv-moment--${variant}`}>
      <OpenMoment key={meetingId} momentId={meetingId} hasBackButton={variant === 'page'} />
    </div>
  );
}

/**
 * Chooses between the loaded moment, a gone one, an unreachable one and a waiting view. The effect
 * only starts the load; the result comes back through the store, where both selectors compare ids
 * so that a detail or failure of another moment counts as none.
 */
function OpenMoment({ momentId, hasBackButton }: { momentId: number; hasBackButton: boolean }) {
  // An id made from text with Number() can be NaN, and 0, -3 or 1.5 fit the type as well. For none
  // of these is a load started.
  const isValid = Number.isSafeInteger(momentId) && momentId > 0;
  const detail = useMomentsStore(({ currentDetail }) =>
    currentDetail?.moment.id === momentId ? currentDetail : null,
  );
  const failure = useMomentsStore(({ unopenedMoment }) =>
    unopenedMoment?.id === momentId ? unopenedMoment : null,
  );

  useEffect(() => {
    if (!isValid) return;
    // The actions are taken from the store without subscribing to it, so they add no renders and
    // no dependencies to the effect.
    const { loadMoment, cancelMomentLoad } = useMomentsStore.getState();
    void loadMoment(momentId);
    // Above the minutes stands what was found in them: coming later, it would push them away from who reads.
    void useSuggestionStore.getState().loadSuggestions(undefined, { momentId, limit: 10 });
    // Handed to React as the cleanup: it runs when the view closes or the id changes. An invalid
    // id returned earlier and has no load to cancel.
    return cancelMomentLoad;
  }, [momentId, isValid]);

  // The order counts. If the store has both a detail and a failure for this moment, the detail
  // wins, so what can be read stays on the page. An invalid id must be caught before the last
  // line, or it would wait for a load that never began.
  if (detail) return <LoadedMoment detail={detail} hasBackButton={hasBackButton} />;
  if (!isValid || failure?.isGone) return <GoneMoment hasBackButton={hasBackButton} />;
  if (failure) return <UnreachableMoment momentId={momentId} />;
  return <LoadingMoment momentId={momentId} />;
}

/**
 * Beside the timeline the link would lead to where the reader already is, so only the page of its
 * own gets it.
 */
function GoneMoment({ hasBackButton }: { hasBackButton: boolean }) {
  const { t } = useTranslation();
  return (
    <EmptyState
      title={t('detail.gone')}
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
  // The detail didn't come, but the list may still know the title. If the moment isn't in the list
  // either, the heading is left out.
  const title = useMomentsStore(({ moments }) => moments.find(({ id }) => id === momentId)?.title);
  return (
    <>
      {title && <h2 className="pv-h1">{title}</h2>}
      <InlineRetry onRetry={() => void useMomentsStore.getState().loadMoment(momentId)} />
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
  // No transcript has been loaded at this point, so a jump to a segment has nowhere to go and does
  // nothing.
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

interface LoadedMomentProps {
  detail: MomentDetailRecord;
  /**
   * True on a page of its own. LoadedMoment also asks for a wide viewport before it shows the
   * button.
   */
  hasBackButton: boolean;
}

/**
 * Joins the title, the player, the files and the two tabs of a loaded moment. A jump from the
 * minutes switches to the transcript and moves the player through its ref. The tabs draw from the
 * deferred copy of useDrawnMoment, while the head, the player and the attachments use the detail
 * itself and can be a step ahead.
 */
function LoadedMoment({ detail, hasBackButton }: LoadedMomentProps) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const isWide = useWideViewport();
  const { moment, summary_document, recording } = detail;
  const [tab, setTab] = useState<'summary' | 'transcript'>('summary');
  const [isEditing, setEditing] = useTranscriptEditing(moment.id);
  const words = useSuccession<HTMLDivElement>(isEditing);
  const [isSharing, setSharing] = useState(false);
  const player = useRef<PlayerControl>(null);
  const loading = useMomentsStore(({ detailLoading }) => detailLoading);
  const announce = useMinutesMaking();
  // It is the player's key as well as its first position: when a link changes the offset, a new
  // player is built that starts there, instead of the old one keeping its place.
  const startMs = useStartOffset();
  // Without a document or a title this is empty, and MomentTitle then doesn't offer it.
  const aiTitle = summary_document?.title?.trim() ?? '';
  useBetterTitle(detail);
  useUserReturn(() => void useMomentsStore.getState().refreshMoment(moment.id));
  const drawn = useDrawnMoment(detail);

  // Jumps work on the drawn detail, not on the newest one, because the transcript on the page is
  // drawn from that same object.
  const transcript = { detail: drawn.detail, showTranscript: () => setTab('transcript') };
  // The ref is read when a jump lands, not during this render, when the player may not be mounted
  // yet. Without a player the words are still shown, only the sound stays where it is.
  const jump = useJumpToWords({ ...transcript, onLand: (start) => player.current?.playFrom(start) });
  // Who only opens a page doesn't expect it to speak.
  useLinkedWords({ ...transcript, onLand: (start) => player.current?.standAt(start) });

  return (
    <>
      <header className="pv-moment__head">
        {hasBackButton && isWide && (
          <BackButton label={t('common.back')} onClick={() => void navigate(routes.timeline)} />
        )}
        <MomentTitle
          title={moment.title}
          aiTitle={aiTitle}
          onSave={(title) => useMomentsStore.getState().updateMoment(moment.id, { title })}
        />
        <div className="pv-moment__meta">
          <span className="pv-chip">{t(`moment.type.${moment.type}`)}</span>
          {moment.duration_sec ? (
            <span>{t('detail.duration', { time: formatClock(moment.duration_sec) })}</span>
          ) : null}
          <time>{formatFullDate(new Date(moment.occurred_at ?? moment.created_at))}</time>
          <ReactionBar momentId={moment.id} onShare={() => setSharing(true)} />
        </div>
      </header>
      <SegmentedTabs
        value={tab}
        onChange={setTab}
        tabs={[
          { value: 'summary', label: t('detail.summaryTab') },
          { value: 'transcript', label: t('detail.transcriptTab') },
        ]}
      />
      <RecordingPlayer
        key={startMs}
        ref={player}
        momentId={moment.id}
        recording={recording}
        initialPositionMs={startMs}
      />
      <AttachmentList detail={detail} />
      {/* Both stay on the page: a switch shows what is there, opened texts stay open, and corrections aren't lost. */}
      <SourceJumpProvider jump={jump}>
        <Activity mode={tab === 'summary' ? 'visible' : 'hidden'}>
          <div className="pv-moment__tab">
            <SummaryTab
              {...drawn}
              onGenerate={() => announce(useMomentsStore.getState().processMoment(moment.id))}
              onRegenerate={(revision) =>
                announce(useMomentsStore.getState().regenerateMomentSummary(moment.id, revision))
              }
              onJumpToSegment={(segment_id) => jump?.([{ kind: 'segment', segment_id }])}
            />
          </div>
        </Activity>
        <Activity mode={tab === 'transcript' ? 'visible' : 'hidden'}>
          <div
            ref={words}
            className="pv-moment__tab"
            role="group"
            aria-label={t('detail.transcriptTab')}
            tabIndex={-1}
          >
            <TranscriptTab {...drawn} loading={loading} isEditing={isEditing} onEdit={setEditing} />
          </div>
        </Activity>
      </SourceJumpProvider>
      <ShareSheet
        open={isSharing}
        onClose={() => setSharing(false)}
        momentId={moment.id}
        momentTitle={moment.title}
      />
    </>
  );
}

/**
 * The moment with the minutes that are being made of it. Drawn in small steps, so that hours of talk don't hold up the page,
 * but all of it together: the notes leave when the minutes are there.
 */
function useDrawnMoment(detail: MomentDetailRecord): DrawnMoment {
  const { id } = detail.moment;
  // An entry that is null still means a running job, one that hasn't reported yet. Only undefined
  // means that no minutes are being made, which is why processing compares with undefined and
  // doesn't test for truth.
  const progress = useMomentsStore(({ summaryJobs }) => summaryJobs[id]);
  const progressive = useMomentsStore(({ progressiveSummaries }) => progressiveSummaries[id]);
  // The memo keeps the object the same until one of its parts changes. A new object in each render
  // would make useDeferredValue start another background render each time. Being one object, its
  // parts can't be drawn at different stages.
  const moment = useMemo(
    () => ({ detail, processing: progress !== undefined, progress, progressive }),
    [detail, progress, progressive],
  );
  // After a change, React first renders with the former value and then with the new one in the
  // background, where more urgent updates can interrupt it.
  return useDeferredValue(moment);
}

/** Where links want the sound to begin. */
function useStartOffset(): number {
  const [query] = useSearchParams();
  // A missing parameter gives Number(null), which is 0, and text such as "abc" gives NaN; both
  // fail the comparison below. "1e999" becomes Infinity and is stopped by isFinite. With
  // start_ms=90000 the sound begins at a minute and a half.
  const offset = Number(query.get('start_ms'));
  return offset > 0 && Number.isFinite(offset) ? offset : 0;
}

/** Minutes that were made elsewhere name the moment too. */
function useBetterTitle(detail: MomentDetailRecord): void {
  const { id } = detail.moment;
  const title = betterTitle(detail);
  // Runs again only when the id or the proposed title changes, so a refreshed detail with the same
  // proposal doesn't send it twice. A failed update is dropped without a message, since the user
  // didn't ask for it.
  useEffect(() => {
    if (title)
      useMomentsStore
        .getState()
        .updateMoment(id, { title })
        .catch(() => undefined);
  }, [id, title]);
}
