import type { MomentPage, MomentRecord } from '../../../api/records/moment';
import { momentTime } from '../../../recording/moments/momentTime';

type ReadPage = (range: { offset: number; limit: number }) => Promise<MomentPage>;

const pageSize = 100;

/**
 * All moments of a period, however long ago. The service lists by position, not by date; but its list is in the order of
 * time, so halving it again and again leads to the period in a few steps.
 */
export async function readPeriod(
  readPage: ReadPage,
  { from, until }: { from: Date; until: Date },
): Promise<MomentRecord[]> {
  const isLater = (moment: MomentRecord) => momentTime(moment) >= until;
  const isEarlier = (moment: MomentRecord) => momentTime(moment) < from;

  let offset = 0;
  let page = await readPage({ offset, limit: pageSize });
  if (page.has_more && page.moments.every(isLater)) {
    offset = await findStart(readPage, isLater);
    page = await readPage({ offset, limit: pageSize });
  }
  const found = [...page.moments];
  while (page.has_more && !page.moments.some(isEarlier)) {
    offset += pageSize;
    // oxlint-disable-next-line no-await-in-loop
    page = await readPage({ offset, limit: pageSize });
    found.push(...page.moments);
  }
  return found.filter((moment) => !isLater(moment) && !isEarlier(moment));
}

/** A position after the first page, less than a page before the first moment that isn't later. */
async function findStart(readPage: ReadPage, isLater: (moment: MomentRecord) => boolean): Promise<number> {
  async function isLaterAt(offset: number) {
    const { moments } = await readPage({ offset, limit: 1 });
    return moments.some(isLater);
  }
  let start = pageSize;
  let end = 2 * pageSize;
  // Each step needs the one before.
  /* oxlint-disable no-await-in-loop */
  while (await isLaterAt(end)) [start, end] = [end + 1, end * 4];
  while (end - start > pageSize) {
    const middle = Math.floor((start + end) / 2);
    if (await isLaterAt(middle)) start = middle + 1;
    else end = middle;
  }
  /* oxlint-enable no-await-in-loop */
  return start;
}
