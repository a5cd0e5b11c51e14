/*
 * Runs against a started test service and checks how one conference session gathers several
 * recordings. planTalk makes a conference with one session and returns calls bound to it, while
 * addRecording makes a moment whose transcript and document are already kept. The first test
 * attaches finished recordings out of order and reads the joined result as a visitor. The second
 * marks recordings as running, reports that a recorder has left, and checks when another recording
 * may take over. Both share the service and the organiser, but each plans a conference of its own.
 */
import { create } from '@bufbuild/protobuf';
import { afterAll, expect, test, vi } from 'vitest';
import { StreamConferenceSessionEventsRequestSchema } from '../../src/schema/gen/parlevo/v1/conference_pb';
import { SummarizeDocumentSchema } from '../../src/schema/gen/summary/v1/document_pb';
import { RealtimeEventSchema } from '../../src/schema/gen/summary/v1/realtime_pb';
import { RunStatus } from '../../src/schema/gen/summary/v1/run_pb';
import { TranscriptSegmentSchema } from '../../src/schema/gen/summary/v1/transcript_pb';
import { startTestService } from '../testing';
import { createOrganiser } from './testing';

const service = await startTestService();
const { organiser, addConference, addSession, publicSession } = await createOrganiser(() => service);
afterAll(() => service.close());

const { conferences, moments, runs } = service.areas;
const start = (momentId: string) =>
  conferences.relay(Number(momentId), { case: 'sessionStarted', value: {} });

async function planTalk() {
  const { id, slug } = await addConference();
  const { sessionId } = await addSession(id);
  const path = `/organizer/conferences/${id}/sessions/${sessionId}` as const;
  return {
    async follow() {
      const channel = await service.openChannel(`/ws/conferences/${slug}/sessions/${sessionId}/events`, {
        subprotocol: 'parlevo.v1.conference-session-events',
        sends: StreamConferenceSessionEventsRequestSchema,
        receives: RealtimeEventSchema,
      });
      channel.send({ slug, sessionId: BigInt(sessionId) });
      // Waits for the first message, so that the visitor is surely being served before the test
      // attaches another recording.
      await expect.poll(() => channel.received).toHaveLength(1);
      return channel;
    },
    // With goesOn false it asks for a plain attachment, which a session that already has a
    // recording refuses.
    record: (momentId: string, goesOn = true) =>
      service.call(`POST ${path}:attach-moment`, { momentId, goesOn }, organiser.accessToken),
    read: () => publicSession(slug, sessionId),
    async isLiveInSchedule(): Promise<boolean> {
      const { body } = await service.call(`GET /conferences/${slug}/sessions`);
      // JSON leaves out a field that is false, so a missing one counts as not live.
      return body.sessions.sessions[0].live ?? false;
    },
    async lines(): Promise<string[]> {
      const { transcript } = await publicSession(slug, sessionId);
      return (transcript?.segments ?? []).map(({ text }: { text: string }) => text);
    },
  };
}

/** With a line and a to-do of this text, and minutes that are written. */
async function addRecording(text: string, occurredAt: string): Promise<string> {
  // The order of the joined minutes comes from occurredAt, not from the order in which recordings
  // are made or attached.
  const given = { title: 'Tides', type: 'MOMENT_TYPE_CONVERSATION', occurredAt };
  const { body } = await service.call('POST /moments', given, organiser.accessToken);
  const momentId = Number(body.moment.id);
  runs.transcripts.keep(momentId, [
    create(TranscriptSegmentSchema, {
      segmentId: text,
      text,
      startMs: 1000n,
      durationMs: 2000n,
      speaker: { speakerId: '1', displayName: 'Mei' },
    }),
  ]);
  // The same name in each recording, so that joinPeople has to merge them into one speaker.
  const speakers = [{ speaker: { displayName: 'Mei' }, summary: `All of “${text}”`, keyPoints: [text] }];
  // Left out for “Two”, so three recordings bring two mind maps.
  const map = {
    templateId: 'map',
    template: { case: 'mindmapTemplate', value: { root: { title: text } } },
  } as const;
  const document = create(SummarizeDocumentSchema, {
    title: text,
    templates: [
      {
        templateId: 'todo',
        template: { case: 'todoTemplate', value: { tasks: [{ taskId: '1', title: text }] } },
      },
      { templateId: 'speakers', template: { case: 'speakersTemplate', value: { speakers } } },
      ...(text === 'Two' ? [] : [map]),
    ],
  });
  const runId = runs.start(momentId);
  runs.keepMinutes(runId, document, '');
  // Ended before the service takes it up and writes minutes of its own.
  runs.change(runId, { status: RunStatus.COMPLETED });
  moments.change(momentId, {});
  return body.moment.id;
}

