/*
 * Calls the conference API of a running service as a visitor, an organiser, an administrator and a
 * stranger, and checks what each gets back. One service serves the whole file and closes at the
 * end, so conferences pile up from test to test: the first test counts on an empty public list,
 * and the one about the order filters out what others left. Changes send the etag of the copy they
 * start from, so later steps need the answer of earlier ones. For old data, finished minutes and
 * relayed events, the tests go past the API to the database or the service's areas.
 */
import { create, toBinary } from '@bufbuild/protobuf';
import { afterAll, expect, test } from 'vitest';
import { SpeakerSubject } from '../../src/schema/gen/common/v1/common_pb';
import { ConferenceSchema } from '../../src/schema/gen/parlevo/v1/conference_pb';
import { SummarizeDocumentSchema } from '../../src/schema/gen/summary/v1/document_pb';
import { RunStatus } from '../../src/schema/gen/summary/v1/run_pb';
import { TranscriptSegmentSchema } from '../../src/schema/gen/summary/v1/transcript_pb';
import { startTestService, type SignedIn } from '../testing';
import { createOrganiser } from './testing';

const service = await startTestService();
const { administrator, organiser, addConference, publish, addSession, addMoment, publicSession } =
  await createOrganiser(() => service);
/**
 * Signed in like the organiser, but without a conference until an administrator hands one over.
 */
const stranger = await service.signIn();
afterAll(() => service.close());

test('visitors see nothing before both the conference and the session are published', async () => {
  const draft = await addConference({ published: false });
  const session = await addSession(draft.id, { published: false });
  const { slug, id } = draft;
  const { sessionId } = session;
  // The four ways to ask for it: the conference by slug and by number, its sessions, and the one
  // session. The results below keep this order.
  const statuses = async () =>
    Promise.all(
      [
        `GET /conferences/${slug}` as const,
        `GET /conferences/${id}` as const,
        `GET /conferences/${slug}/sessions` as const,
        `GET /conferences/${slug}/sessions/${sessionId}` as const,
      ].map(async (call) => (await service.call(call)).status),
    );
  expect(await statuses()).toEqual([404, 404, 404, 404]);
  // An empty list or a zero count is left out of the JSON, so a missing field is read as empty
  // here and further down.
  expect((await service.call('GET /conferences')).body.conferences ?? []).toEqual([]);

  await publish(id, draft);
  // The conference and its list are open now, while the session is still hidden by its own
  // setting.
  expect(await statuses()).toEqual([200, 200, 200, 404]);
  expect((await service.call('GET /conferences')).body.conferences).toMatchObject([{ slug }]);

  const path = `/organizer/conferences/${id}/sessions/${sessionId}` as const;
  const change = { published: true, expectedEtag: session.etag };
  const { body: published } = await service.call(`POST ${path}:publish`, change, organiser.accessToken);
  expect(await statuses()).toEqual([200, 200, 200, 200]);

  // The copy dates from before the session was published, but the etag has to come from the answer
  // to that call, which replaced the first one.
  const cancelled = { ...session, status: 'CONFERENCE_SESSION_STATUS_CANCELLED' };
  await service.call(
    `PUT ${path}`,
    { session: cancelled, expectedEtag: published.etag },
    organiser.accessToken,
  );
  expect(await statuses()).toEqual([200, 200, 200, 404]);
  // The count and the list have to agree with the 404 above: a cancelled session is neither
  // counted nor listed.
  const { conference, sessions } = (await service.call(`GET /conferences/${slug}`)).body;
  expect([conference.sessionCount ?? 0, sessions.sessions ?? []]).toEqual([0, []]);
});

