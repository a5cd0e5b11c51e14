// What the client shows of the recording under way, and the buttons that start and end it. The recording itself is an
// object of its own; the flags here follow its phase.
import { create } from 'zustand';
import { useAuthStore } from '../../core/auth/authStore';
import { onSignOut, onUserLoaded } from '../../core/auth/userHooks';
import { apiErrorCode, apiErrorMessage } from '../../core/errors/apiError';
import { reportRuntimeError } from '../../core/errors/report';
import { bearerToken, tokenUserId } from '../../core/http/tokens';
import { i18n } from '../../core/language/i18n';
import { recordingPermissionsBridge } from '../../core/platform/desktopBridge';
import { updateKeepAlive } from '../../core/platform/keepAlive';
import { onSessionReset, type SessionResetReason } from '../../core/session/generation';
import { setTabActivity } from '../../core/ui/usePageTitle';
import { isAnyTabAt, noteWork } from '../../core/unsaved/workInTabs';
import { askBeforeLeaving } from '../../core/util/leaving';
import { routes } from '../../core/routes';
import type { Release } from '../../core/util/locks';
import { readStored, removeStored, writeStored } from '../../core/util/storage';
import { addSessionRecording } from '../base/sessionRecording';
import { holdsOnlyCopy } from '../assets/recovery';
import {
  microphoneAdvice,
  RecordingPermissionError,
  type RecordingPermission,
} from '../permissions/recordingPermissions';
import type { Silence } from '../audio/ear';
import { canCaptureSystemAudio, type RecordingSource } from '../audio/sources';
import { onRecordingArrived } from '../base/arrivals';
import { createOwnerScope, type OwnerScope } from '../base/ownerScope';
import type { LiveView, TranscribeStatus } from '../live/channel';
import { emptyLiveSummary } from '../live/liveSummary';
import { useMomentsStore } from '../moments/momentsStore';
import { discardMoments } from '../moments/unwantedMoments';
import { hasWaitingRecordings } from '../base/waiting';
import { finishRecording } from './finish';
import { isBackOnPublicPage, isOffPublicPage } from './publicPage';
import { followRecorded, holdRecorded, useRecordedInTabs } from './recordedInTabs';
import { startRecording, type Recording, type RecordingPhase, type StoppedRecording } from './recording';

/** The conference session that a recording goes to. */
export interface ConferenceRecordingTarget {
  conference_id: number;
  conference_slug: string;
  conference_name: string;
  session_id: number;
  session_title: string;
}

/** "taken": the session is live from another device. */
export type AttachStatus = 'idle' | 'attaching' | 'attached' | 'failed' | 'taken';

interface RecorderData extends LiveView {
  recording: boolean;
  starting: boolean;
  stopping: boolean;
  /** An earlier recording may still be on its way while the next one runs. */
  saving: boolean;
  /** Whole seconds. */
  elapsed: number;
  /** In use, as the system calls it; may be empty. */
  microphone: string;
  /** For ten seconds, nothing at all has come from there. */
  silence: Silence | null;
  /** Of the recording under way, for the user. */
  error: string | null;
  /** Of the saving of the last one. */
  finishError: string | null;
  lastSavedMomentId: number | null;
  /** The last recording ended without a press on stop, and its user has not closed the notice. */
  interrupted: boolean;
  /** If it was a conference talk: the page on which the talk can be gone on with. */
  interruptedTalk: string;
  /** Made by the service for the recording under way. */
  activeMomentId: number | null;
  conferenceTarget: ConferenceRecordingTarget | null;
  conferenceAttachStatus: AttachStatus;
  conferenceAttachError: string | null;
  /** Of the next recording. */
  source: RecordingSource;
  /** Why the last start failed, where the operating system asks for permission. */
  permissionIssue: RecordingPermission | null;
}

export interface RecorderState extends RecorderData {
  startRecording(): Promise<void>;
  stopRecording(): void;
  setSource(source: RecordingSource): void;
  openPermissionSettings(): void;
  /** A recording under way keeps the session that it started with. */
  setConferenceTarget(target: ConferenceRecordingTarget | null): void;
  retryConferenceAttachment(): void;
  /** Whether the audience gets the recording just now: `conferenceAttachStatus` tells. */
  checkConferenceAttachment(): Promise<void>;
  clearError(): void;
  clearFinishError(): void;
  clearInterrupted(): void;
  /** Forgets the last recording, unless one is under way or being saved. */
  resetIdle(): void;
  /** The session of the user is over. */
  reset(reason: SessionResetReason): Promise<void>;
}

const sourceKey = 'parlevo.recording-source';
/** Has the user, and the page of a talk, from the beginning of a recording until his press on stop: whatever else ends it leaves this behind. */
const unendedKey = 'parlevo.unended-recording';

