// Reads the sample data as the client does: every record has to be sound, and everything has to be there.
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import {
  parseGetActivityHeatmapResponse,
  parseGetConversationCompositionResponse,
} from '../../src/api/convert/activity';
import {
  parseAdminListFeedbackResponse,
  parseAdminListInviteCodesResponse,
} from '../../src/api/convert/admin';
import {
  parseGetProfileChatSessionMessagesResponse,
  parseListProfileChatSessionsResponse,
} from '../../src/api/convert/chat';
import {
  parseGetConferenceResponse,
  parseGetConferenceSessionResponse,
  parseGetOrganizerConferenceResponse,
  parseListConferenceSessionsResponse,
} from '../../src/api/convert/conference';
import { parseListUserHotwordsResponse } from '../../src/api/convert/hotword';
import { parseGetMomentResponse, parseListMomentsResponse } from '../../src/api/convert/moment';
import { parseGetProfileResponse } from '../../src/api/convert/profile';
import { parseGetShareResponse } from '../../src/api/convert/share';
import {
  parseAcceptSuggestionsResponse,
  parseListSuggestionsResponse,
} from '../../src/api/convert/suggestion';
import { parseSummaryCapabilities } from '../../src/api/convert/summaryRun';
import { parseListUserTodosResponse } from '../../src/api/convert/todo';
import { parseGetRunTranscriptResponse } from '../../src/api/convert/transcript';
import type { SourceReferenceRecord } from '../../src/api/records/summaryDocument';
import { startLanguage } from '../../src/core/language/i18n';
import { startTestService, type SignedIn, type TestService } from '../testing';
import { fillWithSampleData, samplePhone, type SampleData } from './demo';

/**
 * Exact for the days in UTC that are reckoned with below, as UTC has no summer time.
 */
const dayMs = 24 * 60 * 60 * 1000;

/**
 * All tests share this service and its data, and some of them change it: one accepts suggestions,
 * the last one moves on to the next day. Their order therefore matters.
 */
let service: TestService;
/** Had the data folder before, and administers it. */
let owner: SignedIn;
/**
 * The owner's account as it was before the sample data came, to be compared with later.
 */
let ownerBefore: object;
/**
 * Signs in only after the filling. An account that already has the sample phone number makes
 * fillWithSampleData take the data for present and fill in nothing.
 */
let user: SignedIn;
/**
 * The ids, slugs and links that the filling returns; the tests build their addresses from them.
 */
let data: SampleData;

// The order counts: the owner's account has to be there before the sample one, since the first
// administrator is the one in whose name the administration is filled. The filling returns
// undefined only where the sample account exists already, which can't be so in a new service.
beforeAll(async () => {
  vi.stubGlobal('document', { documentElement: {} });
  await startLanguage('en');
  service = await startTestService();
  owner = await service.signIn();
  ownerBefore = (await service.call('GET /users/me', undefined, owner.accessToken)).body;
  data = (await fillWithSampleData(service))!;
  user = await service.signIn(samplePhone);
});
afterAll(() => service.close());

/**
 * Reads as the sample user unless another account is passed in, such as the owner for the
 * administration. The address is the message of the check, so a failure tells which request it
 * was. The result is unknown on purpose of type: a test has to put it through one of the client's
 * parsers or cast it.
 */
async function read(address: `/${string}`, { accessToken } = user): Promise<unknown> {
  const { status, body } = await service.call(`GET ${address}`, undefined, accessToken);
  expect(status, address).toBe(200);
  return body;
}

/**
 * Two pages of a hundred are read, and together they have to reach the total: 130 moments would
 * come as 100 and 30. With more than 200 the check fails here, instead of the tests going on with
 * a part of the list.
 */
async function allMoments() {
  const { moments, total } = parseListMomentsResponse(await read('/moments?page.limit=100'));
  const rest = parseListMomentsResponse(await read('/moments?page.limit=100&page.offset=100'));
  expect(moments.length + rest.moments.length).toBe(total);
  return [...moments, ...rest.moments];
}