test('a conference belongs to its organiser until an administrator hands it on', async () => {
  const conference = await addConference();
  const session = await addSession(conference.id);
  const own = `/organizer/conferences/${conference.id}` as const;
  const answer = async (user: SignedIn) =>
    (await service.call(`GET ${own}`, undefined, user.accessToken)).status;
  // The administrator gets 404 as well: this address goes by who organises the conference, not by
  // role.
  expect([await answer(organiser), await answer(stranger), await answer(administrator)]).toEqual([
    200, 404, 404,
  ]);
  // The etags sent here are current ones, so a refusal can't be put down to an outdated copy.
  const attempts = [
    [`PUT ${own}`, { name: 'Mine', expectedEtag: conference.etag }],
    [`POST ${own}/sessions`, { session }],
    [`PUT ${own}/sessions/${session.sessionId}`, { session, expectedEtag: session.etag }],
    [`DELETE ${own}/sessions/${session.sessionId}?expected_etag=${session.etag}`],
    [`POST ${own}/sessions/${session.sessionId}:publish`, { expectedEtag: session.etag }],
    [`POST ${own}/sessions/${session.sessionId}:detach-moment`, {}],
  ] as const;
  // The call is passed as the message of the assertion, so a failure names the attempt that got
  // through.
  for (const [call, body] of attempts)
    expect((await service.call(call, body, stranger.accessToken)).status, call).toBe(404);

  const handOn = `POST /admin/conferences/${conference.id}:update` as const;
  // Sends the whole conference along with its new organiser, since fields that are left out of a
  // change end up empty.
  const change = { ...conference, organizerUserId: stranger.userId, expectedEtag: conference.etag };
  expect((await service.call(handOn, change, organiser.accessToken)).status).toBe(403);
  const { body } = await service.call(handOn, change, administrator.accessToken);
  expect(body.conference).toMatchObject({
    organizerUserId: String(stranger.userId),
    conference: { slug: conference.slug, status: 'CONFERENCE_STATUS_PUBLISHED' },
  });
  // The right moves over completely: the former organiser now gets the 404 that the stranger got
  // before.
  expect([await answer(organiser), await answer(stranger)]).toEqual([404, 200]);
});

test('an address is one that a browser finds the conference under', async () => {
  const taken = (await addConference()).slug;
  const create = (slug: string) =>
    service.call(
      'POST /admin/conferences',
      { slug, name: 'Sync', organizerUserId: organiser.userId },
      administrator.accessToken,
    );
  // Digits alone would be read as a conference number, and capitals would miss, as a lookup lowers
  // what the visitor typed. The last one has the right form and is refused all the same.
  for (const slug of ['', 'Weekly', '2026', 'a--b', '-a', 'a-', 'a b', 'a/b', '会议', 'parlevo-demo'])
    expect((await create(slug)).body.code, slug).toBe('CONFERENCE_SLUG_INVALID');
  expect((await create(taken)).body.code).toBe('CONFERENCE_SLUG_TAKEN');
  // Digits may lead as long as there is a letter somewhere.
  expect((await create('2026-summit')).status).toBe(200);
});

test('nobody reads the phone number or the email address of an organiser', async () => {
  // The slug can stay the same for all four calls, because a refused conference isn't stored and
  // so doesn't take it.
  const add = (organizerDisplayName: string) =>
    service.call(
      'POST /admin/conferences',
      { slug: 'by-phone', name: 'Sync', organizerUserId: organiser.userId, organizerDisplayName },
      administrator.accessToken,
    );
  for (const address of ['13912345678', '+49 (30) 123-456', 'mei@example.com'])
    expect((await add(address)).body.code, address).toBe('CONFERENCE_ORGANIZER_NAME_PRIVATE');
  // A name with digits in it is no phone number: the year has to pass.
  const { conference } = (await add('Tide Lab 2026')).body.conference;
  expect(conference.organizerDisplayName).toBe('Tide Lab 2026');

  // As it was stored when the form still proposed it.
  const stored = create(ConferenceSchema, { name: 'Sync', organizerDisplayName: '13912345678' });
  // Written straight into the row, since the API has just been shown to refuse such a name.
  service.database
    .prepare('UPDATE conferences SET details = ? WHERE id = ?')
    .run(toBinary(ConferenceSchema, stored), conference.conferenceId);
  const path = `/organizer/conferences/${conference.conferenceId}` as const;
  const { body: own } = await service.call(`GET ${path}`, undefined, organiser.accessToken);
  await publish(conference.conferenceId, own.conference);
  const { body } = await service.call('GET /conferences/by-phone');
  // Shows that the conference is still served, so the missing number below isn't due to a missing
  // answer.
  expect(body.conference).toMatchObject({ name: 'Sync' });
  // Searches the whole answer, so the number can't come out through some other field either.
  expect(JSON.stringify(body)).not.toContain('13912345678');
});