function unendedRecording(): Pick<RecorderData, 'interrupted' | 'interruptedTalk'> & { userId: string } {
  const [userId = '', interruptedTalk = ''] = (readStored(unendedKey) ?? '').split(' ');
  return { userId, interrupted: userId !== '', interruptedTalk };
}

const clockMs = 1000;

/** What one recording leaves in the view. */
const nothingRecorded = {
  segments: [],
  partialSegment: null,
  liveSummary: emptyLiveSummary,
  transcribeStatus: 'idle',
  transcribeReconnecting: false,
  transcribeDegradedRetrying: false,
  transcribeAudioDropped: false,
  elapsed: 0,
  microphone: '',
  silence: null,
  error: null,
  permissionIssue: null,
  lastSavedMomentId: null,
  activeMomentId: null,
  conferenceAttachStatus: 'idle',
  conferenceAttachError: null,
} satisfies Partial<RecorderData>;

function idle(): RecorderData {
  return {
    ...nothingRecorded,
    recording: false,
    starting: false,
    stopping: false,
    saving: false,
    finishError: null,
    interrupted: false,
    interruptedTalk: '',
    conferenceTarget: null,
    source: storedSource(),
  };
}

function storedSource(): RecordingSource {
  const stored = readStored(sourceKey);
  return (stored === 'system' || stored === 'mixed') && canCaptureSystemAudio() ? stored : 'microphone';
}

/** The token knows him before his name is loaded. What belongs to nobody would not be stored, and never be uploaded. */
function recordingOwner(): number | undefined {
  return useAuthStore.getState().user?.id ?? tokenUserId(bearerToken()) ?? undefined;
}

/** The one under way, from the press of the button to its last sound. */
let current: { scope: OwnerScope; recording?: Recording } | undefined;
/** Moments that the service has made itself get there while people speak, unless the network has just gone. */
const inTheirSessions = new Set<number>();
/** Another device recorded the same talk at the same time: its minutes would have everything twice. */
const refused = new Set<number>();
/** Stopped, but not in their moments yet. */
const finishing = new Map<StoppedRecording, Promise<void>>();
/** A recording that lies in this page only isn't saved, although nobody waits for it any more. */
const isSaving = () => finishing.size > 0 || holdsOnlyCopy();
/** Whoever closes the page now loses sound. */
const isSoundOnlyHere = () => holdsOnlyCopy() || [...finishing.keys()].some(({ needsPage }) => needsPage);
let clock: ReturnType<typeof setInterval> | undefined;