/**
 * The different values that occur, each once and sorted as text, so that a test doesn't depend on
 * the order of the records: done, failed, done becomes done, failed. Expected lists have to be in
 * alphabetical order.
 */
const valuesOf = <Item, Value>(items: readonly Item[], value: (item: Item) => Value) =>
  [...new Set(items.map(value))].sort();

/**
 * The same parameter is repeated for each part, joined as `includes=…&includes=…`.
 */
const includes = ['DOCUMENT', 'EDITABLE_TRANSCRIPT', 'TRANSCRIPT', 'RECORDING_URL']
  .map((part) => `includes=MOMENT_INCLUDE_${part}`)
  .join('&');

test('moments of every type and status, over the last months', async () => {
  const moments = await allMoments();
  expect(valuesOf(moments, ({ type }) => type)).toEqual([
    'conversation',
    'feed',
    'file',
    'image',
    'link',
    'note',
    'reflection',
  ]);
  expect(valuesOf(moments, ({ status }) => status)).toEqual([
    'done',
    'failed',
    'pending',
    'processing',
    'uploaded',
  ]);
  // The UTC date of so many days ago as YYYY-MM-DD, which is why the requests below ask for UTC as
  // well.
  const dayOf = (days: number) => new Date(Date.now() - days * dayMs).toISOString().slice(0, 10);
  const heatmap = parseGetActivityHeatmapResponse(
    await read(`/profile/activity?startDay=${dayOf(180)}&endDay=${dayOf(0)}&timeZone=UTC`),
  );
  expect(heatmap.days.length).toBeGreaterThan(60);
  // No month is longer than 31 days, so this is an earlier month than the current one, whatever
  // today is. From 31 March it leads to February, from 1 March to January.
  const month = dayOf(31).slice(0, 7);
  const composition = parseGetConversationCompositionResponse(
    await read(`/profile/conversation-composition?month=${month}&time_zone=UTC`),
  );
  // If there is no composition, the value is undefined, and the comparison fails as well.
  expect(composition?.function_shares.length).toBeGreaterThan(3);
});

test('minutes with a section of every kind, and those that the service writes, with the sound to them', async () => {
  const example = parseGetMomentResponse(await read(`/moments/${data.moments.everySection}?${includes}`));
  expect(valuesOf(example.detail.summary_document!.sections, ({ kind }) => kind)).toHaveLength(19);

  const { detail } = parseGetMomentResponse(await read(`/moments/${data.moments.workshop}?${includes}`));

  // By id, because a source in the minutes names the segment that it quotes.
  const said = new Map(detail.editable_transcript!.segments.map((segment) => [segment.segment_id, segment]));
  const sources = sourcesIn(detail.summary_document);
  // Without a lower limit, the loop below would pass for minutes that have no sources at all.
  expect(sources.length).toBeGreaterThan(40);
  // A source has to point into the transcript, and its text has to stand in that very segment. A
  // locator of another kind gives false and an unknown segment gives undefined; neither can
  // contain the text, so both fail.
  for (const { locator, text } of sources)
    expect(locator?.kind === 'transcript' && said.get(locator.segment_id)?.text).toContain(text);

  // Asks for the first four bytes, as a range includes its end. The status 206 shows that the
  // service answers with a part, which players need for jumping, and RIFF is how a WAV file
  // begins.
  const sound = await fetch(detail.recording!.download_url, { headers: { range: 'bytes=0-3' } });
  expect([sound.status, await sound.text()]).toEqual([206, 'RIFF']);
});

/**
 * Walks through the whole document, whatever the kinds of its sections, and collects each object
 * that has a locator. Such an object is taken as it is and not searched further. Null needs its
 * own check, since its type is 'object' too; texts and numbers yield nothing.
 */
function sourcesIn(value: unknown): SourceReferenceRecord[] {
  if (Array.isArray(value)) return value.flatMap(sourcesIn);
  if (typeof value !== 'object' || value === null) return [];
  if ('locator' in value) return [value as SourceReferenceRecord];
  return Object.values(value).flatMap(sourcesIn);
}

