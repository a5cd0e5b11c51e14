/*
 * Runs moments through one shared service, over its HTTP calls and its stream: a moment is created
 * with material, its run is followed until the stream ends it with completed or failed, and then
 * moment, minutes and suggestions are read back. The tests share one user and one database, but
 * each makes its own moments. Two tests replace the service by a restarted one, so the helpers
 * look up `service` at each call. Faults are ordered before the run they are meant for is started.
 */
import fs from 'node:fs';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import {
  StreamMomentRequestSchema,
  StreamMomentResponseSchema,
  type StreamMomentResponse,
} from '../../src/schema/gen/parlevo/v1/moment_stream_pb';
import { startTestService, type SignedIn, type TestService } from '../testing';
import { uploadFile, type TestFile } from '../uploads/testing';

// Speech is really recognised here.
vi.setConfig({ testTimeout: 60_000 });

let service: TestService;
/**
 * Signed in once for all the tests. The same token is used after each restart, so a sign-in has to
 * outlast the service that gave it.
 */
let me: SignedIn;
beforeAll(async () => {
  service = await startTestService();
  me = await service.signIn();
});
// `service` is looked up only at the end, so this closes the instance that the last restart
// returned, not the first one.
afterAll(() => service.close());

/**
 * The default for `who` is evaluated at each call. That is why this can be defined before
 * `beforeAll` has signed anybody in.
 */
const call = (operation: Parameters<TestService['call']>[0], body?: unknown, who = me) =>
  service.call(operation, body, who.accessToken);

/**
 * Read when the module loads, by a path relative to the working directory: the tests have to be
 * started from the root of the repository.
 */
const recording: TestFile = {
  content: fs.readFileSync('service/speech/fixtures/reading.webm') as Uint8Array<ArrayBuffer>,
  filename: 'recording.webm',
  mimeType: 'audio/webm;codecs=opus',
  kind: 'audio',
};
const noteWith = (text: string): TestFile => ({
  content: new TextEncoder().encode(text) as Uint8Array<ArrayBuffer>,
  filename: 'note.md',
  mimeType: 'text/markdown',
  kind: 'file',
});
/**
 * Three bytes that no decoder would take for a PNG. The tests with it need an upload of the kind
 * image, not something to look at.
 */
const picture: TestFile = {
  content: new Uint8Array([1, 2, 3]),
  filename: 'a.png',
  mimeType: 'image/png',
  kind: 'image',
};
/**
 * Holds a decision, a task with a person and a day, and a risk. The tests look for "floor plan"
 * from the task, both in the minutes and among the suggestions.
 */
const plans = `We decided to open the new office in March.

I'll send the floor plan to Anna by Friday. The main risk is that the rent goes up next year.`;

/**
 * `more` is spread last and so replaces the defaults, the sources included: a link or a picture
 * with text comes in that way, without `file`. The default title matters too, because the first
 * test expects a run to replace it, while "Office" has to stay.
 */
async function addMoment(type: string, file?: TestFile, more: object = {}): Promise<string> {
  const asset = file && (await uploadFile(service, me.accessToken, file));
  const sources = asset ? [{ asset_id: asset.id, type: asset.sourceType }] : [];
  const moment = { title: 'Recording · 14:05', type: `MOMENT_TYPE_${type}`, sources, ...more };
  const { status, body } = await call('POST /moments', moment);
  // The body is given as the message, so that a refused moment shows the service's answer and not
  // just a wrong number.
  expect(status, JSON.stringify(body)).toBe(200);
  return body.moment.id;
}

/**
 * Asks for every part that the tests look at in one request, and lifts the moment out of `detail`,
 * so that it stands beside `document`, `transcript` and `recording`.
 */
async function read(id: string) {
  const includes = ['DOCUMENT', 'TRANSCRIPT', 'RECORDING_URL', 'EDITABLE_TRANSCRIPT', 'LIVE_SUMMARY'];
  const query = includes.map((include) => `includes=MOMENT_INCLUDE_${include}`).join('&');
  const { body } = await call(`GET /moments/${id}?${query}`);
  return { ...body, moment: body.detail.moment };
}

