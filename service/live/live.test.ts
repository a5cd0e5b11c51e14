/*
 * Plays recorders against a running service and checks what becomes of their moments: the events a
 * recorder receives, and the status and transcript the service gives out afterwards. Sound goes in
 * live through `connect`, `send` and `stop`, or later as an uploaded file through `addSound`, and
 * `momentOf` reads the result. The reading has two sentences with a pause between them, so a test
 * can leave out, repeat or cut off a sentence at a known time. Tests that restart the service or
 * need a shorter patience start their own; the others share one service and one user.
 */
import fs from 'node:fs';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startTestService, type SignedIn, type TestService } from '../testing';
import { uploadFile } from '../uploads/testing';
import { createRecorder, frameMs, readingSound } from './testing';

let service: TestService;
let me: SignedIn;
let sound: Buffer;
const soundMs = 8000;
/** Between the two sentences. */
const pauseMs = 3900;
/**
 * Sets how often a poll looks, not how long it goes on.
 */
const patience = { interval: 50 };

beforeAll(async () => {
  service = await startTestService();
  me = await service.signIn();
  sound = await readingSound();
});
afterAll(() => service.close());

/**
 * The defaults are read at each call, after beforeAll has filled them. A moment that can't be
 * found gives an undefined status and empty words, which is how a test sees that it is gone.
 */
async function momentOf(momentId: number, { call } = service, { accessToken } = me) {
  const path = `/moments/${momentId}?includes=MOMENT_INCLUDE_TRANSCRIPT` as const;
  const { body } = await call(`GET ${path}`, undefined, accessToken);
  const content = body.transcript?.inlineContent ?? '';
  // Line breaks become spaces, because the dot in a pattern such as `everything` doesn't match
  // them, and because the result is compared with the recorder's words.
  const words = Buffer.from(content, 'base64').toString().replaceAll('\n', ' ');
  return { status: body.detail?.moment.status, words };
}

/**
 * Stores the whole reading and ties it to the moment. The upload comes first, since the source
 * needs the id of the asset. Once tied, the sound can end the wait of a run, or start a new run
 * for a moment that still lacks words.
 */
async function addSound(momentId: number, client = service, { accessToken } = me): Promise<void> {
  const content = Uint8Array.from(fs.readFileSync('service/speech/fixtures/reading.webm'));
  const file = { content, filename: 'reading.webm', mimeType: 'audio/webm', kind: 'audio' } as const;
  const { id } = await uploadFile(client, accessToken, { ...file, durationSec: soundMs / 1000 });
  const source = { type: 'SOURCE_TYPE_AUDIO', asset_id: id };
  await client.call(`POST /moments/${momentId}/sources`, { source }, accessToken);
}

/** Both sentences, each once. */
const everything =
  /^\S*(?!.*he was not an.*he was not an).*he was not an.*he might even have been made(?!.*he might)/i;

test('a recording has its moment at once, its words while they are said, and its minutes when it ends', async () => {
  const recorder = createRecorder(sound);
  await recorder.connect(service, me);
  await expect.poll(() => recorder.events).toEqual(['momentCreated', 'summaryRun']);
  expect((await momentOf(recorder.momentId)).status).toMatch('PROCESSING');
  await recorder.send(0, soundMs);
  // The first words have to come before `stop`, so they can't be a result of the recording's end.
  // The second `summaryRun` follows only after `completed`.
  await expect.poll(() => recorder.events, patience).toContain('segment');
  recorder.stop(soundMs);
  await expect
    .poll(() => recorder.events, patience)
    .toEqual(['momentCreated', 'summaryRun', 'segment', 'segment', 'completed', 'summaryRun']);
  expect(recorder.words).toMatch(everything);
  const done = { status: 'MOMENT_STATUS_DONE', words: recorder.words };
  await expect.poll(() => momentOf(recorder.momentId), patience).toEqual(done);
});

