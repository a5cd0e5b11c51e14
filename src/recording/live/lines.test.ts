import { expect, test } from 'vitest';
import { appendSegmentMergingPunctuation, replaceSegments, type TranscriptLine } from './lines';

const line = (text: string, id = text): TranscriptLine => ({ id, text, segment_id: id });
const textsOf = (lines: readonly TranscriptLine[]) => lines.map(({ text }) => text);

test.each([
  [['Hello'], '，world', ['Hello，', 'world']],
  [['Hello'], '?! Yes', ['Hello?!', 'Yes']],
  [['Hello'], '。', ['Hello。']],
  [[], ', world', [', world']],
  [['Hello'], 'world.', ['Hello', 'world.']],
])('%j and then "%s"', (before, text, after) => {
  const lines = before.map((each) => line(each));
  expect(textsOf(appendSegmentMergingPunctuation(lines, line(text)))).toEqual(after);
  expect(textsOf(lines)).toEqual(before);
});

test('revised lines stand where the first of the old ones stood', () => {
  const unnamed: TranscriptLine = { id: 'unnamed', text: 'unnamed' };
  const lines = [line('1'), line('2'), unnamed, line('4'), line('5')];
  expect(textsOf(replaceSegments(lines, ['4', '2', ''], [line('new', '2')]))).toEqual([
    '1',
    'new',
    'unnamed',
    '5',
  ]);
  expect(textsOf(replaceSegments(lines, ['2', '5'], []))).toEqual(['1', 'unnamed', '4']);
  expect(replaceSegments(lines, ['unknown'], [line('new')])).toBe(lines);
});
