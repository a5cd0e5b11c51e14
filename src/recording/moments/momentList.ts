// The timeline's rows: how a fresh answer joins what is shown.
import type { MomentPage, MomentRecord } from '../../api/records/moment';

/** Every page begins with the end of the last one: moments deleted on another device moved the others up meanwhile. */
export const overlappingRows = 10;

/**
 * The first page anew. What was read of later pages stays behind it, or a list that was scrolled far down would lose its
 * end; a row that the page should hold and doesn't is gone.
 */
export function mergeMomentList(
  { moments: firstPage, has_more: hasMore }: Pick<MomentPage, 'moments' | 'has_more'>,
  present: readonly MomentRecord[],
): MomentRecord[] {
  const presentById = new Map(present.map((moment) => [moment.id, moment]));
  const fresh = firstPage.map((row) => mergeRow(row, presentById.get(row.id)));
  const freshIds = new Set(fresh.map(({ id }) => id));
  const end = hasMore ? present.findIndex(({ id }) => id === firstPage.at(-1)?.id) : -1;
  const later = end < 0 ? [] : present.slice(end + 1).filter(({ id }) => !freshIds.has(id));
  return [...fresh, ...later];
}

/** The service's list can lag behind what a moment's page has already shown. */
function mergeRow(row: MomentRecord, present: MomentRecord | undefined): MomentRecord {
  const hasSummary = Boolean(row.summary?.trim());
  const wasDone = present?.status === 'done' && row.status === 'processing';
  const preview = hasSummary ? undefined : present?.transcript_preview;
  return {
    ...row,
    status: hasSummary || wasDone ? 'done' : row.status,
    ...(preview && { transcript_preview: preview }),
  };
}

export function withRow(rows: readonly MomentRecord[], moment: MomentRecord): MomentRecord[] {
  return rows.map((row) => (row.id === moment.id ? moment : row));
}

export function withRowOrFirst(rows: readonly MomentRecord[], moment: MomentRecord): MomentRecord[] {
  return rows.some(({ id }) => id === moment.id) ? withRow(rows, moment) : [moment, ...rows];
}