/** Follows a moment as the client does, until its run ends. */
async function follow(id: string, afterSequence = 0n): Promise<StreamMomentResponse[]> {
  const channel = await service.openChannel(`/ws/moments/${id}/stream`, {
    subprotocol: 'parlevo.v1.moment-stream',
    sends: StreamMomentRequestSchema,
    receives: StreamMomentResponseSchema,
    accessToken: me.accessToken,
  });
  // The stream is asked for by this first message, not by the address alone. With `afterSequence`
  // 0 it brings all the events still kept for the moment.
  channel.send({ id: BigInt(id), afterSequence });
  // Looks at the newest event only. Before the first one has arrived the case is read as an empty
  // string, which does not match, so the poll goes on.
  const isOver = () => /completed|failed/.test(channel.received.at(-1)?.event.case ?? '');
  await expect.poll(isOver, { interval: 20 }).toBe(true);
  channel.close();
  return channel.received;
}

/** Answers the run that ended. */
async function process(id: string) {
  // While a run is going, this answers with that run and starts no second one. Its status is read
  // only after the stream has ended, so it is the final one and not QUEUED or RUNNING.
  const { body } = await call(`POST /moments/${id}:process`, {});
  await follow(id);
  return (await call(`GET /summary/runs/${body.runId}`)).body;
}

test('a recording is transcribed and summarised by itself, and whoever follows finds everything in place at the end', async () => {
  const id = await addMoment('CONVERSATION', recording);
  // Read before anything asked for processing: a recording gets its run when the moment is
  // created. The `:process` below therefore has to return the same id.
  const { moment } = await read(id);
  expect(moment.summaryRunId).toBeTruthy();
  expect((await call(`POST /moments/${id}:process`, {})).body.runId).toBe(moment.summaryRunId);

  const events = await follow(id);
  const done = await read(id);
  expect(done.moment).toMatchObject({
    status: 'MOMENT_STATUS_DONE',
    transcriptRevision: '1',
    durationSec: 8,
  });
  expect(done.moment.summary).toMatch(/made/);
  expect(done.moment.title).not.toMatch(/^Recording/);
  expect(Buffer.from(done.transcript.inlineContent, 'base64').toString()).toMatch(
    /he might even have been made/i,
  );
  // 64-bit numbers are strings in the JSON. The pattern takes "1000" to "1999": the first line
  // starts in the second second of the recording, not at 0.
  expect(done.editableTranscript.segments[0]).toMatchObject({ startMs: expect.stringMatching(/^1\d\d\d$/) });
  expect(done.document.documentId).toBeTruthy();
  expect(done.recording.downloadUrl).toBeTruthy();

  const sequences = events.map(({ sequence }) => sequence);
  // A sorted copy equals the original only if the sequences never fall. They are bigints, and
  // `sort` needs a number back, hence the conversion of the difference.
  expect(sequences).toEqual([...sequences].sort((one, other) => Number(one - other)));
  const percents = events.flatMap(({ event }) => (event.case === 'progress' ? [event.value.percent] : []));
  expect(percents.length).toBeGreaterThan(2);
  expect(percents).toEqual([...percents].sort((one, other) => one - other));
  const summaries = events.flatMap(({ event }) => (event.case === 'progressiveSummary' ? [event.value] : []));
  // A client has nothing to apply a partial change to at first, so revision 1 has to carry the
  // full summary.
  expect(summaries[0]).toMatchObject({ revision: 1n, change: { value: { full: true } } });

  // Asked for again, as upload queues do: the run is over, and that is the answer.
  const run = (await call(`POST /moments/${id}:process`, {})).body;
  // The same run id as at the start: asking again after a success does not transcribe the
  // recording a second time.
  expect(run).toMatchObject({ runId: moment.summaryRunId, status: 'RUN_STATUS_COMPLETED' });
  // After a break, a client hears only what it missed.
  expect(await follow(id, sequences.at(-2))).toHaveLength(1);
});

test('without a speech model the recording stays, and the moment says why it has no words', async () => {
  // Set before the moment is added, because adding a recording starts its run at once. It reaches
  // the service through the environment of this process, which both share.
  vi.stubEnv('PARLEVO_SPEECH_MODELS', '/nowhere');
  try {
    const id = await addMoment('CONVERSATION', recording);
    const events = await follow(id);
    expect(events.at(-1)?.event.case).toBe('failed');
    const { moment, recording: kept } = await read(id);
    // Retryable, unlike the failures of material without words further down: the recording is
    // good, and a later try succeeds once the models are found.
    expect(moment).toMatchObject({
      status: 'MOMENT_STATUS_FAILED',
      processingError: {
        retryable: true,
        message: expect.stringMatching(/speech recognition is not installed.*saved/),
      },
    });
    expect(kept.downloadUrl).toBeTruthy();

    // The models have to be back before the new try. The `finally` does it again for the case that
    // an expectation above fails, else the later tests would have no speech recognition.
    vi.unstubAllEnvs();
    expect(await process(id)).toMatchObject({ status: 'RUN_STATUS_COMPLETED' });
    expect((await read(id)).moment.processingError).toBeUndefined();
  } finally {
    vi.unstubAllEnvs();
  }
});

