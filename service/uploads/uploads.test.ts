/*
 * Runs a real test service and sends it requests as a client would, for single files as well as
 * for recordings in segments. Most recording tests go the same way: open an upload, announce a
 * segment, post its bytes with the ticket, confirm it, finalize. The tests of joining call
 * joinSegments directly on fixture files and measure the result. One service serves the whole
 * file, but each test gets a new user, so idempotency keys of different tests do not meet. The
 * restart test starts a service of its own.
 */
import { ALL_FORMATS, EncodedPacketSink, FilePathSource, Input } from 'mediabunny';
import fs from 'node:fs';
import path from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createMp3Encoder } from 'wasm-media-encoders';
import { openSound } from '../speech/sound';
import { startTestService, type SignedIn, type TestService } from '../testing';
import { durationOf, joinSegments } from './joinSegments';
import { digestOf, postForm, uploadFile } from './testing';

let service: TestService;
/**
 * Replaced before each test, and by some tests on the way. The helpers read it when they are
 * called, so they act for whoever is signed in at that moment.
 */
let me: SignedIn;
beforeAll(async () => {
  service = await startTestService();
});
beforeEach(async () => {
  me = await service.signIn();
});
afterAll(() => service.close());

/**
 * The default for who is worked out at each call, so it follows me.
 */
const call = (operation: Parameters<TestService['call']>[0], body?: unknown, who = me) =>
  service.call(operation, body, who.accessToken);

/**
 * Size and digest belong to the bytes 1, 2, 3; a test that posts others under it expects a
 * refusal.
 */
const image = {
  filename: 'door.png',
  mime_type: 'image/png',
  source_type: 'image',
  size_bytes: 3,
  sha256: digestOf(Uint8Array.of(1, 2, 3)),
};

test('a file that is taken up again keeps its upload, and is confirmed only once it is there', async () => {
  const begin = { ...image, idempotency_key: 'door' };
  const first = await call('POST /moment-assets/uploads:initiate', begin);
  const { uploadId } = first.body;
  const complete = () => call(`POST /moment-assets/uploads/${uploadId}:complete`, {});
  // Announced but not yet posted, so there is nothing to confirm.
  expect((await complete()).body.code).toBe('MOMENT_ASSET_OBJECT_NOT_FOUND');

  const again = await call('POST /moment-assets/uploads:initiate', begin);
  expect(again.body.uploadId).toBe(uploadId);
  // The size is right and only the digest differs, so this shows that the content itself is
  // checked.
  expect(await postForm(again.body, Uint8Array.of(1, 2, 4))).toBe(400);
  expect(await postForm(again.body, Uint8Array.of(1, 2, 3))).toBe(204);
  // The older ticket is of no use once the bytes are there.
  expect(await postForm(first.body, Uint8Array.of(1, 2, 3))).toBe(409);
  const { body } = await complete();
  expect(body.asset).toMatchObject({ sourceType: 'image', sizeBytes: 3, filename: 'door.png' });
  // A client that lost the answer may confirm again and gets the same asset.
  expect((await complete()).body).toEqual(body);

  // The same key with another digest is a conflict, not a new version of the file.
  const changed = { ...begin, sha256: digestOf(Uint8Array.of(9)) };
  expect((await call('POST /moment-assets/uploads:initiate', changed)).status).toBe(409);
  const stranger = await service.signIn();
  const taken = await call(`POST /moment-assets/uploads/${uploadId}:complete`, {}, stranger);
  expect(taken.status).toBe(404);
});

test('an upload that was given up leaves nothing, a finished one stays', async () => {
  const { body } = await call('POST /moment-assets/uploads:initiate', image);
  await postForm(body, Uint8Array.of(1, 2, 3));
  const abort = `POST /moment-assets/uploads/${body.uploadId}:abort` as const;
  expect((await call(abort, {})).body.aborted).toBe(true);
  // The key in the form fields is the object's key in the store, which lets the test look there
  // directly.
  expect(service.objects.find(body.formFields.key)).toBeUndefined();
  // The upload itself is gone after the first abort, unlike an aborted recording, which can still
  // be read.
  expect((await call(abort, {})).status).toBe(404);

  const asset = await uploadFile(service, me.accessToken, {
    content: Uint8Array.of(1, 2, 3),
    filename: 'door.png',
    mimeType: 'image/png',
    kind: 'image',
  });
  expect((await call(`GET /moment-assets/${asset.id}/download-url`)).status).toBe(200);
});

