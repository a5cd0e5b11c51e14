/** The same for every attempt to add that asset to that moment, in every tab and after a reload. */
export function momentAssetIdempotencyKey(momentId: number | string, assetId: number | string): string {
  return `moment-${momentId}-asset-${assetId}`;
}
