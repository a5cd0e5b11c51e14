/*
 * Checks the parsers of many API areas side by side, mostly through two tables. The first lists
 * bodies that must be refused, each with its exact message; the second pairs small bodies with the
 * full record they must become. Bodies are kept close to empty so that the defaults show. The
 * tests after the tables cover behaviour that needs more than one body or looks at part of a
 * result.
 */
import { expect, test } from 'vitest';
import { parseGetActivityHeatmapResponse, parseGetConversationCompositionResponse } from './activity';
import {
  parseGetAuthConfigResponse,
  parseGetMeResponse,
  parseLoginResponse,
  parseOAuthLoginResponse,
  parseSendEmailCodeResponse,
  parseSendSmsCodeResponse,
} from './account';
import {
  parseAdminImpersonateResponse,
  parseAdminListFeedbackResponse,
  parseAdminListUsersResponse,
} from './admin';
import { parseGetProfileChatSessionMessagesResponse } from './chat';
import {
  parseConferenceSession,
  parseGetConferenceResponse,
  parseGetConferenceSessionResponse,
  parseListConferencesResponse,
} from './conference';
import { parseDictationCapabilities } from './dictation';
import { parseGetProfileResponse, parseMergeProfileRelationsResponse, parseProfileGoal } from './profile';
import { parseCreateShareResponse, parseGetShareResponse } from './share';
import { parseAcceptSuggestionsResponse, parseListSuggestionsResponse } from './suggestion';
import { parseAdminUpsertThemeResponse, parseListThemesResponse } from './theme';
import { parseListUserTodosResponse } from './todo';
import { parseListVoiceprintsResponse } from './voiceprint';

/**
 * Input is written without milliseconds and the records have them, so the two constants differ on
 * purpose.
 */
const time = '2026-03-01T08:00:00Z';
const iso = '2026-03-01T08:00:00.000Z';
/**
 * A complete set of tokens. The refusal rows override one value at a time, so an expiry of 0 or an
 * empty refresh token must each be enough to fail.
 */
const tokens = { accessToken: 'a', refreshToken: 'r', expiresIn: 900 };
/**
 * The id is sent as a string, as protobuf JSON does for 64-bit integers, and is expected back as
 * the number 5.
 */
const conference = { conferenceId: '5', slug: 'spring' };
/**
 * The start time is included because a session without one is refused.
 */
const session = { sessionId: '4', startsAt: time };
/**
 * Id and kind are both valid here, so a refusal in the rows that use it comes from the voiceprint
 * part.
 */
const proposal = { suggestionId: 's', kind: 'SUGGESTION_KIND_VOICEPRINT' };
/**
 * A complete occurrence. Placed before an incomplete one, it shows that a good first entry does
 * not excuse a bad second.
 */
const heard = { momentId: '7', speakerId: 's1' };

