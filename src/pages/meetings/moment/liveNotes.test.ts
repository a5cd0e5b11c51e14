/*
 * Checks how pickLiveSummary chooses among its three candidates in order, and what it strips from
 * the chosen one.
 */
import { expect, test } from 'vitest';
import { emptyLiveSummary, type LiveSummaryBlock } from '../../../recording/live/liveSummary';
import { pickLiveSummary } from './liveNotes';

test('the newest notes that say something are shown, without a way to lines that are gone', () => {
  const block = { block_id: 'a', markdown: 'Maps', segment_ids: ['live-1'] } as LiveSummaryBlock;
  const recorded = { ...emptyLiveSummary, markdown: 'Maps', blocks: [block] };
  const progressive = { ...emptyLiveSummary, markdown: 'Minutes' };
  expect(pickLiveSummary(progressive, recorded, 'Old')?.markdown).toBe('Minutes');
  // Empty progressive notes are passed over for the recorded ones, whose block stays but loses
  // 'live-1'.
  expect(pickLiveSummary(emptyLiveSummary, recorded, 'Old')?.blocks).toEqual([{ ...block, segment_ids: [] }]);
  expect(pickLiveSummary(undefined, undefined, 'Old')?.markdown).toBe('Old');
  // A blank string counts as no notes.
  expect(pickLiveSummary(emptyLiveSummary, undefined, ' ')).toBeUndefined();
});
