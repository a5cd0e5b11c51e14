// Recordings that the desktop shell holds, on their way to the service: one at a time, until each has its moment.
import { create } from 'zustand';
import type { NewMomentSource } from '../../api/moments';
import type { MomentAssetRecord } from '../../api/records/moment';
import { currentOwnerId } from '../../core/auth/authStore';
import { apiErrorMessage, isNotFoundError, isServiceAway } from '../../core/errors/apiError';
import { reportRuntimeError } from '../../core/errors/report';
import { api } from '../../core/http/api';
import { onTimeToRetry } from '../../core/http/outage';
import { i18n } from '../../core/language/i18n';
import { abortableDelay } from '../../core/util/abort';
import { recordingStorageBridge } from '../../core/platform/desktopBridge';
import { onSessionReset } from '../../core/session/generation';
import { randomId } from '../../core/util/random';
import { singleFlight } from '../../core/util/singleFlight';
import { addSessionRecording } from '../base/sessionRecording';
import { momentAssetIdempotencyKey } from '../assets/momentSource';
import { isUploadQueueFullError, uploadMomentAsset } from '../assets/uploadAsset';
import { PermanentUploadError } from '../assets/uploadOptions';
import { noteWaiting } from '../base/waiting';
import { useMomentsStore } from '../moments/momentsStore';
import { forgetNotes, notesOf } from './recordingNotes';
import {
  audioSource,
  conversationMomentFromJob,
  isPermanentUploadFailure,
  jobOfPending,
  momentKeyOfStored,
  unstarted,
  type RecordingToUpload,
  type UploadJob,
} from './uploadJob';

const firstQueueFullWaitMs = 5000;
const longestQueueFullWaitMs = 60_000;

interface UploadQueueStore {
  jobs: UploadJob[];
  /** Since the page was opened. */
  completedCount: number;
  /** Answers the job's id. */
  enqueue(recording: RecordingToUpload & { file: File }): Promise<string>;
  /** Takes up what the shell still holds of this user. */
  hydrate(ownerId: string): Promise<void>;
  retry(jobId: string): void;
  /** The service can be reached again, or may be. */
  goOn(): void;
  deleteJob(jobId: string): Promise<void>;
  reset(): void;
}

/** Ends with the session: its uploads, its waits and its runner. */
let session = new AbortController();
let running = false;
let filesInMemory = 0;
/** Recordings that arrived since the page was opened. */
const uploadedIds = new Set<string>();
/** Files whose moment could not be reached yet, by job: the next try needn't send them again. */
const uploadedAssets = new Map<string, MomentAssetRecord>();

