// Every call that the client makes to the service, once: the client sends from this table, and the service is tested
// against it. It knows the wire schema and nothing of the browser, so both sides can load it.
import type { DescMessage } from '@bufbuild/protobuf';
import { EmptySchema } from '@bufbuild/protobuf/wkt';
import * as stream from '../schema/gen/dictation/v1/dictation_pb';
import * as activity from '../schema/gen/parlevo/v1/activity_pb';
import * as admin from '../schema/gen/parlevo/v1/admin_pb';
import * as assetUpload from '../schema/gen/parlevo/v1/asset_upload_pb';
import * as conference from '../schema/gen/parlevo/v1/conference_pb';
import * as dictation from '../schema/gen/parlevo/v1/dictation_pb';
import * as voice from '../schema/gen/parlevo/v1/hotword_voiceprint_pb';
import * as moment from '../schema/gen/parlevo/v1/moment_pb';
import * as momentStream from '../schema/gen/parlevo/v1/moment_stream_pb';
import * as oauth from '../schema/gen/parlevo/v1/oauth_pb';
import * as chat from '../schema/gen/parlevo/v1/profile_chat_pb';
import * as profile from '../schema/gen/parlevo/v1/profile_pb';
import * as realtime from '../schema/gen/parlevo/v1/realtime_transcribe_pb';
import * as recording from '../schema/gen/parlevo/v1/recording_upload_pb';
import * as release from '../schema/gen/parlevo/v1/release_pb';
import * as share from '../schema/gen/parlevo/v1/share_pb';
import * as suggestion from '../schema/gen/parlevo/v1/suggestion_pb';
import * as theme from '../schema/gen/parlevo/v1/theme_pb';
import * as todo from '../schema/gen/parlevo/v1/todo_pb';
import * as user from '../schema/gen/parlevo/v1/user_pb';
import * as capabilities from '../schema/gen/summary/v1/capabilities_pb';
import * as document from '../schema/gen/summary/v1/document_pb';
import * as live from '../schema/gen/summary/v1/realtime_pb';
import * as run from '../schema/gen/summary/v1/run_pb';
import * as transcript from '../schema/gen/summary/v1/transcript_pb';

/**
 * How a request travels beside the ids in its path:
 * - `query`: parameters named like the fields (`page.limit`, a list as one parameter a value)
 * - `messageQuery`: parameters made from the request message, in lowerCamelCase
 * - `plain`: a JSON body written by hand, with the field names of the request message
 * - `message`: the request message as JSON, in lowerCamelCase, defaults left out
 * - `snakeMessage`: the same with the field names of the schema
 */
type RequestForm = 'nothing' | 'query' | 'messageQuery' | 'plain' | 'message' | 'snakeMessage';

/** Relative to the API's base address. A part in braces is an id; its name is that of the field in the request. */
export type CallLine = `${'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'} /${string}`;

/**
 * One row of the tables below. The three type parameters keep the exact call line, form and
 * request schema of a row, so code that takes a row can tell at compile time which ids and which
 * input belong to it. The defaults make a bare `Operation` the widest kind of row: that is what
 * `open` accepts and what a list of mixed rows holds, at the price of the exact types.
 */
export interface Operation<
  Call extends CallLine = CallLine,
  Form extends RequestForm = RequestForm,
  Request extends DescMessage = DescMessage,
> {
  /**
   * Method and path, parted by one space. An id is filled in by the name in its braces, so
   * `/moments/{id}` needs `path: { id: 7 }` and `/summary/runs/{run_id}` needs `run_id`. A verb
   * after a colon, as in `/moments/{id}:process`, is a fixed part of the path. The type checks
   * just the method and the leading slash; a misspelt path compiles and is found by
   * operations.test.ts, which compares the paths with the service's own while ignoring the names
   * of the ids.
   */
  call: Call;
  /**
   * Decides which input the caller prepares, and concerns the request alone, not the answer. It
   * does not follow from the method: several DELETE rows have the form `query` because they carry
   * an etag, and two GET rows for themes and one for activity build their parameters from a
   * message. Changing the form of a row means changing its caller as well, since names and enum
   * values are written differently in a hand-written body and in a message.
   */
  form: Form;
  /**
   * A descriptor that exists at run time and not merely a type, so the same value can give the
   * input its type and turn a message into JSON. Rows that send nothing beside the path name one
   * as well, such as RunRefSchema for getSummaryRun. Two rows may share a schema and even a call:
   * updateProfileGoal and updateProfileGoalState differ in what their callers fill in, not in the
   * table.
   */
  request: Request;
  /** `lines`: one message a line, as they come. `file`: no message at all. */
  answer: DescMessage | { lines: DescMessage } | 'file';
  /** Works without a token, and a stale one does no harm. */
  public: boolean;
  /** How long the client waits, where the usual time is too short; 0: as long as it takes. */
  timeoutMs?: number;
}

