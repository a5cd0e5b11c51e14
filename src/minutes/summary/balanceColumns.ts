// How the sections of a summary are cut into columns of about equal height. The order stays: the first column from top to
// bottom, then the second.
import type { SummarySectionRecord } from '../../api/records/summaryDocument';

const narrowestColumnPx = 380;
const mostColumns = 3;
/** The whole content folds itself to a few lines, however long its text is. Its outline doesn't. */
const heaviestContent = 320;

export function columnCount(width: number): number {
  return Math.min(mostColumns, Math.max(1, Math.floor(width / narrowestColumnPx)));
}

/** Stands in for a section's height until it has been measured. */
export function sectionWeight(section: SummarySectionRecord): number {
  try {
    const { length } = JSON.stringify(section);
    const isFolded = section.kind === 'full_content' && section.groups.length === 0;
    return isFolded ? Math.min(length, heaviestContent) : length;
  } catch {
    return 1;
  }
}

/** Each item goes where its middle falls. A column that gets nothing is left out. */
export function balanceColumns<Item>(
  items: readonly Item[],
  count: number,
  weightOf: (item: Item) => number,
): Item[][] {
  const weights = items.map(weightOf);
  const total = weights.reduce((sum, weight) => sum + weight, 0);
  const wanted = Math.max(1, Math.min(count, items.length));
  if (wanted === 1 || total <= 0) return [[...items]];

  const columns: Item[][] = Array.from({ length: wanted }, () => []);
  let before = 0;
  items.forEach((item, index) => {
    const middle = before + weights[index]! / 2;
    columns[Math.min(wanted - 1, Math.floor((middle * wanted) / total))]!.push(item);
    before += weights[index]!;
  });
  return columns.filter((column) => column.length > 0);
}