test('a transcript of more than one page', async () => {
  const { max_transcript_segments_per_page: page } = parseSummaryCapabilities(
    await read('/summary/capabilities'),
  );
  const { detail } = parseGetMomentResponse(await read(`/moments/${data.moments.survey}?${includes}`));
  // The moment brings exactly one full page of its transcript; what follows has to be fetched from
  // the run.
  expect(detail.editable_transcript!.segments).toHaveLength(page!);
  const run = detail.moment.summary_run_id;
  // Cast instead of parsed, to take the token for the next page straight from the answer.
  const first = (await read(`/summary/runs/${run}/transcript`)) as { pageInfo: { nextPageToken: string } };
  const { nextPageToken } = first.pageInfo;
  const second = await read(`/summary/runs/${run}/transcript?page.page_token=${nextPageToken}`);
  expect(parseGetRunTranscriptResponse(second).segments.length).toBeGreaterThan(0);
});

test('suggestions of every kind, and a memory that knows the user', async () => {
  const suggestions = parseListSuggestionsResponse(await read('/suggestions?page.limit=100')).items;
  expect(valuesOf(suggestions, ({ kind }) => kind)).toEqual([
    'profile_goal',
    'profile_relation',
    'user_hotword',
    'user_todo',
    'voiceprint',
  ]);
  expect(valuesOf(suggestions, ({ action }) => action)).toEqual(['create', 'merge_into_resource']);
  // A map keeps the last entry for a key, so one suggestion of each kind is left, five in all.
  // Each goes with the etag it was listed with, as the version that the acceptance expects.
  const items = [...new Map(suggestions.map((suggestion) => [suggestion.kind, suggestion])).values()].map(
    ({ suggestion_id, etag }) => ({ suggestionId: suggestion_id, expectedEtag: etag }),
  );
  // Comes before the lists below are read, so they already include what has been accepted here.
  const answer = await service.call('POST /suggestions:accept', { items }, user.accessToken);
  // Nothing skipped means that a suggestion of each kind could really be accepted.
  expect(parseAcceptSuggestionsResponse(answer.body).skipped).toEqual([]);

  const todos = parseListUserTodosResponse(await read('/todos')).items;
  expect(valuesOf(todos, ({ status }) => status)).toHaveLength(4);
  expect(valuesOf(todos, ({ origin }) => origin)).toHaveLength(2);
  const profile = parseGetProfileResponse(await read('/profile'));
  expect(valuesOf(profile.goals, ({ status }) => status)).toEqual(['active', 'completed', 'paused']);
  expect(profile.relations.length).toBeGreaterThan(5);
  expect(profile.fact_categories.length).toBeGreaterThan(3);
  expect(profile.thought_groups.length).toBeGreaterThan(1);
  expect(parseListUserHotwordsResponse(await read('/users/me/hotwords')).length).toBeGreaterThan(5);

  const [chat] = parseListProfileChatSessionsResponse(await read('/profile/chat/sessions')).sessions;
  const messages = await read(`/profile/chat/sessions/${chat!.session_id}/messages`);
  // The last message of the first chat has to name what its answer rests on.
  expect(parseGetProfileChatSessionMessagesResponse(messages).messages.at(-1)!.references).not.toEqual([]);
});

