/*
 * Plays recordings into conference sessions and compares what visitors receive over WebSockets.
 * Recording events are handed straight to the conferences area, while sessions, attachments and
 * deletions go through the HTTP calls that organisers use. Events arrive some time after they are
 * sent, so most expectations poll, and many of these waits also fix the order of the next steps.
 * The tests share one service, which one of them replaces by restarting it.
 */
import { afterAll, expect, test } from 'vitest';
import { SpeakerSubject } from '../../src/schema/gen/common/v1/common_pb';
import { StreamConferenceSessionEventsRequestSchema } from '../../src/schema/gen/parlevo/v1/conference_pb';
import { RealtimeEventSchema } from '../../src/schema/gen/summary/v1/realtime_pb';
import { startTestService } from '../testing';
import { createOrganiser } from './testing';

let service = await startTestService();
/**
 * Gets a function instead of the service itself, so that the helpers reach the new one after a
 * restart.
 */
const { organiser, addConference, addSession, addMoment, publicSession } = await createOrganiser(
  () => service,
);
afterAll(() => service.close());

/** A visitor who follows a session, without an account. */
async function follow(slug: string, sessionId: string, afterSequence = 0) {
  const channel = await service.openChannel(`/ws/conferences/${slug}/sessions/${sessionId}/events`, {
    subprotocol: 'parlevo.v1.conference-session-events',
    sends: StreamConferenceSessionEventsRequestSchema,
    receives: RealtimeEventSchema,
  });
  // The stream is asked for by this first message. With afterSequence at 0 a visitor gets all that
  // is kept; a higher number resumes after that event.
  channel.send({ slug, sessionId: BigInt(sessionId), afterSequence: BigInt(afterSequence) });
  // Spoken lines appear as their text and other events as their case name, so a whole stream
  // compares as one list of strings.
  const heard = () =>
    channel.received.map(({ event }) =>
      event.case === 'asrPartial' || event.case === 'asrFinal' ? event.value.text : event.case,
    );
  return { ...channel, heard };
}

/**
 * The speaker is marked as SELF on purpose: a test below checks that visitors don't get to see
 * this.
 */
const say = (momentId: string, text: string, kind: 'asrPartial' | 'asrFinal' = 'asrFinal') =>
  service.areas.conferences.relay(Number(momentId), {
    case: kind,
    value: { segmentId: text, text, speaker: { displayName: 'Mei', subject: SpeakerSubject.SELF } },
  });
const start = (momentId: string) =>
  service.areas.conferences.relay(Number(momentId), { case: 'sessionStarted', value: { runId: '1' } });
const complete = (momentId: string) =>
  service.areas.conferences.relay(Number(momentId), { case: 'sessionCompleted', value: {} });

/**
 * Prepares session and moment but leaves them unconnected, because the tests differ in whether the
 * recording starts before or after attach.
 */
async function liveSession() {
  const { id, slug } = await addConference();
  const { sessionId, ...session } = await addSession(id);
  const momentId = await addMoment();
  const path = `/organizer/conferences/${id}/sessions/${sessionId}` as const;
  const act = async (verb: string, body: object = {}) =>
    (await service.call(`POST ${path}:${verb}`, body, organiser.accessToken)).body;
  return { slug, sessionId, session, momentId, act, attach: () => act('attach-moment', { momentId }) };
}

test('visitors follow a recording from its first word to its end, each event once', async () => {
  const { slug, sessionId, momentId, attach, act } = await liveSession();
  // Nobody follows the moment yet, so these two events are kept with the recording and copied to
  // the session when it attaches.
  start(momentId);
  say(momentId, 'Welcome.');
  // The recorder attaches its moment a little later than it begins.
  expect(await attach()).toMatchObject({ live: true });
  const early = await follow(slug, sessionId);
  await expect.poll(early.heard).toEqual(['sessionStarted', 'Welcome.']);
  say(momentId, 'The', 'asrPartial');
  // Interim texts replace each other, so each has to arrive before the next is sent, or the
  // visitor might miss it.
  await expect.poll(early.heard).toHaveLength(3);
  say(momentId, 'The tide', 'asrPartial');
  await expect.poll(early.heard).toHaveLength(4);
  say(momentId, 'The tide turns.');

  // Somebody who comes later gets the final lines, but none of the interim ones.
  const late = await follow(slug, sessionId);
  await expect.poll(late.heard).toEqual(['sessionStarted', 'Welcome.', 'The tide turns.']);
  // The last but one event of the early visitor lies before the final line, so resuming after it
  // brings that line and nothing older.
  const seen = Number(early.received.at(-2)?.sequence);
  const back = await follow(slug, sessionId, seen);
  await expect.poll(back.heard).toEqual(['The tide turns.']);

  complete(momentId);
  // Dropped, since the recording no longer counts as running after its end.
  say(momentId, 'Too late');
  const everything = ['sessionStarted', 'Welcome.', 'The', 'The tide', 'The tide turns.', 'sessionCompleted'];
  await expect.poll(early.heard).toEqual(everything);
  // Three events from before plus the end.
  await expect.poll(late.heard).toHaveLength(4);
  const sequences = early.received.map(({ sequence }) => sequence);
  // Equality with the sorted list of distinct numbers proves two things at once: no number comes
  // twice, and they rise. Sequences are bigints, hence the conversion for sort.
  expect(sequences).toEqual([...new Set(sequences)].sort((one, other) => Number(one - other)));
  const line = late.received[1]?.event;
  expect(line?.case === 'asrFinal' && line.value.speaker).toMatchObject({
    displayName: 'Mei',
    subject: SpeakerSubject.UNSPECIFIED,
  });
  const detail = await publicSession(slug, sessionId);
  expect(detail).toMatchObject({ session: { hasMinutes: true }, warnings: [{}] });
  expect(detail.session.live).toBeUndefined();

  // Another recording into the same session: nothing of the first one comes back, least of all its end.
  await act('detach-moment');
  // The second recording starts before it is attached, so its beginning reaches the session by
  // being copied.
  const second = await addMoment();
  start(second);
  await act('attach-moment', { momentId: second });
  const visitor = await follow(slug, sessionId);
  await expect.poll(visitor.heard).toEqual(['sessionStarted']);
  // Numbers go on rising although the first recording's events are forgotten. If they began anew,
  // a visitor who resumes with an old number would miss the new events.
  expect(Number(visitor.received[0]?.sequence)).toBeGreaterThan(Number(sequences.at(-1)));
  for (const { close } of [early, late, back, visitor]) close();
});

