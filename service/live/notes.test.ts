/*
 * Feeds lines of talk to live notes and checks which updates come out, with a test model whose
 * answers each test sets. `say` stores a line and hands it to the notes. Updates come back either
 * at once from `add` or later through the callback, and both ways end in `told`, in the order they
 * came. The database outlives a set of notes, so starting them a second time plays a restart.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startTestModel, type TestModel } from '../mind/testing';
import type { LiveSummaryUpdate } from '../minutes/liveSummary';
import { MomentType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import { startTestService, type TestService } from '../testing';
import { createHeardLiveStore, type LiveRecording } from './heardLive';
import { createNotes, type Notes } from './notes';

let model: TestModel;
let service: TestService;
let recording: LiveRecording;
let told: LiveSummaryUpdate[];

beforeEach(async () => {
  told = [];
  model = await startTestModel(() => ({}));
  // The model is started first, because the service needs its settings, and is closed last for the
  // same reason.
  service = await startTestService({ model: model.settings });
  const { userId } = await service.signIn();
  const { id: momentId } = service.areas.moments.create({ userId, title: '', type: MomentType.CONVERSATION });
  recording = { momentId, userId, traceId: 'trace', scope: 'session', revision: 0 };
  createHeardLiveStore(service.database).addRecording(recording);
});
afterEach(async () => {
  await service.close();
  await model.close();
});

/** As after a start of the service. */
function startNotes(beganAt = 1000): { notes: Notes; say(text: string): void } {
  const heardLive = createHeardLiveStore(service.database);
  // A random name makes each start a new session of the same recording.
  const { id: sessionId } = heardLive.addSession(recording.userId, recording.momentId, `s${Math.random()}`);
  // A later beginning, such as 60,000 after 1000, puts the lines of a second session behind those
  // of the first, though `startMs` counts from 0 again.
  heardLive.setBeginning(sessionId, beganAt);
  const notes = createNotes(service, { moments: service.areas.moments, heardLive }, (_, update) =>
    told.push(update),
  );
  let startMs = 0;
  return {
    notes,
    say(text) {
      startMs += 5000;
      // Built from the first 20 characters, so the texts of a test have to differ within them.
      const segmentId = `segment-${text.slice(0, 20)}`;
      const line = {
        text,
        segmentId,
        startMs,
        durationMs: 4000,
        confidence: 0.9,
        isUnderstood: true,
        voices: [],
      };
      heardLive.addLine(sessionId, line);
      const update = notes.add(recording, line);
      if (update) told.push(update);
    },
  };
}

/**
 * "The rent" gives 36 characters twenty times over, 720 in all. One such line is enough for the
 * model to be asked.
 */
const aMinute = (subject: string) => `${subject} is what we talk about now. `.repeat(20);
const point = (lines: number[], text: string) => ({ lines, kind: 'info', text });
const textsOf = ({ blocks }: LiveSummaryUpdate) => blocks.upserts.map(({ markdown }) => markdown);

test('a model goes on with its last section, also after a restart', async () => {
  const first = { title: 'Rent', points: [point([1], 'The rent goes up'), point([2], 'Nobody likes that')] };
  model.answer = () => ({ section: first, next: null });
  const before = startNotes();
  before.say(aMinute('The rent'));
  await expect.poll(() => told).toHaveLength(1);
  expect(told[0]).toMatchObject({ revision: 1n, blocks: { full: true } });
  expect(textsOf(told[0]!)).toEqual(['## Rent', 'The rent goes up', 'Nobody likes that']);
  before.notes.end();

  const next = { title: 'Party', points: [point([3], 'There is a party')] };
  // The model gives back its last section without the second point and opens a new one. The update
  // then has to delete that point and add the party.
  model.answer = () => ({ section: { title: 'Rent', points: [first.points[0]] }, next });
  const after = startNotes(60_000);
  after.say(aMinute('The party'));
  // Whoever comes now gets the notes that there are, and then what is new.
  await expect.poll(() => told).toHaveLength(3);
  expect(textsOf(told[1]!)).toEqual(textsOf(told[0]!));
  const { material } = model.requests.at(-1)!;
  // The material holds the last section as notes and the new lines as they were said. Lines
  // already worked into notes are not sent again.
  expect(material).toContain('Nobody likes that');
  expect(material).toMatch(/\n3 \?: The party/);
  expect(material).not.toContain('The rent is what');
  // Only the difference is told: the dropped point goes, and the unchanged ones are not repeated.
  expect(told[2]).toMatchObject({ revision: 3n, blocks: { full: false, deletes: ['section-1-2'] } });
  expect(textsOf(told[2]!)).toEqual(['## Party', 'There is a party']);
  expect(told[2]!.blocks.upserts[1]!.sources[0]!.text).toContain('The party');
});

test('lines wait while a model answers nonsense, and plain rules go on when it is away', async () => {
  const { say } = startNotes();
  model.answer = () => 'What?';
  say(aMinute('The rent'));
  // The first request must have arrived before the answer changes, or it would get the refusal
  // meant for the second.
  await expect.poll(() => model.requests).toHaveLength(1);
  model.answer = () => ({ status: 401, message: '' });
  say('We decided to pay the rent of the hall on the third of March, since the owner wants it so.');
  expect(told).toHaveLength(0);
  say(aMinute('The party'));
  await expect.poll(() => model.requests).toHaveLength(2);
  // The lines that the useless answer left open come along with the new one, in their order. `[^]`
  // also matches line breaks.
  expect(model.requests[1]!.material).toMatch(/The rent is what[^]*third of March[^]*The party is what/);
  await expect.poll(() => told).toHaveLength(1);
  expect(told[0]!.blocks.full).toBe(true);
  expect(textsOf(told[0]!).join()).toContain('third of March');
  say(aMinute('The end'));
  // After the refusal with 401 the model isn't asked for this line.
  expect(model.requests).toHaveLength(2);
});
