/*
 * Exercises `finishRecording` on a device where nothing can be stored: recovery jobs are mocked as
 * never durable, while scope, retry and arrival code run for real. One test lets delivery fail for
 * hours and then succeed, checking that background retries still announce the moment. The other
 * signs the owner out halfway through and checks that no job is made.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startLanguage } from '../../core/language/i18n';
import { resetSessionState } from '../../core/session/generation';
import { createRecoveryJob, deliverRecording } from '../assets/recovery';
import { onRecordingArrived } from '../base/arrivals';
import { createOwnerScope } from '../base/ownerScope';
import { SegmentedRecordingCaptureError, type SegmentedRecordingStopHandle } from '../segments/session';
import { finishRecording } from './finish';
import type { StoppedRecording } from './recording';

/** A device without any room. */
vi.mock('../assets/recovery', () => ({
  createRecoveryJob: vi.fn(async () => ({ recoveryId: 'r', durable: false })),
  updateRecoveryJob: vi.fn(async () => false),
  isRecoveryJobDurable: () => false,
  deliverRecording: vi.fn(),
}));

/**
 * With 3600 seconds, above the 20 * 60 = 1200 limit, and no `mp3`, the browser's blob is delivered
 * unconverted.
 */
const stoppedRecording = (segments?: SegmentedRecordingStopHandle): StoppedRecording => ({
  scope: createOwnerScope(1),
  ownMoment: { title: 'Recording', occurredAt: '2026-03-01T08:00:00Z', idempotencyKey: 'm' },
  durationSec: 3600,
  handshake: { momentId: 5, transcriptPreview: '', wait: async () => {}, destroy() {} },
  sound: { in: 'browser', recorded: new Blob(['an hour'], { type: 'audio/webm' }), segments },
  needsPage: true,
});

beforeEach(async () => {
  // Clears recorded calls only; the implementations given in the mock factory stay.
  vi.clearAllMocks();
  await startLanguage('en');
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('what only this page has is sent until it arrives, however long the service is away', async () => {
  const deliver = vi.mocked(deliverRecording);
  deliver.mockRejectedValue(new Error('away'));
  const arrived = vi.fn();
  onRecordingArrived(arrived);

  const finish = finishRecording(stoppedRecording());
  await expect(finish).rejects.toThrow('Do not refresh or close it');
  expect(createRecoveryJob).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(2 * 60 * 60_000);
  expect(arrived).not.toHaveBeenCalled();

  deliver.mockResolvedValue(5);
  await vi.advanceTimersByTimeAsync(5 * 60_000);
  // The fixture has no `conferenceSession`, hence the undefined second argument.
  expect(arrived).toHaveBeenCalledWith(5, undefined);
});

test('what its owner has agreed to delete is not kept in another way', async () => {
  const segments: Partial<SegmentedRecordingStopHandle> = {
    async captureComplete() {
      // The scope was still alive when `finishRecording` checked it, so the capture error leads to
      // the whole-file path, where `createJob` throws before storing anything.
      await resetSessionState('signed-out');
      throw new SegmentedRecordingCaptureError('The recording has disappeared from this device');
    },
  };
  const finish = finishRecording(stoppedRecording(segments as SegmentedRecordingStopHandle));
  await expect(finish).rejects.toThrow();
  expect(createRecoveryJob).not.toHaveBeenCalled();
});