// Each row gives the message, the parser and the bodies that must all fail with it. Several rows
// show that a default counts as missing: a user id of '0' is no user, and an expiry of 0 is no
// token set. In the conference row one entry without a slug refuses the whole list. The last theme
// version is 2^53, the first integer beyond the safe range, and its message names the field.
test.each<[text: string, parse: (body: unknown) => unknown, bodies: unknown[]]>([
  ['empty body', parseGetMeResponse, [null, undefined]],
  ['user is required', parseGetMeResponse, [{}, { user: { id: '0' } }]],
  ['timestamp is required', parseGetMeResponse, [{ user: { id: '3', createdAt: time } }]],
  [
    'tokens (access/refresh/expires_in) is required',
    parseLoginResponse,
    [{}, { tokens: { ...tokens, expiresIn: 0 } }, { tokens: { ...tokens, refreshToken: '' } }],
  ],
  [
    'wechat login result is required',
    parseOAuthLoginResponse,
    [{}, { onboarding: { inviteRequired: true } }],
  ],
  [
    'email verification session is required',
    parseSendEmailCodeResponse,
    [{ expiresInSeconds: 60 }, { verificationId: 'v' }],
  ],
  ['SMS verification timing is required', parseSendSmsCodeResponse, [{ cooldownSeconds: 60 }]],
  [
    'auth config edition/providers are required',
    parseGetAuthConfigResponse,
    [{ edition: 'local' }, { providers: {} }],
  ],
  ['access token is required', parseAdminImpersonateResponse, [{ expiresIn: '60' }]],
  [
    'conference.slug is required',
    parseListConferencesResponse,
    [{ conferences: [conference, { name: 'Spring' }] }],
  ],
  ['session.starts_at is required', parseConferenceSession, [{ title: 'Opening' }]],
  ['session is required', parseGetConferenceSessionResponse, [{ conference }, { detail: {} }]],
  ['activity day is required', parseGetActivityHeatmapResponse, [{ days: [{ momentCount: 1 }] }]],
  [
    'conversation function 6 is required',
    parseGetConversationCompositionResponse,
    [{ composition: { functionShares: [{ function: 'CONVERSATION_FUNCTION_NOT_COUNTED' }] } }],
  ],
  ['goal_id is required', parseProfileGoal, [{ content: { title: 'Run' } }]],
  [
    'suggestion is required',
    parseListSuggestionsResponse,
    [{ suggestions: [{ suggestionId: 's' }] }, { suggestions: [{ kind: 1 }] }],
  ],
  [
    'voiceprint occurrences are required',
    parseListSuggestionsResponse,
    [{ suggestions: [{ ...proposal, voiceprint: {} }] }],
  ],
  [
    'voiceprint occurrence moment_id/speaker_id are required',
    parseListSuggestionsResponse,
    [{ suggestions: [{ ...proposal, voiceprint: { occurrences: [heard, { speakerId: 's2' }] } }] }],
  ],
  ['theme_id is required', parseAdminUpsertThemeResponse, [{}, { theme: { name: 'Ink' } }]],
  [
    'effective_theme_id is required',
    parseListThemesResponse,
    [{ offerings: [{ theme: { themeId: 'ink' } }] }],
  ],
  [
    'theme.version 9007199254740992 超出安全整数范围',
    parseAdminUpsertThemeResponse,
    [{ theme: { themeId: 'ink', version: '9007199254740992' } }],
  ],
  ['share token/url is required', parseCreateShareResponse, [{ token: 't' }, { url: 'u' }]],
  ['share moment is required', parseGetShareResponse, [{ channel: 'link' }]],
])('refused: %s', (text, parse, bodies) => {
  // An Error is passed rather than a string, so the whole message is compared; a string would also
  // match as part of a longer message. The body goes in as it is, which lets null and undefined
  // reach the parser.
  for (const body of bodies) expect(() => parse(body)).toThrow(new Error(`Invalid API response: ${text}`));
});

// Capabilities named by the service win over the older-style provider flags, which count only when
// no capabilities are given.
test('a service that names no capabilities gets them from its flags', () => {
  const config = { edition: 'local', providers: { sms: true } };
  // Shared by the providers that are expected to be switched off. Code delivery is written out
  // separately in each expectation.
  const off = { login_enabled: false, registration_enabled: false, binding_enabled: false };
  // The sms flag turns on everything for phone. WeChat has no flag in the body, yet it is still
  // listed with everything off, and it names phone as the provider to bind at registration. The
  // order of the two entries is checked as well.
  expect(parseGetAuthConfigResponse(config).provider_capabilities).toStrictEqual([
    {
      provider: 'phone',
      login_enabled: true,
      registration_enabled: true,
      binding_enabled: true,
      code_delivery_enabled: true,
    },
    { provider: 'wechat', ...off, code_delivery_enabled: false, registration_binding_provider: 'phone' },
  ]);
  // The configuration still has sms set to true, but phone must not be added: the result holds the
  // one named provider, and its unset flags read as false.
  const named = parseGetAuthConfigResponse({ ...config, providerCapabilities: [{ provider: 'email' }] });
  expect(named.provider_capabilities).toStrictEqual([
    { provider: 'email', ...off, code_delivery_enabled: false },
  ]);
});

