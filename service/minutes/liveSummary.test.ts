import { describe, expect, test } from 'vitest';
import {
  LiveSummaryBlockType,
  type RealtimeLiveSummaryBlock,
} from '../../src/schema/gen/summary/v1/realtime_pb';
import { productMeeting } from './fixtures/productMeeting';
import { tidesLecture } from './fixtures/tidesLecture';
import { startLiveSummary, type LiveSummaryUpdate } from './liveSummary';

/** What a page shows after an update, by the rules by which pages read them. */
function show(shown: RealtimeLiveSummaryBlock[], { blocks }: LiveSummaryUpdate): RealtimeLiveSummaryBlock[] {
  if (blocks.full) return [...blocks.upserts];
  const next = shown.filter(({ blockId }) => !blocks.deletes.includes(blockId));
  for (const block of blocks.upserts) {
    const at = next.findIndex(({ blockId }) => blockId === block.blockId);
    if (at < 0) next.push(block);
    else next[at] = block;
  }
  return next;
}

describe.each([
  ['the product meeting', productMeeting],
  ['the lesson', tidesLecture],
])('live notes of %s', (_, recording) => {
  const about = { startedAt: recording.startedAt, timeZone: recording.timeZone, title: recording.title };

  test('grow at their end, and what was read stays as it was', () => {
    const live = startLiveSummary(about);
    let shown: RealtimeLiveSummaryBlock[] = [];
    const revisions: bigint[] = [];
    for (const segment of recording.segments) {
      const update = live.hear([segment]);
      if (!update) continue;
      expect(update.blocks.full).toBe(revisions.length === 0);
      const points = (blocks: RealtimeLiveSummaryBlock[]) =>
        blocks
          .filter(({ blockType }) => blockType === LiveSummaryBlockType.POINT)
          .map(({ markdown }) => markdown);
      const before = points(shown);
      shown = show(shown, update);
      expect(points(shown).slice(0, before.length)).toEqual(before);
      revisions.push(update.revision);
    }
    expect(revisions).toEqual(revisions.map((_revision, index) => BigInt(index + 1)));
    expect(revisions.length).toBeGreaterThan(4);

    const last = live.finish();
    expect(last).toMatchObject({
      final: true,
      revision: BigInt(revisions.length + 1),
      blocks: { full: true },
    });
    expect(last?.blocks.upserts.slice(0, shown.length).map(({ blockId }) => blockId)).toEqual(
      shown.map(({ blockId }) => blockId),
    );
    expect(new Set(last?.blocks.upserts.map(({ blockId }) => blockId)).size).toBe(
      last?.blocks.upserts.length,
    );
  });

  test('every point leads to the line where it was said', () => {
    const live = startLiveSummary(about);
    live.hear(recording.segments);
    const said = new Map(recording.segments.map(({ segmentId, text }) => [segmentId, text]));
    const blocks = live.finish()?.blocks.upserts ?? [];
    const points = blocks.filter(({ blockType }) => blockType === LiveSummaryBlockType.POINT);
    expect(points.length).toBeGreaterThan(5);
    for (const { sources } of points) {
      const [source] = sources;
      if (source?.locator.case !== 'transcriptRange') throw new Error('a point without a line');
      expect(said.get(source.locator.value.segmentId)).toContain(source.text);
    }
  });
});

test.each([
  ['meeting', productMeeting],
  ['lesson', tidesLecture],
])('the notes of a %s move about every ten seconds', (_, { segments, startedAt }) => {
  const live = startLiveSummary({ startedAt });
  // By the clock of the recording: a slow machine shows them later, not less often.
  const updatedAt = segments
    .filter((segment) => live.hear([segment]))
    .map(({ startMs, durationMs = 0n }) => Number(startMs + durationMs) / 1000);
  const pauses = updatedAt
    .slice(1)
    .map((seconds, index) => seconds - updatedAt[index]!)
    .sort((one, other) => one - other);
  expect(pauses[Math.floor(pauses.length / 2)]).toBeLessThan(13);
  expect(pauses.at(-1)).toBeLessThan(25);
});

test('the sections carry the subjects that people announced', () => {
  const live = startLiveSummary({ startedAt: productMeeting.startedAt });
  for (const segment of productMeeting.segments) live.hear([segment]);
  const headings = live
    .finish()
    ?.blocks.upserts.filter(({ blockType }) => blockType === LiveSummaryBlockType.SECTION_HEADING);
  expect(headings?.map(({ content }) => content)).toEqual([
    'Offline maps',
    'Onboarding numbers',
    'Pricing',
    'Coming up',
  ]);
});

test('after a restart numbering goes on, and a page that lost its place gets everything', () => {
  const live = startLiveSummary({ startedAt: productMeeting.startedAt, afterRevision: 12n });
  expect(live.whole()).toBeUndefined();
  expect(live.hear(productMeeting.segments)?.revision).toBe(13n);
  expect(live.whole()).toMatchObject({ revision: 14n, blocks: { full: true }, final: false });
});

test('a recording in which nobody said anything has no notes', () => {
  const live = startLiveSummary({ startedAt: new Date(0) });
  expect(live.hear([])).toBeUndefined();
  expect(live.finish()).toBeUndefined();
});

test('what is said again stands there once', () => {
  const live = startLiveSummary({ startedAt: productMeeting.startedAt });
  live.hear([...productMeeting.segments, ...productMeeting.segments]);
  const points = live
    .finish()!
    .blocks.upserts.flatMap(({ blockType, markdown }) =>
      blockType === LiveSummaryBlockType.POINT ? markdown : [],
    );
  expect(points.length).toBeGreaterThan(5);
  expect(points).toEqual([...new Set(points)]);
});