export const useRecorderStore = create<RecorderState>()((set, get) => {
  const isBusy = () => current !== undefined;

  async function start(): Promise<void> {
    if (isBusy()) return;
    const scope = createOwnerScope(recordingOwner());
    const own = { scope } as NonNullable<typeof current>;
    current = own;
    const isCurrent = () => current === own;
    const { source, conferenceTarget: target } = get();
    set({ ...nothingRecorded, starting: true });
    if (!navigator.mediaDevices?.getUserMedia || typeof MediaRecorder === 'undefined') {
      current = undefined;
      set({ starting: false, error: i18n.t('errors.browserNoRecording') });
      return;
    }
    installPageGuards();
    try {
      own.recording = await startRecording({
        source,
        scope,
        liveTitle: target?.session_title,
        conferenceSession: target
          ? { conferenceId: target.conference_id, sessionId: target.session_id }
          : undefined,
        onPhase: (phase) => isCurrent() && showPhase(phase),
        onLiveView: (change) => isCurrent() && set(change),
        onLevels: (levels) => isCurrent() && useSoundLevels.setState(levels, true),
        onSilence: (silence) => isCurrent() && set({ silence }),
        onMoment(momentId) {
          if (isCurrent()) set({ activeMomentId: momentId });
          void attachToConference(momentId, target);
        },
        onTrouble: (error) => isCurrent() && set({ error }),
        onLateTrouble: (finishError) => scope.alive() && set({ finishError }),
        onStopped: (stopped) => finish(stopped, target),
      });
      if (own.recording) {
        if (isCurrent()) set({ microphone: own.recording.microphone });
        return;
      }
    } catch (failure) {
      if (isCurrent() && scope.alive()) {
        const permissionIssue = failure instanceof RecordingPermissionError ? failure.permission : null;
        set({ error: recordingStartErrorText(failure), permissionIssue });
      }
    }
    if (!isCurrent()) return;
    current = undefined;
    set({ starting: false });
  }

  function showPhase(phase: RecordingPhase): void {
    set({
      recording: phase === 'recording',
      starting: phase === 'starting',
      stopping: phase === 'stopping',
    });
    showElapsed();
    clearInterval(clock);
    if (phase === 'recording') {
      clock = setInterval(showElapsed, clockMs);
      const talk = get().conferenceTarget;
      const page = talk ? ` ${routes.conferenceRecord(talk.conference_slug, talk.session_id)}` : '';
      writeStored(unendedKey, `${current?.scope.ownerId}${page}`);
    }
    if (phase === 'stopped') {
      current = undefined;
      const { interrupted, interruptedTalk } = unendedRecording();
      set({ interrupted, interruptedTalk });
    }
  }

  /** By the clock, not by counting: hidden pages are woken as rarely as once a minute. */
  function showElapsed(): void {
    const elapsed = current?.recording?.elapsed();
    if (elapsed !== undefined && elapsed !== get().elapsed) set({ elapsed });
  }

  function finish(stopped: StoppedRecording, target: ConferenceRecordingTarget | null): void {
    const { scope, handshake } = stopped;
    const work = finishRecording(stopped)
      .then((momentId) => {
        if (!momentId || !scope.alive()) return;
        set({ lastSavedMomentId: momentId });
        if (!inTheirSessions.has(momentId) && !refused.has(momentId))
          void attachToConference(momentId, target);
        void useMomentsStore
          .getState()
          .watchRecordedMoment(momentId, handshake.transcriptPreview || undefined);
      })
      .catch((failure: unknown) => {
        if (!scope.alive()) return;
        reportRuntimeError(failure);
        set({ finishError: apiErrorMessage(failure) });
        // It says what has become of whatever troubled the recording.
        if (!isBusy()) set({ error: null });
      })
      .finally(() => {
        finishing.delete(stopped);
        if (scope.alive()) set({ saving: isSaving() });
      });
    finishing.set(stopped, work);
    if (scope.alive()) set({ saving: true });
  }

  async function attachToConference(
    momentId: number,
    target: ConferenceRecordingTarget | null,
  ): Promise<void> {
    if (!target || momentId <= 0) return;
    const show = (conferenceAttachStatus: AttachStatus, conferenceAttachError: string | null = null) => {
      if (get().conferenceTarget === target) set({ conferenceAttachStatus, conferenceAttachError });
    };
    show('attaching');
    try {
      await addSessionRecording(target.conference_id, target.session_id, momentId);
      inTheirSessions.add(momentId);
      if (await isOffPublicPage(target)) show('failed', i18n.t('conference.record.notShown'));
      else show('attached');
    } catch (failure) {
      const isTaken = apiErrorCode(failure) === 'CONFERENCE_SESSION_LIVE';
      if (isTaken) refused.add(momentId);
      show(isTaken ? 'taken' : 'failed', apiErrorMessage(failure));
    }
  }

  /**
   * A sign-out, in whatever tab, clears the user's recordings, as he was told; for every other reason what was said waits on
   * this device for his next sign-in.
   */
  async function reset(reason: SessionResetReason): Promise<void> {
    const { scope, recording } = current ?? {};
    const isUnsent = recording !== undefined || finishing.size > 0 || hasWaitingRecordings();
    clearInterval(clock);
    if (reason === 'signed-out') removeStored(unendedKey);
    if (recording && reason !== 'signed-out') {
      // Its last sound comes in a moment; then it is put away by `finish`.
      recording.stop();
      await recording.whenStopped;
    } else {
      recording?.abort();
      scope?.end();
    }
    // What they have stored goes on without them.
    for (const { scope: finished, handshake } of finishing.keys()) {
      handshake.destroy();
      finished.end();
    }
    current = undefined;
    // Before the wait: after it, the next user may be recording.
    set(idle());
    await Promise.all(finishing.values());
    // The user finds himself on the sign-in page, perhaps in the middle of a sentence.
    if (isUnsent && reason === 'expired' && !useAuthStore.getState().authed) {
      const text = holdsOnlyCopy() ? 'errors.recordingRecoveryStorageFailed' : 'errors.recordingAwaitsSignIn';
      useAuthStore.setState({ error: i18n.t(text) });
    }
  }

  let guarded = false;
  function installPageGuards(): void {
    if (guarded) return;
    guarded = true;
    addEventListener('pagehide', () => {
      if (get().starting) current?.scope.end();
      current?.recording?.stop();
    });
    askBeforeLeaving(() => get().recording || get().stopping || isSoundOnlyHere(), 'recording');
    document.addEventListener(
      'visibilitychange',
      () => document.visibilityState === 'visible' && showElapsed(),
    );
  }

  return {
    ...idle(),
    startRecording: start,
    stopRecording() {
      const wasRecording = get().recording;
      if (wasRecording) removeStored(unendedKey);
      current?.recording?.stop();
      // It was shown while he recorded; "the recording continues" would now be wrong. Not before the stop: the desktop shell
      // asks for it at every change, until it is on its way.
      if (wasRecording) set({ error: null });
    },
    setSource(source) {
      writeStored(sourceKey, source);
      set({ source });
    },
    openPermissionSettings() {
      const { permissionIssue } = get();
      if (permissionIssue) void recordingPermissionsBridge()?.openSettings(permissionIssue);
    },
    setConferenceTarget(conferenceTarget) {
      if (isBusy()) return;
      set({ conferenceTarget, conferenceAttachStatus: 'idle', conferenceAttachError: null });
    },
    retryConferenceAttachment() {
      const momentId = current?.recording?.momentId;
      if (momentId) void attachToConference(momentId, get().conferenceTarget);
    },
    async checkConferenceAttachment() {
      const { conferenceTarget: target, conferenceAttachStatus: status } = get();
      const momentId = current?.recording?.momentId;
      if (!target || !momentId) return;
      const wasShown = status === 'attached';
      const hasChanged = await (wasShown ? isOffPublicPage(target) : isBackOnPublicPage(target, momentId));
      if (!hasChanged || get().conferenceTarget !== target || get().conferenceAttachStatus !== status) return;
      set({
        conferenceAttachStatus: wasShown ? 'failed' : 'attached',
        conferenceAttachError: wasShown ? i18n.t('conference.record.notShown') : null,
      });
    },
    clearError: () => set({ error: null, permissionIssue: null }),
    clearFinishError: () => set({ finishError: null }),
    clearInterrupted() {
      removeStored(unendedKey);
      set({ interrupted: false, interruptedTalk: '' });
    },
    resetIdle() {
      if (!isBusy() && finishing.size === 0) set({ ...nothingRecorded, finishError: null });
    },
    reset,
  };
});