/** Two seconds each, as Chromium's recorder made them. */
const webmSegments = [1, 2].map((number) =>
  Uint8Array.from(fs.readFileSync(path.join(import.meta.dirname, `fixtures/segment-${number}.webm`))),
);

/**
 * 16,000 samples at 16 kHz are one second, and sin(index / 10) gives a tone of about 255 Hz. The
 * spread copies what encode returns before finalize runs; finalize then adds the frames the
 * encoder still held back.
 */
async function mp3Segment(): Promise<Uint8Array<ArrayBuffer>> {
  const encoder = await createMp3Encoder();
  encoder.configure({ sampleRate: 16_000, channels: 1, bitrate: 32 });
  const tone = new Float32Array(16_000).map((_, index) => Math.sin(index / 10));
  return Uint8Array.from([...encoder.encode([tone]), ...encoder.finalize()]);
}

/**
 * Opens an upload or, with a key that me has used before, finds it again. own lets the restart
 * test pass in its separate service.
 */
async function openRecording(
  key: string,
  mimeType = 'audio/webm;codecs=opus',
  own = service,
): Promise<string> {
  const { body } = await own.call(
    'POST /recording-uploads',
    {
      idempotency_key: key,
      filename: 'recording.webm',
      segment_mime_type: mimeType,
      started_at: '2026-03-03T09:00:00Z',
    },
    me.accessToken,
  );
  return body.recordingUpload.recordingUploadId;
}

/**
 * By default each segment starts where the one before it ends: number 3 starts at (3 - 1) * 2000 =
 * 4000. Tests that need a wrong or odd start pass their own.
 */
function announce(content: Uint8Array, sequence: number, startMs = (sequence - 1) * 2000) {
  return {
    sequence,
    start_offset_ms: startMs,
    candidate_duration_ms: 2000,
    size_bytes: content.length,
    sha256: digestOf(content),
  };
}

/**
 * Goes through all three steps of one segment. It needs a ticket in the first answer, so it can't
 * be used for a segment that is already confirmed.
 */
async function sendSegment(id: string, content: Uint8Array<ArrayBuffer>, sequence: number, own = service) {
  const { body } = await own.call(
    `POST /recording-uploads/${id}/segments:initiate`,
    announce(content, sequence),
    me.accessToken,
  );
  await postForm(body.ticket, content);
  return own.call(`POST /recording-uploads/${id}/segments/${sequence}:complete`, {}, me.accessToken);
}

/**
 * mode is the end of the enum's name in JSON; the prefix is put before it here.
 */
const finalize = (id: string, count: number, mode = 'REQUIRE_COMPLETE', own = service) =>
  own.call(
    `POST /recording-uploads/${id}:finalize`,
    { expected_segment_count: count, mode: `RECORDING_UPLOAD_FINALIZE_MODE_${mode}` },
    me.accessToken,
  );

/** What a player finds in the joined file. */
async function listenTo(asset: { uri: string }) {
  const file = service.objects.fileOf(asset.uri.replace('parlevo:', ''));
  const input = new Input({ source: new FilePathSource(file), formats: ALL_FORMATS });
  const track = (await input.getPrimaryAudioTrack())!;
  let endSec = 0;
  let longestGapSec = 0;
  // Walks the packets in order. The gap is measured before endSec moves on, so it is the silence
  // between the end of one packet and the start of the next.
  for await (const { timestamp, duration } of new EncodedPacketSink(track).packets()) {
    longestGapSec = Math.max(longestGapSec, timestamp - endSec);
    endSec = timestamp + duration;
  }
  // Looks up a packet by time instead of walking there, as a player does when someone jumps close
  // to the end.
  const nearTheEnd = await new EncodedPacketSink(track).getPacket(endSec - 0.1);
  input.dispose();
  return { endSec, longestGapSec, found: nearTheEnd?.timestamp ?? 0 };
}

