// Who may call what: every call of the client, made without a token, by somebody else, and by the one whose data it is.
import { toJsonString, type DescMessage } from '@bufbuild/protobuf';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { channels, operations, otherCalls, type Operation } from '../src/api/operations';
import { StreamConferenceSessionEventsRequestSchema } from '../src/schema/gen/parlevo/v1/conference_pb';
import { RealtimeEventSchema } from '../src/schema/gen/summary/v1/realtime_pb';
import {
  announcedFile,
  askAs,
  holdPublicTalk,
  makeOneOfEach,
  secret,
  startsAt,
  voice,
  type OwnData,
} from './accessTesting';
import { startTestService, type SignedIn, type TestService } from './testing';

/**
 * Holds each call of the client to one table, `rows`, that says who may make it and what they get.
 * One service with three accounts, started in `beforeAll`, serves all tests, and `ownData` tells
 * what the owner has at the moment. The order of the tests matters: strangers come first and must
 * leave the owner's data as it was, then the owner goes down the table, changing and deleting, and
 * the administrator comes last. `fieldsOf` turns a row into fields and `send` makes a request of
 * them. Live channels and a published talk have tests of their own, since a table of statuses
 * can't show what they let through.
 */
const calls = { ...operations, ...otherCalls };
/**
 * Taken from the calls themselves, so the type checker refuses a table that lacks one of them.
 */
type CallName = keyof typeof calls;

/** Fields of the request by their names in the schema; those that the path names go there. */
type Fields = Record<string, unknown>;
/**
 * A function where the request names something of the owner's. It is called shortly before
 * sending, as ids and etags are known only then.
 */
type Request = Fields | ((own: OwnData) => Fields);

/**
 * - `anyone`: signed in or not
 * - `users`: everybody who is signed in, and nobody meets the data of others
 * - `owner`: nothing that others could find
 * - `administrators`
 */
interface Row {
  for: 'anyone' | 'users' | 'owner' | 'administrators';
  request: Request;
  /** What those get who may call, where it isn't 200: the request is made to fail, to harm nobody. */
  status: number;
}

/**
 * Takes the audience first and the request later, which gives the four short names below.
 * `anyone()` stands for an empty request that gets 200; `anyone({}, 400)` for a call that is open
 * to everybody but fails on what it was sent.
 */
const row =
  (audience: Row['for']) =>
  (request: Request = {}, status = 200): Row => ({ for: audience, request, status });
const anyone = row('anyone');
const users = row('users');
const owner = row('owner');
const administrators = row('administrators');

const wechatCode = { provider: 'wechat', credential: { authorization_code: { code: 'unknown' } } };
/**
 * The owner signs in with this number, so it must not turn up in what others are told:
 * `expectNothingPrivate` looks for it.
 */
const phone = '13900000001';

