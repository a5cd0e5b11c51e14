import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import {
  LiveSummaryBlockType,
  LiveSummaryContentFormat,
  RealtimeLiveSummaryPayloadSchema,
  type RealtimeLiveSummaryBlockSchema,
} from '../../schema/gen/summary/v1/realtime_pb';
import {
  applyLiveSummaryPatch,
  dropSegmentRefs,
  emptyLiveSummary,
  groupSummaryBlocks,
  summaryBlockPlainText,
  type LiveSummaryState,
} from './liveSummary';
import { toLiveSummaryPatch } from './liveSummaryPatch';

type Event = MessageInitShape<typeof RealtimeLiveSummaryPayloadSchema>;
type Block = MessageInitShape<typeof RealtimeLiveSummaryBlockSchema>;

const read = (event: Event) =>
  toLiveSummaryPatch(create(RealtimeLiveSummaryPayloadSchema, event), 'en', 's1')!;
const follow = (events: Event[], state = emptyLiveSummary): LiveSummaryState =>
  events.map(read).reduce(applyLiveSummaryPatch, state);

const whole = (revision: number, value: string, translation?: string): Event => ({
  revision: BigInt(revision),
  change: { case: 'fullMarkdown', value },
  translations: translation === undefined ? [] : [{ language: 'en', markdown: translation }],
});
const addition = (revision: number, value: string, translation?: string): Event => ({
  ...whole(revision, value, translation),
  change: { case: 'appendText', value },
});
const blocks = (revision: number, upserts: Block[], more: { full?: boolean; deletes?: string[] } = {}) =>
  ({ revision: BigInt(revision), change: { case: 'blocks', value: { upserts, ...more } } }) satisfies Event;
const point = (blockId: string, more: Block = {}): Block => ({
  blockId,
  markdown: blockId,
  blockType: LiveSummaryBlockType.POINT,
  ...more,
});

test('a change out of turn is left out, and only a whole summary helps', () => {
  const state = follow([whole(1, 'a'), addition(2, 'b')]);
  expect(state).toMatchObject({ markdown: 'ab', revision: 2, desynced: false });
  expect(follow([addition(2, 'again')], state)).toBe(state);

  const waiting = follow([addition(4, 'd')], state);
  expect(waiting).toEqual({ ...state, desynced: true });
  expect(follow([addition(3, 'c'), addition(5, 'e')], waiting)).toBe(waiting);
  expect(follow([whole(9, 'all')], waiting)).toMatchObject({ markdown: 'all', revision: 9, desynced: false });
  // Nothing can be added to what never began.
  expect(follow([blocks(1, [point('a')])])).toEqual({ ...emptyLiveSummary, desynced: true });
});

test('a text that is read in translation never goes on in another language', () => {
  const state = follow([whole(1, '你好', 'Hello'), addition(2, '世界'), addition(3, '！', '!')]);
  expect(state).toMatchObject({ markdown: 'Hello!', revision: 3, translated: true });
  expect(follow([whole(4, '再见')], state)).toMatchObject({ markdown: 'Hello!', revision: 4 });
});

test('blocks are added, replaced in their place and removed', () => {
  const state = follow([
    blocks(1, [point('a'), point('b'), point('c')], { full: true }),
    blocks(2, [point('b', { markdown: 'B' }), point('d'), point('a')], { deletes: ['a'] }),
  ]);
  expect(state.markdown).toBe('B\n\nc\n\nd\n\na');
  expect(follow([blocks(3, [point('d')], { full: true, deletes: ['d'] })], state).markdown).toBe('d');
  expect(follow([whole(3, 'text')], state)).toMatchObject({ markdown: 'text', blocks: [] });
});

test('a block keeps its translation, and its translated content as long as that has the same form', () => {
  const translations = [{ language: 'en-GB', markdown: 'Hello' }];
  const contentTranslations = [{ language: 'EN', text: '{"en":1}' }];
  const table = { blockType: LiveSummaryBlockType.TABLE, contentFormat: LiveSummaryContentFormat.JSON };
  const state = follow([
    blocks(1, [point('a', { ...table, translations, contentTranslations })], { full: true }),
    blocks(2, [point('a', { ...table, content: '{"zh":2}' })]),
  ]);
  expect(state.blocks[0]).toMatchObject({
    markdown: 'Hello',
    fallback_markdown: 'a',
    content: '{"en":1}',
    fallback_content: '{"zh":2}',
  });
  expect(follow([blocks(3, [point('a', { content: 'text' })])], state).blocks[0]).toMatchObject({
    markdown: 'Hello',
    block_type: 'point',
    content: 'text',
    content_translated: false,
  });
});

test('blocks cite segments of their session, until those are revised away', () => {
  const cite = (segmentId: string) => ({
    locator: { case: 'transcriptRange' as const, value: { segmentId } },
  });
  const sources = [cite(' a '), cite(' '), { locator: { case: 'textRange' as const, value: {} } }, cite('b')];
  const state = follow([blocks(1, [point('a', { sources }), point('b')], { full: true })]);
  expect(state.blocks[0]!.segment_ids).toEqual(['s1:a', 's1:b']);
  const changed = dropSegmentRefs(state, ['s1:a', 's2:b']);
  expect(changed.blocks[0]!.segment_ids).toEqual(['s1:b']);
  expect(changed.blocks[1]).toBe(state.blocks[1]);
  expect(dropSegmentRefs(changed, ['s1:a'])).toBe(changed);
});

test('headings open sections, the first title before them names the whole', () => {
  const title = { blockType: LiveSummaryBlockType.TITLE };
  const heading = { blockType: LiveSummaryBlockType.SECTION_HEADING };
  const all = [
    point('title', title),
    point('lead'),
    point('first', heading),
    point('a'),
    point('late title', title),
    point('second', heading),
  ];
  const grouping = groupSummaryBlocks(follow([blocks(1, all, { full: true })]).blocks)!;
  const idsOf = (list: readonly { block_id: string }[]) => list.map((block) => block.block_id);
  expect(grouping.title?.block_id).toBe('title');
  expect(idsOf(grouping.lead)).toEqual(['lead']);
  expect(grouping.sections.map(({ id, blocks: within }) => [id, idsOf(within)])).toEqual([
    ['first', ['a', 'late title']],
    ['second', []],
  ]);
  expect(groupSummaryBlocks(follow([blocks(1, [point('a')], { full: true })]).blocks)).toBeUndefined();
});

test.each([
  ['## **Plan** for `v2`', 'Plan for v2'],
  [' - one', 'one'],
  ['# ', '# '],
])('%j reads %j in a heading', (markdown, text) => {
  const [block] = follow([blocks(1, [point('a', { markdown })], { full: true })]).blocks;
  expect(summaryBlockPlainText(block!)).toBe(text);
});
