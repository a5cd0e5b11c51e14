// The timeline's rows: how a fresh answer joins what is shown, and the titles that the minutes gave.
import type { MomentPage, MomentRecord } from '../../api/records/moment';
import { api } from '../../core/http/api';
import { isSessionCurrent, sessionGeneration } from '../../core/session/generation';

const titlesAtOnce = 4;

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

/** For which state of a moment its title was asked for. */
const askedTitles = new Map<number, string>();

export function forgetAskedTitles(): void {
  askedTitles.clear();
}

/** The titles of finished minutes, each asked for once a state of its moment. */
export async function fetchTimelineAiTitles(
  rows: readonly MomentRecord[],
  onTitle: (momentId: number, title: string) => void,
): Promise<void> {
  const generation = sessionGeneration();
  const waiting = rows.filter(({ id, status, summary, summary_run_id: runId = '', updated_at }) => {
    const state = `${runId}:${updated_at}`;
    if (status !== 'done' || !(runId || summary?.trim()) || askedTitles.get(id) === state) return false;
    askedTitles.set(id, state);
    return true;
  });

  async function askInTurn() {
    for (let row = waiting.shift(); row; row = waiting.shift()) {
      if (!isSessionCurrent(generation)) return;
      const detail = await api.getMoment(row.id, ['document']).catch(() => undefined);
      if (!isSessionCurrent(generation)) return;
      const title = detail?.summary_document?.title?.trim();
      if (title) onTitle(row.id, title);
      else askedTitles.delete(row.id);
    }
  }
  await Promise.all(Array.from({ length: Math.min(titlesAtOnce, waiting.length) }, askInTurn));
}
