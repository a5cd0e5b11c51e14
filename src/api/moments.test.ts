/*
 * Runs the moment operations of the real client against a scripted HTTP service and checks both
 * sides: the requests that arrive and the records that the client makes of the answers. Each test
 * first calls `service`, which sets the answers and empties the list of received calls; the
 * handler then notes each call and looks up its answer by method and path. Both variables are
 * shared by the tests, so these must run one after the other.
 */
import { expect, test } from 'vitest';
import { startScriptedService, type Received } from './scriptedService';

interface Answer {
  body?: unknown;
  status?: number;
  headers?: Record<string, string>;
}

/** By method and path; a list gives one answer after the other. */
let answers: Record<string, Answer | Answer[]>;
let received: Received[];

/**
 * A call that no answer is set for gets 404, and a list that has run out gets 500, so a request
 * too many shows up as a failure. Lists are used up by `shift`, which is why each test sets fresh
 * ones.
 */
const origin = await startScriptedService((call, response) => {
  received.push(call);
  const known = answers[`${call.method} ${call.url.pathname.replace('/api/v1', '')}`] ?? { status: 404 };
  const { body, status = 200, headers } = (Array.isArray(known) ? known.shift() : known) ?? { status: 500 };
  response.writeHead(status, { 'Content-Type': 'application/json', ...headers });
  response.end(typeof body === 'string' ? body : JSON.stringify(body ?? {}));
});
/**
 * Loaded dynamically because a static import would be hoisted and would evaluate the client before
 * the service above has started.
 */
const { realApi } = await import('./realApi');

const moment = { id: '7', createdAt: '2026-03-01T08:00:00Z', updatedAt: '2026-03-01T08:00:00Z' };

/**
 * Has to come before the first request of a test, as `answers` holds nothing until then.
 */
function service(set: typeof answers): void {
  answers = set;
  received = [];
}

test('a new moment says what it is, and keeps the trace of its request for support', async () => {
  const trace = 'a'.repeat(32);
  service({
    'POST /moments': { body: { moment }, headers: { 'X-Trace-Id': trace } },
    'GET /moments': { body: { moments: [moment, { ...moment, id: '8' }] } },
  });
  // The size does not fit into 32 bits, which shows that it reaches the body as the exact decimal
  // string '5000000000'.
  const sources = [{ type: 'audio' as const, asset_id: 12, size_bytes: 5_000_000_000 }];
  expect(await realApi.createMoment({ title: '', sources })).toMatchObject({
    id: 7,
    request_trace_id: trace,
  });
  expect(received[0]!.body).toEqual({
    title: '',
    type: 'MOMENT_TYPE_NOTE',
    duration_sec: 0,
    idempotency_key: expect.stringMatching(/^[0-9a-f-]{36}$/),
    sources: [{ type: 'SOURCE_TYPE_AUDIO', asset_id: '12', size_bytes: '5000000000' }],
  });

  // The service's list carries no traces. Moment 7 has one because the client remembered it from
  // the creation above; moment 8 was not created here and has none.
  const { moments } = await realApi.listMoments({ query: 'Anna & Bo', type: 'conversation', offset: 50 });
  expect(moments.map((listed) => listed.request_trace_id)).toEqual([trace, undefined]);
  expect(received[1]!.url.search).toBe(
    '?query=Anna+%26+Bo&type=MOMENT_TYPE_CONVERSATION&page.offset=50&page.limit=50',
  );
});

test('texts that the service keeps elsewhere are fetched without the token; one that is gone leaves the moment readable', async () => {
  service({
    'GET /moments/7': {
      body: {
        detail: { moment },
        transcript: { contentType: 'application/json', downloadUrl: `${origin}/transcript` },
        liveSummary: { downloadUrl: `${origin}/gone` },
      },
    },
    'GET /transcript': { body: { segments: [{ text: 'Hello' }, { text: 'there' }] } },
  });
  // The second address is not among the answers, so it gives 404 and its text becomes null, while
  // the segments of the first are joined by a line break.
  const detail = await realApi.getMoment(7, ['transcript', 'live_summary']);
  expect([detail.transcript_text, detail.live_summary_markdown]).toEqual(['Hello\nthere', null]);
  expect(received[0]!.url.search).toBe(
    '?includes=MOMENT_INCLUDE_TRANSCRIPT&includes=MOMENT_INCLUDE_LIVE_SUMMARY',
  );
  // The first call is the one to the API itself and is left out; the two downloads follow it.
  expect(received.slice(1).map(({ request }) => request.headers.authorization)).toEqual([
    undefined,
    undefined,
  ]);

  // Not asked for, not fetched.
  expect((await realApi.getMoment(7)).transcript_text).toBeNull();
  expect(received.at(-1)!.url.href).toMatch(/moments\/7$/);
});

test('a transcript of several pages is one, as long as nobody changes it meanwhile', async () => {
  const page = (segmentId: string, nextPageToken: string, revision = '2') => ({
    body: {
      transcript: { runId: 'r/1', revision, etag: 'e', segments: [{ segmentId }] },
      pageInfo: { nextPageToken },
    },
  });
  // The slash in the id has to arrive as %2F, or it would split the id into two parts of the path.
  const call = 'GET /summary/runs/r%2F1/transcript';
  service({ [call]: [page('a', 't1'), page('b', 't2'), page('c', '')] });
  const transcript = await realApi.getRunTranscript('r/1');
  expect(transcript.segments.map((segment) => segment.segment_id)).toEqual(['a', 'b', 'c']);
  expect(transcript).not.toHaveProperty('next_page_token');
  expect(received.map(({ url }) => url.search)).toEqual(['', '?page.page_token=t1', '?page.page_token=t2']);

  // In the first case the second page has revision 3 instead of 2. In the second, the third page
  // hands out t1 again, so loading stops there and the fourth page is not read.
  for (const pages of [
    [page('a', 't1'), page('b', '', '3')],
    [page('a', 't1'), page('b', 't2'), page('c', 't1'), page('b', 't2')],
  ]) {
    service({ [call]: pages });
    await expect(realApi.getRunTranscript('r/1')).rejects.toThrow('Transcript changed while loading');
  }
});

test('edits of a transcript travel in order, without the ids that they lack', async () => {
  service({ 'PATCH /summary/runs/r/transcript': { body: { transcript: { revision: 5 } } } });
  await realApi.updateRunTranscript(
    'r',
    [
      { kind: 'upsert', text: 'First' },
      { kind: 'upsert', segment_id: 's', text: 'Better' },
      { kind: 'delete', segment_id: 'x' },
    ],
    4,
  );
  // Matched loosely, since the body also holds a random idempotency key. The revision 4 arrives as
  // a string.
  expect(received[0]!.body).toMatchObject({
    edits: [
      { upsert: { text: 'First' } },
      { upsert: { segment_id: 's', text: 'Better' } },
      { delete_segment_id: 'x' },
    ],
    expected_transcript_revision: '4',
  });
});

// URL parsing resolves dot segments, so '..' would turn /summary/runs/.. into /summary/, and an
// empty id would address the list. The empty `received` proves that the refusal comes before any
// request.
test.each(['', '.', '..'])('the id "%s" would address something else, so nothing is sent', async (id) => {
  service({});
  await expect(realApi.getSummaryRun(id)).rejects.toThrow('id of anything');
  expect(received).toEqual([]);
});