test('after a lost connection, and after a restart of the service, no word is missing and none comes twice', async () => {
  // A service of its own, since the restart replaces it and the other tests go on with the shared
  // one.
  let own = await startTestService();
  const owner = await own.signIn();
  const recorder = createRecorder(sound);
  await recorder.connect(own, owner);
  await recorder.send(0, 2500);
  await recorder.disconnect();
  await recorder.connect(own, owner);
  // The range begins at 0 again and covers the 2500 ms from before the break. It ends at 5400,
  // after the pause at 3900, so the restart comes while the second sentence is under way.
  await recorder.send(0, pauseMs + 1500);
  await expect.poll(() => recorder.events, patience).toContain('segment');
  own = await own.restart();
  await recorder.connect(own, owner);
  await recorder.send(0, soundMs);
  recorder.stop(soundMs);
  await expect.poll(() => recorder.events.at(-1), patience).toBe('summaryRun');
  // The pattern fails if a sentence is missing and also if it comes twice, so it covers both
  // halves of the promise.
  expect(recorder.words).toMatch(everything);
  // Three connections, but one moment: a recorder that returns is not told of a new one.
  expect(recorder.events.filter((event) => event === 'momentCreated')).toHaveLength(1);
  await expect
    .poll(() => momentOf(recorder.momentId, own, owner), patience)
    .toMatchObject({ words: recorder.words });
  await own.close();
});

test('what was missed live is heard from the stored sound, in its place', async () => {
  const recorder = createRecorder(sound);
  await recorder.connect(service, me);
  // The first 3900 ms are never sent, so the first sentence is missing from what was heard live.
  await recorder.send(pauseMs, soundMs);
  recorder.stop(soundMs);
  await expect.poll(() => recorder.events, patience).toContain('completed');
  // Anchored at the start, to show that the first sentence really was missed. Otherwise the last
  // check would prove nothing about the stored sound.
  expect(recorder.words).toMatch(/^he might even/i);
  await addSound(recorder.momentId);
  await expect
    .poll(() => momentOf(recorder.momentId), patience)
    .toMatchObject({ status: 'MOMENT_STATUS_DONE' });
  expect((await momentOf(recorder.momentId)).words).toMatch(everything);
});

test('what nobody could hear for want of a speech model is heard once there is one', async () => {
  const recorder = createRecorder(sound);
  // Set before the recorder connects, so that the recording runs without a model from its
  // beginning.
  vi.stubEnv('PARLEVO_SPEECH_MODELS', '/nowhere');
  try {
    await recorder.connect(service, me);
    await recorder.send(0, soundMs);
    recorder.stop(soundMs);
    await expect.poll(() => recorder.events, patience).toContain('completed');
  } finally {
    // The variable belongs to the whole process, so it is put back even when the test fails. The
    // stored sound below needs the model again.
    vi.unstubAllEnvs();
  }
  // The recording still completes, only without words, and the moment waits for its sound.
  expect(recorder.words).toBe('');
  await addSound(recorder.momentId);
  await expect.poll(async () => (await momentOf(recorder.momentId)).words, patience).toMatch(everything);
});

test('a recorder that has to begin a new session goes on with its moment', async () => {
  // In real time: the clock tells where the sound of the new session belongs.
  const recorder = createRecorder(sound, { inRealTime: true });
  await recorder.connect(service, me);
  await recorder.send(0, pauseMs);
  await recorder.disconnect();
  await service.orderFaults({ next: { 'live-not-resumable': 1 } });
  await recorder.connect(service, me);
  await expect.poll(() => recorder.events.at(-1)).toBe('error');
  const { event } = recorder.received.at(-1)!;
  // In any other case the expression is false and the comparison fails, so the number below is
  // read from the right error.
  expect(event.case === 'error' && event.value.code).toBe('MOMENT_REALTIME_SESSION_NOT_RESUMABLE');
  const needed = Number(event.case === 'error' && event.value.metadata.expected_sequence);
  recorder.startAnew(needed);
  await recorder.connect(service, me);
  // Sequences count from 1, so frame n begins at (n - 1) * frameMs: an expected sequence of 1
  // means 0 ms, and 11 means ten frames in. Sending goes on exactly where the service stopped.
  await recorder.send((needed - 1) * frameMs, soundMs);
  recorder.stop(soundMs);
  await expect.poll(() => recorder.events.slice(-2), patience).toEqual(['completed', 'summaryRun']);
  expect(recorder.words).toMatch(everything);
  // The new session belongs to the old moment, so no second one is announced.
  expect(recorder.events.filter((event) => event === 'momentCreated')).toHaveLength(1);
  await expect.poll(() => momentOf(recorder.momentId), patience).toMatchObject({ words: recorder.words });
});

