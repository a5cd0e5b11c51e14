/*
 * Checks transcripts through the API: edits, pages, minutes written anew, and who may see them.
 * `talkOf` puts a moment with its lines straight into the database, starts a run and waits for the
 * minutes, so no speech is recognised here. The tests then send edits with the revision they
 * expect, and compare what the API, the stream or the memory says afterwards. The service and its
 * first user are shared, while each test has a moment of its own.
 */
import { create } from '@bufbuild/protobuf';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { SpeakerSchema } from '../../src/schema/gen/common/v1/common_pb';
import { MomentStatus, MomentType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import {
  StreamMomentRequestSchema,
  StreamMomentResponseSchema,
} from '../../src/schema/gen/parlevo/v1/moment_stream_pb';
import { TranscriptSegmentSchema } from '../../src/schema/gen/summary/v1/transcript_pb';
import { startTestService, type SignedIn, type TestService } from '../testing';

let service: TestService;
let me: SignedIn;
beforeAll(async () => {
  service = await startTestService();
  me = await service.signIn();
});
afterAll(() => service.close());

const call = (operation: Parameters<TestService['call']>[0], body?: unknown, who = me) =>
  service.call(operation, body, who.accessToken);

/** A moment with a transcript of these lines, whose ids are the lines themselves, and with minutes made from it. */
async function talkOf(lines: string[]): Promise<{ id: number; runId: string }> {
  const { database, areas } = service;
  // One transaction, as `start` demands: the run begins its work after the commit, and by then
  // finds both the lines and the moment that points to it.
  const id = database.transaction(() => {
    const { id } = areas.moments.create({ userId: me.userId, title: 'Talk', type: MomentType.CONVERSATION });
    // Since the text is also the id, the lines of one talk have to differ from each other. They
    // start 3 seconds apart, at 0, 3000, 6000 and so on.
    const segments = lines.map((text, index) =>
      create(TranscriptSegmentSchema, { segmentId: text, text, startMs: BigInt(index * 3000) }),
    );
    const { revision } = areas.runs.transcripts.keep(id, segments);
    const summaryRunId = areas.runs.start(id);
    // The moment has to know its run and its revision: later edits are checked against that
    // revision, which is 1 for a new talk.
    areas.moments.change(id, { summaryRunId, transcriptRevision: Number(revision) });
    return id;
  })();
  await settled(id);
  return { id, runId: service.areas.moments.find(id)!.summaryRunId };
}

/**
 * The runs here have only a few lines of text to work on, so asking every 10 ms keeps the waits
 * short.
 */
const patience = { interval: 10 };

/**
 * Waits for DONE, so it is of use after a new run only because starting one takes the moment out
 * of that status first.
 */
const settled = (id: number) =>
  expect.poll(() => service.areas.moments.find(id)?.status, patience).toBe(MomentStatus.DONE);

/**
 * Reads the first page only, which is enough for the short talks it is used with.
 */
async function linesOf(runId: string): Promise<string[]> {
  const { body } = await call(`GET /summary/runs/${runId}/transcript`);
  return body.transcript.segments.map(({ text }: { text: string }) => text);
}

test('edits apply in their order, each new line right below its anchor, and answer the whole transcript', async () => {
  const { id, runId } = await talkOf(['A', 'B', 'C']);
  // Step by step from A, B, C: A, C; then C corrected; then A, Y, C; then A, X, Y, C, as X goes
  // right below A and pushes Y down; at last First, which has no anchor and so goes to the top.
  const edits = [
    { delete_segment_id: 'B' },
    { upsert: { segment_id: 'C', text: ' C, corrected ' } },
    { upsert: { text: 'Y' }, after_segment_id: 'A' },
    { upsert: { text: 'X' }, after_segment_id: 'A' },
    { upsert: { text: 'First' } },
  ];
  const save = { run_id: runId, edits, expected_transcript_revision: '1', idempotency_key: 'save' };
  const { body } = await call(`PATCH /summary/runs/${runId}/transcript`, save);
  // Five edits make one new revision, 2 and not 6. The spaces around the corrected text are gone,
  // and A, which nobody touched, keeps its id.
  expect(body.transcript).toMatchObject({
    revision: '2',
    userEdited: true,
    segments: [
      { text: 'First', origin: 'TRANSCRIPT_SEGMENT_ORIGIN_USER_ADDED' },
      { segmentId: 'A' },
      { text: 'X' },
      { text: 'Y' },
      { segmentId: 'C', text: 'C, corrected', origin: 'TRANSCRIPT_SEGMENT_ORIGIN_USER_EDITED' },
    ],
  });
  const moment = (await call(`GET /moments/${id}`)).body.detail.moment;
  expect(moment).toMatchObject({ transcriptRevision: '2', transcriptUserEdited: true });
  // The answer got lost, and the client asks again.
  expect((await call(`PATCH /summary/runs/${runId}/transcript`, save)).body).toEqual(body);
});

test('who said it is known of corrected lines, and of those added below them', async () => {
  const { id, runId } = await talkOf(['A']);
  const { transcripts } = service.areas.runs;
  const [line] = transcripts.whole(id)!.segments;
  const speaker = create(SpeakerSchema, { speakerId: '1', displayName: 'Helen' });
  // Stores the line again with a speaker, as `talkOf` makes lines without one. This counts as a
  // new revision, which is why the edit below expects 2.
  transcripts.keep(id, [{ ...line!, speaker }]);
  const edits = [
    { upsert: { segment_id: 'A', text: 'Not the kiln.' } },
    { upsert: { text: 'The oven.' }, after_segment_id: 'A' },
  ];
  const save = { edits, expected_transcript_revision: '2' };
  const { body } = await call(`PATCH /summary/runs/${runId}/transcript`, save);
  const who = body.transcript.segments.map(({ speaker: by }: { speaker?: object }) => by);
  expect(who).toMatchObject([{ displayName: 'Helen' }, { displayName: 'Helen' }]);
});

test('the memory quotes a corrected transcript as it stands now', async () => {
  const { id, runId } = await talkOf(['The key lies in the shed.']);
  const segment = { segment_id: 'The key lies in the shed.', text: 'The key lies under the flowerpot.' };
  const save = { edits: [{ upsert: segment }], expected_transcript_revision: '1' };
  await call(`PATCH /summary/runs/${runId}/transcript`, save);
  // Looks into the table itself, because the question is what is stored and not how it is found.
  const remembered = () =>
    service.database.prepare('SELECT text FROM passages WHERE moment_id = ?').pluck().all(id);
  // The memory catches up some time after the edit has been answered, hence the poll. A list of
  // exactly one text also shows that the old wording is gone.
  await expect.poll(remembered, patience).toEqual([segment.text]);
});

test('an edit that fails leaves everything as it was', async () => {
  const { runId } = await talkOf(['A', 'B']);
  const save = (edits: object[], revision = '1') =>
    call(`PATCH /summary/runs/${runId}/transcript`, { edits, expected_transcript_revision: revision });
  // Sent ahead of each bad edit. If the two were not undone together, A would be missing at the
  // end.
  const good = { delete_segment_id: 'A' };
  // In turn: an id that does not exist, a line that the edit before has deleted, a text of nothing
  // but a space, an unknown anchor, and the deletion of the last line left.
  for (const bad of [
    { delete_segment_id: 'gone' },
    { upsert: { segment_id: 'A', text: 'deleted just before' } },
    { upsert: { segment_id: 'B', text: ' ' } },
    { upsert: { text: 'below nothing' }, after_segment_id: 'gone' },
    { delete_segment_id: 'B' },
  ])
    expect((await save([good, bad])).status).toBe(400);
  expect(await linesOf(runId)).toEqual(['A', 'B']);

  // Passes with revision 1, so the five refused saves have not raised the revision either.
  expect((await save([good])).status).toBe(200);
  // Still expects revision 1, but the save before has made it 2. That is a conflict (409) and not
  // a bad request, since the edit itself would be possible.
  const late = await save([{ delete_segment_id: 'B' }]);
  expect(late).toMatchObject({ status: 409, body: { code: 'MOMENT_TRANSCRIPT_CONFLICT' } });
});

test('a long transcript comes in pages of one revision, the first of them with its moment', async () => {
  // More lines than fit on one page, so that the loop below has to follow at least one token.
  const lines = Array.from({ length: 1234 }, (_none, index) => `Line ${index}`);
  const { id, runId } = await talkOf(lines);
  const { body: capabilities } = await call('GET /summary/capabilities');
  const pages = [];
  // An empty token asks for the first page, and a missing one in an answer ends the loop.
  let token = '';
  do {
    const { body } = await call(`GET /summary/runs/${runId}/transcript?page.page_token=${token}`);
    pages.push(body.transcript);
    token = body.pageInfo.nextPageToken ?? '';
  } while (token);
  expect(pages.flatMap(({ segments }) => segments).map(({ text }) => text)).toEqual(lines);
  // The three are joined to one string a page. A single distinct value means that no page comes
  // from another revision or run.
  expect(new Set(pages.map(({ revision, etag, runId }) => revision + etag + runId)).size).toBe(1);
  // The first page has to be full to the limit that the service itself announces, so the test
  // holds when that limit changes.
  expect(pages[0].segments).toHaveLength(capabilities.maxTranscriptSegmentsPerPage);
  const { body } = await call(`GET /moments/${id}?includes=MOMENT_INCLUDE_EDITABLE_TRANSCRIPT`);
  expect(body.editableTranscript).toEqual(pages[0]);
});

test('minutes are written anew from the corrected transcript, and only the new run is heard of', async () => {
  const { id, runId } = await talkOf([
    'We decided to meet in Berlin.',
    'Anna will book the train by Monday.',
  ]);
  const edits = [
    { upsert: { segment_id: 'We decided to meet in Berlin.', text: 'We decided to meet in Vienna.' } },
  ];
  await call(`PATCH /summary/runs/${runId}/transcript`, { edits, expected_transcript_revision: '1' });
  const again = (revision: string) =>
    call(`POST /moments/${id}:regenerate`, { expected_transcript_revision: revision });
  // The edit has made revision 2, so whoever asks with 1 has not seen the corrected lines and gets
  // no run.
  expect((await again('1')).body.code).toBe('MOMENT_TRANSCRIPT_CONFLICT');

  const { body: run } = await again('2');
  // A new run that names the old one as its source. The old minutes stay until it has written its
  // own.
  expect(run).toMatchObject({ status: 'RUN_STATUS_QUEUED', sourceRunId: runId });
  await settled(id);
  const minutesOf = async () => {
    const includes = 'includes=MOMENT_INCLUDE_DOCUMENT&includes=MOMENT_INCLUDE_EDITABLE_TRANSCRIPT';
    const { body } = await call(`GET /moments/${id}?${includes}`);
    // The run that the moment points to now, which need not be the one started last: after a
    // failure it is the one before.
    const { summaryRunId: run } = body.detail.moment;
    // Corrections are sent to it, and belong to the moment that is open.
    expect(body.editableTranscript.runId).toBe(run);
    return { run, text: JSON.stringify(body.document) };
  };
  expect(await minutesOf()).toEqual({ run: run.runId, text: expect.stringContaining('Vienna') });

  const channel = await service.openChannel(`/ws/moments/${id}/stream`, {
    subprotocol: 'parlevo.v1.moment-stream',
    sends: StreamMomentRequestSchema,
    receives: StreamMomentResponseSchema,
    accessToken: me.accessToken,
  });
  // Without `afterSequence` the stream starts with the oldest event still kept.
  channel.send({ id: BigInt(id) });
  await expect.poll(() => channel.received.at(-1)?.event.case).toBe('completed');
  // The first run completed as well, but its events were forgotten when the second was started.
  // Two of them here would mean that a client takes the old end for the new one.
  expect(channel.received.filter(({ event }) => event.case === 'completed')).toHaveLength(1);
  expect(channel.received[0]?.event.value).toMatchObject({ regenerating: true });
  channel.close();

  // A failure takes nothing away.
  await service.orderFaults({ next: { 'run-fails': 1 } });
  const { body: failed } = await again('2');
  // The moment is DONE again even though the run failed, because it still has its earlier minutes.
  // The failure shows in the run alone.
  await settled(id);
  expect((await call(`GET /summary/runs/${failed.runId}`)).body.status).toBe('RUN_STATUS_FAILED');
  expect((await minutesOf()).run).toBe(run.runId);
});

test('runs are for the owner of their moment, and go with it', async () => {
  const { id, runId } = await talkOf(['A secret']);
  // The document is asked for by the run's id, as minutes are kept in the row of their run and
  // share its id.
  const doors = [
    `GET /summary/runs/${runId}`,
    `GET /summary/runs/${runId}/transcript`,
    `GET /summary/runs/${runId}/bundle`,
    `GET /summary/documents/${runId}`,
    `POST /moments/${id}:process`,
    `POST /moments/${id}:regenerate`,
  ] as const;
  const statuses = (who: SignedIn) =>
    Promise.all(
      doors.map(async (door) => (await call(door, door.startsWith('P') ? {} : undefined, who)).status),
    );
  const stranger = await service.signIn();
  // A stranger gets 404 at each door, the same answer as for something that does not exist, and so
  // does not learn that the run is there.
  expect(new Set(await statuses(stranger))).toEqual(new Set([404]));
  const { closed } = await service.openChannel(`/ws/moments/${id}/stream`, {
    subprotocol: 'parlevo.v1.moment-stream',
    sends: StreamMomentRequestSchema,
    receives: StreamMomentResponseSchema,
    accessToken: stranger.accessToken,
  });
  // 1008 is the WebSocket code for a policy violation: the channel is opened and then closed by
  // the service, as there is no HTTP status to give any more.
  expect(await closed).toBe(1008);

  const { body } = await call(`GET /summary/runs/${runId}/bundle?includes=ARTIFACT_TYPE_TRANSCRIPT`);
  expect(body.artifacts).toEqual([
    { runId, transcript: { inlineContent: btoa('A secret'), contentType: 'text/plain' } },
  ]);
  await call(`DELETE /moments/${id}`);
  // Now the owner gets 404 too. Nothing of the run, its transcript or its minutes can be reached
  // once the moment is deleted.
  expect(new Set(await statuses(me))).toEqual(new Set([404]));
});
