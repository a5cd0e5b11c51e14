/*
 * Checks how corrections become edits, are kept as a draft and are made again on a transcript that
 * may have changed meanwhile. Transcripts and rows are written as short strings of words, which
 * the helpers expand, and the results are folded back into strings to compare. The merging cases
 * go the whole way from the diff through the draft and JSON to the merged rows.
 */
import { expect, test } from 'vitest';
import type { TranscriptRecord, TranscriptSegmentRecord } from '../../../api/records/transcript';
import { diffTranscriptEdits, toEditorSegments, type EditorSegment } from './editorSegments';
import { draftOf, isSaved, newRow, withDraft } from './transcriptDraft';

/** "a:hello +hi" is a segment "a" that says "hello", and one that a user has added. */
function segmentsOf(words: string): TranscriptSegmentRecord[] {
  // Without a colon the id is the text too. "a +x" gives the segment "a" at 97 and the segment
  // "1x" at 120, both character codes; the index keeps added segments that say the same apart.
  return words.split(' ').map((word, index) => {
    const [id = '', text = id] = word.replace(/^\+/, '').split(':');
    const origin = word.startsWith('+') ? 'user_added' : 'generated';
    // The alphabet tells the time.
    return {
      segment_id: `${origin === 'user_added' ? index : ''}${id}`,
      text,
      start_ms: id.charCodeAt(0),
      origin,
    };
  });
}

function transcript(words: string, revision = 1): TranscriptRecord {
  return { run_id: 'run', segments: segmentsOf(words), revision, etag: '', user_edited: false };
}

/** The same way of writing; rows without a colon are new. */
function rowsOf(words: string): EditorSegment[] {
  return words.split(' ').map((word) => {
    const [id, text] = word.split(':');
    return text === undefined ? newRow(id) : { key: id!, segment_id: id, text };
  });
}

// Insertions behind one segment are listed from last to first, because each lands directly behind
// it: z, then y, then x leaves a x y z. The no-break space in the last case shows that texts are
// compared untrimmed.
test.each([
  ['a b', 'a:a b:b', ''],
  ['a b', 'a:a x y z b:b', 'z after a, y after a, x after a'],
  ['a b', 'x b:b', 'without a, x first'],
  ['a b c', 'a:a b:new', 'without c, b is new'],
  ['a b', 'x a:a\u00a0 b:b y', 'a is a\u00a0, x first, y after b'],
])('%s becomes %s: %s', (before, after, edits) => {
  const inWords = diffTranscriptEdits(segmentsOf(before), rowsOf(after)).map((edit) => {
    if (edit.kind === 'delete') return `without ${edit.segment_id}`;
    if (edit.segment_id) return `${edit.segment_id} is ${edit.text}`;
    return `${edit.text} ${edit.after_segment_id ? `after ${edit.after_segment_id}` : 'first'}`;
  });
  expect(inWords.join(', ')).toBe(edits);
});

/** What the rows say after the corrections were made on one transcript and found another. */
function merged(before: string, corrected: string, saved: string) {
  const base = transcript(before);
  const draft = draftOf(base, diffTranscriptEdits(base.segments, rowsOf(corrected)));
  const latest = transcript(saved, 2);
  // Through JSON and back, so that the merge can't lean on anything that JSON drops, such as
  // fields set to undefined.
  const rows = withDraft(latest, JSON.parse(JSON.stringify(draft)));
  const texts = rows.map(({ text, elsewhere }) => (elsewhere === undefined ? text : `${text}|${elsewhere}`));
  return { texts: texts.join(' '), isSaved: isSaved(latest, draft) };
}

// Where an anchor is gone, the time decides. With b gone, its 98 lies behind a at 97 and before c
// at 99, so y and then x go in behind a. Heard anew, e begins at 101, later than a, so "mine"
// comes first.
test.each([
  ['what others changed elsewhere stays', 'a b c', 'a:mine b:b x c:c', 'a b c:theirs', 'mine b x theirs'],
  ['both have changed the same line', 'a b', 'a:mine b:b', 'a:theirs b', 'mine|theirs b'],
  ['a corrected line was deleted', 'a b c d', 'a:a b:mine c:too x d:d', 'a d', 'a mine too x d'],
  ['a deleted line was corrected', 'a b', 'b:b', 'a:theirs b', 'theirs b'],
  ['new lines follow one that is gone', 'a b c', 'a:a b:b x y c:c', 'a c', 'a x y c'],
  ['every line has been heard anew', 'a b', 'a:mine b:b', 'e:a f:b', 'mine a b'],
])('corrections come back although %s', (_, before, corrected, saved, texts) => {
  expect(merged(before, corrected, saved)).toEqual({ texts, isSaved: false });
});

// The added segments directly behind "a" already say x and y, so neither is inserted again. The
// later change to c stays, since no edit names c.
test('corrections whose save has arrived are not made twice', () => {
  const corrected = 'a:mine x y c:c';
  expect(merged('a b c', corrected, 'a:mine +x +y c')).toEqual({ texts: 'mine x y c', isSaved: true });
  expect(merged('a b c', corrected, 'a:mine +x +y c:theirs').texts).toBe('mine x y theirs');
});

test('a reload changes nothing', () => {
  // The same revision on both sides makes withDraft insert each new row without looking for an
  // equal one, so a new x may stand beside a saved x.
  const base = transcript('a +x b');
  const rows = [
    ...toEditorSegments(base.segments).slice(0, 1),
    newRow('x'),
    newRow(''),
    ...toEditorSegments(base.segments).slice(1),
  ];
  const draft = draftOf(base, diffTranscriptEdits(base.segments, rows));
  expect(withDraft(base, draft).map(({ text }) => text)).toEqual(rows.map(({ text }) => text));
});