/** Fills the rows of one form: call, request, answer, and the time to wait. */
function sentAs<const Form extends RequestForm>(form: Form) {
  // Split into two steps because TypeScript infers either all type arguments of a call or none:
  // the outer function fixes the form, the inner one infers the rest from each row. `const` keeps
  // the literals, so `query('GET /moments', ...)` has the type of exactly that call line and not
  // of any string. Rows start out as not public, so forgetting `open` leaves a call closed. A
  // missing `timeoutMs` stays undefined and means the usual time, which is not the same as 0, the
  // value for no limit.
  return <const Call extends CallLine, Request extends DescMessage>(
    call: Call,
    request: Request,
    answer: Operation['answer'],
    timeoutMs?: number,
  ): Operation<Call, Form, Request> => ({ call, form, request, answer, public: false, timeoutMs });
}

/**
 * For calls that the path says everything about, such as `GET /users/me` or `DELETE
 * /moments/{id}`. The ids still have to be given, and headers may be, as deleteMoment does with
 * the token of a session that is ending. A call that later needs so much as an etag has to move to
 * `query`, as the deletion of goals and relations shows.
 */
const nothing = sentAs('nothing');
/**
 * The caller writes the parameters by hand, in the snake_case of the schema, and reaches into a
 * nested message with a dot: `'page.offset': 50`. Enums go as their wire names, through
 * toWireEnumName. Values that are undefined are left out, so optional filters can be passed on
 * unchecked. The form also suits a DELETE, where `expected_etag` travels in the address because
 * there is no body to hold it.
 */
const query = sentAs('query');
/**
 * For GET calls whose caller hands over a `message` and no `query`. getActivityHeatmap, for
 * instance, takes `start_day` from its own caller, puts it into the message as `startDay`, and the
 * parameter is called `startDay` too. A row changed from here to `query` would need other names in
 * its caller and would send other names to the service, so the two forms cannot be swapped for one
 * another.
 */
const messageQuery = sentAs('messageQuery');
/**
 * The body goes out as the caller wrote it, so the caller answers for the rules of protobuf's
 * JSON: enums by name, 64-bit numbers as decimal strings, as toSourceBody does. In return,
 * defaults stay visible. A new moment with an empty title is sent with `title: ''` and
 * `duration_sec: 0`, where the form `message` would drop both. Keys that are undefined disappear
 * when the body becomes JSON.
 */
const plain = sentAs('plain');
/**
 * The caller fills the request message with camelCase properties and takes enum values from
 * toWireEnum, not from toWireEnumName. Since defaults are left out, a 0 or an empty string cannot
 * be told from a field that was never set. Where that difference matters, the message needs a
 * field that says so, such as the update mask of updateProfileGoalState: progress 0 is missing
 * from the body, but `progress_current` is named in the mask. Ids from the path are often repeated
 * in the message.
 */
const message = sentAs('message');
/**
 * Used for upload calls, all of them in `otherCalls`; the operations of the REST client do without
 * it. The caller still fills a message with camelCase properties, and just the names in the JSON
 * differ: a property `uploadId` would be written `upload_id`. Defaults are left out as with
 * `message`, so the same care is due with 0 and empty strings. Not every upload call has this
 * form: completing and aborting an asset upload are `plain`.
 */
const snakeMessage = sentAs('snakeMessage');

/**
 * Wraps a finished row and returns a copy of the same type, so the literal call and form survive.
 * The mark has to match what the service does: operations.test.ts sends every call without a token
 * and expects exactly the marked ones to get something other than 401. Marking a call here
 * therefore does not open it; the service has to agree. The live channels do not pass through this
 * function and state `public` themselves.
 */