test('segments that a browser recorded become one recording that can be played to its end', async () => {
  const id = await openRecording('meeting');
  // The same key leads to the same upload, so a page that was reloaded can go on.
  expect(await openRecording('meeting')).toBe(id);
  for (const [index, content] of webmSegments.entries()) {
    const { body } = await sendSegment(id, content, index + 1);
    expect(body.segment.status).toBe('RECORDING_SEGMENT_STATUS_AVAILABLE');
    // The duration was read from the file when the segment was confirmed, since the announcement
    // leaves it at 0.
    expect(body.segment.durationMs).toBeGreaterThan(1900);
  }
  // Announcing stored sound again gives no ticket, which spares the client a second transfer.
  const known = await call(`POST /recording-uploads/${id}/segments:initiate`, announce(webmSegments[0]!, 1));
  expect(known.body.alreadyAvailable).toEqual({});
  expect((await call(`GET /recording-uploads/${id}`)).body.recordingUpload).toMatchObject({
    status: 'RECORDING_UPLOAD_STATUS_OPEN',
    availableSegmentCount: 2,
  });

  const { recordingUpload } = (await finalize(id, 2)).body;
  expect(recordingUpload).toMatchObject({
    status: 'RECORDING_UPLOAD_STATUS_COMPLETED',
    completeness: 'RECORDING_UPLOAD_COMPLETENESS_FULL',
    asset: { mimeType: 'audio/webm', sourceType: 'SOURCE_TYPE_AUDIO', durationSec: 4 },
  });
  const heard = await listenTo(recordingUpload.asset);
  // One decimal allows 0.05 seconds either way around the two segments of 2 seconds.
  expect(heard.endSec).toBeCloseTo(4, 1);
  expect(heard.longestGapSec).toBeLessThan(0.01);
  expect(heard.found).toBeGreaterThan(3.8);
  // Whoever asks again gets the same recording.
  expect((await finalize(id, 2)).body.recordingUpload).toEqual(recordingUpload);
});

test('MP3 segments are joined too, and one that can not be read costs only itself', async () => {
  const id = await openRecording('music', 'audio/mpeg');
  const mp3 = await mp3Segment();
  await sendSegment(id, mp3, 1);
  // Its duration can't be read, but it still counts as arrived. That is why finalize accepts 3 of
  // 3, and only the joined recording turns out PARTIAL.
  await sendSegment(id, new TextEncoder().encode('This is no sound.'), 2);
  await sendSegment(id, mp3, 3);
  const { recordingUpload } = (await finalize(id, 3)).body;
  expect(recordingUpload).toMatchObject({
    completeness: 'RECORDING_UPLOAD_COMPLETENESS_PARTIAL',
    asset: { mimeType: 'audio/mpeg' },
  });
  // With 0 decimals the end may lie 0.5 seconds off, between 1.6 and 2.6. That fits two tones of
  // one second with no pause between them, although the third segment was announced at 4000 ms.
  expect((await listenTo(recordingUpload.asset)).endSec).toBeCloseTo(2.1, 0);
});

const fixture = (name: string) => path.join(import.meta.dirname, 'fixtures', name);

// The segments last about 2000 ms, so 60 of them laid end to end make about 120,000. Starts 1980
// apart ask for 118,800 and starts 2050 apart for 123,000, so ignoring the starts would miss the
// limit of 400 ms by far. In the third case every other segment begins 200 ms late, so the
// distances alternate between 2200 and 1800 while the total stays the same.
test.each([
  ['a recorder that records a little twice', 1980, 0],
  ['a recorder that leaves something out', 2050, 0],
  ['a page that is late now and then', 2000, 200],
])('a long recording stays in step with the clock: %s', async (_name, distanceMs, lateMs) => {
  const segments = Array.from({ length: 60 }, (_, index) => ({
    file: fixture(`segment-${(index % 2) + 1}.webm`),
    startMs: index * distanceMs + (index % 2) * lateMs,
  }));
  const { durationMs } = await joinSegments(segments, path.join(service.settings.dataFolder, 'joined'));
  expect(Math.abs(durationMs - 60 * distanceMs)).toBeLessThan(400);
});

