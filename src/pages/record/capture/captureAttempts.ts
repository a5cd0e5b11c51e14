// What is on its way into the timeline. A second try after a lost answer, or while the first still goes on behind other
// pages, makes no second moment.
import { create as createStore } from 'zustand';
import type { NewMoment } from '../../../api/moments';
import { currentOwnerId } from '../../../core/auth/authStore';
import { randomId } from '../../../core/util/random';
import { uploadMomentAsset } from '../../../recording/assets/uploadAsset';
import type { AssetKind, UploadCheckpoint } from '../../../recording/assets/uploadOptions';
import { useMomentsStore } from '../../../recording/moments/momentsStore';

export interface CaptureAttempt {
  /** Sent again under the same key, a moment isn't made twice. */
  key: string;
  /** Where an upload that broke off goes on. */
  checkpoint?: UploadCheckpoint;
  /** Whoever comes back and saves the same again waits for the same. */
  underWay?: Promise<string>;
}

/** By their owner and content. */
const attempts = new Map<string, CaptureAttempt>();

const useUnderWay = createStore<{ count: number }>()(() => ({ count: 0 }));
const countUnderWay = (change: 1 | -1) => useUnderWay.setState(({ count }) => ({ count: count + change }));

/** Also of a visit before: what was begun goes on behind other pages. */
export function useIsCapturing(): boolean {
  return useUnderWay(({ count }) => count > 0);
}

/** Goes on with the attempt that failed before with the same content, if there was one. */
export async function onceOnly(
  content: unknown,
  work: (attempt: CaptureAttempt) => Promise<string>,
): Promise<string> {
  const name = JSON.stringify([currentOwnerId(), content]);
  const attempt = attempts.get(name) ?? { key: randomId() };
  attempts.set(name, attempt);
  attempt.underWay ??= start(attempt, work);
  const result = await attempt.underWay;
  attempts.delete(name);
  return result;
}

async function start(
  attempt: CaptureAttempt,
  work: (attempt: CaptureAttempt) => Promise<string>,
): Promise<string> {
  countUnderWay(1);
  try {
    return await work(attempt);
  } finally {
    countUnderWay(-1);
    attempt.underWay = undefined;
  }
}

export function uploadFor(
  attempt: CaptureAttempt,
  file: File,
  kind: AssetKind,
  options: { durationSec?: number; onProgress: (progress: number) => void },
) {
  return uploadMomentAsset(file, kind, {
    ...options,
    checkpoint: attempt.checkpoint,
    onCheckpoint: (checkpoint) => {
      attempt.checkpoint = checkpoint;
    },
  });
}

export function createMomentFor(
  attempt: CaptureAttempt,
  moment: Omit<NewMoment, 'occurred_at' | 'idempotency_key'>,
) {
  const now = new Date().toISOString();
  return useMomentsStore
    .getState()
    .createMoment({ ...moment, occurred_at: now, idempotency_key: attempt.key });
}