/** The owner goes through it from the top, so what ends something stands below what needs it. */
const rows: Record<CallName, Row> = {
  getAuthConfig: anyone(),
  register: anyone({}, 400),
  login: anyone({ email: 'owner@example.com', password: 'a guess' }, 400),
  sendEmailCode: anyone({}, 400),
  sendSMSCode: anyone({}, 400),
  smsLogin: anyone({ phone, code: '000000' }, 400),
  wechatLogin: anyone(wechatCode, 400),
  bindWechatPhone: anyone({ ticket: 'unknown' }, 400),
  resetPassword: anyone({ email: 'owner@example.com', code: '000000', new_password: 'a new password' }, 400),
  logout: anyone({ refresh_token: 'unknown' }),
  refreshTokens: anyone({}, 400),
  getLatestRelease: anyone({ platform: 'android' }),
  reportClientError: anyone({ message: 'It broke' }),
  getShare: anyone(({ share }) => ({ token: share })),
  listConferences: anyone(),
  getConference: anyone({ slug: 'open-day' }),
  listConferenceSessions: anyone({ slug: 'open-day' }),
  getConferenceSession: anyone(({ session }) => ({ slug: 'open-day', session_id: session.session_id })),

  getMe: users(),
  updateMe: users({ username: 'Renamed' }),
  updateMyAvatar: users({ data: Buffer.from([0xff, 0xd8, 0xff]).toString('base64') }),
  bindEmail: users({ email: 'owner@example.com', code: '000000', password: 'a new password' }, 400),
  bindPhone: users({ phone, code: '000000' }, 400),
  bindWechat: users(wechatCode, 400),
  changePassword: users({ current_password: 'a guess', new_password: 'a new password' }, 400),
  submitFeedback: users({ category: 'FEEDBACK_CATEGORY_BUG', content: 'It broke' }),
  listThemes: users({ supported_theme_ids: ['parlevo'] }),
  updateThemeSettings: users({ appearance: 'THEME_APPEARANCE_DARK' }),

  initiateAssetUpload: users({ ...announcedFile, filename: 'Talk.webm' }),
  completeAssetUpload: owner(({ storedUpload }) => ({ upload_id: storedUpload })),
  abortAssetUpload: owner(({ openUpload }) => ({ upload_id: openUpload })),
  initiateRecordingUpload: users({ filename: 'Talk', segment_mime_type: 'audio/webm' }),
  getRecordingUpload: owner(({ recording }) => ({ recording_upload_id: recording })),
  initiateRecordingSegment: owner(({ recording, segment }) => ({
    recording_upload_id: recording,
    ...segment,
  })),
  completeRecordingSegment: owner(({ recording }) => ({ recording_upload_id: recording, sequence: 1 })),
  finalizeRecordingUpload: owner(({ recording }) => ({
    recording_upload_id: recording,
    expected_segment_count: 1,
  })),
  abortRecordingUpload: owner(({ recording }) => ({ recording_upload_id: recording })),

  listMoments: users({ query: secret }),
  createMoment: users({ title: 'Another', sources: [{ text: 'Words' }] }),
  getMoment: owner(({ moment }) => ({ id: moment, includes: ['MOMENT_INCLUDE_DOCUMENT'] })),
  updateMoment: owner(({ moment }) => ({ id: moment, title: `${secret}, renamed` })),
  addMomentSource: owner(({ moment }) => ({ id: moment, source: { text: 'More words' } })),
  getMomentAssetDownload: owner(({ asset }) => ({ id: asset })),
  createShare: owner(({ moment }) => ({ moment_id: moment })),
  getSummaryCapabilities: users(),
  getSummaryRun: owner(({ run }) => ({ run_id: run })),
  getSummaryDocument: owner(({ run }) => ({ document_id: run })),
  getTranscriptText: owner(({ run }) => ({ run_id: run })),
  getRunTranscript: owner(({ run }) => ({ run_id: run })),
  updateRunTranscript: owner(({ run }) => ({
    run_id: run,
    expected_transcript_revision: 1,
    edits: [{ upsert: { text: 'Somebody adds a line.' } }],
  })),
  regenerateMomentSummary: owner(({ moment }) => ({ id: moment, expected_transcript_revision: 2 })),
  processMoment: owner(({ moment }) => ({ id: moment })),

  listMyConferences: users(),
  getOrganizerConference: owner(({ conference }) => ({ conference_id: conference.conference_id })),
  listOrganizerConferenceSessions: owner(({ conference }) => ({ conference_id: conference.conference_id })),
  updateConference: owner(({ conference }) => ({ ...conference, name: 'Open day, renamed' })),
  createConferenceSession: owner(({ conference }) => ({
    conference_id: conference.conference_id,
    session: { title: secret, starts_at: startsAt },
  })),
  updateConferenceSession: owner(({ session }) => ({
    ...session,
    session: { title: 'Tides, renamed', starts_at: startsAt },
  })),
  publishConferenceSession: owner(({ session }) => ({ ...session, published: true })),
  attachSessionMoment: owner(({ session, moment }) => ({ ...session, moment_id: moment })),
  detachSessionMoment: owner(({ session }) => session),
  deleteConferenceSession: owner(({ session }) => session),

  getDictationCapabilities: users(),
  submitDictationFeedback: users({ session_id: 'dictation' }),

  getProfile: users(),
  getActivityHeatmap: users({ start_day: '2026-01-01', end_day: '2026-12-31' }),
  getConversationComposition: users({ month: '2026-03' }),
  listProfileGoals: users(),
  createProfileGoal: users({ content: { title: 'Sleep more' } }),
  updateProfileGoal: owner(({ goal }) => ({ ...goal, content: { title: secret } })),
  updateProfileGoalState: owner(({ goal }) => ({
    ...goal,
    progress_current: 1,
    update_mask: 'progressCurrent',
  })),
  deleteProfileGoal: owner(({ goal }) => goal),
  listProfileRelations: users(),
  createProfileRelation: users({ person_name: 'Tom' }),
  updateProfileRelation: owner(({ relation }) => ({ ...relation, person_name: secret })),
  mergeProfileRelations: owner(({ relation, otherRelation }) => ({
    target_relation_id: relation.relation_id,
    source_relation_ids: [otherRelation.relation_id],
    expected_etag: relation.expected_etag,
  })),
  deleteProfileRelation: owner(({ relation }) => relation),

  chatWithProfileStream: owner(({ chat }) => ({ session_id: chat, message: `What about ${secret}?` })),
  listChatSessions: users(),
  getChatSessionMessages: owner(({ chat }) => ({ session_id: chat })),
  deleteChatSession: owner(({ chat }) => ({ session_id: chat })),

  listSuggestions: users(({ moment }) => ({ moment_id: moment })),
  getSuggestionEventCursor: users(),
  refreshSuggestions: users(),
  acceptSuggestions: users(({ suggestion }) => ({ items: [suggestion] })),
  dismissSuggestions: users(({ suggestion }) => ({ suggestion_ids: [suggestion.suggestion_id] })),
  listTodos: users(),
  createTodo: users({ content: { title: 'Call Tom' } }),
  updateTodo: owner(({ todo }) => ({ ...todo, content: { title: secret } })),
  deleteTodo: owner(({ todo }) => todo),

  listHotwords: users(),
  createHotword: users({ phrase: 'Kilimanjaro' }),
  updateHotword: owner(({ hotword }) => ({ ...hotword, phrase: `${secret} coast` })),
  deleteHotword: owner(({ hotword }) => hotword),
  listVoiceprints: users(),
  registerVoiceprint: owner(({ voiceprint }) => ({ ...voice, merge_into_feature_id: voiceprint })),
  setVoiceprintSubject: owner(({ voiceprint }) => ({
    feature_id: voiceprint,
    subject: 'SPEAKER_SUBJECT_SELF',
  })),
  deleteVoiceprint: owner(({ voiceprint }) => ({ feature_id: voiceprint })),

  adminListInviteCodes: administrators(),
  adminCreateInviteCodes: administrators({ count: 1 }),
  adminRevokeInviteCode: administrators(({ inviteCode }) => ({ code: inviteCode })),
  adminListUsers: administrators(),
  adminExportKGMemoryAudit: administrators(({ userId }) => ({ user_id: userId })),
  adminImpersonate: administrators(({ userId }) => ({ user_id: userId, reason: 'They asked for help' })),
  adminListFeedback: administrators(),
  adminUpdateFeedback: administrators(({ feedback }) => ({ id: feedback, status: 'FEEDBACK_STATUS_DONE' })),
  adminListThemes: administrators(),
  adminUpsertTheme: administrators({ theme_id: 'own', theme: { name: 'Own' } }),
  adminListConferences: administrators(),
  adminCreateConference: administrators(({ userId }) => ({
    slug: 'next-year',
    name: 'Next year',
    organizer_user_id: userId,
  })),
  adminUpdateConference: administrators(({ conference, userId }) => ({
    ...conference,
    slug: 'open-day',
    name: 'Open day',
    organizer_user_id: userId,
  })),

  deleteMoment: owner(({ moment }) => ({ id: moment })),
};