test('a change made on an outdated copy is refused, and a sound one replaces everything', async () => {
  const conference = await addConference({ description: 'Every Monday', location: 'Hall 1' });
  const path = `PUT /organizer/conferences/${conference.id}` as const;
  // Leaves out the slug, the description and the location, to see what becomes of each.
  const change = { name: 'Sync', status: 'CONFERENCE_STATUS_PUBLISHED', expectedEtag: conference.etag };
  const { body } = await service.call(path, change, organiser.accessToken);
  // The slug survives although the change doesn't name it; the description and the location,
  // checked next, are gone.
  expect(body).toMatchObject({ name: 'Sync', slug: conference.slug });
  expect([body.description, body.location]).toEqual([undefined, undefined]);
  // The very same request fails the second time, because the first one gave the conference a new
  // etag.
  expect((await service.call(path, change, organiser.accessToken)).body.code).toBe(
    'CONFERENCE_ETAG_MISMATCH',
  );

  const session = await addSession(conference.id, { room: 'Blue', speakers: [{ name: 'Mei' }] });
  const own = `/organizer/conferences/${conference.id}/sessions/${session.sessionId}` as const;
  // Has neither room nor speakers, so both have to be gone from the answer.
  const replacement = {
    session: { title: 'Ebb', startsAt: '2026-03-02T09:00:00Z' },
    expectedEtag: session.etag,
  };
  const { body: replaced } = await service.call(`PUT ${own}`, replacement, organiser.accessToken);
  // Still published, though the replacement doesn't say so: that setting isn't emptied with the
  // rest.
  expect(replaced).toMatchObject({ title: 'Ebb', published: true });
  expect([replaced.room, replaced.speakers]).toEqual([undefined, undefined]);
  // Both calls carry the etag from before the replacement, and publishing has to refuse it just as
  // replacing does.
  for (const call of [`PUT ${own}`, `POST ${own}:publish`] as const)
    expect((await service.call(call, replacement, organiser.accessToken)).body.code).toBe(
      'CONFERENCE_SESSION_ETAG_MISMATCH',
    );
  const remove = async (etag: string) =>
    (await service.call(`DELETE ${own}?expected_etag=${etag}`, undefined, organiser.accessToken)).status;
  // The three calls run one after another: the outdated etag is refused, the current one deletes,
  // and then there is nothing left to delete.
  expect([await remove(session.etag), await remove(replaced.etag), await remove(replaced.etag)]).toEqual([
    409, 200, 404,
  ]);
});

test('a session that was saved twice from one form is there once', async () => {
  const { id } = await addConference();
  // The fixed key marks these calls as coming from one form.
  const save = (session: object) =>
    service.call(
      `POST /organizer/conferences/${id}/sessions`,
      { session, idempotencyKey: 'one form' },
      organiser.accessToken,
    );
  const session = { title: 'Tides', startsAt: '2026-03-01T09:00:00Z' };
  const first = await save(session);
  // The repeated call answers with the first session, its id included, and doesn't add a second.
  expect((await save(session)).body).toEqual(first.body);
  expect((await save({ ...session, title: 'Ebb' })).status).toBe(409);
  // This has no start and would get 400 without the key, as below. With a key that is already
  // used, the conflict is found first.
  expect((await save({ title: 'No start' })).status).toBe(409);
  // Sent without a key, so the content itself is judged: no start, a blank title, and an end at
  // 08:00 for a start at 09:00.
  const refused = [
    { title: 'No start' },
    { ...session, title: ' ' },
    { ...session, endsAt: '2026-03-01T08:00:00Z' },
  ];
  for (const session of refused) {
    const { status } = await service.call(
      `POST /organizer/conferences/${id}/sessions`,
      { session },
      organiser.accessToken,
    );
    expect(status).toBe(400);
  }
});

