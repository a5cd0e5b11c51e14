// The client and the table of operations agree: every operation sends what its row says, in fields that the schema knows.
import { fromJson, type DescMessage, type JsonValue } from '@bufbuild/protobuf';
import { EmptySchema } from '@bufbuild/protobuf/wkt';
import { expect, test } from 'vitest';
import { operations, type Operation, type OperationName } from './operations';
import type { RealApi } from './realApi';
import { startScriptedService, type Received } from './scriptedService';

/**
 * Set back at the start of each operation's test, so that `received[0]` is the first request of
 * that operation.
 */
let received: Received[] = [];
await startScriptedService((call, response) => {
  received.push(call);
  // Enough for the chat; most converters refuse it, but here only the request counts.
  response.writeHead(200, { 'Content-Type': 'application/json' }).end('{"completed":{}}');
});
/**
 * Imported after the start above, since a static import would be hoisted before it.
 */
const { realApi } = await import('./realApi');

const time = '2026-03-01T08:00:00Z';
const page = { limit: 10, page_token: 't' };
/**
 * Filled in completely, like the samples after it: a field left out here would go unchecked, as a
 * wrong name in the client shows only when the field is sent.
 */
const conference = {
  slug: 'spring',
  name: 'Spring',
  description: 'd',
  location: 'Jena',
  time_zone: 'Europe/Berlin',
  starts_on: time,
  ends_on: time,
  status: 'published' as const,
  cover_image_url: 'https://x',
  website_url: 'https://x',
  organizer_display_name: 'Ana',
  organizer_user_id: 3,
};
const session = {
  title: 'Opening',
  description: 'd',
  track: 'A',
  room: '1',
  speakers: [{ speaker_id: 's', name: 'Ana', affiliation: 'a', title: 't' }],
  starts_at: time,
  ends_at: time,
  time_zone: 'Europe/Berlin',
  status: 'scheduled' as const,
};
const goal = {
  title: 'Run',
  description: 'd',
  kind: 'habit' as const,
  status: 'active' as const,
  progress_current: 1,
  progress_target: 5,
  progress_unit: 'km',
};
/**
 * `custom_type` stands only with the role `other`; for one such as `friend` the client drops it,
 * so giving it there would check nothing.
 */
const relation = {
  person_name: 'Bo',
  roles: [{ type: 'other' as const, custom_type: 'coach' }],
  reciprocal_roles: [{ type: 'friend' as const }],
  aliases: ['B'],
  description: 'd',
};
const todo = { title: 'Call', content: 'Ana', due_at: time, status: 'pending' as const };

