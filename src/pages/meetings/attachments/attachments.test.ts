import { expect, test } from 'vitest';
import type { AssetDownloadRecord } from '../../../api/records/moment';
import { attachmentRefreshDelay, formatAttachmentSize } from './attachments';

const now = Date.parse('2026-03-01T08:00:00Z');
const link = (secondsLeft?: number) =>
  ({
    expires_at: secondsLeft === undefined ? undefined : new Date(now + secondsLeft * 1000).toISOString(),
  }) as AssetDownloadRecord;

test('links are renewed a minute before the first expires, and soon where one failed', () => {
  const secondsFor = (...links: (AssetDownloadRecord | null)[]) =>
    (attachmentRefreshDelay(links, now) ?? NaN) / 1000;
  expect(secondsFor(link(600), link(3600))).toBe(540);
  expect(secondsFor(link(30))).toBe(1);
  expect(secondsFor(null, link())).toBe(30);
  expect(secondsFor(null, link(3600))).toBe(3540);
  expect(secondsFor(link())).toBeNaN();
});

test('sizes are rounded up to what a file takes', () => {
  expect([0, 1023, 1025, 1_572_864].map(formatAttachmentSize)).toEqual(['', '1023 B', '2 KB', '1.5 MB']);
});
