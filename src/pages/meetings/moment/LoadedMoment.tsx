// A moment: what became of it, its words, its sound and its files. It shows what the store holds, so that minutes grow here
// while they are written.
import { Activity, useCallback, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate, useSearchParams } from 'react-router';
import type { MomentDetailRecord } from '../../../api/records/moment';
import { routes } from '../../../core/routes';
import { formatClock, formatFullDate } from '../../../core/time/format';
import { BackButton } from '../../../core/ui/BackButton';
import { useWideViewport } from '../../../core/ui/useMediaQuery';
import { useSuccession } from '../../../core/ui/useSuccession';
import { useUserReturn } from '../../../core/ui/useReturn';
import { MinutesTabs, type MinutesTab } from '../../../minutes/MinutesTabs';
import { SourceJumpProvider } from '../../../minutes/transcript/SourceLink';
import { useMinutesMaking } from '../../../minutes/useMinutesMaking';
import { betterTitle } from '../../../recording/moments/defaultTitle';
import { useMomentsStore } from '../../../recording/moments/momentsStore';
import { momentTime } from '../../../recording/moments/momentTime';
import { AttachmentList } from '../attachments/AttachmentList';
import { useTranscriptEditing } from '../editor/useTranscriptEditing';
import { RecordingPlayer, type PlayerControl } from '../player/RecordingPlayer';
import { ShareSheet } from '../share/ShareSheet';
import { shownTitle } from './momentContents';
import { MomentTitle } from './MomentTitle';
import { ReactionBar } from './ReactionBar';
import { SummaryTab, type DrawnMoment } from './SummaryTab';
import { TranscriptTab } from './TranscriptTab';
import { useJumpToWords, useLinkedWords } from './useJumpToWords';

interface LoadedMomentProps {
  detail: MomentDetailRecord;
  hasBackButton: boolean;
}

export function LoadedMoment({ detail, hasBackButton }: LoadedMomentProps) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const isWide = useWideViewport();
  const { moment, summary_document, recording } = detail;
  // Switching only changes which of the two Activity trees is visible; neither is built anew.
  const [tab, setTab] = useState<MinutesTab>('summary');
  const [isEditing, setEditing] = useTranscriptEditing(moment.id);
  const words = useSuccession<HTMLDivElement>(isEditing);
  const [isSharing, setSharing] = useState(false);
  const player = useRef<PlayerControl>(null);
  // The player is looked up at the moment of the call, so this function can stay the same for the
  // page's whole life. Without a mounted player, nothing happens.
  const listen = useCallback((milliseconds: number) => player.current?.playFrom(milliseconds), []);
  const loading = useMomentsStore(({ detailLoading }) => detailLoading);
  const announce = useMinutesMaking();
  // Serves as the player's key as well: another offset in the address mounts a new player, which
  // then starts with that offset as its initial position.
  const startMs = useStartOffset();
  const title = shownTitle(detail);
  const aiTitle = summary_document?.title?.trim() ?? '';
  useBetterTitle(detail);
  useUserReturn(() => void useMomentsStore.getState().refreshMoment(moment.id));
  // The tabs draw from this deferred copy, while the title, the player and the attachments follow
  // the newest detail. For a moment the two may differ.
  const drawn = useDrawnMoment(detail);

  // Works on the detail that the tabs have drawn, not on the newest one, which may name lines that
  // are not on the page yet.
  const jump = useJumpToWords({
    detail: drawn.detail,
    showTranscript: () => setTab('transcript'),
    // Who wants to read doesn't expect the page to speak.
    onLand: (start) => player.current?.standAt(start),
  });
  useLinkedWords(jump);

  // React keeps the state and the elements of a hidden Activity but ends its effects, and starts
  // them again when it is shown. Effects inside the tabs must therefore bear being run more than
  // once, and whatever they set up has to be undone in their cleanup.
  return (
    <>
      <header className="pv-moment__head">
        {hasBackButton && isWide && (
          <BackButton label={t('common.back')} onClick={() => void navigate(routes.timeline)} />
        )}
        <MomentTitle
          title={title}
          aiTitle={aiTitle}
          onSave={(typed) => useMomentsStore.getState().updateMoment(moment.id, { title: typed })}
        />
        <div className="pv-moment__meta">
          <span className="pv-chip">{t(`moment.type.${moment.type}`)}</span>
          {moment.duration_sec ? (
            <span>{t('detail.duration', { time: formatClock(moment.duration_sec) })}</span>
          ) : null}
          <time>{formatFullDate(momentTime(moment))}</time>
          <ReactionBar momentId={moment.id} onShare={() => setSharing(true)} />
        </div>
      </header>
      <MinutesTabs value={tab} onChange={setTab} />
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
            <TranscriptTab
              {...drawn}
              loading={loading}
              isEditing={isEditing}
              onEdit={setEditing}
              onListen={listen}
            />
          </div>
        </Activity>
      </SourceJumpProvider>
      <ShareSheet
        open={isSharing}
        onClose={() => setSharing(false)}
        momentId={moment.id}
        momentTitle={title}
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
  // Only this moment's entry is selected, so a step in the making of other minutes, which leaves
  // this entry as it is, doesn't draw the page anew.
  const progress = useMomentsStore(({ summaryJobs }) => summaryJobs[id]);
  const progressive = useMomentsStore(({ progressiveSummaries }) => progressiveSummaries[id]);
  // Needs the memo: useDeferredValue compares by identity, and an object made afresh at each
  // render would set off another deferred render each time. A moment counts as processing for as
  // long as it has an entry among the summary jobs.
  const moment = useMemo(
    () => ({ detail, processing: progress !== undefined, progress, progressive }),
    [detail, progress, progressive],
  );
  // Detail, progress and notes are deferred as one object, so a draw never shows the detail of one
  // state with the progress of another. While React prepares the new one in the background, the
  // page goes on showing the old one and can be interrupted by more urgent input.
  return useDeferredValue(moment);
}

/** Where links want the sound to begin. */
function useStartOffset(): number {
  const [query] = useSearchParams();
  const offset = Number(query.get('start_ms'));
  // A missing parameter is null and becomes 0, "abc" becomes NaN, and both fail the first check,
  // as does -5; "Infinity" fails the second. All of these start at 0, while "1500" starts at 1500
  // milliseconds.
  return offset > 0 && Number.isFinite(offset) ? offset : 0;
}

/** Minutes that were made elsewhere name the moment too. */
function useBetterTitle(detail: MomentDetailRecord): void {
  const { id } = detail.moment;
  const title = betterTitle(detail);
  // Depends on the id and the title alone, so a detail that changes while minutes are written
  // doesn't send the same title again. With no better title nothing is sent. A failure is passed
  // over without a message, and the title is not tried again until it or the moment changes, or
  // the page is mounted anew.
  useEffect(() => {
    if (title)
      useMomentsStore
        .getState()
        .updateMoment(id, { title })
        .catch(() => undefined);
  }, [id, title]);
}