test('a talk in several recordings has one set of minutes, in the order in which it was held', async () => {
  const talk = await planTalk();
  const [first, second, third] = [
    await addRecording('One', '2026-03-01T09:00:00Z'),
    await addRecording('Two', '2026-03-01T09:20:00Z'),
    await addRecording('Three', '2026-03-01T09:40:00Z'),
  ] as const;
  await talk.record(second);
  expect((await talk.record(third, false)).body.code).toBe('CONFERENCE_SESSION_HAS_MINUTES');
  await talk.record(third);
  // It had waited on a device without a network.
  await talk.record(first);
  // It is attached already, so the session comes back unchanged and the line isn't there twice.
  await talk.record(third);
  const { transcript, document, session } = await talk.read();
  expect(session.hasMinutes).toBe(true);
  // Whoever deletes a part of it is told.
  const { conferenceSession } = moments.toMessage(moments.find(Number(first))!);
  expect(conferenceSession).toBe(session.title);
  // Each line starts at 1000 and lasts 2000, so the first recording ends at 3000. The second is
  // moved by that to 4000 and ends at 6000, which puts the third at 7000.
  expect(transcript.segments).toMatchObject([
    { text: 'One', startMs: '1000' },
    { text: 'Two', startMs: '4000' },
    { text: 'Three', startMs: '7000' },
  ]);
  const [todo, speakers, ...maps] = document.templates;
  const { tasks } = todo.todoTemplate;
  expect(tasks.map(({ title }: { title: string }) => title)).toEqual(['One', 'Two', 'Three']);
  // Every document calls its task 1. Joining puts the place in front, which makes 1, 1-1 and 2-1.
  expect(new Set(tasks.map(({ taskId }: { taskId: string }) => taskId)).size).toBe(3);
  // The summary is emptied when speakers are merged, as each one told of a single part, and an
  // empty text is left out of the JSON.
  expect(speakers.speakersTemplate.speakers).toEqual([
    { speaker: { displayName: 'Mei' }, keyPoints: ['One', 'Two', 'Three'] },
  ]);
  // Mind maps are drawings, which are never merged but stand one after the other.
  expect(maps).toHaveLength(2);
  expect(new Set(maps.map(({ templateId }: { templateId: string }) => templateId)).size).toBe(2);

  // The third is the session's current moment, so the latest of the earlier ones has to take its
  // place. The first is an earlier one, which merely drops out of the list.
  await service.call(`DELETE /moments/${third}`, undefined, organiser.accessToken);
  expect(await talk.lines()).toEqual(['One', 'Two']);
  await service.call(`DELETE /moments/${first}`, undefined, organiser.accessToken);
  expect(await talk.lines()).toEqual(['Two']);
});

test('a talk goes on in another recording once its recorder is gone, and not before', async () => {
  const talk = await planTalk();
  const first = await addRecording('One', '2026-03-01T09:00:00Z');
  const second = await addRecording('Two', '2026-03-01T09:20:00Z');
  start(first);
  expect((await talk.record(first)).body.live).toBe(true);
  // The second has to be running as well: one that isn't being recorded would be filed as an
  // earlier part instead of being refused.
  start(second);
  expect((await talk.record(second)).body.code).toBe('CONFERENCE_SESSION_LIVE');

  conferences.recorderLeft(Number(first));
  // The moment is attached already, so this only reads the session as its organiser sees it, who
  // gets no minute of waiting.
  expect((await talk.record(first)).body.live).toBeUndefined();
  // Those who follow it wait for what comes next. The schedule calls it live for a minute.
  expect(await talk.isLiveInSchedule()).toBe(true);
  // Only Date is faked, so the timers that the network calls depend on go on. The 61 seconds are
  // just over the 60 that a break may last.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 61_000 });
  expect(await talk.isLiveInSchedule()).toBe(false);
  vi.useRealTimers();
  expect((await talk.read()).session.live).toBe(true);
  const visitor = await talk.follow();
  expect((await talk.record(second)).body.live).toBe(true);
  // The client comes back by itself, and follows the other recording from its beginning.
  expect(await visitor.closed).toBe(1012);
  expect(await talk.lines()).toEqual(['One', 'Two']);
});