test('a conference around today, with more sessions than a page', async () => {
  const { slug, conferenceId, liveSessionId } = data.conference;
  const first = parseGetConferenceResponse(await read(`/conferences/${slug}`));
  const second = parseListConferenceSessionsResponse(
    await read(`/conferences/${slug}/sessions?page.page_token=${first.sessions_next_page_token}`),
  );
  // The first page comes with the conference itself, the second from the list of sessions.
  // Together they have to give the announced number, so a third page would make this fail.
  const sessions = [...first.sessions, ...second.items];
  expect(second.items.length).toBeGreaterThan(0);
  expect(sessions).toHaveLength(first.conference.session_count);
  const startOf = ({ starts_at }: { starts_at: string }) => Date.parse(starts_at);
  // The earliest start lies in the past and the latest in the future: the conference is under way
  // at the time of the test.
  expect(Math.min(...sessions.map(startOf))).toBeLessThan(Date.now());
  expect(Math.max(...sessions.map(startOf))).toBeGreaterThan(Date.now());
  expect(valuesOf(sessions, ({ room }) => room).length).toBeGreaterThan(2);
  // Compares the whole list, so a second live session would fail just as a missing one would.
  expect(sessions.filter(({ live }) => live).map(({ session_id }) => session_id)).toEqual([liveSessionId]);

  // The live session is left out, whether it has minutes or not; the last test looks at it once it
  // is over.
  const recorded = sessions.filter(({ has_minutes, live }) => has_minutes && !live);
  expect(recorded).toHaveLength(3);
  const detail = parseGetConferenceSessionResponse(
    await read(`/conferences/${slug}/sessions/${recorded[0]!.session_id}`),
  );
  expect(detail.summary_document?.sections).not.toEqual([]);
  expect(detail.speaker_bindings).not.toEqual([]);

  const own = parseGetOrganizerConferenceResponse(await read(`/organizer/conferences/${conferenceId}`));
  // The organizer's count is higher than the public one, so there has to be at least one session
  // that visitors aren't told of.
  expect(own.conference.session_count).toBeGreaterThan(first.conference.session_count);
});

test('something to do for the administration, and links to share', async () => {
  const { items } = parseAdminListFeedbackResponse(await read('/admin/feedback', owner));
  expect(valuesOf(items, ({ status }) => status)).toHaveLength(4);
  const { codes } = parseAdminListInviteCodesResponse(await read('/admin/invites', owner));
  // The used code and the revoked one may be two different codes.
  expect(codes.some(({ used_at }) => used_at) && codes.some(({ revoked_at }) => revoked_at)).toBe(true);

  const share = parseGetShareResponse(await read(`/shares/${data.shares.valid}`));
  expect(share.summary_document?.sections).not.toEqual([]);
  expect((await service.call(`GET /shares/${data.shares.expired}`)).status).toBe(404);
});

test('whoever uses the folder already notices nothing, and a second time changes nothing', async () => {
  const { accessToken } = owner;
  // Each field from before has to be unchanged; a field that is new in the answer would not
  // matter.
  expect(await service.call('GET /users/me', undefined, accessToken)).toMatchObject({ body: ownerBefore });
  // For an account without moments the field is absent, rather than an empty list.
  expect((await service.call('GET /moments', undefined, accessToken)).body.moments).toBeUndefined();
  // The sample account came second, so it must not have become an administrator.
  expect((await service.call('GET /admin/users', undefined, user.accessToken)).status).toBe(403);

  const { total } = parseListMomentsResponse(await read('/moments'));
  // The second run finds the account by its phone number and returns undefined. The total before
  // and after shows that no moment was added.
  expect(await fillWithSampleData(service)).toBeUndefined();
  expect(parseListMomentsResponse(await read('/moments')).total).toBe(total);
});

test('the next day, what was live is over and has its minutes', async () => {
  // Only the time passed in is a day later; the account is known, so this run ends what is over
  // and fills in nothing new.
  await fillWithSampleData(service, new Date(Date.now() + dayMs));
  const waiting = async () => (await allMoments()).filter(({ status }) => /pending|processing/.test(status));
  // Minutes may still be in the making when the call returns, so the list is read again until no
  // moment waits. Those that failed or are merely uploaded don't count as waiting.
  await expect.poll(waiting).toEqual([]);
  const { slug, liveSessionId } = data.conference;
  const { session, summary_document } = parseGetConferenceSessionResponse(
    await read(`/conferences/${slug}/sessions/${liveSessionId}`),
  );
  expect(session).toMatchObject({ live: false, has_minutes: true });
  expect(summary_document?.sections).not.toEqual([]);
});
