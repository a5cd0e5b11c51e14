// What is sent where a default, an absence or a choice decides it, and what is refused before anything is sent.
import { beforeEach, expect, test } from 'vitest';
import { startScriptedService, type Received } from './scriptedService';

/**
 * Replaced, not emptied, before each test; the handler below reads the variable at each call and
 * so pushes to the current list.
 */
let received: Received[] = [];
/**
 * Read when a request arrives, so a test has to set it before it calls the client.
 */
let answer = { status: 200, type: 'application/json', body: '{}' };
await startScriptedService((call, response) => {
  received.push(call);
  response.writeHead(answer.status, { 'Content-Type': answer.type }).end(answer.body);
});
/**
 * Loaded only after the service has started: static imports would be hoisted above that `await`
 * and run the client's modules first.
 */
const { realApi } = await import('./realApi');
const { apiHttp } = await import('../core/http/clients');
const { apiErrorMessage } = await import('../core/errors/apiError');
const { startLanguage } = await import('../core/language/i18n');
await startLanguage('en');

// Without this `received[0]` would be a request of an earlier test, and the 503 that one test sets
// would answer the next.
beforeEach(() => {
  received = [];
  answer = { status: 200, type: 'application/json', body: '{}' };
});

const speakers = [{ name: 'Ana' }];
/**
 * The empty description is missing from the body expected below: protobuf's JSON leaves out a
 * plain field that is at its default.
 */
const session = { title: 'Opening', description: '', speakers, status: 'scheduled' as const };
const startsAt = '2026-03-01T08:00:00.000Z';
const relation = { person_name: 'Bo', roles: [{ type: 'other' as const, custom_type: ' coach ' }] };
const sample = { pcm: new Uint8Array([1, 2, 3]), sample_rate: 16_000, idempotency_key: 'k' };
const audio = { audio: 'AQID', encoding: 'pcm_s16le', sample_rate: 16_000 };

// The calls are functions, so they run inside their test and not while the table is built. What a
// body lacks matters too: hiding a session sends no flag, as false is the default. A goal set back
// to 0 sends no number either; the update mask names `progressCurrent` and so tells a reset from a
// field left alone, while the undefined unit is in neither.
test.each<[what: string, call: () => Promise<unknown>, body: object]>([
  [
    'phone sign-in without an invite',
    () => realApi.smsLogin({ phone: '1', code: '2' }),
    { phone: '1', code: '2', invite_code: '' },
  ],
  [
    'picture of an unknown type',
    () => realApi.updateMyAvatar(new File(['abc'], 'a')),
    { data: 'YWJj', mime_type: 'image/png' },
  ],
  ['share link', () => realApi.createShare(7), { moment_id: '7', channel: 'link' }],
  [
    'hiding a session',
    () => realApi.publishConferenceSession(5, 4, false, 'e'),
    { conferenceId: '5', sessionId: '4', expectedEtag: 'e' },
  ],
  [
    'session that ends before it starts: for the service to judge',
    () => realApi.createConferenceSession(5, { ...session, starts_at: startsAt, ends_at: '2026-02-28' }),
    {
      conferenceId: '5',
      session: {
        title: 'Opening',
        speakers: [{ name: 'Ana' }],
        startsAt: '2026-03-01T08:00:00Z',
        endsAt: '2026-02-28T00:00:00Z',
        status: 'CONFERENCE_SESSION_STATUS_SCHEDULED',
      },
    },
  ],
  [
    'goal set back to nothing, its unit kept',
    () =>
      realApi.updateProfileGoalState(
        'g',
        { progress_current: 0, status: 'completed', progress_unit: undefined },
        'e',
      ),
    {
      goalId: 'g',
      status: 'PROFILE_GOAL_STATUS_COMPLETED',
      expectedEtag: 'e',
      updateMask: 'progressCurrent,status',
    },
  ],
  [
    'relation in the user’s own words',
    () =>
      realApi.createProfileRelation({
        ...relation,
        reciprocal_roles: [{ type: 'friend', custom_type: 'x' }],
      }),
    {
      personName: 'Bo',
      roles: [{ type: 'PARLEVO_PROFILE_RELATION_TYPE_OTHER', customType: 'coach' }],
      reciprocalRoles: [{ type: 'PARLEVO_PROFILE_RELATION_TYPE_FRIEND' }],
      syncHotwords: true,
    },
  ],
  [
    'new voice',
    () => realApi.registerVoiceprint({ ...sample, display_name: 'Ana', subject: 'self' }),
    {
      audio_sample: audio,
      sample_label: '',
      idempotency_key: 'k',
      display_name: 'Ana',
      subject: 'SPEAKER_SUBJECT_SELF',
    },
  ],
  [
    'one more sample of a voice',
    () => realApi.registerVoiceprint({ ...sample, merge_into_feature_id: ' v ' }),
    { audio_sample: audio, sample_label: '', idempotency_key: 'k', merge_into_feature_id: 'v' },
  ],
  [
    'appearance alone',
    () => realApi.updateThemeSettings({ appearance: 'dark' }),
    { appearance: 'THEME_APPEARANCE_DARK' },
  ],
  ['suggestions of every kind', () => realApi.refreshSuggestions(), {}],
])('body: %s', async (_, call, body) => {
  // A converter may refuse the answer `{}`, which doesn't matter here. Had nothing been sent,
  // `received[0]` would be undefined and the next line would fail.
  await call().catch(() => {});
  expect(received[0]!.body).toEqual(body);
});