/** Arguments that make an operation fill in all it can. */
const examples: { [Name in OperationName]: Parameters<RealApi[Name]> } = {
  listMoments: [{ query: 'q', type: 'note', status: 'done', offset: 50, limit: 10 }],
  createMoment: [
    {
      title: 'Lunch',
      type: 'conversation',
      duration_sec: 60,
      occurred_at: time,
      idempotency_key: 'key',
      sources: [
        {
          type: 'audio',
          text: 'a',
          uri: 'u',
          mime_type: 'm',
          size_bytes: 1,
          asset_id: 2,
          thumbnail_uri: 't',
        },
      ],
    },
  ],
  addMomentSource: [7, { type: 'text', text: 'words' }, 'key'],
  getMoment: [7, ['document', 'transcript', 'recording_url', 'editable_transcript', 'live_summary']],
  updateMoment: [7, { title: 'Dinner' }],
  deleteMoment: [7],
  processMoment: [7],
  regenerateMomentSummary: [7, 2],
  getMomentAssetDownload: [7],
  getSummaryDocument: ['d'],
  getSummaryRun: ['r'],
  getTranscriptText: ['r'],
  getSummaryCapabilities: [],
  getRunTranscript: ['r'],
  updateRunTranscript: ['r', [{ kind: 'upsert', segment_id: 's', text: 'words', after_segment_id: 'a' }], 2],

  getAuthConfig: [],
  register: [
    { email: 'a@b.c', username: 'Ana', password: 'p', code: '1', verification_id: 'v', invite_code: 'I' },
  ],
  login: [{ email: 'a@b.c', password: 'p' }],
  sendEmailCode: ['a@b.c', 'reset_password'],
  sendSMSCode: ['1'],
  smsLogin: [{ phone: '1', code: '2', inviteCode: 'I' }],
  wechatLogin: ['c'],
  bindWechatPhone: [{ ticket: 't', phone: '1', code: '2', inviteCode: 'I' }],
  resetPassword: [{ email: 'a@b.c', code: '1', newPassword: 'p', verificationId: 'v' }],
  logout: ['refresh', 'access'],
  bindEmail: [{ email: 'a@b.c', code: '1', password: 'p', verificationId: 'v' }],
  bindPhone: [{ phone: '1', code: '2' }],
  bindWechat: ['c'],
  changePassword: [{ currentPassword: 'p', newPassword: 'q' }],
  getMe: [],
  updateMe: [{ username: 'Ana' }],
  updateMyAvatar: [new File(['picture'], 'a.png', { type: 'image/png' })],

  createShare: [7, { channel: 'wechat', expires_at: time }],
  getShare: ['t'],
  submitFeedback: [{ category: 'BUG', content: 'c', contact: 'a' }],
  reportClientError: [{ level: 'error', message: 'm', stack: 's', diagnostic_trace_id: 't', page: '/' }],

  listConferences: [page],
  getConference: ['spring'],
  listConferenceSessions: ['spring', page],
  getConferenceSession: ['spring', 4],
  listMyConferences: [page],
  getOrganizerConference: [5],
  listOrganizerConferenceSessions: [5, page],
  updateConference: [5, conference, 'e'],
  createConferenceSession: [5, session, 'key'],
  updateConferenceSession: [5, 4, session, 'e'],
  deleteConferenceSession: [5, 4, 'e'],
  attachSessionMoment: [5, 4, 7],
  detachSessionMoment: [5, 4],
  publishConferenceSession: [5, 4, true, 'e'],

  adminListInviteCodes: [{ unusedOnly: true, offset: 50, limit: 10 }],
  adminCreateInviteCodes: [{ count: 2, note: 'n', expires_at: time }],
  adminRevokeInviteCode: ['I'],
  adminListUsers: [{ query: 'Ana', offset: 50, limit: 10 }],
  adminExportKGMemoryAudit: [3, true],
  adminImpersonate: [3, 'support'],
  adminListFeedback: [{ status: 'NEW', offset: 50, limit: 10 }],
  adminUpdateFeedback: [9, 'DONE', 'note'],
  adminListThemes: [true],
  adminUpsertTheme: [
    {
      theme_id: 'ink',
      name: 'Ink',
      description: 'd',
      sort_order: 1,
      active: true,
      preview_image_url: 'https://x',
      version: 2,
    },
  ],
  adminListConferences: [page],
  adminCreateConference: [conference],
  adminUpdateConference: [5, conference, 'e'],

  getDictationCapabilities: [],
  submitDictationFeedback: [
    {
      session_id: 's',
      scene: 'note',
      reverted_to_raw: true,
      edit_distance: 3,
      metrics: { first_partial_ms: 1, raw_final_ms: 2, first_refine_token_ms: 3, e2e_ms: 4 },
    },
  ],

  getProfile: [],
  listProfileGoals: ['t'],
  listProfileRelations: ['t'],
  createProfileGoal: [goal, 'key'],
  updateProfileGoal: ['g', goal, 'e'],
  updateProfileGoalState: ['g', { status: 'completed', progress_current: 0 }, 'e'],
  deleteProfileGoal: ['g', 'e'],
  createProfileRelation: [relation, 'key'],
  updateProfileRelation: ['p', relation, 'e'],
  deleteProfileRelation: ['p', 'e'],
  mergeProfileRelations: ['p', ['q'], 'e'],
  getActivityHeatmap: [{ time_zone: 'Europe/Berlin', start_day: '2026-01-01', end_day: '2026-03-01' }],
  getConversationComposition: [{ month: '2026-03', time_zone: 'Europe/Berlin' }],

  chatWithProfileStream: ['Whom did I meet?', 's'],
  listChatSessions: ['t'],
  getChatSessionMessages: ['s', 't'],
  deleteChatSession: ['s'],

  listSuggestions: [{ kind: 'user_todo', limit: 10, page_token: 't', moment_id: 7 }],
  getSuggestionEventCursor: [],
  refreshSuggestions: [['user_todo', 'voiceprint']],
  acceptSuggestions: [
    [
      {
        suggestion_id: 's',
        expected_etag: 'e',
        also_create_hotwords: true,
        voiceprint_override: {
          suggested_display_name: 'Bo',
          speaker_subject: 'other',
          occurrences: [
            {
              moment_id: 7,
              speaker_id: 's',
              speaking_ms: 900,
              segment_count: 2,
              sample_text: 'a',
              occurred_at: time,
            },
          ],
        },
      },
    ],
  ],
  dismissSuggestions: [['s']],
  listTodos: [{ status: 'in_progress', origin: 'suggested', limit: 10, page_token: 't' }],
  createTodo: [todo],
  updateTodo: ['t', todo, 'e'],
  deleteTodo: ['t', 'e'],

  listHotwords: [],
  createHotword: ['Parlevo', 'key'],
  updateHotword: ['h', 'Parlevo', 'e'],
  deleteHotword: ['h', 'e'],
  listVoiceprints: [],
  registerVoiceprint: [
    {
      pcm: new Uint8Array(40_000),
      sample_rate: 16_000,
      sample_label: 'l',
      idempotency_key: 'key',
      display_name: 'Ana',
      subject: 'self',
    },
  ],
  setVoiceprintSubject: ['v', 'self'],
  deleteVoiceprint: ['v'],
  listThemes: [],
  updateThemeSettings: [{ theme_id: 'ink', appearance: 'dark' }],
};