// The same file is placed at 0 and at five minutes, so nearly all of the result is pause.
test.each(['webm', 'm4a'])('a pause between two segments lasts as long as it did (%s)', async (type) => {
  // Relative to the working directory, unlike the other fixtures, so the tests must be started
  // from the root of the repository.
  const file = `service/speech/fixtures/reading.${type}`;
  const target = path.join(service.settings.dataFolder, 'joined');
  const { durationMs } = await joinSegments(
    [0, 300_000].map((startMs) => ({ file, startMs })),
    target,
  );
  // A precision of -3 allows a difference below 500 ms.
  expect(durationMs).toBeCloseTo(300_000 + (await durationOf(file)), -3);
});

/**
 * The highest absolute sample value of the decoded sound, taken over all blocks; it starts at 0,
 * which is also the answer for a file without blocks.
 */
async function loudestIn(file: string): Promise<number> {
  let loudest = 0;
  for await (const block of (await openSound(file)).blocks)
    loudest = block.reduce((most, value) => Math.max(most, Math.abs(value)), loudest);
  return loudest;
}

test('nothing cracks where one segment ends and the next one begins', async () => {
  // In the middle of speech, as a browser recorded it.
  const files = [fixture('seam-end.webm'), fixture('seam-begin.webm')];
  const target = path.join(service.settings.dataFolder, 'joined');
  await joinSegments(
    files.map((file, index) => ({ file, startMs: index * 240 })),
    target,
  );
  // A crack at the seam would be a jump in the wave and stand out as a peak. The joined file may
  // be at most a tenth louder than the louder of its two parts.
  expect(await loudestIn(target)).toBeLessThan(1.1 * Math.max(...(await Promise.all(files.map(loudestIn)))));
});

test('sound that is there but can not be reached now is no reason to go on without it', async () => {
  const segments = ['segment-1.webm', 'not-there.webm'].map((name, index) => ({
    file: path.join(import.meta.dirname, 'fixtures', name),
    startMs: index * 2000,
  }));
  const target = path.join(service.settings.dataFolder, 'joined');
  // A missing file must make joining fail as a whole. Skipping it, as happens with a segment whose
  // content can't be read, would turn a passing trouble into a recording with a hole.
  await expect(joinSegments(segments, target)).rejects.toThrow('ENOENT');
});

test('a client that is out of step is told how to go on', async () => {
  const [first, second] = webmSegments as [Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>];
  const id = await openRecording('stumbling');
  // Takes the promise of an answer, so each step below can be written as one line.
  const codeOf = async (answer: ReturnType<typeof call>) => (await answer).body.code;
  const begin = (announcement: object) =>
    codeOf(call(`POST /recording-uploads/${id}/segments:initiate`, announcement));

  // Announced without posting anything, so confirming it must fail. sendSegment can announce the
  // same sound again afterwards and finish it.
  await begin(announce(first, 1));
  expect(await codeOf(call(`POST /recording-uploads/${id}/segments/1:complete`, {}))).toBe(
    'RECORDING_SEGMENT_OBJECT_NOT_FOUND',
  );
  await sendSegment(id, first, 1);
  // Segment 1 of 2 is there, and number 2 is the gap.
  expect(await codeOf(finalize(id, 2))).toBe('RECORDING_SEGMENT_OBJECT_NOT_FOUND');
  // Has to be answered at once: the gaps are found from the stored segments, not by counting up to
  // this number.
  expect(await codeOf(finalize(id, 4_000_000_000))).toBe('RECORDING_SEGMENT_OBJECT_NOT_FOUND');
  // With a count of 0 there is no gap to find, so finalize refuses it by a condition of its own.
  expect(await codeOf(finalize(id, 0))).toBe('RECORDING_SEGMENT_OBJECT_NOT_FOUND');
  expect(await begin(announce(second, 1))).toBe('RECORDING_UPLOAD_CONFLICT');
  expect(await begin({ ...announce(second, 2), size_bytes: 0 })).toBe('RECORDING_SEGMENT_INVALID');
  // The start of -1 is refused before anything is stored, so number 2 is still free for the steps
  // below.
  expect(await begin(announce(second, 2, -1))).toBe('RECORDING_TIMELINE_INVALID');
  await begin(announce(second, 3, 4000));
  // Number 3 is stored at 4000, though only announced, and number 2 may not start after it.
  // Pending segments thus take part in the order as well.
  expect(await begin(announce(second, 2, 5000))).toBe('RECORDING_TIMELINE_INVALID');
  expect(await codeOf(call('GET /recording-uploads/unknown'))).toBe('RECORDING_UPLOAD_NOT_FOUND');
  // Another user's recording gets the same code as an unknown one.
  expect(await codeOf(call(`GET /recording-uploads/${id}`, undefined, await service.signIn()))).toBe(
    'RECORDING_UPLOAD_NOT_FOUND',
  );

  const aborted = await call(`POST /recording-uploads/${id}:abort`, {});
  expect(aborted.body.recordingUpload.status).toBe('RECORDING_UPLOAD_STATUS_ABORTED');
  // Segment 2 was never stored, so the request gets as far as the check that the upload is open.
  expect(await begin(announce(second, 2))).toBe('RECORDING_UPLOAD_INVALID_STATE');

  // Only number 2 of 2 arrives. ALLOW_PARTIAL is content with one segment, wherever it lies.
  const partial = await openRecording('partial');
  await sendSegment(partial, second, 2);
  const { recordingUpload } = (await finalize(partial, 2, 'ALLOW_PARTIAL')).body;
  expect(recordingUpload).toMatchObject({ completeness: 'RECORDING_UPLOAD_COMPLETENESS_PARTIAL' });
});

