// What the minutes of listed moments are called: lists don't bring it, so it is asked for moment by moment.
import type { MomentRecord } from '../../api/records/moment';
import { api } from '../../core/http/api';
import { isSessionCurrent, sessionGeneration } from '../../core/session/generation';
import { hasChosenTitle } from './chosenTitles';

const titlesAtOnce = 4;
const titlesGatherMs = 150;

/** For which state of a moment its title was asked for. */
const askedTitles = new Map<number, string>();

type Titles = Record<number, string>;

/** What every list calls a moment. */
export function momentDisplayTitle(
  { id, title }: Pick<MomentRecord, 'id' | 'title'>,
  aiTitles: Titles,
): string {
  return aiTitles[id]?.trim() || title;
}

interface WaitingTitle {
  row: MomentRecord;
  onTitles: (titles: Titles) => void;
}

/** Whoever scrolls fast brings rows faster than their titles come: what came last is on the screen, so it is asked first. */
let waitingTitles: WaitingTitle[] = [];
let askers = 0;
/** Not handed over yet. */
let arrivedTitles: Titles = {};

export function forgetAskedTitles(): void {
  askedTitles.clear();
  waitingTitles = [];
  arrivedTitles = {};
}

/** The titles of finished minutes, each asked for once a state of its moment; minutes may have none. */
export async function fetchTimelineAiTitles(
  rows: readonly MomentRecord[],
  onTitles: WaitingTitle['onTitles'],
): Promise<void> {
  const fresh = rows.filter((row) => {
    const { id, status, summary, summary_run_id: runId = '', updated_at } = row;
    const state = `${runId}:${updated_at}`;
    if (hasChosenTitle(row)) return false;
    if (status !== 'done' || !(runId || summary?.trim()) || askedTitles.get(id) === state) return false;
    askedTitles.set(id, state);
    return true;
  });
  waitingTitles.unshift(...fresh.map((row) => ({ row, onTitles })));
  await Promise.all(Array.from({ length: Math.min(titlesAtOnce - askers, fresh.length) }, askInTurn));
}

/** Together with those that come next: a list whose lines change one by one never comes to rest. */
function handOver(momentId: number, title: string, onTitles: WaitingTitle['onTitles']): void {
  const isFirst = Object.keys(arrivedTitles).length === 0;
  arrivedTitles[momentId] = title;
  if (!isFirst) return;
  const generation = sessionGeneration();
  setTimeout(() => {
    const titles = arrivedTitles;
    arrivedTitles = {};
    if (isSessionCurrent(generation)) onTitles(titles);
  }, titlesGatherMs);
}

async function askInTurn(): Promise<void> {
  askers += 1;
  try {
    for (let next = waitingTitles.shift(); next; next = waitingTitles.shift()) {
      const { row, onTitles } = next;
      const generation = sessionGeneration();
      const detail = await api.getMoment(row.id, ['document']).catch(() => undefined);
      if (!isSessionCurrent(generation)) continue;
      const title = detail?.summary_document?.title?.trim();
      if (title) handOver(row.id, title, onTitles);
      else if (!detail) askedTitles.delete(row.id);
    }
  } finally {
    askers -= 1;
  }
}