/** Calls of strangers about what is their own, with something of the owner's in the request. */
const borrowings: [CallName, (own: OwnData) => Promise<Fields>][] = [
  ['createMoment', async ({ asset }) => ({ title: 'Mine', sources: [{ asset_id: asset }] })],
  [
    'addMomentSource',
    async ({ asset }) => {
      // The moment is the stranger's own, so that a 404 can only be about the asset.
      const { moment } = await askAs(service, stranger)('POST /moments', { title: 'Mine' });
      return { id: moment.id, source: { asset_id: asset } };
    },
  ],
  [
    'mergeProfileRelations',
    async ({ relation }) => {
      // Target and etag are the stranger's and up to date. Only the source belongs to somebody
      // else, so the refusal can't come from an outdated version. Requests use the names of the
      // schema, answers the camel-cased ones.
      const { relationId, etag } = await askAs(service, stranger)('POST /profile/relations', {
        person_name: 'Tom',
      });
      return {
        target_relation_id: relationId,
        source_relation_ids: [relation.relation_id],
        expected_etag: etag,
      };
    },
  ],
  [
    'attachSessionMoment',
    async ({ moment }) => {
      // Creating a conference takes an administrator, who names the stranger as its organiser. The
      // stranger then adds the session, which leaves the moment as the one part that isn't his.
      const conference = { slug: 'of-a-stranger', name: 'Mine', organizer_user_id: stranger.userId };
      const made = await askAs(service, administrator)('POST /admin/conferences', conference);
      const { conferenceId } = made.conference.conference;
      const session = { title: 'Mine', starts_at: startsAt };
      // `as const` keeps the pattern of the path in its type; without it the type would be a plain
      // `string`.
      const path = `/organizer/conferences/${conferenceId}/sessions` as const;
      const { sessionId } = await askAs(service, stranger)(`POST ${path}`, { session });
      return { conference_id: conferenceId, session_id: sessionId, moment_id: moment };
    },
  ],
];

