/*
 * Checks the size texts and the queue's summary, with jobs that start out as failed ones.
 */
import { beforeAll, expect, test } from 'vitest';
import { startLanguage } from '../../../core/language/i18n';
import type { UploadJob } from '../../../recording/queue/uploadJob';
import { formatUploadSize, summarizeQueue } from './uploadTexts';

// The expected texts are English, so the language has to be started first.
beforeAll(() => startLanguage('en'));

/**
 * Has no error unless one is given, so its failure text is the general one.
 */
function job(fields: Partial<UploadJob>): UploadJob {
  return {
    id: '1',
    file: null,
    filename: 'talk.webm',
    size: 1,
    title: '',
    occurredAt: '',
    status: 'retryable',
    progress: 0,
    autoAttempts: 1,
    permanentError: false,
    manualRun: false,
    momentKey: '',
    ...fields,
  };
}

test('sizes as people read them', () => {
  // 1536 bytes are 1.5 KB and round up to 2.
  expect([300, 1536, 1024 * 1024 - 1, 5 * 1024 * 1024].map(formatUploadSize)).toEqual([
    '1 KB',
    '2 KB',
    '1024 KB',
    '5.0 MB',
  ]);
});

test('what failed does not count as on its way, and a common reason is said once', () => {
  const active = job({ status: 'processing', progress: 0.5 });
  const failed = job({ error: 'The disk is full', autoAttempts: 3 });
  // The 50 comes from the active job alone, and a single failure has no common reason.
  expect(summarizeQueue([active, failed])).toMatchObject({ percent: 50, commonFailure: undefined });
  expect(summarizeQueue([failed, active, failed]).commonFailure).toBe(
    'The disk is full · Automatic retries stopped',
  );
  expect(summarizeQueue([failed, job({})]).commonFailure).toBeUndefined();
});
