/*
 * Keeps the copies of a moment in the store alike: the row in the list, the entry among the found
 * ones and the open detail. Each change writes all three in a single `set`, so no reader sees one
 * copy ahead of another. Titles of minutes are kept apart from the moments, by id, and are taken
 * in only for moments that the store holds and whose title wasn't chosen.
 */
import type { MomentDetailRecord, MomentRecord } from '../../api/records/moment';
import { hasChosenTitle } from './chosenTitles';
import { withRow, withRowOrFirst } from './momentList';
import type { GetMoments, SetMoments } from './momentsState';

export type ShownMoments = ReturnType<typeof shownMoments>;

/** A moment stands in several places at once: in the list, among those that were searched for, open. A change reaches all. */
export function shownMoments(set: SetMoments, get: GetMoments) {
  const isOpen = (momentId: number) => get().currentDetail?.moment.id === momentId;

  /** Wherever the moment is shown, but for its place in the list. */
  function showDetail(detail: MomentDetailRecord, { add = false, open = false } = {}): void {
    const { moment } = detail;
    set((state) => ({
      moments: (add ? withRowOrFirst : withRow)(state.moments, moment),
      foundMoments: withFound(state.foundMoments, moment.id, () => moment),
      currentDetail: open || isOpen(moment.id) ? detail : state.currentDetail,
    }));
    // After the `set`, because `noteTitles` looks the moment up in the store and drops titles of
    // moments it doesn't find.
    noteTitle(moment.id, detail.summary_document?.title);
  }

  // `change` may run up to three times, once for each copy, so it must build its result from the
  // moment it is given and have no other effect.
  function changeMoment(momentId: number, change: (moment: MomentRecord) => MomentRecord): void {
    set(({ moments, foundMoments, currentDetail }) => ({
      moments: moments.map((moment) => (moment.id === momentId ? change(moment) : moment)),
      foundMoments: withFound(foundMoments, momentId, change),
      currentDetail: isOpen(momentId)
        ? { ...currentDetail!, moment: change(currentDetail!.moment) }
        : currentDetail,
    }));
  }

  function noteTitle(momentId: number, title = ''): void {
    const text = title.trim();
    if (text) noteTitles({ [momentId]: text });
  }

  function noteTitles(titles: Record<number, string>): void {
    const { moments, foundMoments } = get();
    // Object keys arrive as strings, so "12" is turned back into 12 before it is compared with an
    // id.
    const wanted = Object.entries(titles).filter(([key]) => {
      const momentId = Number(key);
      const moment = moments.find(({ id }) => id === momentId) ?? foundMoments[momentId];
      return moment && !hasChosenTitle(moment);
    });
    if (wanted.length > 0)
      set((state) => ({ timelineAiTitles: { ...state.timelineAiTitles, ...Object.fromEntries(wanted) } }));
  }

  return { isOpen, showDetail, changeMoment, noteTitles };
}

export function without<Value>(map: Record<number, Value>, key: number): Record<number, Value> {
  // The same object comes back when there is nothing to remove, so that comparing by identity sees
  // no change.
  if (!(key in map)) return map;
  const { [key]: _, ...rest } = map;
  return rest;
}

function withFound(
  found: Record<number, MomentRecord>,
  momentId: number,
  change: (moment: MomentRecord) => MomentRecord,
): Record<number, MomentRecord> {
  const moment = found[momentId];
  return moment ? { ...found, [momentId]: change(moment) } : found;
}