interface LiveChannel {
  subprotocol: string;
  address(own: OwnData): `/ws/${string}`;
  /** By its owner: something has happened there. */
  isHeard: boolean;
}

/**
 * Keyed like `channels`, so a new channel doesn't compile until it is described here.
 */
const liveChannels: Record<keyof typeof channels, LiveChannel> = {
  momentStream: {
    subprotocol: 'parlevo.v1.moment-stream',
    address: ({ moment }) => `/ws/moments/${moment}/stream`,
    isHeard: true,
  },
  suggestionEvents: {
    subprotocol: 'parlevo.v1.suggestion-events',
    // The address names no account, so what is heard here depends on the token alone.
    address: () => '/ws/suggestions/events',
    isHeard: true,
  },
  conferenceSessionEvents: {
    subprotocol: 'parlevo.v1.conference-session-events',
    // The session isn't published, so its own organiser hears nothing here either.
    address: ({ unpublished }) => `/ws/conferences/open-day/sessions/${unpublished}/events`,
    isHeard: false,
  },
  realtimeTranscribe: {
    subprotocol: 'parlevo.v1.realtime-transcribe',
    address: () => '/ws/realtime/transcribe',
    isHeard: false,
  },
  dictation: { subprotocol: 'parlevo.v1.dictation', address: () => '/ws/dictation', isHeard: false },
};
/** In which an event would have come. */
const quietMs = 200;

/**
 * Set once in `beforeAll` and shared by all tests below. `me` is the owner of the data, `stranger`
 * has an account but no part in it.
 */
let service: TestService;
let administrator: SignedIn;
let me: SignedIn;
let stranger: SignedIn;
/**
 * Asked anew for each use, because the calls under test change what the owner has.
 */