// Compares the keys that exist at run time, sorted, because the order of declaration doesn't
// matter.
test('the client has every operation of the table, and no other', () => {
  expect(Object.keys(realApi).sort()).toEqual(Object.keys(operations).sort());
});

// `%s` takes the operation's name for the title. The type of `examples` demands an entry for each
// operation, so one added to the table without an example is a type error.
test.each(Object.entries(examples) as [OperationName, unknown[]][])('%s', async (name, args) => {
  received = [];
  const row: Operation = operations[name];
  // Widened to a function of unknown arguments, as the compiler can't match a name known only at
  // run time with its own list of arguments.
  const operation = realApi[name] as (...args: unknown[]) => Promise<unknown>;
  // Only the request is looked at, so a refused answer is dropped. An operation that fails before
  // sending leaves `received` empty, and the lines below fail on that.
  await operation(...args).catch(() => {});
  const [method, path] = row.call.split(' ') as [string, string];
  // Turns the template into a pattern with a named group for each field: `{id}` becomes
  // `(?<id>[^/:]+)`. An id ends at a slash, so it can't swallow the next segment, and at a colon,
  // so a suffix that follows one stays with the template. The prefix is added because templates
  // are relative to the API's base address, and the path is decoded because the client
  // percent-encodes text ids.
  const ids = new RegExp(`^/api/v1${path.replace(/\{(\w+)\}/g, '(?<$1>[^/:]+)')}$`).exec(
    decodeURIComponent(received[0]!.url.pathname),
  );
  // `ids` is null when the path doesn't match. Method and path are compared in one array, so a
  // failure shows both at once, such as `['POST', null]` against `['GET', 'on its path']`.
  expect([received[0]!.method, ids && 'on its path']).toEqual([method, 'on its path']);
  // The one request that the schema has no message for.
  if (row.request === EmptySchema) return;
  // A request without a body spreads as nothing. The body comes last, so it wins where the query
  // has the same key.
  const fields = { ...queryFields(row.request, received[0]!.url), ...(received[0]!.body as object) };
  // The check itself: `fromJson` throws on a field that the message lacks and on a value of the
  // wrong type. `ids` can't be null here, since the expectation on the path would have failed
  // before.
  expect(() => fromJson(row.request, { ...idFields(row.request, ids!, fields), ...fields })).not.toThrow();
});

/** The ids of the path as fields of the request, unless the body repeats them. */
function idFields({ fields }: DescMessage, ids: RegExpExecArray, body: object): Record<string, JsonValue> {
  return Object.fromEntries(
    Object.entries(ids.groups ?? {}).filter(([id]) => {
      // The field is sought by the schema's own spelling. An id without a field in the request is
      // dropped, because `fromJson` would refuse it as unknown.
      const field = fields.find(({ name }) => name === id);
      // Both spellings count: `{ conferenceId: '5' }` in the body already covers an id
      // `conference_id`. Spreading the objects together replaces only an identical key and would
      // leave both spellings in.
      return field && !(field.name in body) && !(field.jsonName in body);
    }),
  );
}

/** "page.limit=5" as { page: { limit: "5" } }. */
function queryFields(request: DescMessage, { searchParams }: URL): Record<string, JsonValue> {
  const fields: Record<string, JsonValue> = {};
  // The set names a repeated parameter once, and `getAll` gives its values together:
  // `suggestion_ids=b&suggestion_ids=a` is handled in one round, as `['b', 'a']`.
  for (const name of new Set(searchParams.keys())) {
    const values = searchParams.getAll(name);
    // Undefined for a name that the request lacks at its top level, which is how a bare `limit` is
    // recognised below.
    const fieldOf = (part: string) =>
      request.fields.find((known) => known.name === part || known.jsonName === part);
    // Administration lists write "limit" for "page.limit".
    const path = name.includes('.') || fieldOf(name) ? name : `page.${name}`;
    // `page.limit` gives `page` and `limit`, a plain name leaves `inner` undefined. Two levels are
    // all that is read.
    const [outer, inner] = path.split('.') as [string, string?];
    const field = fieldOf(outer);
    // A list field stays an array even with one value, as the schema demands. `true` becomes a
    // boolean, since `fromJson` takes no text for one, while a number may stay text, "5" for 5.
    // `false` isn't turned, so the examples that send a flag in the query give it as true.
    const value = field?.fieldKind === 'list' ? values : values[0] === 'true' ? true : values[0]!;
    // Adds to what earlier parameters put under the same outer name.
    // `page.limit=10&page.page_token=t` gives `{ page: { limit: '10' } }` first, then `{ page: {
    // limit: '10', page_token: 't' } }`; without the spread the token would displace the limit. In
    // the first round `fields[outer]` is undefined, which spreads as nothing.
    fields[outer] = inner ? { ...(fields[outer] as object), [inner]: value } : value;
  }
  return fields;
}