function open<Row extends Operation>(row: Row): Row {
  return { ...row, public: true };
}

/** A picture of a few megabytes over a slow line. */
const avatarTimeoutMs = 60_000;
/** The service answers once the work is accepted, which takes it long while it is busy. */
const processingTimeoutMs = 180_000;
/** The service checks the stored segment before it answers. */
const segmentTimeoutMs = 90_000;
/** The service reads the whole file, hours of audio, before it answers. */
const assetTimeoutMs = 9 * 60_000;

/** The operations of the REST client, under their names there: a line a call. */
// prettier-ignore
export const operations = {
  // Moments and assets
  listMoments: query('GET /moments', moment.ListMomentsRequestSchema, moment.ListMomentsResponseSchema),
  createMoment: plain('POST /moments', moment.CreateMomentRequestSchema, moment.CreateMomentResponseSchema),
  addMomentSource: plain('POST /moments/{id}/sources', moment.AddMomentSourceRequestSchema, moment.AddMomentSourceResponseSchema),
  getMoment: query('GET /moments/{id}', moment.GetMomentRequestSchema, moment.GetMomentResponseSchema),
  updateMoment: plain('PATCH /moments/{id}', moment.UpdateMomentRequestSchema, moment.UpdateMomentResponseSchema),
  deleteMoment: nothing('DELETE /moments/{id}', moment.DeleteMomentRequestSchema, moment.DeleteMomentResponseSchema),
  processMoment: plain('POST /moments/{id}:process', moment.ProcessMomentRequestSchema, run.RunSchema, processingTimeoutMs),
  regenerateMomentSummary: plain('POST /moments/{id}:regenerate', moment.RegenerateMomentSummaryRequestSchema, run.RunSchema, processingTimeoutMs),
  getMomentAssetDownload: nothing('GET /moment-assets/{id}/download-url', moment.GetMomentAssetDownloadURLRequestSchema, moment.GetMomentAssetDownloadURLResponseSchema),

  // Summaries and transcripts
  getSummaryDocument: nothing('GET /summary/documents/{document_id}', document.GetDocumentRequestSchema, document.GetDocumentResponseSchema),
  getSummaryRun: nothing('GET /summary/runs/{run_id}', run.RunRefSchema, run.RunSchema),
  getTranscriptText: query('GET /summary/runs/{run_id}/bundle', run.GetRunBundleRequestSchema, run.GetRunBundleResponseSchema),
  getSummaryCapabilities: nothing('GET /summary/capabilities', capabilities.GetSummaryCapabilitiesRequestSchema, capabilities.SummaryCapabilitiesSchema),
  getRunTranscript: query('GET /summary/runs/{run_id}/transcript', transcript.GetRunTranscriptRequestSchema, transcript.GetRunTranscriptResponseSchema),
  updateRunTranscript: plain('PATCH /summary/runs/{run_id}/transcript', transcript.UpdateRunTranscriptRequestSchema, transcript.UpdateRunTranscriptResponseSchema),

  // Signing in
  getAuthConfig: open(nothing('GET /auth/config', user.GetAuthConfigRequestSchema, user.GetAuthConfigResponseSchema)),
  register: open(plain('POST /auth/email/register', user.RegisterWithEmailRequestSchema, user.RegisterWithEmailResponseSchema)),
  login: open(plain('POST /auth/login', user.LoginRequestSchema, user.LoginResponseSchema)),
  sendEmailCode: open(plain('POST /auth/email/send-code', oauth.SendEmailCodeRequestSchema, oauth.SendEmailCodeResponseSchema)),
  sendSMSCode: open(plain('POST /auth/sms-code', user.SendSMSCodeRequestSchema, user.SendSMSCodeResponseSchema)),
  smsLogin: open(plain('POST /auth/sms-login', user.SMSLoginRequestSchema, user.SMSLoginResponseSchema)),
  wechatLogin: open(plain('POST /auth/oauth/login', oauth.OAuthLoginRequestSchema, oauth.OAuthLoginResponseSchema)),
  bindWechatPhone: open(plain('POST /auth/oauth/complete', oauth.CompleteOAuthLoginRequestSchema, oauth.CompleteOAuthLoginResponseSchema)),
  resetPassword: open(plain('POST /auth/password/reset', oauth.ResetPasswordRequestSchema, oauth.ResetPasswordResponseSchema)),
  logout: open(plain('POST /auth/logout', user.LogoutRequestSchema, user.LogoutResponseSchema)),

  // The signed-in user
  bindEmail: plain('POST /auth/email/bind', oauth.BindEmailRequestSchema, oauth.BindEmailResponseSchema),
  bindPhone: plain('POST /auth/phone/bind', oauth.BindPhoneRequestSchema, oauth.BindPhoneResponseSchema),
  bindWechat: plain('POST /auth/oauth/bind', oauth.BindOAuthIdentityRequestSchema, oauth.BindOAuthIdentityResponseSchema),
  changePassword: plain('POST /auth/password/change', user.ChangePasswordRequestSchema, user.ChangePasswordResponseSchema),
  getMe: nothing('GET /users/me', user.GetMeRequestSchema, user.GetMeResponseSchema),
  updateMe: plain('PATCH /users/me', user.UpdateMeRequestSchema, user.UpdateMeResponseSchema),
  updateMyAvatar: plain('PUT /users/me/avatar', user.UpdateMyAvatarRequestSchema, user.UpdateMyAvatarResponseSchema, avatarTimeoutMs),

  // Shares, feedback, error reports
  createShare: plain('POST /shares', share.CreateShareRequestSchema, share.CreateShareResponseSchema),
  getShare: open(nothing('GET /shares/{token}', share.GetShareRequestSchema, share.GetShareResponseSchema)),
  submitFeedback: plain('POST /feedback', admin.SubmitFeedbackRequestSchema, admin.SubmitFeedbackResponseSchema),
  reportClientError: open(plain('POST /client-errors', admin.ReportClientErrorRequestSchema, admin.ReportClientErrorResponseSchema)),

  // Conferences, for everyone
  listConferences: open(query('GET /conferences', conference.ListConferencesRequestSchema, conference.ListConferencesResponseSchema)),
  getConference: open(nothing('GET /conferences/{slug}', conference.GetConferenceRequestSchema, conference.GetConferenceResponseSchema)),
  listConferenceSessions: open(query('GET /conferences/{slug}/sessions', conference.ListConferenceSessionsRequestSchema, conference.ListConferenceSessionsResponseSchema)),
  getConferenceSession: open(nothing('GET /conferences/{slug}/sessions/{session_id}', conference.GetConferenceSessionRequestSchema, conference.GetConferenceSessionResponseSchema)),

  // Conferences, for their organisers
  listMyConferences: query('GET /organizer/conferences', conference.ListMyConferencesRequestSchema, conference.ListMyConferencesResponseSchema),
  getOrganizerConference: nothing('GET /organizer/conferences/{conference_id}', conference.GetOrganizerConferenceRequestSchema, conference.GetOrganizerConferenceResponseSchema),
  listOrganizerConferenceSessions: query('GET /organizer/conferences/{conference_id}/sessions', conference.ListOrganizerConferenceSessionsRequestSchema, conference.ListOrganizerConferenceSessionsResponseSchema),
  updateConference: message('PUT /organizer/conferences/{conference_id}', conference.UpdateConferenceRequestSchema, conference.ConferenceSchema),
  createConferenceSession: message('POST /organizer/conferences/{conference_id}/sessions', conference.CreateConferenceSessionRequestSchema, conference.ConferenceSessionSchema),
  updateConferenceSession: message('PUT /organizer/conferences/{conference_id}/sessions/{session_id}', conference.UpdateConferenceSessionRequestSchema, conference.ConferenceSessionSchema),
  deleteConferenceSession: query('DELETE /organizer/conferences/{conference_id}/sessions/{session_id}', conference.DeleteConferenceSessionRequestSchema, conference.DeleteConferenceSessionResponseSchema),
  attachSessionMoment: message('POST /organizer/conferences/{conference_id}/sessions/{session_id}:attach-moment', conference.AttachSessionMomentRequestSchema, conference.ConferenceSessionSchema),
  detachSessionMoment: message('POST /organizer/conferences/{conference_id}/sessions/{session_id}:detach-moment', conference.DetachSessionMomentRequestSchema, conference.ConferenceSessionSchema),
  publishConferenceSession: message('POST /organizer/conferences/{conference_id}/sessions/{session_id}:publish', conference.PublishConferenceSessionRequestSchema, conference.ConferenceSessionSchema),

  // Administration
  adminListInviteCodes: query('GET /admin/invites', admin.AdminListInviteCodesRequestSchema, admin.AdminListInviteCodesResponseSchema),
  adminCreateInviteCodes: plain('POST /admin/invites:batchCreate', admin.AdminCreateInviteCodesRequestSchema, admin.AdminCreateInviteCodesResponseSchema),
  adminRevokeInviteCode: plain('POST /admin/invites/{code}:revoke', admin.AdminRevokeInviteCodeRequestSchema, admin.AdminRevokeInviteCodeResponseSchema),
  adminListUsers: query('GET /admin/users', admin.AdminListUsersRequestSchema, admin.AdminListUsersResponseSchema),
  adminExportKGMemoryAudit: query('GET /admin/users/{user_id}/kg-memory-audit', EmptySchema, 'file', 0),
  adminImpersonate: plain('POST /admin/users/{user_id}:impersonate', admin.AdminImpersonateRequestSchema, admin.AdminImpersonateResponseSchema),
  adminListFeedback: query('GET /admin/feedback', admin.AdminListFeedbackRequestSchema, admin.AdminListFeedbackResponseSchema),
  adminUpdateFeedback: plain('POST /admin/feedback/{id}:update', admin.AdminUpdateFeedbackRequestSchema, admin.AdminUpdateFeedbackResponseSchema),
  adminListThemes: messageQuery('GET /admin/themes', theme.AdminListThemesRequestSchema, theme.AdminListThemesResponseSchema),
  adminUpsertTheme: message('PUT /admin/themes/{theme_id}', theme.AdminUpsertThemeRequestSchema, theme.AdminUpsertThemeResponseSchema),
  adminListConferences: query('GET /admin/conferences', conference.AdminListConferencesRequestSchema, conference.AdminListConferencesResponseSchema),
  adminCreateConference: message('POST /admin/conferences', conference.AdminCreateConferenceRequestSchema, conference.AdminCreateConferenceResponseSchema),
  adminUpdateConference: message('POST /admin/conferences/{conference_id}:update', conference.AdminUpdateConferenceRequestSchema, conference.AdminUpdateConferenceResponseSchema),

  // Dictation
  getDictationCapabilities: nothing('GET /dictation/capabilities', dictation.GetDictationCapabilitiesRequestSchema, dictation.DictationCapabilitiesSchema),
  submitDictationFeedback: message('POST /dictation/feedback', dictation.SubmitDictationFeedbackRequestSchema, dictation.SubmitDictationFeedbackResponseSchema),

  // Profile
  getProfile: query('GET /profile', profile.GetProfileRequestSchema, profile.GetProfileResponseSchema),
  listProfileGoals: query('GET /profile/goals', profile.ListProfileGoalsRequestSchema, profile.ListProfileGoalsResponseSchema),
  listProfileRelations: query('GET /profile/relations', profile.ListProfileRelationsRequestSchema, profile.ListProfileRelationsResponseSchema),
  createProfileGoal: message('POST /profile/goals', profile.CreateProfileGoalRequestSchema, profile.ProfileGoalSchema),
  updateProfileGoal: message('PATCH /profile/goals/{goal_id}', profile.UpdateProfileGoalRequestSchema, profile.ProfileGoalSchema),
  updateProfileGoalState: message('PATCH /profile/goals/{goal_id}', profile.UpdateProfileGoalRequestSchema, profile.ProfileGoalSchema),
  deleteProfileGoal: query('DELETE /profile/goals/{goal_id}', profile.DeleteProfileGoalRequestSchema, profile.DeleteProfileGoalResponseSchema),
  createProfileRelation: message('POST /profile/relations', profile.CreateProfileRelationRequestSchema, profile.ProfileRelationSchema),
  updateProfileRelation: message('PUT /profile/relations/{relation_id}', profile.UpdateProfileRelationRequestSchema, profile.ProfileRelationSchema),
  deleteProfileRelation: query('DELETE /profile/relations/{relation_id}', profile.DeleteProfileRelationRequestSchema, profile.DeleteProfileRelationResponseSchema),
  mergeProfileRelations: message('POST /profile/relations:merge', profile.MergeProfileRelationsRequestSchema, profile.MergeProfileRelationsResponseSchema),
  getActivityHeatmap: messageQuery('GET /profile/activity', activity.GetActivityHeatmapRequestSchema, activity.GetActivityHeatmapResponseSchema),
  getConversationComposition: query('GET /profile/conversation-composition', activity.GetConversationCompositionRequestSchema, activity.GetConversationCompositionResponseSchema),

  // Chat over the memory
  chatWithProfileStream: plain('POST /profile/chat:stream', chat.ChatWithProfileRequestSchema, { lines: chat.ChatWithProfileResponseSchema }, 0),
  listChatSessions: query('GET /profile/chat/sessions', chat.ListProfileChatSessionsRequestSchema, chat.ListProfileChatSessionsResponseSchema),
  getChatSessionMessages: query('GET /profile/chat/sessions/{session_id}/messages', chat.GetProfileChatSessionMessagesRequestSchema, chat.GetProfileChatSessionMessagesResponseSchema),
  deleteChatSession: nothing('DELETE /profile/chat/sessions/{session_id}', chat.DeleteProfileChatSessionRequestSchema, chat.DeleteProfileChatSessionResponseSchema),

  // Suggestions and to-dos
  listSuggestions: query('GET /suggestions', suggestion.ListSuggestionsRequestSchema, suggestion.ListSuggestionsResponseSchema),
  getSuggestionEventCursor: nothing('GET /suggestions/events/cursor', suggestion.GetSuggestionEventCursorRequestSchema, suggestion.GetSuggestionEventCursorResponseSchema),
  refreshSuggestions: message('POST /suggestions:refresh', suggestion.RefreshSuggestionsRequestSchema, suggestion.RefreshSuggestionsResponseSchema),
  acceptSuggestions: message('POST /suggestions:accept', suggestion.AcceptSuggestionsRequestSchema, suggestion.AcceptSuggestionsResponseSchema),
  dismissSuggestions: message('POST /suggestions:dismiss', suggestion.DismissSuggestionsRequestSchema, suggestion.DismissSuggestionsResponseSchema),
  listTodos: query('GET /todos', todo.ListUserTodosRequestSchema, todo.ListUserTodosResponseSchema),
  createTodo: message('POST /todos', todo.CreateUserTodoRequestSchema, todo.UserTodoSchema),
  updateTodo: message('PUT /todos/{todo_id}', todo.UpdateUserTodoRequestSchema, todo.UserTodoSchema),
  deleteTodo: query('DELETE /todos/{todo_id}', todo.DeleteUserTodoRequestSchema, todo.DeleteUserTodoResponseSchema),

  // Hotwords, voiceprints, themes
  listHotwords: nothing('GET /users/me/hotwords', voice.ListUserHotwordsRequestSchema, voice.ListUserHotwordsResponseSchema),
  createHotword: message('POST /users/me/hotwords', voice.CreateUserHotwordRequestSchema, voice.CreateUserHotwordResponseSchema),
  updateHotword: message('PUT /users/me/hotwords/{hotword_id}', voice.UpdateUserHotwordRequestSchema, voice.UpdateUserHotwordResponseSchema),
  deleteHotword: query('DELETE /users/me/hotwords/{hotword_id}', voice.DeleteUserHotwordRequestSchema, voice.DeleteUserHotwordResponseSchema),
  listVoiceprints: nothing('GET /voiceprints', voice.ListVoiceprintsRequestSchema, voice.ListVoiceprintsResponseSchema),
  registerVoiceprint: plain('POST /voiceprints', voice.RegisterVoiceprintRequestSchema, voice.RegisterVoiceprintResponseSchema, processingTimeoutMs),
  setVoiceprintSubject: plain('PUT /voiceprints/{feature_id}/subject', voice.SetVoiceprintSubjectRequestSchema, voice.SetVoiceprintSubjectResponseSchema),
  deleteVoiceprint: nothing('DELETE /voiceprints/{feature_id}', voice.DeleteVoiceprintRequestSchema, voice.DeleteVoiceprintResponseSchema),
  listThemes: messageQuery('GET /themes', theme.ListThemesRequestSchema, theme.ListThemesResponseSchema),
  updateThemeSettings: message('PATCH /themes/settings', theme.UpdateMyThemeSettingsRequestSchema, theme.UpdateMyThemeSettingsResponseSchema),
};