let ownData: () => Promise<OwnData>;

beforeAll(async () => {
  service = await startTestService();
  // The first account administers.
  administrator = await service.signIn();
  // So that the number of an account can be told from others.
  service.database.prepare(`UPDATE sqlite_sequence SET seq = 7654320 WHERE name = 'users'`).run();
  // Has to come after the counter is set: SQLite gives the next account 7654321.
  // `expectNothingPrivate` searches answers for that number, and a short one such as 2 would be
  // found in almost any date.
  me = await service.signIn(phone);
  stranger = await service.signIn();
  ownData = await makeOneOfEach(service, me, administrator);
});
afterAll(() => service.close());

// Vitest runs the tests without checking types, so the names are compared here as well. Sorting
// makes the order of the table irrelevant, and a row too many fails like one too few.
test('every call has its row', () => {
  expect(Object.keys(rows).sort()).toEqual(Object.keys(calls).sort());
});

describe('strangers, with and without an account', () => {
  let data: Fields;
  // Runs after the outer `beforeAll`, which it needs for the service and the accounts.
  beforeAll(async () => void (data = await myData()));
  // The new reading replaces the old one before they are compared. A call that changes something
  // therefore fails its own test, and the next one starts from the changed state instead of
  // failing too.
  async function expectNothingChanged(): Promise<void> {
    const before = data;
    data = await myData();
    expect(data).toEqual(before);
  }

  test.each(Object.entries(rows))('%s', async (name, { for: audience, request, status }) => {
    const call = calls[name as CallName];
    // Made once and sent twice. The ids in it are the owner's real ones, so the request is right
    // in everything but its sender.
    const fields = await fieldsOf(request);
    const withoutToken = await send(call, fields);
    // The missing token counts before the content: `changePassword` gets 400 from somebody signed
    // in, but 401 here.
    expect(withoutToken.status).toBe(audience === 'anyone' ? status : 401);

    const answer = await send(call, fields, stranger);
    // What belongs to an owner is answered as if it didn't exist, so the answer doesn't tell a
    // stranger that the id was right. Calls for administrators are no secret and get a plain 403.
    const refused = { owner: 404, administrators: 403 };
    expect(answer.status, answer.text).toBe({ anyone: status, users: status, ...refused }[audience]);
    // Whoever has the link may read what it leads to.
    if (name !== 'getShare') expectNothingPrivate(withoutToken.text + answer.text);
    // Calls that only read are left out, as the comparison repeats the owner's whole reading. For
    // `users` calls it shows that a stranger's `updateMe`, say, touches the stranger alone.
    if (!call.call.startsWith('GET ')) await expectNothingChanged();
  });

  // The calls themselves are allowed to strangers or name something of their own, so it is the
  // borrowed part that has to be noticed.
  test.each(borrowings)('%s, with a part that is somebody else’s', async (name, request) => {
    const answer = await send(calls[name], await request(await ownData()), stranger);
    expect(answer.status, answer.text).toBe(404);
    await expectNothingChanged();
  });

  // These calls show what is public, and so the organiser gets the same 404 as a stranger or
  // somebody without a token (`undefined`).
  test('what is not published yet is not there', async () => {
    const { draft, unpublished } = await ownData();
    for (const [name, fields] of [
      ['getConference', { slug: draft }],
      ['listConferenceSessions', { slug: draft }],
      ['getConferenceSession', { slug: 'open-day', session_id: unpublished }],
    ] as const)
      for (const caller of [undefined, stranger, me])
        expect((await send(calls[name], fields, caller)).status, name).toBe(404);
  });
});

/** Whatever its owner shows to others, they don't learn this. */
function expectNothingPrivate(answer: string): void {
  // Up to 80 characters before a hit are matched too, so that a failure shows where in the answer
  // it stood. With the `g` flag `match` lists the hits, and gives null when there are none.
  const words = new RegExp(`.{0,80}(${secret}|${phone}|${me.userId})`, 'g');
  expect(answer.match(words)).toBeNull();
}

