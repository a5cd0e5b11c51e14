import type { MomentAssetRecord } from '../../api/records/moment';
import { isNotFoundError } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { assetToMomentSource, momentAssetIdempotencyKey } from './momentSource';

export interface FallbackMoment {
  title: string;
  /** ISO 8601. */
  occurredAt: string;
  idempotencyKey: string;
}

/** Where a recording goes: into a moment that there is already, else into one of its own. */
export interface RecordingTarget {
  momentId?: number;
  fallback?: FallbackMoment;
}

/** The moment that has the recording now. */
export async function bringToMoment(
  asset: MomentAssetRecord,
  { momentId, fallback }: RecordingTarget,
  durationSec: number | undefined,
): Promise<number> {
  const source = assetToMomentSource(asset);
  if (momentId) {
    try {
      await api.addMomentSource(momentId, source, momentAssetIdempotencyKey(momentId, asset.id));
      return momentId;
    } catch (failure) {
      // Deleted elsewhere: the recording gets a moment of its own.
      if (!fallback || !isNotFoundError(failure)) throw failure;
    }
  }
  if (!fallback) throw new Error('Recording has no moment to go to');
  const moment = await api.createMoment({
    title: fallback.title,
    type: 'conversation',
    occurred_at: fallback.occurredAt,
    duration_sec: durationSec,
    idempotency_key: fallback.idempotencyKey,
    sources: [source],
  });
  void api.processMoment(moment.id).catch(() => undefined);
  return moment.id;
}