test('a recorder that never heard of its moment finds it with what it recorded', async () => {
  const recorder = createRecorder(sound);
  await service.orderFaults({ next: { 'live-moment-unannounced': 1 } });
  await recorder.connect(service, me);
  await recorder.send(0, soundMs);
  recorder.stop(soundMs);
  await expect.poll(() => recorder.events, patience).toContain('completed');
  // Still 0, because no event has told the recorder of its moment. The trace id is all it can use
  // to find it.
  expect(recorder.momentId).toBe(0);
  const ids = async () => {
    const { body } = await service.call('GET /moments', undefined, me.accessToken);
    return body.moments.map(({ id }: { id: string }) => id);
  };
  // Taken before anything is created, so that it holds the recorded moment and shows whether the
  // list grows.
  const before = await ids();

  const source = { type: 'SOURCE_TYPE_TEXT', text: 'What was recorded' };
  const moment = { title: 'Recording', type: 'MOMENT_TYPE_CONVERSATION', sources: [source] };
  const create = (idempotency_key: string, { accessToken } = me) =>
    service.call('POST /moments', { ...moment, idempotency_key }, accessToken);
  // The trace id serves as the idempotency key. The service answers with the moment of the
  // recording instead of making another.
  const { body } = await create(recorder.traceId);
  expect(body.moment.id).toBe(before[0]);
  expect(await ids()).toEqual(before);
  // For nobody else.
  const { body: other } = await create(recorder.traceId, await service.signIn());
  expect(before).not.toContain(other.moment.id);
});

test('nobody joins the recording of somebody else', async () => {
  const recorder = createRecorder(sound);
  await recorder.connect(service, me);
  await recorder.send(0, soundMs);
  // Waits until there is something to protect, since a recording without words would prove less.
  await expect.poll(() => recorder.words, patience).not.toBe('');
  const { momentId } = recorder;

  const stranger = await service.signIn();
  await recorder.disconnect();
  // The same recorder under another user is refused with an error. The second attempt starts
  // afresh with the first recorder's traits and gets a moment of its own.
  await recorder.connect(service, stranger);
  await expect.poll(() => recorder.events.at(-1)).toBe('error');
  const intruder = createRecorder(sound, { like: recorder });
  await intruder.connect(service, stranger);
  await expect.poll(() => intruder.events).toEqual(['momentCreated', 'summaryRun']);
  expect(intruder.momentId).not.toBe(momentId);
  // One moment, that of the second attempt: the refused one left nothing behind in the stranger's
  // list.
  expect((await service.call('GET /moments', undefined, stranger.accessToken)).body.moments).toHaveLength(1);
});

test('a moment that is deleted while it is recorded takes everything with it', async () => {
  const recorder = createRecorder(sound);
  await recorder.connect(service, me);
  await recorder.send(0, soundMs);
  await expect.poll(() => recorder.words, patience).not.toBe('');
  await service.call(`DELETE /moments/${recorder.momentId}`, undefined, me.accessToken);
  // Deleting ends the open recording with a reason, which reaches the recorder as its last event.
  await expect.poll(() => recorder.events.at(-1)).toBe('error');
  // `pluck` gives the bare count instead of a row, so it can be compared with 0.
  const left = service.database.prepare('SELECT count(*) FROM live_sessions WHERE moment_id = ?').pluck();
  expect(left.get(recorder.momentId)).toBe(0);
  // A stop for a recording that no longer exists must not bring the service down, so an ordinary
  // request follows.
  recorder.stop(soundMs);
  const { status } = await service.call('GET /users/me', undefined, me.accessToken);
  expect(status).toBe(200);
});

test('where nobody spoke, there is no transcript, and the moment says so', async () => {
  // As long as the reading, but all zeros, so the lack of words can't come from a lack of sound.
  const recorder = createRecorder(Buffer.alloc(sound.length));
  await recorder.connect(service, me);
  await recorder.send(0, soundMs);
  recorder.stop(soundMs);
  await expect.poll(() => recorder.events.at(-1), patience).toBe('summaryRun');
  await expect
    .poll(() => momentOf(recorder.momentId), patience)
    .toMatchObject({ status: 'MOMENT_STATUS_FAILED' });
});

