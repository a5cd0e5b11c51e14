/*
 * Tests how moment answers are read, from full lists down to the text that comes inline. Small
 * fixtures are spread into each body so that a case differs in one respect. The last table sends
 * the same artifact through both the moment parser and the run bundle parser, which have to agree
 * on the payload.
 */
import { expect, test } from 'vitest';
import { parseGetMomentResponse, parseListMomentsResponse } from './moment';
import { parseGetRunBundleResponse } from './transcript';

/**
 * The id is a string because protobuf JSON writes 64-bit integers that way; the record must hold
 * the number 7. The times differ in their fraction to show that output is padded to milliseconds.
 */
const base = { id: '7', createdAt: '2026-03-01T08:05:09.12Z', updatedAt: '2026-03-01T08:05:09Z' };
const detail = { moment: base };
const bytes = (text: string) => Buffer.from(text).toString('base64');

// The third moment has an error with just a code and a duration of -1. Neither is usable, so it
// must come out equal to the plain one.
test('a moment without its optional parts, and one with all of them', () => {
  const { moments, ...page } = parseListMomentsResponse({
    moments: [
      base,
      {
        ...base,
        type: 'MOMENT_TYPE_CONVERSATION',
        status: 'MOMENT_STATUS_FAILED',
        durationSec: 61,
        processingError: { code: 'ASR', message: 'No speech', retryable: true },
        transcriptRevision: '3',
      },
      { ...base, processingError: { code: 'ASR' }, durationSec: -1 },
    ],
  });
  // The body has no page info, so the total falls back to the three moments received.
  expect(page).toEqual({ has_more: false, total: 3 });
  const plain = {
    id: 7,
    title: '',
    type: 'note',
    status: 'uploaded',
    transcript_revision: 0,
    transcript_user_edited: false,
    created_at: '2026-03-01T08:05:09.120Z',
    updated_at: '2026-03-01T08:05:09.000Z',
  };
  // Strict: a key that holds undefined would wipe out a known value when a store merges the record.
  expect(moments).toStrictEqual([
    plain,
    {
      ...plain,
      type: 'conversation',
      status: 'failed',
      duration_sec: 61,
      processing_error: { code: 'ASR', message: 'No speech', retryable: true },
      transcript_revision: 3,
    },
    plain,
  ]);
});

// Later rows include a valid detail, since a missing moment would be refused before their own
// check is reached. 9007199254740992 is 2^53, one above the largest safe integer.
test.each<[string, object, string]>([
  ['without a moment', { detail: {} }, 'moment detail is required'],
  ['without its times', { detail: { moment: { id: 7 } } }, 'timestamp is required'],
  [
    'an id beyond exact numbers',
    { detail: { moment: { ...base, id: '9007199254740992' } } },
    'id 9007199254740992 超出安全整数范围',
  ],
  [
    'a transcript that was never saved',
    { detail, editableTranscript: {} },
    'transcript.revision is required',
  ],
  [
    'a recording of nothing',
    { detail, recording: { downloadUrl: 'https://x' } },
    'recording.asset is required',
  ],
])('refused: %s', (_, body, message) => {
  expect(() => parseGetMomentResponse(body)).toThrow(`Invalid API response: ${message}`);
});

// In the JSON row " a " is trimmed, the number 2 becomes text, and entries that are empty, null or
// not objects are skipped, which leaves "a\n2\nb".
test.each<[string, object, unknown]>([
  [
    'text in any spelling of its type',
    { contentType: 'Text/Markdown; charset=UTF-8', inlineContent: bytes(' words ') },
    { text: 'words' },
  ],
  ['text of no type', { inlineContent: bytes('wörter') }, { text: 'wörter' }],
  ['blank text', { inlineContent: bytes(' \n') }, null],
  ['a document that is no text', { contentType: 'application/pdf', inlineContent: bytes('%PDF') }, null],
  [
    'the words of a JSON transcript',
    {
      contentType: 'application/json',
      inlineContent: bytes('{"segments":[{"text":" a "},{"text":""},{},null,7,{"text":2},{"text":"b"}]}'),
    },
    { text: 'a\n2\nb' },
  ],
  ['JSON without segments', { contentType: 'application/json', inlineContent: bytes('null') }, null],
  [
    'JSON kept elsewhere',
    { contentType: 'application/json', downloadUrl: 'https://x' },
    { download_url: 'https://x', transcript_json: true },
  ],
  ['no address', { downloadUrl: '' }, null],
])('a text that comes with a moment or a run: %s', (_, artifact, payload) => {
  const { detail: record, liveSummary } = parseGetMomentResponse({ detail, liveSummary: artifact });
  expect(liveSummary).toEqual(payload);
  // A payload that only has an address gives null here, just as no payload does.
  expect(record.live_summary_markdown).toBe((payload as { text?: string } | null)?.text ?? null);

  // The transcript is not the first artifact, and a later one has an address of its own. The first
  // transcript decides: where it yields null, the result stays null and "later" is not used.
  const artifacts = [
    { summarizeDocument: {} },
    { transcript: artifact },
    { transcript: { downloadUrl: 'later' } },
  ];
  expect(parseGetRunBundleResponse({ artifacts })).toEqual(payload);
});