test('sound that is replaced while it is being confirmed is not taken for stored', async () => {
  const [first, second] = webmSegments as [Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>];
  const id = await openRecording('two tabs');
  // Hides the path module inside this test.
  const path = `POST /recording-uploads/${id}/segments` as const;
  const begun = await call(`${path}:initiate`, announce(first, 1));
  await postForm(begun.body.ticket, first);
  // Either request may win. If confirming does, the second announcement is a conflict and the
  // first sound stays. If the announcement does, it removes the first object, and confirming must
  // fail.
  await Promise.all([call(`${path}/1:complete`, {}), call(`${path}:initiate`, announce(second, 1))]);
  const { recordingUpload } = (await call(`GET /recording-uploads/${id}`)).body;
  const isStored = service.objects.find(begun.body.ticket.formFields.key) !== undefined;
  // Holds for both outcomes: one segment is counted exactly when the first object still exists.
  expect(recordingUpload.availableSegmentCount === 1).toBe(isStored);
});

test('a recording that nobody goes on with expires, and its sound goes with it', async () => {
  const id = await openRecording('forgotten');
  await sendSegment(id, webmSegments[0]!, 1);
  const folder = path.join(service.settings.dataFolder, 'objects');
  // The upload's id is part of each object key and so appears in the file names.
  const filesOf = () => fs.readdirSync(folder).filter((name) => name.includes(id));
  expect(filesOf()).toHaveLength(1);
  // Only Date is faked, so timers and network go on as usual while the service sees a day a month
  // ahead.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 31 * 24 * 60 * 60 * 1000 });
  me = await service.signIn();
  // Opening any recording clears away what has run out. It is done by a new user here, which shows
  // that the clearing is not limited to the caller's own uploads.
  await openRecording('newer');
  vi.useRealTimers();
  expect(filesOf()).toEqual([]);
});

test('a restart in the middle of joining loses nothing', async () => {
  // Needs a database to itself: the UPDATE below has no WHERE and changes every upload in it.
  let own = await startTestService();
  // openRecording and sendSegment sign with me, so it has to be a user of this service.
  me = await own.signIn();
  const id = await openRecording('cut off', undefined, own);
  await sendSegment(id, webmSegments[0]!, 1, own);
  // As a killed service leaves it.
  own.database.prepare('UPDATE recording_uploads SET status = 2, expected_segment_count = 1').run();
  own = await own.restart();
  // undefined until the joined asset exists, which keeps the poll below waiting.
  const joinedSeconds = async () => {
    const { body } = await own.call(`GET /recording-uploads/${id}`, undefined, me.accessToken);
    return body.recordingUpload.asset?.durationSec;
  };
  // Nobody calls finalize after the restart, so the service must have taken up the joining by
  // itself. The single segment lasts 2 seconds.
  await expect.poll(joinedSeconds).toBe(2);
  await own.close();
});