/**
 * The union of the names in `operations`, such as 'listMoments' or 'getMe'; it grows with each new
 * row. Names from `otherCalls` and `channels` are not part of it, so 'refreshTokens' is no
 * OperationName. It works because the table has no type annotation of its own: declared as a
 * Record with string keys, it would reduce this type to string and lose the exact type of every
 * row.
 */
export type OperationName = keyof typeof operations;

/** Calls that other parts of the client make themselves, such as uploads: a line a call. */
// prettier-ignore
export const otherCalls = {
  refreshTokens: open(plain('POST /auth/refresh', user.RefreshRequestSchema, user.RefreshResponseSchema)),

  initiateAssetUpload: snakeMessage('POST /moment-assets/uploads:initiate', assetUpload.InitiateDirectAssetUploadRequestSchema, assetUpload.InitiateDirectAssetUploadResponseSchema),
  completeAssetUpload: plain('POST /moment-assets/uploads/{upload_id}:complete', assetUpload.CompleteDirectAssetUploadRequestSchema, assetUpload.CompleteDirectAssetUploadResponseSchema, assetTimeoutMs),
  abortAssetUpload: plain('POST /moment-assets/uploads/{upload_id}:abort', assetUpload.AbortDirectAssetUploadRequestSchema, assetUpload.AbortDirectAssetUploadResponseSchema),

  initiateRecordingUpload: snakeMessage('POST /recording-uploads', recording.InitiateRecordingUploadRequestSchema, recording.InitiateRecordingUploadResponseSchema),
  getRecordingUpload: nothing('GET /recording-uploads/{recording_upload_id}', recording.GetRecordingUploadRequestSchema, recording.GetRecordingUploadResponseSchema),
  initiateRecordingSegment: snakeMessage('POST /recording-uploads/{recording_upload_id}/segments:initiate', recording.InitiateRecordingSegmentUploadRequestSchema, recording.InitiateRecordingSegmentUploadResponseSchema),
  completeRecordingSegment: snakeMessage('POST /recording-uploads/{recording_upload_id}/segments/{sequence}:complete', recording.CompleteRecordingSegmentUploadRequestSchema, recording.CompleteRecordingSegmentUploadResponseSchema, segmentTimeoutMs),
  finalizeRecordingUpload: snakeMessage('POST /recording-uploads/{recording_upload_id}:finalize', recording.FinalizeRecordingUploadRequestSchema, recording.FinalizeRecordingUploadResponseSchema),
  abortRecordingUpload: snakeMessage('POST /recording-uploads/{recording_upload_id}:abort', recording.AbortRecordingUploadRequestSchema, recording.AbortRecordingUploadResponseSchema),

  getLatestRelease: open(query('GET /app/releases/latest', release.GetLatestAppReleaseRequestSchema, release.GetLatestAppReleaseResponseSchema)),
};

/** The live channels. Their frames are binary messages. */
export const channels = {
  realtimeTranscribe: {
    path: '/ws/realtime/transcribe',
    sends: realtime.StreamRealtimeTranscribeRequestSchema,
    receives: realtime.StreamRealtimeTranscribeResponseSchema,
    public: false,
  },
  momentStream: {
    path: '/ws/moments/{id}/stream',
    sends: momentStream.StreamMomentRequestSchema,
    receives: momentStream.StreamMomentResponseSchema,
    public: false,
  },
  dictation: {
    path: '/ws/dictation',
    sends: stream.StreamDictationRequestSchema,
    receives: stream.StreamDictationResponseSchema,
    public: false,
  },
  suggestionEvents: {
    path: '/ws/suggestions/events',
    sends: suggestion.StreamSuggestionEventsRequestSchema,
    receives: suggestion.SuggestionEventSchema,
    public: false,
  },
  conferenceSessionEvents: {
    path: '/ws/conferences/{slug}/sessions/{session_id}/events',
    sends: conference.StreamConferenceSessionEventsRequestSchema,
    receives: live.RealtimeEventSchema,
    public: true,
  },
} satisfies Record<string, { path: string; sends: DescMessage; receives: DescMessage; public: boolean }>;