/**
 * How loud the recording was within the last second, from 0 to 1, the newest first. On its own: whoever shows the words isn't
 * woken by every syllable.
 */
export const useSoundLevels = create<readonly number[]>()(() => []);

const recordedMoment = ({ recording, activeMomentId }: RecorderState) => (recording ? activeMomentId : null);

/** Whether this tab is recording it, or another one. */
export function useIsRecorded(momentId: number | undefined): boolean {
  const isHere = useRecorderStore((state) => momentId !== undefined && recordedMoment(state) === momentId);
  const isInTab = useRecordedInTabs((moments) => momentId !== undefined && moments.has(momentId));
  return isHere || isInTab;
}

export function silenceText({ from, name }: Silence): string {
  if (from === 'computer') return i18n.t('record.computerSilent');
  const microphone = name || i18n.t('record.guide.microphoneTitle');
  return i18n.t('record.microphoneSilent', { microphone });
}

onSignOut(async (userId, accessToken) => {
  const { recording, activeMomentId } = useRecorderStore.getState();
  if (recording && activeMomentId) await discardMoments(userId, [activeMomentId], accessToken);
});

/** Called once, at start. */
export function installRecorder(): void {
  let held: Promise<Release | undefined> | null = null;
  useRecorderStore.subscribe((state, before) => {
    const momentId = recordedMoment(state);
    if (momentId === recordedMoment(before)) return;
    void held?.then((release) => release?.());
    held = momentId === null ? null : holdRecorded(momentId);
  });
  void followRecorded();
  // Whoever waits for a recording does this himself, and shows it.
  onRecordingArrived((momentId, session) => {
    useRecorderStore.setState({ saving: isSaving() });
    if (session)
      addSessionRecording(session.conferenceId, session.sessionId, momentId).catch(reportRuntimeError);
  });
  onSessionReset((reason) => useRecorderStore.getState().reset(reason));
  onUserLoaded(async (userId) => {
    const { userId: owner, ...unended } = unendedRecording();
    if (owner === String(userId) && !(await isAnyTabAt('recording', userId)))
      useRecorderStore.setState(unended);
  });
  useRecorderStore.subscribe(({ recording, starting, stopping, saving }) => {
    const isActive = recording || starting || stopping;
    updateKeepAlive(isActive, saving);
    noteWork('recording', isActive || saving);
    setTabActivity(recording ? i18n.t('moment.status.recording') : '');
  });
}

function recordingStartErrorText(failure: unknown): string {
  if (failure instanceof RecordingPermissionError) return failure.message;
  const advice = microphoneAdvice(failure);
  if (advice) return advice;
  // Our own failures are sentences for the user; a browser's begins with the name that support asks for.
  return i18n.t('errors.recordingStartFailed', { detail: String(failure).replace(/^Error: /, '') });
}

export function realtimeStatusLabel(status: TranscribeStatus, retrying: boolean): string {
  if (status === 'live') return i18n.t('record.statusLive');
  if (status === 'reconnecting') return i18n.t('record.transcribeReconnecting');
  if (status === 'degraded') return i18n.t(retrying ? 'record.statusRetrying' : 'record.statusDegraded');
  return i18n.t('record.statusConnecting');
}
