/*
 * Checks how speakers are told apart, with a dialogue made from one reading that is played at two
 * speeds. The dialogue is uploaded, or sent live and then uploaded; when the run is over, the
 * tests compare the share of lines each speaker got and count the voices stored in the database.
 * The recording is made once, but each test signs in a new user. The first test expects an empty
 * store of voices, so it has to run before any voice is named.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { wavOf } from '../demo/files/speech';
import { createRecorder, readingSound } from '../live/testing';
import { sampleRate, toSamples } from '../speech/pcm';
import { startTestService, type SignedIn, type TestService } from '../testing';
import { uploadFile } from '../uploads/testing';

let service: TestService;
let me: SignedIn;
/** Two minutes in which a low and a high voice read by turns. */
let dialogue: Int16Array;

beforeAll(async () => {
  service = await startTestService();
  const reading = toSamples(await readingSound());
  // Takes samples at steps of `speed`: at 1.15 the places are 0, 1, 2, 3, 4, 5, 6, 8, so the voice
  // gets higher and the turn shorter. Below 1 some samples are repeated, and it gets lower and
  // longer. The length is divided by the speed, so no place lies beyond the end.
  const readAt = (speed: number) =>
    Array.from({ length: reading.length / speed }, (_, at) => reading[Math.floor(at * speed)]!);
  // Even turns are low, odd ones high. The small term shifts them by up to 0.02, for example to
  // 0.91 in turn 0 and 1.14 in turn 1, so no voice sounds quite the same each time, yet 0.91 to
  // 0.95 stays far from 1.13 to 1.17.
  const turns = Array.from({ length: 14 }, (_, turn) =>
    readAt((turn % 2 === 0 ? 0.93 : 1.15) + ((turn % 5) - 2) * 0.01),
  );
  dialogue = Int16Array.from(turns.flat());
});
// A new user for each test, so that a voice named in one is not known in the next.
beforeEach(async () => {
  me = await service.signIn();
});
afterAll(() => service.close());

const call = (operation: Parameters<TestService['call']>[0], body?: unknown) =>
  service.call(operation, body, me.accessToken);

const uploadDialogue = () =>
  uploadFile(service, me.accessToken, {
    content: Uint8Array.from(wavOf(dialogue, sampleRate)),
    filename: 'dialogue.wav',
    mimeType: 'audio/wav',
    kind: 'audio',
  });

async function addDialogue(): Promise<number> {
  const { id, sourceType } = await uploadDialogue();
  const sources = [{ asset_id: id, type: sourceType }];
  const { body } = await call('POST /moments', {
    title: 'Dialogue',
    type: 'MOMENT_TYPE_CONVERSATION',
    sources,
  });
  return Number(body.moment.id);
}

const isOver = (momentId: number) => expect.poll(() => service.areas.runs.isGoing(momentId)).toBe(false);

/** The shares of the lines that each speaker said. */
function speakersOf(momentId: number): Record<string, number> {
  const { segments } = service.areas.runs.transcripts.whole(momentId)!;
  const shares: Record<string, number> = {};
  for (const { speaker } of segments) {
    const name = speaker?.displayName ?? '';
    // Each line adds its part of the whole, so the shares sum to 1: 6 of 10 lines make 0.6. Lines
    // without a speaker are collected under the empty name.
    shares[name] = (shares[name] ?? 0) + 1 / segments.length;
  }
  return shares;
}

/** Wherever descriptions of voices may be stored. */
function storedVoices(): number {
  // Searches the schema instead of naming tables, so a new table with a BLOB column called
  // `voice…` is counted without a change here.
  const columns = service.database
    .prepare<[], { tableName: string; name: string }>(
      `SELECT sqlite_master.name AS table_name, columns.name
       FROM sqlite_master, pragma_table_info(sqlite_master.name) AS columns
       WHERE columns.type = 'BLOB' AND columns.name LIKE 'voice%'`,
    )
    .all();
  // `count` of a column leaves out NULL, so rows without a voice do not count.
  const counts = columns.map(({ tableName, name }) =>
    service.database.prepare<[], number>(`SELECT count(${name}) FROM ${tableName}`).pluck().get(),
  );
  return counts.reduce<number>((sum, count) => sum + count!, 0);
}

test('what a voice sounds like is stored once it has a name, and known from then on', async () => {
  const first = await addDialogue();
  await isOver(first);
  expect(Object.keys(speakersOf(first))).toContain('Speaker 2');
  expect(storedVoices()).toBe(0);

  const { body } = await call(`GET /suggestions?moment_id=${first}&kind=SUGGESTION_KIND_VOICEPRINT`);
  const [{ suggestionId, etag, voiceprint }] = body.suggestions;
  const { speakerId } = voiceprint.occurrences[0];
  // Taken before the name is given. Naming must move exactly these lines to Anna, and the second
  // recording should give her about the same share.
  const share = speakersOf(first)[`Speaker ${speakerId}`]!;
  const override = { suggestedDisplayName: 'Anna', speakerSubject: 'SPEAKER_SUBJECT_OTHER' };
  const items = [{ suggestionId, expectedEtag: etag, voiceprint: override }];
  expect((await call('POST /suggestions:accept', { items })).body.accepted).toHaveLength(1);
  expect(speakersOf(first)).toMatchObject({ Anna: share });
  // A new name makes no minutes old.
  const { summaryRunId, transcriptRevision } = service.areas.moments.find(first)!;
  expect(service.areas.runs.find(summaryRunId)!.run.transcriptRevision).toBe(BigInt(transcriptRevision));
  // Even if the recording goes at once.
  await call(`DELETE /moments/${first}`);

  const second = await addDialogue();
  await isOver(second);
  expect(speakersOf(second).Anna).toBeCloseTo(share);
  // Still one: the voice outlived the deleted moment, and recognising it again stored no second.
  expect(storedVoices()).toBe(1);
});

test('speakers are told apart in what was said before a restart, once the recording has arrived', async () => {
  const soundMs = (dialogue.length / sampleRate) * 1000;
  // The first test leaves a voice behind, so this one compares with the count at its start, not
  // with 0.
  const stored = storedVoices();
  const recorder = createRecorder(Buffer.from(dialogue.buffer));
  await recorder.connect(service, me);
  await recorder.send(0, soundMs / 2);
  await expect.poll(() => recorder.words).not.toBe('');
  // Words have been heard by now, but nobody has a name, so nothing about the voices may have
  // reached the database.
  expect(storedVoices()).toBe(stored);
  service = await service.restart();
  await recorder.connect(service, me);
  // Starts at 0 again and goes to the end, although the first half was sent before the restart.
  await recorder.send(0, soundMs);
  recorder.stop(soundMs);
  const { momentId } = recorder;

  const { id } = await uploadDialogue();
  // Brings the sound itself to the moment. From it the run can find the voices of lines that lost
  // theirs with the restart.
  await call(`POST /moments/${momentId}/sources`, { source: { type: 'SOURCE_TYPE_AUDIO', asset_id: id } });
  await isOver(momentId);
  // A line that could be either's has none.
  expect(speakersOf(momentId)[''] ?? 0).toBeLessThan(0.2);
});