test('minutes of what was heard are made when the recorder is lost, and made anew when its sound arrives', async () => {
  // One second after the recorder was last seen, the waiting run goes on with what it has. The
  // stop that would end the recording never comes.
  const own = await startTestService({ recorderPatienceSeconds: 1 });
  const owner = await own.signIn();
  const recorder = createRecorder(sound);
  await recorder.connect(own, owner);
  await recorder.send(0, pauseMs);
  await expect.poll(() => recorder.words, patience).not.toBe('');
  await recorder.disconnect();
  const moment = () => momentOf(recorder.momentId, own, owner);
  await expect.poll(moment, patience).toEqual({ status: 'MOMENT_STATUS_DONE', words: recorder.words });
  const { moments } = own.areas;
  // Read before the sound is added, because the duration changes with it: less than 8 s at first,
  // and exactly 8 s in the end.
  const heardSec = moments.find(recorder.momentId)!.durationSec;
  await addSound(recorder.momentId, own, owner);
  await expect
    .poll(moment, patience)
    .toEqual({ status: 'MOMENT_STATUS_DONE', words: expect.stringMatching(everything) });
  expect(heardSec).toBeLessThan(soundMs / 1000);
  expect(moments.find(recorder.momentId)!.durationSec).toBe(soundMs / 1000);

  // A page that was closed right after its start leaves no moment.
  const closed = createRecorder(sound);
  await closed.connect(own, owner);
  // Without this wait the id could still be 0, and the check below would ask for a moment that
  // never was.
  await expect.poll(() => closed.momentId).toBeGreaterThan(0);
  await closed.disconnect();
  // Less than 1000 ms were heard and no sound is stored, so the run removes the moment once the
  // patience is over.
  await expect
    .poll(() => momentOf(closed.momentId, own, owner), patience)
    .toEqual({ status: undefined, words: '' });
  await own.close();
});

test('a recorder that comes back after a long break goes on with notes that can be read from there', async () => {
  const own = await startTestService({ recorderPatienceSeconds: 1 });
  const owner = await own.signIn();
  // Three readings, 24 s in all, give enough talk for live notes to appear.
  const recorder = createRecorder(Buffer.concat([sound, sound, sound]));
  await recorder.connect(own, owner);
  await recorder.send(0, 3 * soundMs);
  await expect.poll(() => recorder.events, patience).toContain('liveSummary');
  await recorder.disconnect();
  await expect
    .poll(() => momentOf(recorder.momentId, own, owner), patience)
    .toMatchObject({ status: 'MOMENT_STATUS_DONE' });
  // Marks where the new connection begins, so that notes from before the break don't count. The
  // returning recorder needs a full set, since changes alone would have nothing to build on.
  const before = recorder.received.length;
  await recorder.connect(own, owner);
  const whole = expect.objectContaining({ full: true });
  await expect
    .poll(() => recorder.received.slice(before).map(({ event }) => event.value))
    .toContainEqual(expect.objectContaining({ change: expect.objectContaining({ value: whole }) }));
  await own.close();
});

test('what was corrected while the recorder was away stays, and the rest of the recording is added', async () => {
  const own = await startTestService({ recorderPatienceSeconds: 1 });
  const owner = await own.signIn();
  const recorder = createRecorder(Buffer.concat([sound, sound]));
  await recorder.connect(own, owner);
  await recorder.send(0, soundMs);
  await expect.poll(() => recorder.words, patience).not.toBe('');
  await recorder.disconnect();
  const moment = () => momentOf(recorder.momentId, own, owner);
  await expect.poll(moment, patience).toMatchObject({ status: 'MOMENT_STATUS_DONE' });

  const path = `/summary/runs/${own.areas.moments.find(recorder.momentId)!.summaryRunId}/transcript` as const;
  const { transcript } = (await own.call(`GET ${path}`, undefined, owner.accessToken)).body;
  const upsert = { segment_id: transcript.segments[0].segmentId, text: 'Corrected.' };
  // The edit names the revision it was made from, as read just before.
  const save = { edits: [{ upsert }], expected_transcript_revision: transcript.revision };
  expect((await own.call(`PATCH ${path}`, save, owner.accessToken)).status).toBe(200);

  await recorder.connect(own, owner);
  // Only the second reading is sent, from 8000 to 16,000 ms. While the recorder is connected, the
  // corrected moment counts as lacking words again, so a run may add to it.
  await recorder.send(soundMs, 2 * soundMs);
  recorder.stop(2 * soundMs);
  // The correction replaces the first segment. The first reading's second sentence may have been a
  // segment of its own, so it is optional here, while both sentences of the second reading must
  // follow.
  await expect.poll(moment, patience).toEqual({
    status: 'MOMENT_STATUS_DONE',
    words: expect.stringMatching(/^Corrected\. (?:he might even.* )?he was not an.*he might even/i),
  });
  await own.close();
});