test('a note becomes minutes and suggestions', async () => {
  const id = await addMoment('NOTE', noteWith(plans), { title: 'Office' });
  // The run is taken from the API after its end, so its progress has to stand at 100 there too,
  // not only in the events of the stream.
  expect(await process(id)).toMatchObject({ status: 'RUN_STATUS_COMPLETED', progress: { percent: 100 } });
  const { moment, document } = await read(id);
  expect(moment).toMatchObject({ status: 'MOMENT_STATUS_DONE', title: 'Office' });
  expect(JSON.stringify(document)).toMatch(/floor plan/);
  const { body } = await call(`GET /suggestions?moment_id=${id}`);
  expect(JSON.stringify(body.suggestions)).toMatch(/floor plan/);
});

test('what was written on a picture is a note like any other', async () => {
  const { id: asset_id } = await uploadFile(service, me.accessToken, picture);
  const text = 'I’ll send the seating chart to Bruno by Monday.';
  // The text travels in the source beside the asset. No file is passed to `addMoment`, since
  // `more` brings the finished list of sources.
  const id = await addMoment('IMAGE', undefined, { sources: [{ asset_id, text }] });
  expect(await process(id)).toMatchObject({ status: 'RUN_STATUS_COMPLETED' });
  const { body } = await call(`GET /suggestions?moment_id=${id}`);
  expect(JSON.stringify(body.suggestions)).toMatch(/seating chart/);
});

test('a text that is added while the minutes are being written gets into them', async () => {
  // Has to come before `:process`, as it applies to the next run. It keeps the run open long
  // enough for a source to be added.
  await service.orderFaults({ next: { 'run-waits': 1 } });
  const id = await addMoment('NOTE', noteWith(plans), { title: 'Office' });
  const { runId } = (await call(`POST /moments/${id}:process`, {})).body;
  // Without this wait the second note could arrive before the run has begun, and would then be
  // ordinary material that proves nothing.
  await expect.poll(async () => (await read(id)).moment.status).toBe('MOMENT_STATUS_PROCESSING');
  const { id: asset_id, sourceType: type } = await uploadFile(
    service,
    me.accessToken,
    noteWith('We decided to buy a red piano.'),
  );
  await call(`POST /moments/${id}/sources`, { source: { asset_id, type } });
  // The same `runId` shows that the late text was taken up by the run already going, and not by a
  // second run after it.
  expect(await process(id)).toMatchObject({ runId, status: 'RUN_STATUS_COMPLETED' });
  expect(JSON.stringify((await read(id)).document)).toMatch(/red piano/);
});

/** One page with these lines. */
function pdfWith(lines: string[]): TestFile {
  // Shows each line and then moves 14 units down, as in `(Office) Tj 0 -14 Td`. Parentheses and
  // backslashes have a meaning in PDF strings, so the lines must not contain them.
  const text = lines.map((line) => `(${line}) Tj 0 -14 Td`).join(' ');
  const content = `%PDF-1.4
1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj
2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj
3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 600 800] /Resources <</Font <</F 4 0 R>>>> /Contents 5 0 R>> endobj
4 0 obj <</Type /Font /Subtype /Type1 /BaseFont /Helvetica>> endobj
5 0 obj <</Length ${text.length + 27}>> stream
BT /F 12 Tf 40 700 Td ${text} ET
endstream endobj
trailer <</Root 1 0 R>>`;
  // `noteWith` is used for its encoding only; name, type and kind are replaced. The content should
  // stay plain ASCII, so that its length in characters is its length in bytes.
  return { ...noteWith(content), filename: 'plans.pdf', mimeType: 'application/pdf', kind: 'pdf' };
}