test('a long schedule comes page by page in the order of its times', async () => {
  const { id, slug } = await addConference();
  // As 7 and 60 share no divisor, 120 steps hit each minute twice and out of order: 0, 7, 14 and
  // so on to 56, then 3. Index 0 and index 60 both start at 09:00.
  const minutes = Array.from({ length: 120 }, (_, index) => (index * 7) % 60);
  // Every tenth session stays unpublished, 12 of the 120, which leaves 108 for visitors.
  for (const [index, minute] of minutes.entries())
    await addSession(id, {
      title: String(index),
      startsAt: `2026-03-01T09:${String(minute).padStart(2, '0')}:00Z`,
      published: index % 10 !== 0,
    });
  // Follows the page tokens to the end. An empty token asks for the first page, and an answer
  // without one ends the loop, so 120 sessions take pages of 50, 50 and 20.
  async function all(path: `/${string}`, accessToken?: string) {
    const found: { title: string; startsAt: string }[] = [];
    let token = '';
    do {
      const { body } = await service.call(
        `GET ${path}?page.limit=50&page.page_token=${token}`,
        undefined,
        accessToken,
      );
      found.push(...body.sessions.sessions);
      token = body.sessions.pageInfo.nextPageToken ?? '';
    } while (token);
    return found;
  }
  const visible = await all(`/conferences/${slug}/sessions`);
  const everything = await all(`/organizer/conferences/${id}/sessions`, organiser.accessToken);
  expect([visible.length, everything.length]).toEqual([108, 120]);
  // As many different titles as sessions: none came twice and none was lost between two pages,
  // although starts are shared.
  expect(new Set(everything.map(({ title }) => title)).size).toBe(120);
  for (const sessions of [visible, everything]) {
    // Times written in one format sort as text the way they sort as times, so a plain sort will
    // do. Sessions with equal starts may stand either way round.
    const starts = sessions.map(({ startsAt }) => startsAt);
    expect(starts).toEqual([...starts].sort());
  }
  expect((await service.call(`GET /conferences/${slug}`)).body.conference.sessionCount).toBe(108);
});

test('a schedule is sent again only when something in it has changed', async () => {
  const { id, slug } = await addConference();
  const session = await addSession(id);
  const momentId = await addMoment();
  let etag = '';
  // Sends the etag of the previous answer and keeps the new one, as a browser does with its cache.
  // It uses fetch directly to set the header and see the bare status.
  const read = async () => {
    const answer = await fetch(`${service.origin}/api/v1/conferences/${slug}`, {
      headers: { 'if-none-match': etag },
    });
    etag = answer.headers.get('etag') ?? '';
    return answer.status;
  };
  const { relay } = service.areas.conferences;
  // The order matters: the relayed events concern the moment that the step before them attaches.
  // The first entry changes nothing, since the first read has no etag to match yet.
  const changes = [
    () => {},
    () => addSession(id),
    () =>
      service.call(
        `POST /organizer/conferences/${id}/sessions/${session.sessionId}:attach-moment`,
        { momentId },
        organiser.accessToken,
      ),
    () => relay(Number(momentId), { case: 'sessionStarted', value: {} }),
    () => relay(Number(momentId), { case: 'sessionCompleted', value: {} }),
  ];
  for (const change of changes) {
    await change();
    // The first read after a change has to bring the schedule anew, the second has to find it
    // unchanged.
    expect([await read(), await read()]).toEqual([200, 304]);
  }
});

test('the next conference comes first, and what is over comes last', async () => {
  const inDays = (days: number) => new Date(Date.now() + days * 24 * 60 * 60 * 1000).toISOString();
  const add = async (name: string, startsOn?: string, endsOn?: string) =>
    addConference({ name, startsOn, endsOn });
  // Added out of order, so that neither the oldest nor the newest id first would give the expected
  // list.
  await add('Over long ago', inDays(-90), inDays(-88));
  await add('In a month', inDays(30));
  await add('Without a date');
  // Its last day is a week ago, well beyond the two days for which a conference still counts as
  // going on.
  await add('Over', inDays(-9), inDays(-7));
  await add('Going on', inDays(-1), inDays(1));
  const { id, slug } = await add('By its sessions');
  const starts = [inDays(3), inDays(4)];
  for (const startsAt of starts) await addSession(id, { startsAt });
  // Earlier than the two public sessions, but not published. If it counted, the conference would
  // seem to start in two days instead of three.
  await addSession(id, { startsAt: inDays(2), published: false });
  const { conference } = (await service.call(`GET /conferences/${slug}`)).body;
  // The end is the start of the later public session, four days ahead.
  expect([conference.startsOn, conference.endsOn].map((day) => new Date(day).toISOString())).toEqual(starts);
  // Pages of two make the cursor carry on from dated conferences to the undated one and on to
  // those that are over.
  const names: string[] = [];
  let token = '';
  do {
    const { body } = await service.call(`GET /conferences?page.limit=2&page.page_token=${token}`);
    names.push(...body.conferences.map(({ name }: { name: string }) => name));
    token = body.pageInfo.nextPageToken;
  } while (token);
  // Other tests left conferences in the same database; names that end in "sync" are taken as
  // theirs and dropped. Of those that are over, the start nine days ago comes before the one
  // ninety days ago.
  expect(names.filter((name) => !/sync$/i.test(name))).toEqual([
    'Going on',
    'By its sessions',
    'In a month',
    'Without a date',
    'Over',
    'Over long ago',
  ]);
});

