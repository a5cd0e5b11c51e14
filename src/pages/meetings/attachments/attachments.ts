// The files and addresses that belong to a moment, beside its recording.
import type {
  AssetDownloadRecord,
  MomentDetailRecord,
  MomentSourceRecord,
} from '../../../api/records/moment';
import { formatSize } from '../../../core/language/numbers';

/** A link that is about to expire is replaced before somebody presses it. */
const aheadOfExpiryMs = 60_000;
export const soonestMs = 1000;
const afterFailureMs = 30_000;

export function attachmentsOf({ sources, recording }: MomentDetailRecord): MomentSourceRecord[] {
  return sources.filter(({ asset_id }) => asset_id !== undefined && asset_id !== recording?.asset.id);
}

/** By asset; null where there is none to be had. */
export type AttachmentLinks = Record<number, AssetDownloadRecord | null>;

/** When the links are due again; nothing when they last. */
export function attachmentRefreshDelay(
  links: readonly (AssetDownloadRecord | null)[],
  now: number,
): number | undefined {
  const dueTimes = links
    .map((link) => Date.parse(link?.expires_at ?? '') - aheadOfExpiryMs)
    .filter((time) => !Number.isNaN(time));
  if (dueTimes.length > 0) return Math.max(soonestMs, Math.min(...dueTimes) - now);
  return links.includes(null) ? afterFailureMs : undefined;
}

export function formatAttachmentSize(bytes: number): string {
  if (!Number.isFinite(bytes) || bytes <= 0) return '';
  if (bytes < 1024) return formatSize(bytes, 'B');
  if (bytes < 1024 * 1024) return formatSize(Math.ceil(bytes / 1024), 'KB');
  return formatSize(bytes / (1024 * 1024), 'MB');
}