test('a PDF is read as its author wrote it, not line by line', async () => {
  const lines = [
    'Office',
    'After a long talk we decided to open the new',
    'office in March. The rent may go up next year.',
  ];
  // The sentence breaks between "the new" and "office". The pattern below matches only if both
  // lines were joined with a space.
  const id = await addMoment('FILE', pdfWith(lines), { title: 'plans.pdf' });
  expect(await process(id)).toMatchObject({ status: 'RUN_STATUS_COMPLETED' });
  expect(JSON.stringify((await read(id)).document)).toMatch(/open the new office in March/);
});

test('what holds no words says so, and a new try is offered only where it helps', async () => {
  const nothing = new Uint8Array([1, 2, 3]);
  const pdf: TestFile = { content: nothing, filename: 'a.pdf', mimeType: 'application/pdf', kind: 'pdf' };
  const archive: TestFile = {
    content: nothing,
    filename: 'a.zip',
    mimeType: 'application/zip',
    kind: 'file',
  };
  const link = { sources: [{ type: 'SOURCE_TYPE_LINK', uri: 'https://example.org/' }] };
  const noise: TestFile = { ...recording, content: nothing };
  // All five moments are created while this list is built, before the first is checked. Each pairs
  // one kind of material with words that its own message has to contain.
  for (const [id, message] of [
    [await addMoment('IMAGE', picture), /images/],
    [await addMoment('FILE', pdf), /PDF/],
    [await addMoment('FILE', archive), /No readable text/],
    [await addMoment('LINK', undefined, link), /links/],
    [await addMoment('CONVERSATION', noise), /recording is saved/],
  ] as const) {
    const { status, error } = await process(id);
    expect(status).toBe('RUN_STATUS_FAILED');
    expect(error.message).toMatch(message);
    // Absent means that no new try is offered: the same bytes or link would fail again.
    expect(error.retryable).toBeUndefined();
    expect((await read(id)).moment.processingError.message).toBe(error.message);
  }

  const id = await addMoment('IMAGE', picture);
  // A plain `fetch`, because `call` has no place for a header, and this run has to be started by a
  // client that reads Chinese.
  await fetch(`${service.origin}/api/v1/moments/${id}:process`, {
    method: 'POST',
    headers: { authorization: `Bearer ${me.accessToken}`, 'accept-language': 'zh-CN' },
  });
  const failed = (await follow(id)).at(-1)?.event;
  // If the last event is not `failed`, the left side is `false`, which `toMatch` refuses. So the
  // line checks the kind of the event as well as its language.
  expect(failed?.case === 'failed' && failed.value.error?.message).toMatch(/图片/);
  // Read later, in another language.
  expect((await read(id)).moment.processingError.message).toMatch(/images/);
});

test('runs that were interrupted by the end of the service are finished by the next one', async () => {
  const heard = await addMoment('CONVERSATION', recording);
  // Ordered between the two moments: the run of the recording has been started by now, that of the
  // note has not.
  await service.orderFaults({ next: { 'run-waits': 1000 } });
  const written = await addMoment('NOTE', noteWith(plans));
  const { runId } = (await call(`POST /moments/${written}:process`, {})).body;
  // Both have to be in the middle of their work, else the restart would interrupt only one of
  // them, or none.
  for (const id of [heard, written])
    await expect.poll(async () => (await read(id)).moment.status).toBe('MOMENT_STATUS_PROCESSING');

  service = await service.restart();
  for (const id of [heard, written]) expect((await follow(id)).at(-1)?.event.case).toBe('completed');
  // Still the run that was started before the restart: it was taken up again, not replaced by a
  // new one.
  expect((await read(written)).moment).toMatchObject({ status: 'MOMENT_STATUS_DONE', summaryRunId: runId });
});

test('a run in the middle of which the service ended again and again is given up', async () => {
  await service.orderFaults({ next: { 'run-waits': 1000 } });
  const id = await addMoment('NOTE', noteWith(plans));
  const { runId } = (await call(`POST /moments/${id}:process`, {})).body;
  await expect.poll(async () => (await read(id)).moment.status).toMatch(/PROCESSING/);
  // The proper end that follows takes one back.
  service.database.prepare('UPDATE runs SET tries = 4 WHERE id = ?').run(runId);
  // The 4 written above becomes 3 as this service closes, and with that the next one gives the run
  // up instead of beginning it again.
  service = await service.restart();
  expect((await follow(id)).at(-1)?.event.case).toBe('failed');
  // Giving up ends the run, not the moment. Asking again adds a new row, whose `tries` start at 0.
  expect(await process(id)).toMatchObject({ status: 'RUN_STATUS_COMPLETED' });
});
