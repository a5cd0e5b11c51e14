// What is on its way into the timeline. A second try after a lost answer, or while the first still goes on behind other
// pages, makes no second moment.
import { create as createStore } from 'zustand';
import type { NewMoment } from '../../../api/moments';
import type { MomentRecord } from '../../../api/records/moment';
import { currentOwnerId, useAuthStore } from '../../../core/auth/authStore';
import { onSessionReset } from '../../../core/session/generation';
import { noteWork } from '../../../core/unsaved/workInTabs';
import { askBeforeLeaving } from '../../../core/util/leaving';
import { randomId } from '../../../core/util/random';
import { uploadMomentAsset } from '../../../recording/assets/uploadAsset';
import type { AssetKind, UploadCheckpoint } from '../../../recording/assets/uploadOptions';
import { useMomentsStore } from '../../../recording/moments/momentsStore';

export interface Captured {
  moment: MomentRecord;
  /** What to tell the user. */
  message: string;
}

export interface CaptureAttempt {
  /** Sent again under the same key, a moment isn't made twice. */
  key: string;
  /** Where an upload that broke off goes on. */
  checkpoint?: UploadCheckpoint;
  /** Aborts with the session. */
  signal?: AbortSignal;
  /** Whoever comes back and saves the same again waits for the same. */
  underWay?: Promise<Captured>;
}

/** By their owner and content. */
const attempts = new Map<string, CaptureAttempt>();

const useUnderWay = createStore<{ count: number }>()(() => ({ count: 0 }));
const countUnderWay = (change: 1 | -1) => useUnderWay.setState(({ count }) => ({ count: count + change }));

askBeforeLeaving(() => useUnderWay.getState().count > 0);
useUnderWay.subscribe(({ count }) => noteWork('saving', count > 0));

/** What one user was sending must not arrive in the name of the next. */
let session = new AbortController();
onSessionReset((reason) => {
  session.abort(reason);
  session = new AbortController();
});

/** Also of a visit before: what was begun goes on behind other pages. */
export function useIsCapturing(): boolean {
  return useUnderWay(({ count }) => count > 0);
}

/**
 * Goes on with the attempt that failed before with the same content, if there was one.
 * @param key of an attempt that this page may not know of any more
 */
export async function onceOnly(
  content: unknown,
  work: (attempt: CaptureAttempt) => Promise<Captured>,
  key = randomId(),
): Promise<Captured> {
  const name = JSON.stringify([currentOwnerId(), content]);
  const attempt = attempts.get(name) ?? { key, checkpoint: { clientUploadKey: key } };
  attempts.set(name, attempt);
  attempt.underWay ??= start(attempt, work);
  const result = await attempt.underWay;
  attempts.delete(name);
  return result;
}

async function start(
  attempt: CaptureAttempt,
  work: (attempt: CaptureAttempt) => Promise<Captured>,
): Promise<Captured> {
  const ownerId = currentOwnerId();
  countUnderWay(1);
  try {
    for (;;) {
      const { signal } = session;
      attempt.signal = signal;
      try {
        return await work(attempt);
      } catch (failure) {
        if (!signal.aborted || signal.reason === 'signed-out') throw failure;
        // His session has only ended. There may be no other copy of a pasted picture: it waits in this page for his return.
        if ((await nextOwnerId()) !== ownerId) throw failure;
      }
    }
  } finally {
    countUnderWay(-1);
    attempt.underWay = undefined;
  }
}

/** Once somebody is signed in. */
function nextOwnerId(): Promise<string> {
  return new Promise((resolve) => {
    const look = () => {
      const ownerId = currentOwnerId();
      if (!ownerId) return;
      stop();
      resolve(ownerId);
    };
    const stop = useAuthStore.subscribe(look);
    look();
  });
}

export function uploadFor(
  attempt: CaptureAttempt,
  file: File,
  kind: AssetKind,
  options: { durationSec?: number; onProgress: (progress: number) => void },
) {
  return uploadMomentAsset(file, kind, {
    ...options,
    signal: attempt.signal,
    checkpoint: attempt.checkpoint,
    onCheckpoint: (checkpoint) => {
      attempt.checkpoint = checkpoint;
    },
  });
}

export function createMomentFor(attempt: CaptureAttempt, moment: Omit<NewMoment, 'idempotency_key'>) {
  attempt.signal?.throwIfAborted();
  const now = new Date().toISOString();
  return useMomentsStore
    .getState()
    .createMoment({ occurred_at: now, ...moment, idempotency_key: attempt.key });
}
