// The home page: one press records. While a recording runs, its words and notes take the whole page; leaving the page
// stops nothing.
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { useShallow } from 'zustand/react/shallow';
import { useAuthStore } from '../../core/auth/authStore';
import { routes } from '../../core/routes';
import { useToast } from '../../core/ui/toast';
import { usePolling } from '../../core/ui/usePolling';
import { useNow } from '../../core/ui/useNow';
import { useServiceReturn, useUserReturn } from '../../core/ui/useReturn';
import { useSuccession } from '../../core/ui/useSuccession';
import { useTabNavigation } from '../../core/ui/useTabNavigation';
import { prefetchBlockProcessor } from '../../recording/audio/blockSource';
import { prefetchMp3Encoder } from '../../recording/audio/liveMp3';
import { canCaptureSystemAudio } from '../../recording/audio/sources';
import { useMomentsStore } from '../../recording/moments/momentsStore';
import { PermissionDialog } from '../../recording/permissions/PermissionDialog';
import { RecordingGuideDialog } from '../../recording/permissions/RecordingGuideDialog';
import { useRecordingGuide } from '../../recording/permissions/useRecordingGuide';
import { useIsInQueue, useUploadQueueStore } from '../../recording/queue/uploadQueueStore';
import { useRecorderStore } from '../../recording/recorder/recorderStore';
import { useWaitingReason } from '../../recording/base/waiting';
import { mostWeeks } from './activity/activityGrid';
import { useActivityDays } from './activity/useActivityDays';
import { useIsCapturing } from './capture/captureAttempts';
import type { CaptureMode } from './capture/captureModes';
import { useCapture } from './capture/useCapture';
import { useRecordingDestination } from './destination/useRecordingDestination';
import { IdleView } from './IdleView';
import { LivePage } from './live/LivePage';

/** While the minutes of the last recording are being made. */
const minutesPollMs = 5000;

export function RecordPage() {
  const { t } = useTranslation();
  const isLive = useRecorderStore(({ recording, stopping }) => recording || stopping);
  // Forgets what the last recording left behind, unless one is running or being saved.
  useEffect(() => useRecorderStore.getState().resetIdle(), []);
  useEffect(() => void useMomentsStore.getState().loadMoments(), []);
  // Also during a recording, whose moment would then stand there alone.
  useServiceReturn(() => {
    const { listError, loadMoments } = useMomentsStore.getState();
    if (listError) void loadMoments();
  });
  useEffect(() => {
    prefetchMp3Encoder();
    prefetchBlockProcessor();
  }, []);
  useAnnouncements();
  useForgetRecordedSession(isLive);
  const beginning = useSuccession<HTMLDivElement>(isLive, { scrolls: true });
  return (
    <>
      {/* Not the other view's button: a key held too long would end the recording that it has just begun. */}
      <div
        ref={beginning}
        role="group"
        aria-label={t(isLive ? 'record.recordingLive' : 'record.tapToRecord')}
        tabIndex={-1}
        className="pv-sr-only"
      />
      {isLive ? <LivePage /> : <IdlePage />}
    </>
  );
}

/**
 * The session that the address asks for would be refused once it is recorded. Until then it stays there: after a reload in
 * the middle of a talk, its organiser finds the way back.
 */
function useForgetRecordedSession(isLive: boolean) {
  const goTo = useTabNavigation();
  const wasLive = useRef(isLive);
  useEffect(() => {
    if (wasLive.current && !isLive) goTo(routes.record);
    wasLive.current = isLive;
  }, [isLive, goTo]);
}

/** Has the last recording. In the desktop shell it is known before that. */
function useSavedMomentId(): number | null {
  const momentId = useRecorderStore((state) => state.lastSavedMomentId);
  return useIsInQueue(momentId) ? null : momentId;
}

/** Who has been told of it here needn't hear it again at his next visit. */
let announcedMomentId: number | null = null;

/** Also for a recording that was saved, or failed to be, while the next one is running. */
function useAnnouncements() {
  const { t } = useTranslation();
  const showToast = useToast();
  const savedMomentId = useSavedMomentId();
  const { error, finishError, isIdle } = useRecorderStore(
    useShallow((state) => ({
      // That a recording has ended by itself stays on the page; why, is told once.
      error: state.interrupted ? state.error : null,
      finishError: state.finishError,
      isIdle: !state.starting && !state.recording && !state.stopping && !state.saving,
    })),
  );
  const announce = useEffectEvent(showToast);
  const announceSaved = useEffectEvent((momentId: number) => {
    if (momentId !== announcedMomentId) showToast(t('record.savedToast'));
    announcedMomentId = momentId;
  });

  useEffect(() => {
    if (savedMomentId !== null) announceSaved(savedMomentId);
  }, [savedMomentId]);
  useEffect(() => {
    if (!error || !isIdle) return;
    announce(error, 'error');
    useRecorderStore.getState().clearError();
  }, [error, isIdle]);
  useEffect(() => {
    if (!finishError) return;
    announce(finishError, 'error');
    useRecorderStore.getState().clearFinishError();
  }, [finishError]);
}

