import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startLanguage } from '../../core/language/i18n';
import { createRecoveryJob, deliverRecording } from '../assets/recovery';
import { onRecordingArrived } from '../base/arrivals';
import { createOwnerScope } from '../base/ownerScope';
import { finishRecording } from './finish';

/** A device without any room. */
vi.mock('../assets/recovery', () => ({
  createRecoveryJob: vi.fn(async () => ({ recoveryId: 'r', durable: false })),
  updateRecoveryJob: vi.fn(async () => false),
  isRecoveryJobDurable: () => false,
  deliverRecording: vi.fn(),
}));

beforeEach(async () => {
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

  const finish = finishRecording({
    scope: createOwnerScope(1),
    ownMoment: { title: 'Recording', occurredAt: '2026-03-01T08:00:00Z', idempotencyKey: 'm' },
    durationSec: 3600,
    handshake: { momentId: 5, transcriptPreview: '', wait: async () => {}, destroy() {} },
    sound: { in: 'browser', recorded: new Blob(['an hour'], { type: 'audio/webm' }) },
    needsPage: true,
  });
  await expect(finish).rejects.toThrow('Do not refresh or close it');
  expect(createRecoveryJob).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(2 * 60 * 60_000);
  expect(arrived).not.toHaveBeenCalled();

  deliver.mockResolvedValue(5);
  await vi.advanceTimersByTimeAsync(5 * 60_000);
  expect(arrived).toHaveBeenCalledWith(5, undefined);
});