// Each row holds a label, the parser, a body and the complete record. Numbers are limited to their
// range: an intensity of 7 becomes 4, -1 becomes 0, and a moment count of -3 becomes 0. Without
// page info the user total is the one user received, while the feedback total follows its page
// info with 70 for a single item. Unknown values differ by field: an unknown feedback category
// becomes 'OTHER', but an unknown dictation scene is left out of its list.
test.each<[what: string, parse: (body: unknown) => unknown, body: unknown, record: unknown]>([
  [
    'WeChat identity without an account',
    parseOAuthLoginResponse,
    { onboarding: { ticket: 't', requiredBindingProvider: 'phone', expiresInSeconds: 60 } },
    {
      kind: 'binding',
      bindingTicket: 't',
      requiredBindingProvider: 'phone',
      inviteRequired: false,
      expiresInSeconds: 60,
    },
  ],
  [
    'conference without sessions',
    parseGetConferenceResponse,
    { conference },
    {
      conference: {
        conference_id: 5,
        slug: 'spring',
        name: '',
        description: '',
        time_zone: '',
        status: 'draft',
        session_count: 0,
        etag: '',
      },
      sessions: [],
      sessions_next_page_token: '',
    },
  ],
  [
    'users without page info',
    parseAdminListUsersResponse,
    { users: [{ id: '3', createdAt: time }] },
    { users: [{ id: 3, username: '', created_at: iso, moment_count: 0 }], total: 1 },
  ],
  [
    'feedback of a kind that a later schema adds, from nobody',
    parseAdminListFeedbackResponse,
    { items: [{ id: '9', category: 99, createdAt: time }], pageInfo: { total: 70 } },
    {
      items: [{ id: 9, username: '', category: 'OTHER', content: '', status: 'NEW', created_at: iso }],
      total: 70,
    },
  ],
  [
    'activity out of bounds',
    parseGetActivityHeatmapResponse,
    {
      days: [
        { day: '2026-03-01', momentCount: -3, intensity: 7 },
        { day: '2026-03-02', intensity: -1 },
      ],
    },
    {
      time_zone: '',
      days: [
        { day: '2026-03-01', moment_count: 0, recording_seconds: 0, intensity: 4 },
        { day: '2026-03-02', moment_count: 0, recording_seconds: 0, intensity: 0 },
      ],
      active_days: 0,
      total_recording_seconds: 0,
      longest_streak: 0,
    },
  ],
  ['month without conversations', parseGetConversationCompositionResponse, {}, null],
  [
    'goal that is only an id',
    parseProfileGoal,
    { goalId: 'g' },
    { goal_id: 'g', title: '', kind: 'unspecified', progress_current: 0 },
  ],
  [
    'merged relation without its wrapper',
    parseMergeProfileRelationsResponse,
    { relationId: 'p', roles: [{ type: 'PARLEVO_PROFILE_RELATION_TYPE_OTHER', customType: 'coach' }] },
    {
      relation_id: 'p',
      person_name: '',
      type: 'other',
      custom_type: 'coach',
      roles: [{ type: 'other', custom_type: 'coach' }],
      aliases: [],
      reciprocal_roles: [],
    },
  ],
  [
    'chat message of an unnamed speaker',
    parseGetProfileChatSessionMessagesResponse,
    { messages: [{ messageId: 'm', content: 'Hello' }] },
    {
      session: null,
      messages: [{ message_id: 'm', role: 'assistant', content: 'Hello', references: [] }],
      next_page_token: '',
    },
  ],
  [
    'dictation scenes, unknown ones left out',
    parseDictationCapabilities,
    { supportedScenes: [0, 'DICTATION_SCENE_NOTE', 'DICTATION_SCENE_FAX', 'DICTATION_SCENE_EMAIL'] },
    {
      max_duration_ms: 0,
      max_audio_frame_bytes: 0,
      supported_scenes: ['note', 'email'],
      supported_encodings: [],
      refine_available: false,
      translate_available: false,
      spoken_languages: [],
    },
  ],
  [
    'to-do of a moment, and one of none',
    parseListUserTodosResponse,
    {
      todos: [
        { todoId: 'a', sourceMomentId: '12' },
        { todoId: 'b', origin: 1 },
      ],
    },
    {
      items: [
        {
          todo_id: 'a',
          title: '',
          status: 'pending',
          origin: 'user_created',
          source_moment_id: '12',
          etag: '',
        },
        { todo_id: 'b', title: '', status: 'pending', origin: 'suggested', etag: '' },
      ],
      nextPageToken: '',
    },
  ],
  [
    'voice with scores that are no numbers',
    parseListVoiceprintsResponse,
    { voiceprints: [{ featureId: 'v', qualityScore: 'NaN', matchThreshold: 0.6 }] },
    [
      {
        feature_id: 'v',
        display_name: '',
        sample_label: '',
        sample_count: 0,
        quality_score: 0,
        match_threshold: 0.6,
        status: 'active',
        subject: 'unspecified',
      },
    ],
  ],
  [
    'accepted goal, which has a list of its own',
    parseAcceptSuggestionsResponse,
    { accepted: [{ suggestionId: 's', goal: { goalId: 'g' } }], skipped: [{ suggestionId: 't', reason: 4 }] },
    {
      accepted: [{ suggestion_id: 's', created_hotwords: [] }],
      skipped: [{ suggestion_id: 't', reason: 'stale_etag' }],
    },
  ],
])('read: %s', (_, parse, body, record) => {
  // The strict comparison fails on a key that is present but undefined, which the looser toEqual
  // would accept. That makes each record above a check of which keys are left out, too.
  expect(parse(body)).toStrictEqual(record);
});