test.each(Object.entries(liveChannels))(
  'live channel %s',
  async (name, { subprotocol, address, isHeard }) => {
    const { sends, receives } = channels[name as keyof typeof channels];
    const path = address(await ownData());
    // Opens the channel and sends an empty first message, the same for each caller. Without a
    // caller the token is `undefined`.
    const open = async (caller?: SignedIn) => {
      const channel = await service.openChannel<DescMessage, DescMessage>(path, {
        subprotocol,
        sends,
        receives,
        accessToken: caller?.accessToken,
      });
      channel.send({});
      return channel;
    };
    const withoutToken = await open();
    // 1008 is WebSocket's code for a breach of policy. The refusal comes as a closing of the
    // channel, not as an HTTP status.
    expect(await withoutToken.closed).toBe(1008);
    // Both are open before any waiting begins, so the stranger's channel has its chance while the
    // owner's is listened to.
    const [ofStranger, mine] = [await open(stranger), await open(me)];
    // An event at the owner's channel shows that there was something to hear. Where even the owner
    // hears nothing, no such sign exists, and a fixed time has to do.
    if (isHeard) await expect.poll(() => mine.received.length).toBeGreaterThan(0);
    else await wait(quietMs);
    // The owner's channel is among the silent ones only where `isHeard` is false.
    for (const channel of [withoutToken, ofStranger, ...(isHeard ? [] : [mine])])
      expect(channel.received).toEqual([]);
    for (const channel of [ofStranger, mine]) channel.close();
  },
);

// Runs before the owner's pass through the table, which deletes a session and a moment at its end.
test('of a public talk, everybody learns what was said in it, and nothing that its organiser keeps to himself', async () => {
  const { conference } = await ownData();
  const { sessionId, momentId } = await holdPublicTalk(service, me, conference);
  const talk = { slug: 'open-day', session_id: sessionId };
  // Sent without a caller, as by a visitor who has no account.
  const minutes = await send(calls.getConferenceSession, talk);
  // Shows that the minutes really came. An empty answer would hold nothing private either.
  expect(minutes.text).toContain('A half-finished map on a mountain is worse than no map at all.');
  expectNothingPrivate(minutes.text);

  const channel = await service.openChannel(`/ws/conferences/open-day/sessions/${sessionId}/events`, {
    subprotocol: 'parlevo.v1.conference-session-events',
    sends: StreamConferenceSessionEventsRequestSchema,
    receives: RealtimeEventSchema,
  });
  channel.send({});
  // Waits for the end of the session, so that the events before it have arrived when they are
  // searched. Looking earlier could miss some.
  await expect.poll(() => channel.received.at(-1)?.event.case).toBe('sessionCompleted');
  channel.close();
  // As JSON, the events can be searched for private words in the same way as the text of an
  // answer.
  expectNothingPrivate(channel.received.map((event) => toJsonString(RealtimeEventSchema, event)).join());

  // Before he shows it to somebody, he gives it another name.
  const ask = askAs(service, me);
  await ask(`PATCH /moments/${momentId}`, { title: 'Maps' });
  const { token } = await ask('POST /shares', { moment_id: momentId });
  const shared = await send(calls.getShare, { token });
  expect(shared.text).toContain('A half-finished map on a mountain is worse than no map at all.');
  expectNothingPrivate(shared.text);
});

describe('the one whose data it is', () => {
  // `Object.entries` keeps the order of the table, and the tests run in it. `detachSessionMoment`
  // needs what `attachSessionMoment` did, and `regenerateMomentSummary` expects revision 2 of a
  // transcript that `updateRunTranscript` still met at revision 1.
  test.each(Object.entries(rows))('%s', async (name, { for: audience, request, status }) => {
    const answer = await send(calls[name as CallName], await fieldsOf(request), me);
    // Owning data gives no rights of an administrator, hence 403 for those rows whatever they
    // would otherwise answer.
    expect(answer.status, answer.text).toBe(audience === 'administrators' ? 403 : status);
  });
});

