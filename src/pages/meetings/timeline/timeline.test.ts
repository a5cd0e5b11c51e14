/*
 * Tests the pure parts of the timeline: preview texts, grouping, matching, joining, the calendar
 * grid and the reading of a period. Records come from the `moment` helper and are compared mostly
 * by id. `readPeriod` runs against a fake service that computes its pages, so that long lists cost
 * little and the calls can be counted.
 */
import { beforeAll, describe, expect, test, vi } from 'vitest';
import type { MomentRecord } from '../../../api/records/moment';
import { startLanguage } from '../../../core/language/i18n';
import { groupMomentsByDay, joinMoments, mentions } from './momentDays';
import { momentPreviewText } from './momentTexts';
import { monthGrid } from './monthGrid';
import { readPeriod } from './readPeriod';

const hourMs = 3_600_000;

/**
 * A finished conversation with just the fields the tests need; `fields` goes last and so overrides
 * the defaults.
 */
function moment(id: number, occurred_at: string, fields: Partial<MomentRecord> = {}): MomentRecord {
  return {
    id,
    title: `Moment ${id}`,
    type: 'conversation',
    status: 'done',
    transcript_revision: 1,
    transcript_user_edited: false,
    occurred_at,
    created_at: occurred_at,
    updated_at: occurred_at,
    ...fields,
  };
}

const idsOf = (moments: readonly MomentRecord[]) => moments.map(({ id }) => id);

describe('the preview', () => {
  // The fallback previews are translated, so the English sentence expected below needs the
  // language started first.
  beforeAll(() => startLanguage('en'));

  test('has no marks of Markdown', () => {
    expect(momentPreviewText({ summary: '# Fog **card**', status: 'done' })).toBe('Fog card');
  });

  test('is short, and never ends in half an emoji', () => {
    expect(momentPreviewText({ summary: 'a'.repeat(5000), status: 'done' })).toHaveLength(400);
    // An emoji takes two UTF-16 units: a plain cut at 400 would keep 399 letters and half of the
    // first one.
    expect(momentPreviewText({ summary: `${'a'.repeat(399)}🎤🎤`, status: 'done' })).toHaveLength(399);
  });

  test('says how far the summary is while there is none', () => {
    expect(momentPreviewText({ status: 'done' })).toBe('');
    // A summary of blanks counts as none, so the transcript is next in line.
    expect(momentPreviewText({ summary: ' ', transcript_preview: 'Hello', status: 'pending' })).toBe('Hello');
    expect(momentPreviewText({ status: 'failed' })).toBe('Summarization failed. You can try again.');
    // With `retryable: false` the reason replaces the sentence that offers another try.
    const processing_error = { message: 'No speech was recognized.', retryable: false };
    expect(momentPreviewText({ status: 'failed', processing_error })).toBe(processing_error.message);
  });
});

test('days come in the order of the list, with the moments in theirs', () => {
  const list = [
    moment(3, '2026-03-02T10:00:00'),
    moment(1, '2026-03-02T12:00:00'),
    moment(2, '2026-03-01T23:59:00'),
    moment(4, '2026-03-02T08:00:00'),
  ];
  // Months in the keys count from 0, so '2026-2-2' is 2 March. Moment 4 joins its day although
  // another day came between.
  expect(groupMomentsByDay(list).map(({ key, moments }) => [key, idsOf(moments)])).toEqual([
    ['2026-2-2', [3, 1, 4]],
    ['2026-2-1', [2]],
  ]);
});

test('a search without the service looks into titles and summaries, whatever the case', () => {
  const budget = moment(7, '2026-03-01T10:00:00Z', { title: 'Monday', summary: 'The Budget is fixed' });
  // Queries are given in lower case, because `mentions` lowers only the texts it looks into.
  const found = (query: string) => mentions(budget, query, { 7: 'Über Geld' });
  expect([found('monday'), found('budget'), found('über'), found('map')]).toEqual([true, true, true, false]);
});

test('two parts of the timeline join by time, each moment once', () => {
  const [late, middle, early] = [
    moment(1, '2026-03-03T10:00:00Z'),
    moment(2, '2026-03-02T10:00:00Z'),
    moment(3, '2026-03-01T10:00:00Z'),
  ];
  // Same id as `early` but another title: the copy from the first part has to win.
  const older = { ...early!, title: 'As it was' };
  expect(joinMoments([late!, early!], [middle!, older])).toEqual([late, middle, early]);
});

describe('a period of a long list', () => {
  const newest = Date.UTC(2026, 11, 31, 23);
  // Position 0 is the newest, and each further one lies six hours back, which makes four moments a
  // day.
  const at = (index: number) => new Date(newest - index * 6 * hourMs);

  test.each([0, 1, 99, 100, 250, 100_000])('is found whole among %d moments', async (count) => {
    const readPage = vi.fn(async ({ offset, limit }: { offset: number; limit: number }) => {
      // Past the end this is 0, so the page is empty, as a search for the start may run into.
      const length = Math.max(0, Math.min(limit, count - offset));
      const moments = Array.from({ length }, (_, place) =>
        moment(count - offset - place, at(offset + place).toISOString()),
      );
      // As for a search, whose end the service doesn't count.
      return { moments, has_more: offset + length < count, total: offset + length + 1 };
    });
    // Positions in the list, the second one exclusive. They cover the first page, periods across
    // page borders and one far back.
    for (const [from, until] of [
      [0, 3],
      [80, 130],
      [95, 320],
      [240, 260],
      [70_000, 70_124],
    ] as const) {
      const expected = Array.from({ length: count }, (_, index) => index).slice(from, until);
      // An hour of margin on both sides takes in the moments at the edges, but not their
      // neighbours six hours away.
      const found = await readPeriod(readPage, {
        from: new Date(at(until - 1).getTime() - hourMs),
        until: new Date(at(from).getTime() + hourMs),
      });
      expect(idsOf(found)).toEqual(expected.map((index) => count - index));
    }
    // Counts the calls for all five periods together. Page by page, position 70,000 alone would
    // take some 700.
    expect(readPage.mock.calls.length).toBeLessThan(60);
  });
});

test('a month begins under its weekday, in weeks as the locale has them', () => {
  const march = new Date(2026, 2, 15);
  const [american, chinese] = [monthGrid(march, 'en-US'), monthGrid(march, 'zh-CN')];
  // 1 March 2026 is a Sunday.
  expect([american.weekdays[0]!.long, american.offset]).toEqual(['Sunday', 0]);
  // Sunday is day 0 and the week starts with day 1: (0 - 1 + 7) % 7 = 6 empty cells.
  expect([chinese.weekdays[0]!.long, chinese.offset]).toEqual(['星期一', 6]);
  expect(chinese.days).toHaveLength(31);
});