// Values the client does not handle must vanish without failing the suggestion. Of the three
// producers the multimodal one is dropped and the others keep their order; the evidence loses its
// source 99 but keeps its id; the resolution reason does not show up at all.
test('a suggestion keeps what the client knows of it', () => {
  const body = {
    suggestions: [
      {
        ...proposal,
        producers: [
          'SUGGESTION_PRODUCER_KG',
          'SUGGESTION_PRODUCER_MULTIMODAL',
          'SUGGESTION_PRODUCER_SUMMARY',
        ],
        resolutionReason: 'SUGGESTION_RESOLUTION_REASON_VOICE_MATCH',
        evidence: [{ externalId: '7', source: 99 }],
        voiceprint: { occurrences: [heard], suggestedDisplayName: 'Bo' },
      },
    ],
  };
  // Some values appear although the body never sent them, such as action 'create', a score of 0
  // and the speaker subject 'unspecified'. The occurrence's moment id changes from the string '7'
  // to the number 7.
  expect(parseListSuggestionsResponse(body).items).toStrictEqual([
    {
      suggestion_id: 's',
      kind: 'voiceprint',
      dedupe_key: '',
      score: 0,
      mention_count: 0,
      producers: ['kg', 'summary'],
      evidence: [{ external_id: '7' }],
      etag: '',
      action: 'create',
      voiceprint: {
        suggested_display_name: 'Bo',
        speaker_subject: 'unspecified',
        occurrences: [{ moment_id: 7, speaker_id: 's1', speaking_ms: 0, segment_count: 0 }],
      },
    },
  ]);
});

// The body has one goal inside the profile and another beside it, with different ids, so the
// result reveals which list was read.
test('goals and relations of the profile are the editable ones', () => {
  const profile = parseGetProfileResponse({
    profile: {
      goals: [{ goalId: 'inferred' }],
      factCategories: [{ facts: [{ factId: 'f', temporalMode: 99 }] }],
    },
    goals: [{ goalId: 'g' }],
    profileEtag: 'e',
  });
  // Only the goal beside the profile may appear; 'inferred' must not be merged in.
  expect(profile.goals.map(({ goal_id }) => goal_id)).toEqual(['g']);
  // Mode 99 is not a listed one, so the fact has no temporal_mode key at all, and the strict
  // comparison would notice one set to undefined.
  expect(profile.fact_categories[0]!.facts[0]).toStrictEqual({
    fact_id: 'f',
    title: '',
    content: '',
    evidence: [],
  });
});

// Warnings are reduced to their codes here. The middle one has a message but no code, so it is
// skipped and the result is A and C.
test('a session shows the codes of its warnings', () => {
  const warnings = [{ code: 'A' }, { message: 'b' }, { code: 'C' }];
  const answer = parseGetConferenceSessionResponse({ conference, detail: { session, warnings } });
  // Matching a partial object leaves the other keys unchecked. The summary document and transcript
  // must be null rather than missing.
  expect(answer).toMatchObject({ warnings: ['A', 'C'], summary_document: null, transcript: null });
  // No status was sent, so 'scheduled' is the default for a session.
  expect(answer.session).toMatchObject({ status: 'scheduled', starts_at: iso });
});