/**
 * Just these rows: the owner has been refused them, and here they have to succeed. The rest of the
 * table isn't tried as administrator.
 */
const forAdministrators = Object.entries(rows).filter(([, row]) => row.for === 'administrators');
test.each(forAdministrators)('an administrator: %s', async (name, { request, status }) => {
  const answer = await send(calls[name as CallName], await fieldsOf(request), administrator);
  expect(answer.status, answer.text).toBe(status);
});

/**
 * Asks for the owner's data only if the row needs it, and at the time of the call, so that earlier
 * tests are taken into account.
 */
async function fieldsOf(request: Request): Promise<Fields> {
  return typeof request === 'function' ? request(await ownData()) : request;
}

/** Sends a call as the client does: in the path what it names, the rest in the query or the body. */
async function send({ call }: Operation, fields: Fields = {}, caller?: SignedIn) {
  // A call is written as method and path. With `PATCH /moments/{id}` and the fields `id: 7, title:
  // 'Maps'`, the path becomes `/moments/7` and the body `{"title":"Maps"}`.
  const [method = '', template = ''] = call.split(' ');
  // A copy, because names found in the path are deleted from it. `fields` must stay whole: its
  // values are still read below, and the strangers' test sends the same object twice.
  const rest = { ...fields };
  // Encoding keeps a value with a slash within its part of the path. A field that the row forgets
  // would be sent as the word "undefined".
  const path = template.replace(/\{(\w+)\}/g, (_braces, name: string) => {
    delete rest[name];
    return encodeURIComponent(String(fields[name]));
  });
  // For GET and DELETE, what is left over goes into the query, such as the etag that belongs to a
  // deletion.
  const hasBody = method !== 'GET' && method !== 'DELETE';
  // Wrapping and flattening treats one value and a list alike: `includes: ['A', 'B']` becomes
  // `includes=A&includes=B`, and an empty list adds nothing.
  const query = Object.entries(rest).flatMap(([name, value]) =>
    [value].flat().map((one) => [name, String(one)] as [string, string]),
  );
  // Spreading `undefined` or `false` adds no header, so a request without a caller has no
  // `authorization` at all, rather than an empty one.
  const response = await fetch(
    `${service.origin}/api/v1${path}${hasBody ? '' : `?${new URLSearchParams(query)}`}`,
    {
      method,
      headers: {
        ...(hasBody && { 'content-type': 'application/json' }),
        ...(caller && { authorization: `Bearer ${caller.accessToken}` }),
      },
      body: hasBody ? JSON.stringify(rest) : undefined,
    },
  );
  // The text stays unparsed, since it is searched as a whole for private words and shown when a
  // status is wrong.
  return { status: response.status, text: await response.text() };
}

/** All that its owner can read, by the names of the calls. */
async function myData(): Promise<Fields> {
  // Fetched once for the whole reading, which is why `fieldsOf` isn't used below: it would ask
  // again for each row.
  const own = await ownData();
  // Calls for administrators are left out, as the owner would get 403 for them. Public ones stay
  // in, so a change to what visitors see is noticed too.
  const reading = Object.entries(rows).filter(
    ([name, { for: audience }]) =>
      calls[name as CallName].call.startsWith('GET ') && audience !== 'administrators',
  );
  const answers = await Promise.all(
    reading.map(async ([name, { request }]) => {
      const fields = typeof request === 'function' ? request(own) : request;
      const { status, text } = await send(calls[name as CallName], fields, me);
      // Without this, a call that fails in the same way before and after would pass as unchanged.
      expect(status, name).toBe(200);
      // When an answer was made is no part of what it says.
      return [name, text.replace(/"generatedAt":"[^"]+"/g, '')];
    }),
  );
  // With the name of the call as key, a failed comparison says which answer has changed.
  return Object.fromEntries(answers);
}