// The page size is 20 unless given and is held between 1 and 100, so 0 goes out as 1 and 500 as
// 100. Ids of suggestions displace the kind and the page size and keep their order; an empty list
// of them counts as none.
test.each<[query: string, call: () => Promise<unknown>]>([
  ['', () => realApi.adminListThemes(false)],
  ['', () => realApi.listConferences({ page_token: '' })],
  ['unused_only=false&offset=0&limit=50', () => realApi.adminListInviteCodes()],
  ['page.limit=20', () => realApi.listTodos()],
  ['page.limit=1', () => realApi.listTodos({ limit: 0 })],
  ['page.limit=100', () => realApi.listTodos({ limit: 500 })],
  [
    'suggestion_ids=b&suggestion_ids=a',
    () => realApi.listSuggestions({ suggestion_ids: ['b', 'a'], kind: 'user_todo' }),
  ],
  ['page.limit=20', () => realApi.listSuggestions({ suggestion_ids: [], moment_id: 0 })],
])('query: "%s"', async (query, call) => {
  // Not caught, unlike the calls for bodies: the client has to accept `{}` as an answer here.
  await call();
  // Compared as text, so the order of the parameters counts. `slice(1)` drops the question mark
  // and leaves an empty search empty.
  expect(received[0]!.url.search.slice(1)).toBe(query);
});

// 2 ** 53 is the first whole number beyond the safe integers, so `toInt64` refuses it; `..` is
// refused by `pathSegment`.
test.each<[text: string, call: () => Promise<unknown>]>([
  ['Start time is required', () => realApi.createConferenceSession(5, { ...session, starts_at: 'soon' })],
  ["This session isn't loaded yet. Refresh before saving.", () => realApi.deleteConferenceSession(5, 4, '')],
  ['9007199254740992 must be a whole number', () => realApi.deleteConferenceSession(5, 2 ** 53, 'e')],
  ['9007199254740992 must be a whole number', () => realApi.detachSessionMoment(5, 2 ** 53)],
  ['".." can\'t be the id of anything', () => realApi.deleteVoiceprint('..')],
])('nothing is sent: %s', async (text, call) => {
  // The client must reject, not throw at once: a throw from `call()` would come before `expect`
  // has anything to hold and fail the test.
  await expect(call()).rejects.toThrow(text);
  expect(received).toEqual([]);
});

test('signing out shows the token of the session that ends, and never fails', async () => {
  answer = { ...answer, status: 503 };
  // Neither call is caught, so a `logout` that rejected on the 503 would fail the test.
  await realApi.logout('refresh', 'access');
  await realApi.logout('refresh');
  expect(received.map(({ body }) => body)).toEqual([
    { refresh_token: 'refresh' },
    { refresh_token: 'refresh' },
  ]);
  expect(received.map(({ request }) => request.headers.authorization)).toEqual(['Bearer access', undefined]);
});

test('a picture of megabytes arrives byte for byte', async () => {
  // Web Crypto fills at most 65,536 bytes a call. 65,000 divided by 3 leaves 2 over, so the
  // padding at the end of the base64 is tried as well.
  const picture = crypto.getRandomValues(new Uint8Array(65_000));
  await realApi.updateMyAvatar(new File([picture], 'a.png')).catch(() => {});
  const { data } = received[0]!.body as { data: string };
  expect(Buffer.from(data, 'base64').equals(picture)).toBe(true);
});

// `send` asks for a blob where a row answers with a file, so the JSON of the error comes as a blob
// too and has to be read before its message is found. The `fetch` adapter stays set on the shared
// client for whatever runs after this test.
test('a failed export says why, though a file was asked for', async () => {
  // As in browsers, where files come as blobs.
  apiHttp.defaults.adapter = 'fetch';
  answer = { status: 403, type: 'application/json', body: '{"message":"Administrators only"}' };
  const failure = await realApi.adminExportKGMemoryAudit(3).catch((error: unknown) => error);
  expect(apiErrorMessage(failure)).toBe('Administrators only');
  answer = { status: 200, type: 'application/x-ndjson', body: '{"fact":1}\n' };
  expect(await (await realApi.adminExportKGMemoryAudit(3)).text()).toBe('{"fact":1}\n');
});