export const useUploadQueueStore = create<UploadQueueStore>()((set, get) => {
  const changeJob = (id: string, changes: Partial<UploadJob>) =>
    set(({ jobs }) => ({ jobs: jobs.map((job) => (job.id === id ? { ...job, ...changes } : job)) }));
  function removeJob(id: string): void {
    noteWaiting(id, undefined);
    set(({ jobs }) => ({ jobs: jobs.filter((job) => job.id !== id) }));
  }

  /** One runner a session; what is queued meanwhile, it finds. */
  function schedule(): void {
    if (running) return;
    running = true;
    const { signal } = session;
    void uploadInTurn(signal).finally(() => {
      if (signal.aborted) return;
      running = false;
      if (get().jobs.some(({ status }) => status === 'queued')) schedule();
    });
  }

  async function uploadInTurn(signal: AbortSignal): Promise<void> {
    // Whoever added a job first ends what he is doing.
    await Promise.resolve();
    for (;;) {
      const job = get().jobs.find(({ status }) => status === 'queued');
      if (!job || signal.aborted) return;
      changeJob(job.id, { status: 'processing', progress: 0, error: undefined });
      try {
        await uploadJob(job, signal);
      } catch (failure) {
        if (signal.aborted) return;
        noteFailure(job, failure);
      }
    }
  }

  async function uploadJob(job: UploadJob, signal: AbortSignal): Promise<void> {
    const { managedMomentId, localRecordingId } = job;
    const hasArrived = await isInItsMoment(job);
    signal.throwIfAborted();
    const momentId = hasArrived ? managedMomentId! : await bringToMoment(job, signal);
    const attached = momentId === managedMomentId;
    signal.throwIfAborted();
    if (localRecordingId) {
      // A moment that the service made itself is in its session already.
      const conference = attached ? undefined : notesOf(localRecordingId).session;
      if (conference)
        await addSessionRecording(conference.conferenceId, conference.sessionId, momentId).catch(
          reportRuntimeError,
        );
      await recordingStorageBridge()?.markUploaded(localRecordingId, momentId);
      forgetNotes(localRecordingId);
    }
    signal.throwIfAborted();
    if (localRecordingId) uploadedIds.add(localRecordingId);
    removeJob(job.id);
    set(({ completedCount }) => ({ completedCount: completedCount + 1 }));
    if (attached) void useMomentsStore.getState().loadMoments();
    else
      await useMomentsStore
        .getState()
        .processMoment(momentId)
        .catch(() => undefined);
  }

  /** Answers the moment's id. */
  async function bringToMoment(job: UploadJob, signal: AbortSignal): Promise<number> {
    const source = audioSource(job, await uploadPatiently(job, signal));
    signal.throwIfAborted();
    const { managedMomentId } = job;
    if (managedMomentId && (await attach(managedMomentId, source, job, signal))) return managedMomentId;
    const { createMoment } = useMomentsStore.getState();
    return (await createMoment(conversationMomentFromJob(job, source))).id;
  }

  /** Waits as long as the service takes no more files. */
  async function uploadPatiently(job: UploadJob, signal: AbortSignal): Promise<MomentAssetRecord> {
    const known = uploadedAssets.get(job.id);
    if (known) return known;
    const source = job.localRecordingId ? { localRecordingId: job.localRecordingId } : job.file;
    if (!source) throw new PermanentUploadError(i18n.t('errors.localRecordingUnavailable'));
    for (let wait = firstQueueFullWaitMs; ; wait = Math.min(wait * 2, longestQueueFullWaitMs)) {
      try {
        const asset = await uploadMomentAsset(source, 'audio', {
          signal,
          durationSec: job.durationSec,
          onProgress(progress) {
            if (!signal.aborted) changeJob(job.id, { progress, ...(progress > 0 && { error: undefined }) });
          },
        });
        uploadedAssets.set(job.id, asset);
        return asset;
      } catch (failure) {
        if (signal.aborted || !isUploadQueueFullError(failure)) throw failure;
        changeJob(job.id, { progress: 0, error: i18n.t('errors.uploadQueueFull') });
        await abortableDelay(wait, signal);
      }
    }
  }

  function noteFailure(job: UploadJob, failure: unknown): void {
    const error = failure instanceof PermanentUploadError ? failure.message : apiErrorMessage(failure);
    const permanent = isPermanentUploadFailure(failure);
    const manual = job.manualRun;
    const awaitsService = isServiceAway(failure);
    changeJob(job.id, {
      status: 'retryable',
      error,
      autoAttempts: job.autoAttempts + (manual || awaitsService ? 0 : 1),
      permanentError: job.permanentError || permanent,
      awaitsService,
      manualRun: false,
    });
    noteWaiting(job.id, awaitsService ? 'unreachable' : undefined);
    // It counts what it hears of, and gives up.
    if (job.localRecordingId && !awaitsService)
      recordingStorageBridge()?.markRetryable(job.localRecordingId, error, { manual, permanent });
  }

  // A recording that ends while the shell still looks for earlier ones would be missing in its answer, so it looks again.
  const beginHydration = () =>
    singleFlight(async (ownerId) => {
      const storage = recordingStorageBridge();
      if (!storage || !ownerId.trim()) return;
      const { signal } = session;
      const pending = await storage.listPending(ownerId);
      if (signal.aborted) return;
      // The list may have been made before a recording was uploaded, and arrive after.
      const known = new Set([...get().jobs.map((job) => job.localRecordingId), ...uploadedIds]);
      const found = pending.filter(({ id }) => !known.has(id)).map(jobOfPending);
      set(({ jobs }) => ({ jobs: [...jobs, ...found] }));
      schedule();
    });
  let takeUpPending = beginHydration();

  return {
    jobs: [],
    completedCount: 0,

    async enqueue({ file, ...recording }) {
      const { signal } = session;
      const stored = await recordingStorageBridge()?.save({
        ...recording,
        bytes: new Uint8Array(await file.arrayBuffer()),
        filename: file.name,
        mimeType: file.type,
        ownerId: currentOwnerId() ?? null,
      });
      const id = stored?.id ?? `recording-upload-${++filesInMemory}`;
      // The shell has it for his next sign-in.
      if (signal.aborted) return id;
      const job: UploadJob = {
        ...recording,
        ...unstarted,
        id,
        momentKey: stored ? momentKeyOfStored(id) : randomId(),
        localRecordingId: stored?.id,
        file: stored ? null : file,
        filename: stored?.filename ?? file.name,
        size: stored?.size ?? file.size,
      };
      set(({ jobs }) => ({ jobs: [...jobs, job] }));
      schedule();
      return id;
    },

    hydrate: (ownerId) => takeUpPending(ownerId),

    retry(jobId) {
      const job = get().jobs.find(({ id }) => id === jobId);
      if (job?.status !== 'retryable') return;
      const again: UploadJob = { ...job, status: 'queued', progress: 0, error: undefined, manualRun: true };
      set(({ jobs }) => ({ jobs: [...jobs.filter(({ id }) => id !== jobId), again] }));
      schedule();
    },

    goOn() {
      const again = { status: 'queued', awaitsService: false } as const;
      set(({ jobs }) => ({ jobs: jobs.map((job) => (job.awaitsService ? { ...job, ...again } : job)) }));
      schedule();
    },

    async deleteJob(jobId) {
      const job = get().jobs.find(({ id }) => id === jobId);
      if (job?.status !== 'retryable') return;
      const { localRecordingId } = job;
      if (localRecordingId && (await recordingStorageBridge()?.deletePending(localRecordingId)) === false)
        throw new Error(i18n.t('errors.localRecordingDeleteFailed'));
      if (localRecordingId) forgetNotes(localRecordingId);
      removeJob(jobId);
    },

    reset() {
      session.abort();
      session = new AbortController();
      running = false;
      takeUpPending = beginHydration();
      uploadedIds.clear();
      uploadedAssets.clear();
      set({ jobs: [], completedCount: 0 });
    },
  };
});

