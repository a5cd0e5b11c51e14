/*
 * Checks which sources are enough to make minutes of, and when a transcript is still to be waited
 * for. Both tests build their input with detailOf, which fills in an otherwise empty moment, so
 * each case names only the fields that decide it.
 */
import { expect, test } from 'vitest';
import type { MomentDetailRecord, MomentRecord, MomentSourceRecord } from '../../../api/records/moment';
import { hasSummarizableContent, isTranscriptPending } from './momentContents';

/**
 * The moment is cast from a part, so fields that a case leaves out are undefined at run time. The
 * last argument is spread last and overrides the empty defaults.
 */
function detailOf(
  moment: Partial<MomentRecord>,
  sources: MomentSourceRecord[] = [],
  fields: Partial<MomentDetailRecord> = {},
): MomentDetailRecord {
  return {
    moment: moment as MomentRecord,
    sources,
    summary_document: null,
    transcript_text: null,
    editable_transcript: null,
    live_summary_markdown: null,
    recording: null,
    warnings: [],
    ...fields,
  };
}

/**
 * Has an asset id, an address and a size, so that the type, the MIME type or the length decides;
 * the empty file overrides the size.
 */
const stored = { asset_id: 1, uri: 'parlevo:1', size_bytes: 10 };

test.each<[makes: boolean, what: string, source: MomentSourceRecord, seconds?: number]>([
  [true, 'a text', { type: 'text', text: 'Hello' }],
  [false, 'a blank text', { type: 'text', text: ' \n' }],
  [true, 'an address', { type: 'link', uri: 'https://example.org' }],
  [true, 'a text file', { ...stored, type: 'file', mime_type: 'Text/Plain; charset=utf-8' }],
  [false, 'an empty text file', { ...stored, type: 'file', mime_type: 'text/plain', size_bytes: 0 }],
  [false, 'a PDF', { ...stored, type: 'pdf', mime_type: 'application/pdf' }],
  [true, 'a picture', { ...stored, type: 'image', mime_type: 'image/png' }],
  [true, 'a recording', { ...stored, type: 'audio', mime_type: 'audio/mpeg' }, 60],
  [false, 'a recording without length', { ...stored, type: 'audio', mime_type: 'audio/mpeg' }, 0],
])('minutes can be made: %s, of %s', (makes, _, source, duration_sec) => {
  // Rows without seconds pass an undefined duration, which matters to audio and video only.
  expect(hasSummarizableContent(detailOf({ duration_sec }, [source]))).toBe(makes);
});

test('a transcript is waited for unless there will never be one', () => {
  const idle = { loading: false, processing: false };
  const warnings = [{ code: 'PARLEVO_INCLUDE_NOT_APPLICABLE', message: '' }];
  expect(isTranscriptPending(detailOf({ status: 'pending' }), idle)).toBe(true);
  expect(isTranscriptPending(detailOf({ status: 'done' }), idle)).toBe(false);
  expect(isTranscriptPending(detailOf({ status: 'done' }), { ...idle, processing: true })).toBe(true);
  // The warning outweighs a status that would otherwise mean waiting.
  expect(isTranscriptPending(detailOf({ status: 'processing' }, [], { warnings }), idle)).toBe(false);
});