test('whoever comes after hours of talk gets all of it once, with what is said meanwhile', async () => {
  const { slug, sessionId, momentId, attach } = await liveSession();
  start(momentId);
  await attach();
  const lines = Array.from({ length: 1200 }, (_, index) => `line ${index}`);
  // One transaction for 1,199 lines saves a commit for each. The last line is held back for when
  // visitors are connected.
  service.database.transaction(() => lines.slice(0, -1).forEach((line) => say(momentId, line)))();
  const visitors = await Promise.all(Array.from({ length: 3 }, () => follow(slug, sessionId)));
  // Sent while the visitors may still be catching up, where an event could get lost or arrive
  // twice between old and new ones.
  say(momentId, lines.at(-1)!);
  for (const { heard, close } of visitors) {
    await expect.poll(() => heard().at(-1)).toBe(lines.at(-1));
    expect(heard()).toEqual(['sessionStarted', ...lines]);
    close();
  }
});

test('a recording goes on for its visitors after a restart of the service', async () => {
  const { slug, sessionId, momentId, attach } = await liveSession();
  await attach();
  start(momentId);
  say(momentId, 'Before.');
  service = await service.restart();
  // The recording is still noted as running in the database, so this start counts as a
  // continuation and forgets nothing. That is why sessionStarted appears twice below.
  start(momentId);
  say(momentId, 'After.');
  expect((await publicSession(slug, sessionId)).session.live).toBe(true);
  const visitor = await follow(slug, sessionId);
  await expect.poll(visitor.heard).toEqual(['sessionStarted', 'Before.', 'sessionStarted', 'After.']);

  // Taken up again after its end, it begins anew: the old end would send every visitor away.
  complete(momentId);
  // The end removed that note, so this start is a new one and clears the session's events first.
  start(momentId);
  const late = await follow(slug, sessionId);
  await expect.poll(late.heard).toEqual(['sessionStarted']);
  for (const { close } of [visitor, late]) close();
});

test('what is withdrawn is no longer followed', async () => {
  const { slug, sessionId, momentId, attach, act } = await liveSession();
  start(momentId);
  const { etag } = await attach();
  const visitor = await follow(slug, sessionId);
  // Waits until the visitor really follows; otherwise the close below could be that of a
  // connection refused from the start.
  await expect.poll(visitor.heard).toHaveLength(1);
  await act('publish', { expectedEtag: etag });
  say(momentId, 'Between us');
  // 1008 is the WebSocket code for a policy violation. The line said just before must not get
  // through, and a new visitor is closed the same way.
  expect(await visitor.closed).toBe(1008);
  expect(visitor.heard()).toEqual(['sessionStarted']);
  expect(await (await follow(slug, sessionId)).closed).toBe(1008);

  const other = await liveSession();
  start(other.momentId);
  await other.attach();
  say(other.momentId, 'Hello.');
  const follower = await follow(other.slug, other.sessionId);
  await expect.poll(follower.heard).toHaveLength(2);
  await service.call(`DELETE /moments/${other.momentId}`, undefined, organiser.accessToken);
  // Deleting the moment sends the follower a last event instead of closing the channel.
  await expect.poll(() => follower.heard().at(-1)).toBe('sessionCancelled');
  const latecomer = await follow(other.slug, other.sessionId);
  // The greeting is gone: earlier events are forgotten before the cancellation is added, so it is
  // all that a latecomer finds.
  await expect.poll(latecomer.heard).toEqual(['sessionCancelled']);
  for (const { close } of [follower, latecomer]) close();
});
