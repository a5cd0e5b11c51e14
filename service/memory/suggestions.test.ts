/*
 * These tests drive suggestions through a running service: moments are put in directly, and what
 * comes of them is read, accepted or dismissed over its routes and its socket. One service is
 * shared by all tests, and each test signs in users of its own, so that suggestions don't mix.
 * Most follow the same path: add a moment, list what is open, pick a suggestion by its kind, and
 * send it back with the etag that was listed. What goes on in the background, such as runs and
 * events, is polled for.
 */
import { create } from '@bufbuild/protobuf';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { SourceType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import {
  StreamSuggestionEventsRequestSchema,
  SuggestionEventSchema,
} from '../../src/schema/gen/parlevo/v1/suggestion_pb';
import { RunStage } from '../../src/schema/gen/summary/v1/run_pb';
import { SuggestionCandidateSchema, SuggestionKind } from '../../src/schema/gen/suggestion/v1/payload_pb';
import { productMeeting } from '../minutes/fixtures/productMeeting';
import type { SignedIn } from '../testing';
import { learnFrom } from './learn';
import { startMemoryTest, type MemoryTest } from './testing';

let service: MemoryTest;
beforeAll(async () => {
  service = await startMemoryTest();
});
afterAll(() => service.close());

type Operation = Parameters<MemoryTest['call']>[0];
interface Suggestion {
  suggestionId: string;
  kind: string;
  etag: string;
  dedupeKey: string;
  [field: string]: unknown;
}

/**
 * `query` is appended to a path that has parameters already, so it has to begin with '&'. An empty
 * list is left out of the JSON, hence the fallback.
 */
async function open(user: SignedIn, query = ''): Promise<Suggestion[]> {
  const path: Operation = `GET /suggestions?page.limit=100${query}`;
  return (await service.call(path, undefined, user.accessToken)).body.suggestions ?? [];
}

/**
 * Items that can't be kept don't make the call fail: the status is 200 all the same, and the
 * reasons stand in `skipped`.
 */
async function accept(user: SignedIn, ...items: object[]) {
  const { status, body } = await service.call('POST /suggestions:accept', { items }, user.accessToken);
  expect(status).toBe(200);
  return { accepted: body.accepted ?? [], skipped: body.skipped ?? [] };
}

/**
 * `more` comes last, so a test can add an override or replace the etag.
 */
const wanted = ({ suggestionId, etag }: Suggestion, more = {}) => ({
  suggestionId,
  expectedEtag: etag,
  ...more,
});

/**
 * One sentence each for a relation, a goal and a to-do; the tests below rely on finding these
 * three kinds.
 */
const memo =
  'My sister Clara comes on Friday. My goal is to run a half marathon in May. I need to call the plumber tomorrow.';

/**
 * Throws at once, so that a missing suggestion is reported by its kind and not as a property of
 * undefined later on.
 */
function named(suggestions: readonly Suggestion[], kind: string): Suggestion {
  const found = suggestions.find((suggestion) => suggestion.kind === `SUGGESTION_KIND_${kind}`);
  if (!found) throw new Error(`Nothing of the kind ${kind} was suggested`);
  return found;
}

test('accepted suggestions become what they proposed, and are not offered again', async () => {
  const user = await service.signIn();
  const momentId = service.add(user, { text: memo });
  const suggestions = await open(user, `&moment_id=${momentId}`);
  const [goal, person, todo] = ['PROFILE_GOAL', 'PROFILE_RELATION', 'USER_TODO'].map((kind) =>
    named(suggestions, kind),
  );
  // The to-do is there twice on purpose. Items are handled in turn, so the second finds it
  // accepted by the first. The last id is none of this user's.
  const { accepted, skipped } = await accept(
    user,
    wanted(goal!),
    wanted(person!, { alsoCreateHotwords: true }),
    wanted(todo!),
    wanted(todo!),
    { suggestionId: '999' },
  );
  // In the order of the items that were accepted, which is why the to-do is found at index 2
  // below.
  expect(accepted).toMatchObject([
    { goal: { content: { title: 'Run a half marathon in May' } } },
    { relation: { personName: 'Clara' }, createdHotwords: [{ phrase: 'Clara' }] },
    { todo: { sourceMomentId: String(momentId), origin: 'USER_TODO_ORIGIN_SUGGESTED' } },
  ]);
  // Also in the order of the items: first the repeated to-do, then the unknown id.
  expect(skipped.map(({ reason }: { reason: string }) => reason)).toEqual([
    'SUGGESTION_SKIP_REASON_ALREADY_ACCEPTED',
    'SUGGESTION_SKIP_REASON_RESOURCE_MISSING',
  ]);

  // Ticked off, the to-do keeps the way back to its task.
  const created = accepted[2].todo;
  // The update names neither the moment nor the task, so both can only come from what was kept at
  // the acceptance.
  const done = { content: { title: created.content.title }, status: 'USER_TODO_STATUS_COMPLETED' };
  const path: Operation = `PUT /todos/${created.todoId}`;
  const { body } = await service.call(path, { ...done, expectedEtag: created.etag }, user.accessToken);
  expect(body).toMatchObject({
    sourceMomentId: String(momentId),
    content: { sourceTask: created.content.sourceTask },
  });

  // The same words for the same moment yield the same keys, and since these are decided on,
  // nothing opens again.
  service.add(user, { text: memo }, momentId);
  expect(await open(user)).toEqual([]);
});

test('what is dismissed, outdated or there already is told apart', async () => {
  const user = await service.signIn();
  service.add(user, { text: memo });
  const suggestions = await open(user);
  const [goal, person, todo] = ['PROFILE_GOAL', 'PROFILE_RELATION', 'USER_TODO'].map((kind) =>
    named(suggestions, kind),
  );
  // The dismissed to-do keeps its etag, so the reason below comes from its state and not from an
  // outdated etag.
  await service.call('POST /suggestions:dismiss', { suggestionIds: [todo!.suggestionId] }, user.accessToken);
  const clara = { personName: 'Clara', roles: [{ type: 'PARLEVO_PROFILE_RELATION_TYPE_FAMILY' }] };
  // Clara is added by hand while her suggestion is still open, so that accepting it meets a
  // relation that exists.
  await service.call('POST /profile/relations', clara, user.accessToken);
  const { skipped } = await accept(
    user,
    wanted(todo!),
    { ...wanted(goal!), expectedEtag: 'old' },
    wanted(person!),
  );
  // Three items, three different checks: the state of the row, its etag, and the place where it
  // would be kept.
  expect(skipped.map(({ reason }: { reason: string }) => reason)).toEqual([
    'SUGGESTION_SKIP_REASON_DISMISSED',
    'SUGGESTION_SKIP_REASON_STALE_ETAG',
    'SUGGESTION_SKIP_REASON_RESOURCE_EXISTS',
  ]);
  const refresh = (kinds: string[]) => service.call('POST /suggestions:refresh', { kinds }, user.accessToken);
  // The only to-do was dismissed, so no open one is left, and the empty list is missing from the
  // answer.
  expect((await refresh(['SUGGESTION_KIND_USER_TODO'])).body.suggestions).toBeUndefined();
  const { body } = await refresh([]);
  // With no kinds given, all are asked for. The goal is still open, because a stale etag only
  // skips the item; Clara is recognised as known.
  expect(body.suggestions.map(({ kind }: Suggestion) => kind)).toEqual(['SUGGESTION_KIND_PROFILE_GOAL']);
  // The plain list doesn't leave out what is known already. Clara is gone from it because the
  // refresh has marked her suggestion as accepted.
  expect(await open(user)).toHaveLength(1);

  // Suggestions are looked up together with the user, so somebody else's id is treated like one
  // that doesn't exist.
  const stranger = await service.signIn();
  expect((await accept(stranger, wanted(goal!))).skipped).toHaveLength(1);
  expect(await open(stranger, `&suggestion_ids=${goal!.suggestionId}`)).toEqual([]);
});

/**
 * Gives a moment a recording in three steps: the sound is written to the object store, registered
 * as an asset of the user, and attached to the moment as an audio source.
 */
async function addSound({ userId }: SignedIn, momentId: number): Promise<void> {
  const object = await service.objects.write(`meeting-${momentId}`, 'audio/mpeg', Buffer.from('sound'));
  const asset = service.areas.moments.assets.add({
    userId,
    objectKey: object.key,
    filename: 'meeting.mp3',
    mimeType: object.contentType,
    sizeBytes: object.sizeBytes,
    type: SourceType.AUDIO,
    durationSec: 300,
  });
  service.areas.moments.addSources(momentId, [{ type: SourceType.AUDIO, text: '', uri: '', asset }]);
}

test('a voice needs a name and a recording', async () => {
  const user = await service.signIn();
  const momentId = service.add(user, productMeeting);
  const voice = named(await open(user), 'VOICEPRINT');
  const nameless = { voiceprint: { suggestedDisplayName: ' ' } };
  // Cuts off 'SUGGESTION_SKIP_REASON_', which has 23 characters, so that
  // 'SUGGESTION_SKIP_REASON_INPUT_REQUIRED' becomes 'INPUT_REQUIRED'.
  const reasons = async (...items: object[]) =>
    (await accept(user, ...items)).skipped.map(({ reason }: { reason: string }) => reason.slice(23));
  // A name of blanks counts as none. The moment has no recording yet either, so this also shows
  // that the name is looked at first.
  expect(await reasons(wanted(voice, nameless))).toEqual(['INPUT_REQUIRED']);
  // Without an override the suggested name is taken, and only the recording is wanting.
  expect(await reasons(wanted(voice))).toEqual(['SAMPLE_UNUSABLE']);

  await addSound(user, momentId);
  // Whatever the call says, the voice is that of the suggestion.
  const occurrences = [{ momentId: '1', speakerId: 'x' }];
  // The two failures above have left the suggestion open with its etag unchanged, so the same
  // `voice` can be accepted now.
  const { accepted } = await accept(
    user,
    wanted(voice, {
      voiceprint: { suggestedDisplayName: 'Maya', speakerSubject: 'SPEAKER_SUBJECT_SELF', occurrences },
    }),
  );
  expect(accepted[0].voiceprint).toMatchObject({
    displayName: 'Maya',
    sampleCount: 1,
    subject: 'SPEAKER_SUBJECT_SELF',
  });

  // Minutes that are made anew know it, and so does the transcript.
  const { runs } = service.areas;
  const { transcripts } = runs;
  // A run that is still going could write its own transcript over the one that is kept next.
  await expect.poll(() => runs.isGoing(momentId)).toBe(false);
  // Puts the transcript back to the names of the fixture, so that 'Maya' can only come from the
  // regeneration that follows. The moment has to be told the new revision too.
  const { revision } = transcripts.keep(momentId, productMeeting.segments);
  service.areas.moments.change(momentId, { transcriptRevision: Number(revision) });
  const request = { expected_transcript_revision: String(revision) };
  const { status } = await service.call(`POST /moments/${momentId}:regenerate`, request, user.accessToken);
  expect(status).toBe(200);
  const names = () => [
    ...new Set(transcripts.whole(momentId)!.segments.map(({ speaker }) => speaker!.displayName)),
  ];
  await expect.poll(names).toContain('Maya');
  // Nobody else is called so.
  const speakers = new Set(productMeeting.segments.map(({ speaker }) => speaker!.displayName));
  // Fewer names than speakers would mean that two of them were given the same one.
  expect(names()).toHaveLength(speakers.size);
});

test('the moment in which a voice was named calls it so at once, and so do the minutes that are being written', async () => {
  const user = await service.signIn();
  const { moments, runs } = service.areas;
  const call = (operation: Operation, body?: object) => service.call(operation, body, user.accessToken);
  // The speakers' ids in the order in which they first speak; the first has index 0 and is called
  // 'Speaker 1'.
  const ids = [...new Set(productMeeting.segments.map(({ speaker }) => speaker!.speakerId))];
  const strangerOf = (id: string) => `Speaker ${ids.indexOf(id) + 1}`;
  const segments = productMeeting.segments.map((segment) => ({
    ...segment,
    speaker: { ...segment.speaker!, displayName: strangerOf(segment.speaker!.speakerId) },
  }));
  const momentId = service.add(user, { ...productMeeting, segments });
  runs.transcripts.keep(momentId, segments);
  await addSound(user, momentId);
  // The revision is read at each call, because the edit between the two calls raises it.
  const writeAnew = () =>
    call(`POST /moments/${momentId}:regenerate`, {
      expected_transcript_revision: String(runs.transcripts.revisionOf(momentId)),
    });
  await writeAnew();
  await expect.poll(() => runs.isGoing(momentId)).toBe(false);

  const voice = named(await open(user), 'VOICEPRINT');
  // Which speaker the suggestion is about is decided by the service, so the test takes the id from
  // there.
  const { speakerId } = (voice.voiceprint as { occurrences: { speakerId: string }[] }).occurrences[0]!;
  const own = segments.find(({ speaker }) => speaker.speakerId === speakerId)!;
  const { summaryRunId } = moments.find(momentId)!;
  // A correction by hand, made before the voice is named, to see that the naming changes the
  // speaker and leaves the text alone.
  const { body: saved } = await call(`PATCH /summary/runs/${summaryRunId}/transcript`, {
    edits: [{ upsert: { segment_id: own.segmentId, text: 'Corrected by hand.' } }],
    expected_transcript_revision: String(runs.transcripts.revisionOf(momentId)),
  });
  const { revision } = saved.transcript;

  // Makes the next run wait, so that there is time to name the voice while its minutes are being
  // written.
  await service.orderFaults({ next: { 'run-waits': 1 } });
  await writeAnew();
  const stage = () => runs.find(moments.find(momentId)!.summaryRunId)?.run.progress?.stage;
  // By this stage the run has begun its work, so the new name has to reach minutes that are
  // already under way.
  await expect.poll(stage).toBe(RunStage.SUMMARIZING);
  const voiceprint = { suggestedDisplayName: 'Anna', speakerSubject: 'SPEAKER_SUBJECT_OTHER' };
  expect((await accept(user, wanted(voice, { voiceprint }))).accepted).toHaveLength(1);

  const includes = 'includes=MOMENT_INCLUDE_DOCUMENT&includes=MOMENT_INCLUDE_EDITABLE_TRANSCRIPT';
  const shown = async () => (await call(`GET /moments/${momentId}?${includes}`)).body;
  // Called twice, during the run and after it, since the run could bring the old name back when it
  // finishes.
  const expectNames = async () => {
    const { detail, document, editableTranscript: transcript } = await shown();
    // Exactly one revision more than after the edit: the naming makes one, and the finished run
    // must not add another.
    expect(transcript).toMatchObject({ revision: String(Number(revision) + 1), userEdited: true });
    expect(detail.moment).toMatchObject({ transcriptRevision: transcript.revision });
    // Only the segments of this speaker change; the others keep their 'Speaker' names in the same
    // order.
    expect(transcript.segments.map(({ speaker }: (typeof segments)[0]) => speaker.displayName)).toEqual(
      segments.map(({ speaker }) => (speaker.speakerId === speakerId ? 'Anna' : speaker.displayName)),
    );
    expect(JSON.stringify(transcript)).toContain('Corrected by hand.');
    expect(JSON.stringify(document)).toContain('"Anna"');
    // The quotation marks are part of what is looked for, so 'Speaker 1' isn't mistaken for the
    // beginning of 'Speaker 10'.
    expect(JSON.stringify(document)).not.toContain(`"${strangerOf(speakerId)}"`);
  };
  await expectNames();
  // Proves that the first check took place while the run was still going; otherwise the test would
  // show nothing about minutes being written.
  expect(runs.isGoing(momentId)).toBe(true);
  await expect.poll(() => runs.isGoing(momentId), { timeout: 5000 }).toBe(false);
  await expectNames();
  // The passages of the moment, read straight from the database, have to carry the new name as
  // well.
  const talkers = service.database.prepare('SELECT speaker FROM passages WHERE moment_id = ?').pluck();
  expect(talkers.all(momentId)).toContain('Anna');
});

test('followers hear of new suggestions, also of those that came while they were away, and of those that go', async () => {
  const user = await service.signIn();
  const cursor = async () =>
    (await service.call('GET /suggestions/events/cursor', undefined, user.accessToken)).body.latestSequence;
  // Before the first event there is no latest sequence, and the field is missing.
  expect(await cursor()).toBeUndefined();
  // Opens a channel and asks for what came after a sequence; with 0n that is everything.
  const follow = async (afterSequence: bigint) => {
    const channel = await service.openChannel('/ws/suggestions/events', {
      subprotocol: 'parlevo.v1.suggestion-events',
      sends: StreamSuggestionEventsRequestSchema,
      receives: SuggestionEventSchema,
      accessToken: user.accessToken,
    });
    channel.send({ afterSequence });
    return channel;
  };
  const channel = await follow(0n);
  // Held fixed for both times the memo is added, because 'tomorrow' is counted from it and another
  // time would change the to-do.
  const startedAt = new Date();
  const first = service.add(user, { text: memo, startedAt });
  await expect.poll(() => channel.received).toHaveLength(1);
  expect(channel.received[0]).toMatchObject({ sequence: 1n, changed: { triggerExternalId: String(first) } });
  // One event names all suggestions of the moment, instead of one event for each.
  expect(channel.received[0]?.changed?.suggestionIds).toHaveLength((await open(user)).length);
  channel.close();
  // The same again is no news.
  service.add(user, { text: memo, startedAt }, first);
  service.add(user, { text: 'My brother Paul called.' });
  // Event 1 isn't sent again. That the next one is 2 and nothing follows also shows that the
  // repeated memo made no event.
  const later = await follow(1n);
  await expect.poll(() => later.received.map(({ sequence }) => sequence)).toEqual([2n]);
  expect(await cursor()).toBe('2');
  // Else they would go on offering what can't be accepted any more.
  await service.call(`DELETE /moments/${first}`, undefined, user.accessToken);
  // The deleted moment's suggestions are announced to a follower who is already connected.
  await expect.poll(() => later.received).toHaveLength(2);
  later.close();
});

test('several moments speak for one suggestion, which goes with the last of them', async () => {
  const user = await service.signIn();
  // The same sentence in two moments leads to the same key, so there is one suggestion with two
  // sources.
  const moments = [1, 2].map(() => service.add(user, { text: 'My sister Clara called.' }));
  const [clara, ...others] = await open(user);
  expect(others).toEqual([]);
  // What is shown as its source is the newer of the two moments.
  expect(clara).toMatchObject({ mentionCount: 2, sourceMomentId: String(moments[1]) });
  // The filter goes by all sources, so the older moment finds the suggestion too.
  expect(await open(user, `&moment_id=${moments[0]}`)).toHaveLength(1);
  for (const [index, id] of moments.entries()) {
    await service.call(`DELETE /moments/${id}`, undefined, user.accessToken);
    // After the first deletion 1 - 0 = 1 is left, after the second 1 - 1 = 0.
    expect(await open(user)).toHaveLength(1 - index);
  }
});

test('more of a person who is known already joins that person', async () => {
  const user = await service.signIn();
  const { body: known } = await service.call(
    'POST /profile/relations',
    { personName: 'Clara Weiss' },
    user.accessToken,
  );
  service.add(user, { text: 'My sister Clara called.' });
  const suggestion = named(await open(user), 'PROFILE_RELATION');
  // The full name is known and the memo says only 'Clara'; the suggestion points to the existing
  // relation instead of proposing a second one.
  expect(suggestion).toMatchObject({
    action: 'SUGGESTION_ACTION_MERGE_INTO_RESOURCE',
    targetResourceId: known.relationId,
  });
  const { accepted } = await accept(user, wanted(suggestion));
  // The name given by the user stays, and the shorter one is added as an alias.
  expect(accepted[0].relation).toMatchObject({
    relationId: known.relationId,
    personName: 'Clara Weiss',
    aliases: ['Clara'],
  });
});

test('a page is full as long as there is something to ask', async () => {
  const user = await service.signIn();
  service.add(user, { text: 'My sister Clara called.' });
  // Of the people in it nobody knows more than the names.
  service.add(user, productMeeting);
  // The meeting was added last, so its people lie before Clara in the order. If the page were cut
  // before the filter, its one place would go to one of them and it would come back empty.
  const path: Operation = 'GET /suggestions?page.limit=1&kind=SUGGESTION_KIND_PROFILE_RELATION';
  const { body } = await service.call(path, undefined, user.accessToken);
  expect(body).toMatchObject({ suggestions: [{ relation: { personName: 'Clara' } }] });
  expect(body.pageInfo?.hasMore ?? false).toBe(false);
});

test('nothing is proposed that is over, that leads nowhere, or about somebody who was met once', async () => {
  const user = await service.signIn();
  const yearAgo = new Date(Date.now() - 365 * 24 * 60 * 60 * 1000);
  // 'Tomorrow' is counted from the start of the moment, so this to-do was due almost a year ago.
  service.add(user, { text: 'I need to call the plumber tomorrow.', startedAt: yearAgo });
  const momentId = service.add(user, productMeeting);
  const people = async () =>
    (await open(user)).filter(({ kind }) => kind === 'SUGGESTION_KIND_PROFILE_RELATION').length;
  const kinds = async () => (await open(user)).map(({ kind }) => kind);
  expect(await kinds()).not.toContain('SUGGESTION_KIND_USER_TODO');
  expect(await people()).toBe(0);

  const { memory } = service.areas;
  // A candidate made by hand and handed over directly, so that the test doesn't depend on minutes
  // that would propose an event.
  const scheduled = create(SuggestionCandidateSchema, {
    kind: SuggestionKind.SCHEDULE_EVENT,
    dedupeKey: 'schedule',
    payload: { case: 'scheduleEvent', value: { content: { title: 'Look at the drawings' } } },
  });
  const learnt = learnFrom({ in: 'text', text: 'Hello', kind: 'note' }, new Date());
  const other = service.add(user, { text: 'Hello' });
  memory.proposeFrom({ id: other, userId: user.userId, occurredAt: new Date() }, learnt, [scheduled]);
  expect(await kinds()).not.toContain('SUGGESTION_KIND_SCHEDULE_EVENT');

  // The same meeting as a second moment: its people now have two mentions, which is enough even
  // without a role.
  service.add(user, productMeeting);
  expect(await people()).toBeGreaterThan(0);
  // Back to one mention. The suggestions are still in the table, but no longer worth asking.
  await service.call(`DELETE /moments/${momentId}`, undefined, user.accessToken);
  expect(await people()).toBe(0);
});