test('speakers keep one id in all sessions', async () => {
  const { id } = await addConference();
  const [mei] = (await addSession(id, { speakers: [{ name: 'Mei', affiliation: 'Acme' }] })).speakers;
  expect(mei.speakerId).toBeTruthy();
  // The first has the same name and affiliation and gets the known id without sending it. The
  // second sends the id, so a new title doesn't matter. The third lacks the affiliation and counts
  // as somebody else.
  const { speakers } = await addSession(id, {
    speakers: [{ name: 'Mei', affiliation: 'Acme' }, { ...mei, title: 'Host' }, { name: 'Mei' }],
  });
  expect(speakers.map(({ speakerId }: { speakerId: string }) => speakerId === mei.speakerId)).toEqual([
    true,
    true,
    false,
  ]);

  // Somebody steps in for a speaker who has another session; a corrected name is no other person.
  const third = await addSession(id, { speakers: [mei] });
  const path = `/organizer/conferences/${id}/sessions/${third.sessionId}` as const;
  // Takes the etag and the speaker from the latest answer, so the speaker's current id goes along
  // with the new name.
  const rename = async ({ etag, speakers: [speaker] }: typeof third, name: string) => {
    const session = { ...third, speakers: [{ ...speaker, name }] };
    return (await service.call(`PUT ${path}`, { session, expectedEtag: etag }, organiser.accessToken)).body;
  };
  // Mei's id is also used in other sessions, so a new name under it has to mean another person,
  // who gets an id of their own.
  const replaced = await rename(third, 'Ana');
  // The new id is used in this session alone, so the next new name counts as a correction and the
  // id stays.
  const corrected = await rename(replaced, 'Anna');
  expect(replaced.speakers[0].speakerId).not.toBe(mei.speakerId);
  expect(corrected.speakers).toEqual([{ ...replaced.speakers[0], name: 'Anna' }]);
});

