/*
 * Runs a whole service and tests moments mostly through its calls, as a client would use them.
 * Where a state is hard to reach from outside, such as a finished transcript or a deletion long
 * ago, a test reaches into `service.areas` or the database and then checks the outcome through the
 * calls again. The service and its database are shared by all tests in order, while each test
 * signs in as a new user and therefore starts with an empty list. A test that disturbs the shared
 * service has to leave it usable for the next one.
 */
import { create } from '@bufbuild/protobuf';
import fs from 'node:fs';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { MomentStatus, MomentType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import { TranscriptSegmentSchema } from '../../src/schema/gen/summary/v1/transcript_pb';
import { startTestService, type SignedIn, type TestService } from '../testing';
import { uploadFile, type TestFile } from '../uploads/testing';

/**
 * Not a constant, because the test of deleted moments restarts the service and puts the new one
 * here. Read it at the time of use.
 */
let service: TestService;
let me: SignedIn;
beforeAll(async () => {
  service = await startTestService();
});
beforeEach(async () => {
  me = await service.signIn();
});
afterAll(() => service.close());

/**
 * The default for `who` is evaluated at each call, so it is the user of the running test.
 */
const call = (operation: Parameters<TestService['call']>[0], body?: unknown, who = me) =>
  service.call(operation, body, who.accessToken);

/**
 * The words matter: the search tests look for 'saffron', which stands only inside the file and not
 * in the title of its moment.
 */
const note: TestFile = {
  content: new TextEncoder().encode('# Groceries\n\nSaffron, and rice.'),
  filename: 'note.md',
  mimeType: 'text/markdown',
  kind: 'file',
};
/**
 * Six bytes that are no real picture: the tests need only the declared type, the size and a known
 * value at each position. The umlaut in the name is there for the download header.
 */
const picture: TestFile = {
  content: Uint8Array.of(1, 2, 3, 4, 5, 6),
  filename: 'tür.png',
  mimeType: 'image/png',
  kind: 'image',
};

/**
 * Turns the type from the upload into the name of the enum value in JSON: 'image' becomes
 * SOURCE_TYPE_IMAGE.
 */
const sourceOf = (asset: { id: string; sourceType: string }) => ({
  asset_id: asset.id,
  type: `SOURCE_TYPE_${asset.sourceType.toUpperCase()}`,
});

/**
 * Checks no status: if the call is refused, the test fails here because the answer has no moment.
 */
async function addMoment(title: string, rest: object = {}): Promise<string> {
  const { body } = await call('POST /moments', { title, ...rest });
  return body.moment.id;
}

/**
 * An empty list is missing from the JSON of a protobuf message, hence the fallback.
 */
async function titlesFor(query: string, who = me): Promise<string[]> {
  const { body } = await call(`GET /moments?${query}`, undefined, who);
  return (body.moments ?? []).map(({ title }: { title: string }) => title);
}

test('the list goes by the time of what happened, whenever it arrived, and can be read to its end', async () => {
  await addMoment('Tuesday', { occurred_at: '2026-03-03T09:00:00Z' });
  await addMoment('Monday, sent later', { occurred_at: '2026-03-02T09:00:00Z' });
  // Has no time of its own and is expected first, so the clock has to be later than the fixed
  // times around it.
  await addMoment('Today');
  // Same time as 'Tuesday' but created later, so its higher id puts it in front.
  await addMoment('Tuesday, same time', { occurred_at: '2026-03-03T09:00:00Z', type: 'MOMENT_TYPE_LINK' });
  expect(await titlesFor('')).toEqual(['Today', 'Tuesday, same time', 'Tuesday', 'Monday, sent later']);
  expect(await titlesFor('page.offset=1&page.limit=2')).toEqual(['Tuesday, same time', 'Tuesday']);
  expect(await titlesFor('type=MOMENT_TYPE_LINK&status=MOMENT_STATUS_UPLOADED')).toEqual([
    'Tuesday, same time',
  ]);
  expect(await titlesFor('status=MOMENT_STATUS_DONE')).toEqual([]);
  // The third of four moments: one is left after it, so `hasMore` is true while the total still
  // counts all four.
  const { body } = await call('GET /moments?page.offset=2&page.limit=1');
  expect(body.pageInfo).toMatchObject({ total: 4, hasMore: true });
  expect(await titlesFor('', await service.signIn())).toEqual([]);
});

test('the search finds pieces of words in every script, wherever they stand, and forgets what was changed', async () => {
  const talk = await addMoment('Budget 2027', { type: 'MOMENT_TYPE_CONVERSATION' });
  await addMoment('周一产品评审会议');
  await addMoment('Shopping', { sources: [sourceOf(await uploadFile(service, me.accessToken, note))] });
  await addMoment('To read', {
    type: 'MOMENT_TYPE_LINK',
    sources: [{ type: 'SOURCE_TYPE_LINK', uri: 'https://example.org/tides', text: 'Über Ebbe und Flut' }],
  });
  const { moments, runs } = service.areas;
  // `transaction` returns a function, and the empty parentheses at the end run it. Segments and
  // the changed moment are stored together or not at all.
  service.database.transaction(() => {
    const segments = [create(TranscriptSegmentSchema, { segmentId: '1', text: 'We hire two gardeners.' })];
    runs.transcripts.keep(Number(talk), segments);
    moments.change(Number(talk), { transcriptRevision: 1, summary: 'More hands for the 花园' });
  })();

  // Each query has exactly one moment to find: by the middle of a word, by words in another order
  // or case, without the umlaut, by one or several Chinese characters, and by words from a
  // transcript, a summary, a file, a link text or an address.
  for (const [query, found] of [
    ['udge', 'Budget 2027'],
    ['2027 BUDGET', 'Budget 2027'],
    ['gardener', 'Budget 2027'],
    ['花', 'Budget 2027'],
    ['评审', '周一产品评审会议'],
    ['产品评审会', '周一产品评审会议'],
    ['saffron', 'Shopping'],
    ['uber ebbe', 'To read'],
    ['tides', 'To read'],
  ])
    expect(await titlesFor(`query=${encodeURIComponent(query!)}`), query).toEqual([found]);
  // '评' and '会' both stand in the title but not side by side. 'budget' and 'saffron' belong to
  // different moments, and one moment has to have all the words. The quotes and OR must be taken
  // as text: as an operator, OR would find two moments. A query without any letters finds nothing
  // instead of everything.
  for (const query of ['评会', 'budget saffron', 'saffron" OR "gardeners', '…'])
    expect(await titlesFor(`query=${encodeURIComponent(query)}`), query).toEqual([]);
  expect(await titlesFor('query=budget', await service.signIn())).toEqual([]);

  // The new title has to push the old words out of the search, while those from the transcript
  // stay.
  await call(`PATCH /moments/${talk}`, { title: 'Garden' });
  expect(await titlesFor('query=budget')).toEqual([]);
  expect(await titlesFor('query=hire&type=MOMENT_TYPE_CONVERSATION')).toEqual(['Garden']);
  expect(await titlesFor('query=hire&type=MOMENT_TYPE_NOTE')).toEqual([]);
});

test('what a search finds shows where the words stand, and who said them', async () => {
  const id = await addMoment('Tuesday', { type: 'MOMENT_TYPE_CONVERSATION' });
  const { moments, runs } = service.areas;
  // The text serves as the id of its segment too, which works as long as no two segments say the
  // same.
  const say = (displayName: string, text: string) =>
    create(TranscriptSegmentSchema, { segmentId: text, text, speaker: { displayName } });
  // Long enough that a passage cannot show all of it, with the word that is searched for near the
  // end.
  const long =
    'If the weather stays as it is for another week or two, we can plant the saffron in the garden.';
  service.database.transaction(() => {
    runs.transcripts.keep(Number(id), [
      say('Speaker 1', 'Good morning.'),
      say('Tom Okafor', 'The ferry was late.'),
      say('Speaker 1', long),
    ]);
    moments.change(Number(id), { transcriptRevision: 1, summary: 'Über Fähren' });
  })();
  // Gives one entry for each moment found, so `[undefined]` is a moment without a passage and `[]`
  // is no moment at all.
  const passageFor = async (query: string) => {
    const { body } = await call(`GET /moments?query=${encodeURIComponent(query)}`);
    return (body.moments ?? []).map(({ passage }: { passage?: string }) => passage);
  };
  // The name of a speaker can be searched, and the passage puts it before what was said.
  expect(await passageFor('okafor')).toEqual(['Tom Okafor: The ferry was late.']);
  expect(await passageFor('ferry late')).toEqual(['Tom Okafor: The ferry was late.']);
  // The beginning is cut off at a word and replaced by '…'. The speaker is not named in this one.
  expect(await passageFor('SAFFRON')).toEqual(['… can plant the saffron in the garden.']);
  expect(await passageFor('uber')).toEqual(['Über Fähren']);
  // The word stands only in the title, so there is a moment but no passage.
  expect(await passageFor('tuesday')).toEqual([undefined]);
  // A numbered label such as 'Speaker 1' is not a name, and searching for it finds no moment.
  expect(await passageFor('speaker')).toEqual([]);
  expect(await passageFor('')).toEqual([undefined]);
});

test('a note that came as a file can be read', async () => {
  const id = await addMoment('Shopping', {
    sources: [sourceOf(await uploadFile(service, me.accessToken, note))],
  });
  const textOf = async (momentId: string) =>
    (await call(`GET /moments/${momentId}`)).body.detail.sources[0].text;
  expect(await textOf(id)).toBe('# Groceries\n\nSaffron, and rice.');
  // 300,009 characters, almost all of them spaces: too long to be shown whole, so the text below
  // ends in '…'.
  const book = { ...note, content: new TextEncoder().encode(`Chapter 1${' '.repeat(300_000)}`) };
  const bookId = await addMoment('Book', {
    sources: [sourceOf(await uploadFile(service, me.accessToken, book))],
  });
  expect(await textOf(bookId)).toMatch(/^Chapter 1 +…$/);
});

test('a repeated call makes neither a second moment nor a second source', async () => {
  const asset = await uploadFile(service, me.accessToken, picture);
  const moment = { title: 'Door', type: 'MOMENT_TYPE_IMAGE', idempotency_key: 'door' };
  // The elements of the array are evaluated one after the other, so the second call starts when
  // the first has been answered.
  const [first, second] = [await call('POST /moments', moment), await call('POST /moments', moment)];
  expect(second.body).toEqual(first.body);
  expect(await titlesFor('')).toEqual(['Door']);
  const { id } = first.body.moment;
  // The second 'a' repeats a call that was answered. 'b' is a new call with the same file, and
  // this too must not add a second source.
  for (const key of ['a', 'a', 'b'])
    await call(`POST /moments/${id}/sources`, { source: sourceOf(asset), idempotency_key: key });
  const { body } = await call(`GET /moments/${id}`);
  // The size is a string because protobuf writes 64-bit integers that way in JSON.
  expect(body.detail.sources).toMatchObject([{ assetId: asset.id, mimeType: 'image/png', sizeBytes: '6' }]);
});

test('new sound gets its run by itself, and its length becomes that of the moment', async () => {
  // The bytes are those of the picture, and only the declared kind makes it sound. The length of
  // 12 seconds therefore comes from the request.
  const sound: TestFile = { ...picture, filename: 'talk.webm', mimeType: 'audio/webm', kind: 'audio' };
  const asset = await uploadFile(service, me.accessToken, sound);
  const { body } = await call('POST /moments', {
    title: 'Talk',
    type: 'MOMENT_TYPE_CONVERSATION',
    duration_sec: 12,
    sources: [sourceOf(asset)],
  });
  expect(body.moment).toMatchObject({ durationSec: 12, status: 'MOMENT_STATUS_PENDING' });
  // The answer to the creating call already names the run, and the run really exists.
  expect(service.areas.runs.find(body.moment.summaryRunId)).toBeDefined();
  const image = await addMoment('Door', {
    type: 'MOMENT_TYPE_IMAGE',
    sources: [sourceOf(await uploadFile(service, me.accessToken, picture))],
  });
  // The counterpart: a picture starts no run, so its moment stays uploaded.
  expect((await call(`GET /moments/${image}`)).body.detail.moment.status).toBe('MOMENT_STATUS_UPLOADED');
});

test('the client learns which parts are still to come and which never will', async () => {
  const parts = 'includes=MOMENT_INCLUDE_TRANSCRIPT&includes=MOMENT_INCLUDE_RECORDING_URL';
  // The warnings come in the order in which the handler reads the parts, transcript before
  // recording.
  const codesOf = async (id: number) => {
    const { body } = await call(`GET /moments/${id}?${parts}`);
    return body.warnings.map(({ code }: { code: string }) => code.replace('PARLEVO_INCLUDE_', ''));
  };
  const { moments } = service.areas;
  // Creates the moment directly, because a client cannot choose its status. No run belongs to it,
  // so the answer depends on type and status alone.
  const add = (type: MomentType, status: MomentStatus) =>
    moments.create({ userId: me.userId, title: 'Something', type, status }).id;
  const { CONVERSATION, NOTE } = MomentType;
  expect(await codesOf(add(CONVERSATION, MomentStatus.PROCESSING))).toEqual(['NOT_READY', 'NOT_READY']);
  // Once a conversation is done and no run is going, a transcript will not come any more, but a
  // recording may still arrive.
  expect(await codesOf(add(CONVERSATION, MomentStatus.DONE))).toEqual(['NOT_APPLICABLE', 'NOT_READY']);
  expect(await codesOf(add(NOTE, MomentStatus.PROCESSING))).toEqual(['NOT_APPLICABLE', 'NOT_APPLICABLE']);
  // Without `includes` nothing can be missing, and the empty list of warnings is left out of the
  // JSON.
  const plain = await call(`GET /moments/${add(NOTE, MomentStatus.DONE)}`);
  expect(plain.body.warnings).toBeUndefined();
});

test('a file is fetched in ranges, without a token, and for a while only', async () => {
  const asset = await uploadFile(service, me.accessToken, picture);
  const { body } = await call(`GET /moment-assets/${asset.id}/download-url`);
  // Sent without a token: the address alone has to be enough. Both ends of a range are included,
  // so 2-3 are the third and fourth of the six bytes, with the values 3 and 4.
  const response = await fetch(body.downloadUrl, { headers: { range: 'bytes=2-3' } });
  expect([response.status, response.headers.get('content-range')]).toEqual([206, 'bytes 2-3/6']);
  expect([...new Uint8Array(await response.arrayBuffer())]).toEqual([3, 4]);
  // The umlaut arrives as its two UTF-8 bytes, percent-encoded.
  expect(response.headers.get('content-disposition')).toContain('t%C3%BCr.png');
  // At least twelve hours must be left. The -1 lets exactly twelve pass, since the comparison is
  // strict.
  expect(Date.parse(body.expiresAt)).toBeGreaterThan(Date.now() + 12 * 60 * 60 * 1000 - 1);
  // Changing the time in the address by hand makes it invalid: it cannot be prolonged that way.
  expect((await fetch(body.downloadUrl.replace(/expires=\d/, 'expires=9'))).status).toBe(403);
});

test('the address of a file outlives new tokens and ends with the session that asked for it', async () => {
  const asset = await uploadFile(service, me.accessToken, picture);
  // Two sessions of the same user, so that ending one shows whether the address of the other
  // survives.
  const sessions = [1, 2].map(() => service.sessions.start(me.userId));
  const addresses = await Promise.all(
    sessions.map(async ({ accessToken }) => {
      const answer = await service.call(
        `GET /moment-assets/${asset.id}/download-url`,
        undefined,
        accessToken,
      );
      return answer.body.downloadUrl;
    }),
  );
  // Fetches both addresses afresh each time, to compare before and after the logout.
  const statuses = () => Promise.all(addresses.map(async (address) => (await fetch(address)).status));
  const refreshed = await service.call('POST /auth/refresh', { refresh_token: sessions[0]!.refreshToken });
  expect(await statuses()).toEqual([200, 200]);
  // Logs out with the token that came from the refresh: the session is still the first one, and
  // its address ends with it.
  await service.call('POST /auth/logout', { refresh_token: refreshed.body.tokens.refreshToken });
  expect(await statuses()).toEqual([403, 200]);
});

test('somebody else finds neither the moment nor its file, and can hang nothing on either', async () => {
  const asset = await uploadFile(service, me.accessToken, picture);
  const id = await addMoment('Mine', { sources: [sourceOf(asset)] });
  const stranger = await service.signIn();
  const source = sourceOf(asset);
  // The answer is 404 throughout, the same as for something that does not exist, so a stranger
  // does not learn that it does. The last id is larger than a signed 64-bit integer can hold and
  // must be answered like any unknown one.
  for (const [operation, body] of [
    [`GET /moments/${id}`],
    [`PATCH /moments/${id}`, { title: 'Yours' }],
    [`DELETE /moments/${id}`],
    [`POST /moments/${id}/sources`, { source: { text: 'Hello' } }],
    [`GET /moment-assets/${asset.id}/download-url`],
    ['POST /moments', { title: 'Stolen', sources: [source] }],
    ['POST /shares', { moment_id: id }],
    ['GET /moments/9999999999999999999'],
  ] as const)
    expect((await call(operation, body, stranger)).status, operation).toBe(404);
  expect(await titlesFor('')).toEqual(['Mine']);
  // The attempt to create 'Stolen' with a foreign file has left no moment without its source
  // either.
  expect(await titlesFor('', stranger)).toEqual([]);
});

test('with a moment goes everything that hangs on it, but no file that another one needs', async () => {
  // Both uploads start at once and are awaited on the next line.
  const [own, shared] = [note, picture].map((file) => uploadFile(service, me.accessToken, file));
  const [ownAsset, sharedAsset] = [await own, await shared];
  const id = await addMoment('Goes', { sources: [sourceOf(ownAsset), sourceOf(sharedAsset)] });
  await addMoment('Stays', { sources: [sourceOf(sharedAsset)] });
  const share = await call('POST /shares', { moment_id: id });
  const addressOf = async (asset: { id: string }) =>
    (await call(`GET /moment-assets/${asset.id}/download-url`)).body.downloadUrl;
  // Fetched before the deletion, so that the test can see what becomes of addresses already given
  // out.
  const addresses = [await addressOf(ownAsset), await addressOf(sharedAsset)];

  expect((await call(`DELETE /moments/${id}`)).status).toBe(200);
  expect((await call(`GET /moments/${id}`)).status).toBe(404);
  expect((await service.call(`GET /shares/${share.body.token}`)).status).toBe(404);
  expect(await titlesFor('query=saffron')).toEqual([]);
  const statuses = await Promise.all(addresses.map(async (address) => (await fetch(address)).status));
  // The file that belonged to the deleted moment alone is gone, the one that 'Stays' also has is
  // still served.
  expect(statuses).toEqual([404, 200]);
});

test('a deleted moment can be brought back for 30 days; then its files go too', async () => {
  const addWithFile = async (title: string) => {
    const asset = await uploadFile(service, me.accessToken, note);
    const id = Number(await addMoment(title, { sources: [sourceOf(asset)] }));
    // The path on disk is looked up while the moment still exists, since the test needs it after
    // the files have been cleared.
    return {
      id,
      file: service.objects.fileOf(service.areas.moments.assets.find(Number(asset.id))!.objectKey),
    };
  };
  const [kept, old] = [await addWithFile('Kept'), await addWithFile('Old')];
  const { transcripts } = service.areas.runs;
  transcripts.keep(kept.id, [create(TranscriptSegmentSchema, { segmentId: 'a', text: 'We need saffron.' })]);
  for (const { id } of [kept, old]) await call(`DELETE /moments/${id}`);
  expect(await titlesFor('')).toEqual([]);
  // `deleted` covers all users, and earlier tests have deleted moments as well, so only those of
  // this user are kept. The latest deletion comes first.
  const deleted = () =>
    service.areas.moments.deleted().flatMap(({ userId, title }) => (userId === me.userId ? title : []));
  expect(deleted()).toEqual(['Old', 'Kept']);

  // Moves the deletion 31 days into the past instead of waiting, one day beyond the limit. 'Kept'
  // stays as it was.
  service.database
    .prepare('UPDATE deleted_moments SET deleted_at = deleted_at - ? WHERE moment_id = ?')
    .run(31 * 24 * 60 * 60 * 1000, old.id);
  // The restart is what makes the service clear out old deletions. The areas are taken anew below,
  // as those from before belong to the stopped service.
  service = await service.restart();
  const { moments, runs } = service.areas;
  // The file may disappear a moment after the start, so this waits for it instead of looking once.
  await expect.poll(() => fs.existsSync(old.file)).toBe(false);
  expect(moments.bringBack(old.id)).toBeUndefined();

  expect(moments.bringBack(kept.id)).toMatchObject({ title: 'Kept', userId: me.userId });
  // Bringing back has to restore more than the row: the words in the search, the text of the file
  // and the transcript are checked one by one.
  expect(await titlesFor('query=saffron')).toEqual(['Kept']);
  expect(moments.wordsOf(moments.sourcesOf(kept.id)[0]!)).toContain('Groceries');
  expect(runs.transcriptTextOf(kept.id)).toBe('We need saffron.');
  expect(deleted()).toEqual([]);
});

test('a full disk says so, and nothing is half stored', async () => {
  const { database } = service;
  // Keeps the expected message out of the test output and records it for the check below.
  const spoken = vi.spyOn(console, 'error').mockImplementation(() => {});
  const full = { status: 503, body: { code: 'DISK_FULL', retryable: true } };
  // Allows the database no more pages than it has now, so SQLite reports a full disk as soon as it
  // needs another. The title of 100,000 characters makes sure that it does.
  database.pragma(`max_page_count = ${database.pragma('page_count', { simple: true })}`);
  expect(await call('POST /moments', { title: 'word '.repeat(20_000) })).toMatchObject(full);
  // Lifts the limit again. Without this line, the calls after it could fail as well, since the
  // database is shared.
  database.pragma('max_page_count = 1073741823');
  // Exactly one line for the failure, which names the call and the reason.
  expect(spoken.mock.calls).toEqual([
    [expect.stringMatching(/^POST \/moments failed, .*: the disk is full\.$/)],
  ]);
  spoken.mockRestore();
  expect(await titlesFor('')).toEqual([]);
  // The same call succeeds once there is room, so the failure has left nothing behind that blocks
  // it.
  expect((await call('POST /moments', { title: 'word '.repeat(20_000) })).status).toBe(200);
});

test('nobody can hang thousands of sources on a moment at once', async () => {
  const sources = Array.from({ length: 50 }, (_, index) => ({ text: `Attachment ${index}` }));
  // 100 sources are refused as a whole, while the 50 below are just allowed.
  expect((await call('POST /moments', { sources: [...sources, ...sources] })).status).toBe(400);
  const id = await addMoment('Many', { sources });
  expect(service.areas.moments.sourcesOf(Number(id))).toHaveLength(50);
  // All fifty sources contain the word, yet the moment is listed once.
  expect(await titlesFor('query=attachment')).toEqual(['Many']);
});
