import type { MomentAssetRecord, MomentSourceRecord } from '../../api/records/moment';
import { withoutAbsent } from '../../api/convert/shared';

/** The file as a part of a moment. */
export function assetToMomentSource(asset: MomentAssetRecord): MomentSourceRecord {
  return withoutAbsent<MomentSourceRecord>({
    type: asset.source_type,
    uri: asset.uri,
    mime_type: asset.mime_type,
    size_bytes: asset.size_bytes,
    asset_id: asset.id,
    thumbnail_uri: asset.thumbnail_uri,
  });
}

/** However often it is tried, a file is added to its moment once. */
export function momentAssetIdempotencyKey(momentId: number, assetId: number): string {
  return `moment-${momentId}-asset-${assetId}`;
}