function IdlePage() {
  const { t } = useTranslation();
  const showToast = useToast();
  const navigate = useNavigate();
  const now = useNow();
  const user = useAuthStore((state) => state.user);
  const guide = useRecordingGuide(user?.id);
  const [mode, setMode] = useState<CaptureMode>('audio');
  const capture = useCapture(mode, setMode);
  const destination = useRecordingDestination();
  // A conference session takes sound only.
  if (destination.target && mode !== 'audio') setMode('audio');
  const { moments, loading, error } = useMomentsStore(
    useShallow((state) => ({ moments: state.moments, loading: state.loading, error: state.listError })),
  );
  const refresh = () => useMomentsStore.getState().refreshMoments();
  useUserReturn(() => void refresh());
  // A recording is in the list before its length is known.
  const recordedSeconds = moments.reduce((sum, { duration_sec = 0 }) => sum + duration_sec, 0);
  const activity = useActivityDays(mostWeeks, `${moments.length} ${recordedSeconds}`);
  const waitingReason = useWaitingReason();
  const isCapturing = useIsCapturing();
  const { isUploading, unsent } = useUploadQueueStore(
    useShallow(({ jobs }) => ({
      isUploading: jobs.some(({ status }) => status !== 'retryable'),
      unsent: jobs.find(({ status, awaitsService }) => status === 'retryable' && !awaitsService),
    })),
  );
  const recorder = useRecorderStore(
    useShallow((state) => ({
      starting: state.starting,
      stopping: state.stopping,
      saving: state.saving,
      error: state.error,
      interrupted: state.interrupted,
      interruptedTalk: state.interruptedTalk,
      clearInterrupted: state.clearInterrupted,
      source: state.source,
      permissionIssue: state.permissionIssue,
      setSource: state.setSource,
      startRecording: state.startRecording,
      clearError: state.clearError,
      openPermissionSettings: state.openPermissionSettings,
    })),
  );

  const savedMomentId = useSavedMomentId();
  const saved = moments.find(({ id }) => id === savedMomentId);
  usePolling(saved?.status === 'processing' || saved?.status === 'pending', minutesPollMs, refresh);

  function record() {
    if (recorder.starting || recorder.stopping || destination.loading) return;
    if (destination.isConferenceRequested && !destination.target) {
      showToast(t('conference.record.targetUnavailable'), 'error');
      return;
    }
    const start = () => {
      recorder.clearError();
      void recorder.startRecording();
    };
    guide.beforeFirstRecording(start, { needsMicrophone: recorder.source !== 'system' });
  }

  return (
    <>
      <IdleView
        username={user?.username ?? ''}
        now={now}
        capture={{
          mode,
          onMode: setMode,
          starting: recorder.starting,
          waiting: destination.loading,
          audioOnly: destination.target !== null,
          source: recorder.source,
          onSource: recorder.setSource,
          onRecord: record,
          canCaptureSystemAudio: canCaptureSystemAudio(),
          compose: {
            busy: capture.busy,
            progress: capture.progress,
            onFile: (...picked) => void capture.takeFile(...picked),
            onDraft: capture.keepDraft,
            onSubmit: (...written) => void capture.saveWritten(...written),
          },
        }}
        saving={recorder.saving || isUploading}
        unsent={unsent}
        waiting={waitingReason}
        capturing={isCapturing}
        lastSavedMomentId={savedMomentId}
        // A missing permission has a dialog of its own.
        startFailure={recorder.permissionIssue || recorder.interrupted ? null : recorder.error}
        onCloseStartFailure={recorder.clearError}
        onCloseInterrupted={recorder.interrupted ? recorder.clearInterrupted : undefined}
        interruptedTalk={recorder.interruptedTalk}
        list={{ moments, loading, error }}
        activity={activity}
        onReload={() => void useMomentsStore.getState().loadMoments()}
        onOpen={(momentId) => void navigate(routes.moment(momentId))}
        destination={destination}
      />
      <PermissionDialog
        issue={recorder.permissionIssue}
        message={recorder.error}
        onOpenSettings={recorder.openPermissionSettings}
        onRecheck={record}
        onClose={recorder.clearError}
      />
      <RecordingGuideDialog
        guide={guide}
        continueLabel={t('record.guide.continueRecording')}
        source={recorder.source}
      />
    </>
  );
}