/** Whether the shell is still to send the recording of this moment. */
export function useIsInQueue(momentId: number | null): boolean {
  return useUploadQueueStore(({ jobs }) => jobs.some(({ managedMomentId }) => managedMomentId === momentId));
}

export function installUploadQueue(): void {
  const { goOn, reset } = useUploadQueueStore.getState();
  onSessionReset(reset);
  onTimeToRetry(goOn);
  // Outside a browser there is no such event.
  globalThis.addEventListener?.('online', goOn);
}

/** The page may have gone after the recording had arrived, before the shell was told. */
async function isInItsMoment({ managedMomentId, size }: UploadJob): Promise<boolean> {
  if (!managedMomentId) return false;
  const detail = await api.getMoment(managedMomentId).catch(() => undefined);
  return detail?.sources.some(({ asset_id, size_bytes }) => asset_id && size_bytes === size) ?? false;
}

/** False when the moment is gone, and the user wants its recording all the same. */
async function attach(
  momentId: number,
  source: NewMomentSource,
  { manualRun }: UploadJob,
  signal: AbortSignal,
): Promise<boolean> {
  const assetId = source.asset_id!;
  try {
    await api.addMomentSource(momentId, source, momentAssetIdempotencyKey(momentId, assetId));
  } catch (failure) {
    if (signal.aborted) throw failure;
    if (manualRun && isNotFoundError(failure)) return false;
    // A moment that holds the recording already is as good as one that takes it.
    const detail = await api.getMoment(momentId).catch(() => undefined);
    if (!detail?.sources.some(({ asset_id }) => asset_id === assetId)) throw failure;
  }
  return true;
}
