import { expect, test } from 'vitest';
import { balanceColumns, columnCount } from './balanceColumns';

test('a column is never narrower than 380 px, and there are at most three', () => {
  expect([0, 759, 760, 1139, 1140, 3000].map(columnCount)).toEqual([1, 1, 2, 2, 3, 3]);
});

test('columns keep the order, and one that would be empty is left out', () => {
  const weights = [100, 100, 100, 700];
  const cut = (count: number) => balanceColumns(weights, count, (weight) => weight);
  expect(cut(2)).toEqual([[100, 100, 100], [700]]);
  expect(cut(3)).toEqual([[100, 100, 100], [700]]);
  expect(cut(1)).toEqual([weights]);
  expect(balanceColumns([0, 0], 2, () => 0)).toEqual([[0, 0]]);
});