test('the minutes of an attached moment are public, but not who of the speakers the organiser is', async () => {
  const { id, slug } = await addConference();
  const session = await addSession(id, { speakers: [{ name: 'Mei Lin', affiliation: 'Acme' }] });
  const path = `/organizer/conferences/${id}/sessions/${session.sessionId}` as const;
  const attach = (momentId: string) =>
    service.call(`POST ${path}:attach-moment`, { momentId }, organiser.accessToken);

  // Somebody else's moment is answered as if there were none.
  expect((await attach(await addMoment(stranger))).status).toBe(404);
  const momentId = await addMoment();
  const attached = await attach(momentId);
  expect(attached.body).toMatchObject({ hasMinutes: true });
  expect(attached.body.etag).not.toBe(session.etag);
  // Attaching the same moment again changes nothing, not even the etag. A different one is refused
  // as long as the first is attached.
  expect((await attach(momentId)).body).toEqual(attached.body);
  expect((await attach(await addMoment())).status).toBe(409);
  const own = await service.call(`GET /moments/${momentId}`, undefined, organiser.accessToken);
  expect(own.body.detail.moment.conferenceSession).toBe(session.title);
  // Nothing has been summarised yet, so the session is served with a warning in place of the
  // minutes.
  const pending = await publicSession(slug, session.sessionId);
  expect(pending).toMatchObject({ warnings: [{ code: 'PARLEVO_INCLUDE_NOT_READY' }] });

  // The subject marks this voice as the organiser's own, which must not get out. The name differs
  // from the session's speaker in its capitals alone and still has to match.
  const speaker = {
    speakerId: 'voice-1',
    displayName: 'mei lin',
    subject: SpeakerSubject.SELF,
    voiceprint: { featureId: 'secret', displayNameSnapshot: 'Mei Lin', score: 0.7 },
  };
  const segments = Array.from({ length: 1200 }, (_, index) =>
    create(TranscriptSegmentSchema, { segmentId: `line-${index}`, text: 'The tide turns.', speaker }),
  );
  // The speaker is also tucked into the source of a quote, so removing it from the transcript
  // alone wouldn't be enough.
  const quote = { text: 'The tide turns.', source: { text: 'The tide turns.', speaker } };
  // The word "secret" stands in each field that has to be withheld, here and in the voiceprint, so
  // that one search finds whatever gets through.
  const task = {
    title: 'Paint the posts',
    assigneeUserId: 'secret',
    externalTask: { uri: 'https://tasks.example/secret' },
  };
  const document = create(SummarizeDocumentSchema, {
    title: 'Tides',
    templates: [
      { template: { case: 'quotesTemplate', value: { quotes: [quote] } } },
      { template: { case: 'todoTemplate', value: { tasks: [task] } } },
      { template: { case: 'mindmapTemplate', value: { root: { title: 'For the board only' } } } },
    ],
  });
  const { runs, moments } = service.areas;
  // Transcript, run and minutes are stored by hand, in the place of a real summary. The run has to
  // exist before its minutes, which are kept under its id.
  runs.transcripts.keep(Number(momentId), segments);
  const runId = runs.start(Number(momentId));
  runs.keepMinutes(runId, document, '');
  moments.change(Number(momentId), {});
  // Ended before the service takes it up and writes minutes of its own.
  runs.change(runId, { status: RunStatus.COMPLETED });

  const detail = await publicSession(slug, session.sessionId);
  expect(detail.warnings ?? []).toEqual([]);
  expect(detail.document.title).toBe('Tides');
  // The transcript comes whole in one answer, not cut to a page.
  expect(detail.transcript.segments).toHaveLength(1200);
  // The voice is tied to the session's speaker through the matching name, and the confidence is
  // the score of the voiceprint.
  expect(detail.speakerBindings).toEqual([
    {
      transcriptSpeakerId: 'voice-1',
      speakerId: session.speakers[0].speakerId,
      origin: 'CONFERENCE_SPEAKER_BINDING_ORIGIN_VOICEPRINT',
      confidence: 0.7,
    },
  ]);
  // Covers field names as well as values, so even an emptied "subject" would fail.
  expect(JSON.stringify(detail)).not.toMatch(/subject|secret|SELF/i);
  // The root of the mind map had a title of its own; visitors get the title of the document in its
  // place.
  expect(detail.document.templates[2].mindmapTemplate.root.title).toBe('Tides');
  // The organiser corrects the transcript after it went public. Visitors get the new text, but no
  // trace that it was edited or by whom.
  const correction = { edits: [{ upsert: { text: 'Welcome.' } }], expected_transcript_revision: 1 };
  await service.call(`PATCH /summary/runs/${runId}/transcript`, correction, organiser.accessToken);
  const corrected = await publicSession(slug, session.sessionId);
  expect(corrected.transcript.segments[0].text).toBe('Welcome.');
  expect(JSON.stringify(corrected.transcript)).not.toMatch(/edited|USER_/i);

  await service.call(`POST ${path}:detach-moment`, {}, organiser.accessToken);
  const detached = await publicSession(slug, session.sessionId);
  // The session itself is still served; what came from the moment is gone from it.
  expect([detached.session.hasMinutes, detached.document, detached.transcript]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
  // Attached once more, so that deleting the moment is what takes the minutes away this time.
  await attach(momentId);
  await service.call(`DELETE /moments/${momentId}`, undefined, organiser.accessToken);
  expect((await publicSession(slug, session.sessionId)).session.hasMinutes).toBeUndefined();
});

test('a new organiser keeps what others have recorded public, and can show nothing that was withdrawn', async () => {
  // Acts as the stranger unless told otherwise, since most steps come after the conference has
  // changed hands.
  const act = async (call: `${'GET' | 'PUT' | 'POST'} /${string}`, body?: object, by = stranger) =>
    (await service.call(call, body, by.accessToken)).body;
  const pathOf = ({ id }: { id: number }) => `/organizer/conferences/${id}` as const;
  // Adds a session with a moment of the first organiser attached. The transcript is one line of
  // text, by which the talk is recognised later.
  async function addTalk(conference: { id: number }, text: string): Promise<string> {
    const { sessionId } = await addSession(conference.id);
    const momentId = await addMoment();
    service.areas.runs.transcripts.keep(Number(momentId), [create(TranscriptSegmentSchema, { text })]);
    await act(`POST ${pathOf(conference)}/sessions/${sessionId}:attach-moment`, { momentId }, organiser);
    return sessionId;
  }
  // Sets the status to published whatever it was, so handing on a draft publishes it in the same
  // step.
  const handOn = (conference: { id: number; etag: string }) =>
    act(
      `POST /admin/conferences/${conference.id}:update`,
      {
        ...conference,
        status: 'CONFERENCE_STATUS_PUBLISHED',
        organizerUserId: stranger.userId,
        expectedEtag: conference.etag,
      },
      administrator,
    );
  // Gives undefined when the session is served without a transcript.
  const read = async ({ slug }: { slug: string }, talk: string) =>
    (await publicSession(slug, talk)).transcript?.segments[0].text;

  const conference = await addConference();
  const own = pathOf(conference);
  // Reads the session anew at each call, because every change gives it another etag and the
  // helpers below have to send the current one.
  const sessionOf = async (talk: string, by = stranger) =>
    (await act(`GET ${own}`, undefined, by)).sessions.sessions.find(
      ({ sessionId }: { sessionId: string }) => sessionId === talk,
    );
  async function setPublished(talk: string, published: boolean, by = stranger) {
    const { etag: expectedEtag } = await sessionOf(talk, by);
    await act(`POST ${own}/sessions/${talk}:publish`, { published, expectedEtag }, by);
  }
  async function setStatus(talk: string, status: string) {
    const session = await sessionOf(talk);
    await act(`PUT ${own}/sessions/${talk}`, { session: { ...session, status }, expectedEtag: session.etag });
  }

  const withdrawn = await addTalk(conference, 'Between us');
  const talks = [
    await addTalk(conference, 'One'),
    await addTalk(conference, 'Two'),
    await addTalk(conference, 'Three'),
  ];
  const readAll = () => Promise.all(talks.map((talk) => read(conference, talk)));
  // Withdrawn by the one who recorded it, before the conference changes hands.
  await setPublished(withdrawn, false, organiser);
  await handOn(conference);
  // The new organiser isn't even told that there are minutes.
  expect((await sessionOf(withdrawn)).hasMinutes).toBeUndefined();
  await setPublished(withdrawn, true);
  // Publishing brings back the session, but not the words that were withdrawn. The three talks
  // that were public at the handover stay readable.
  expect(await read(conference, withdrawn)).toBeUndefined();
  expect(await readAll()).toEqual(['One', 'Two', 'Three']);

  // Once the new organiser hides a talk, its transcript stays away even when the talk returns.
  // Hiding the first and cancelling the second have the same effect; the third is left alone and
  // stays.
  await setPublished(talks[0]!, false);
  await setPublished(talks[0]!, true);
  await setStatus(talks[1]!, 'CONFERENCE_SESSION_STATUS_CANCELLED');
  await setStatus(talks[1]!, 'CONFERENCE_SESSION_STATUS_SCHEDULED');
  expect(await readAll()).toEqual([undefined, undefined, 'Three']);
  // Taking the whole conference back to draft and publishing it again does the same to the
  // remaining talk. The conference is read again in each round for its new etag.
  for (const status of ['CONFERENCE_STATUS_DRAFT', 'CONFERENCE_STATUS_PUBLISHED']) {
    const { conference: current } = await act(`GET ${own}`);
    await act(`PUT ${own}`, { ...current, status, expectedEtag: current.etag });
  }
  expect(await readAll()).toEqual([undefined, undefined, undefined]);

  // Published by the same change that hands it on.
  const draft = await addConference({ published: false });
  // Attached while the conference was a draft, so visitors have not read it under the first
  // organiser.
  const prepared = await addTalk(draft, 'Not yet');
  await handOn(draft);
  // Handing on and publishing at once doesn't count as having been public before, so the
  // transcript stays hidden.
  expect(await read(draft, prepared)).toBeUndefined();
});
