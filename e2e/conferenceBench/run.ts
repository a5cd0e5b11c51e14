// Whether a talk reaches a full hall: npm run bench:conference
// Somebody speaks for real, well into the talk, and 500 visitors come, read along, lose the network and stay for the
// minutes.
import { fork, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import os from 'node:os';
import { setTimeout as wait } from 'node:timers/promises';
import { createRecorder, readingSound } from '../../service/live/testing';
import { startTestService, type SignedIn, type TestService } from '../../service/testing';
import { median, percentile, printFigure, seconds, type Figure } from '../support/figures';
import type { HallReport, HeardLine, Invitation } from './hall';

/**
 * Give a multiple of four: fill divides this by halls without rounding, so 500 makes 125 visitors
 * in each hall, while 10 would make 2.5.
 */
const visitors = Number(process.argv[2] ?? 500);
/** Each is a process with a share of the visitors, which are no part of what is measured. */
const halls = 4;
/** Three quarters of an hour. */
const linesBefore = 1000;
const linesPerNote = 13;
const arrivalMs = 10_000;
const quietMs = 40_000;
const afterBreakMs = 30_000;
/** Between a speaker's line and the same line with the last visitor. */
const mostDelayMs = 2000;

let isMet = true;
const cores = os.availableParallelism();
const load = () => os.loadavg()[0]!.toFixed(0);
console.log(`${visitors} visitors, ${cores} cores, ${load()} programs at work before\n`);

/**
 * The halls start first and have each sent a message before the service exists, so that loading
 * their code falls outside of what is timed.
 */
const open = await Promise.all(Array.from({ length: halls }, openHall));
// No sound is stored here that could be heard again, should the recogniser have missed something.
const service = await startTestService({ recorderPatienceSeconds: 5 });
const organiser = await service.signIn();
const session = await publishSession(service, organiser);

const sound = await readingSound();
const talkMs = arrivalMs + quietMs + afterBreakMs;
/**
 * The talk lasts 80 000 ms, so this is ceil(11.43) + 1 = 13 copies of the sound, which are put end
 * to end into one recording.
 */
const times = Math.ceil(talkMs / 7000) + 1;
const recorder = createRecorder(Buffer.concat(Array.from({ length: times }, () => sound)), {
  inRealTime: true,
});
await recorder.connect(service, organiser);
// The id comes some time after the connection, and both the earlier lines and the attaching below
// need it.
while (!recorder.momentId) await wait(20);
speakForHours(service, recorder.momentId);
await session.attach(recorder.momentId);

/**
 * The service runs in this process, and the recorder too, while the halls have their own. Taken
 * here, the figure leaves out the start and the thousand earlier lines.
 */
const cpuBefore = process.cpuUsage();
/**
 * Not awaited yet: the visitors have to come while somebody speaks. Sound, visitors and the clock
 * for arrivedAt start together.
 */
const speaking = recorder.send(0, talkMs);
const reports = Promise.all(open.map(fill));
const arrivedAt = Date.now() + arrivalMs;
// 50 seconds from the start, which leaves the last 30 seconds of the talk for the way back after
// the break.
await wait(arrivalMs + quietMs);
const brokenAt = Date.now();
await service.orderFaults({ dropSockets: { path: '/api/v1/ws/conferences/', code: 1006 } });
await speaking;
recorder.stop(talkMs);
const all = await reports;

const lines = joined(all);
const whileArriving = lines.filter(({ saidAt }) => saidAt < arrivedAt);
const whileQuiet = lines.filter(({ saidAt }) => saidAt >= arrivedAt && saidAt < brokenAt);
const afterBreak = lines.filter(({ saidAt }) => saidAt >= brokenAt);
/**
 * The recorder's own events tell how many lines the real speech made: with 20 segments, a visitor
 * has to end with 1020.
 */
const expected = linesBefore + recorder.events.filter((event) => event === 'segment').length;
const linesOf = all.flatMap((hall) => hall.linesOf);
const complete = linesOf.filter((count) => count === expected).length;
const repeated = all.reduce((sum, { repeated }) => sum + repeated, 0);

printDelay('lines while they arrive', whileArriving);
printDelay('lines while they listen', whileQuiet);
printDelay('lines after all lost the network', afterBreak);
printTimes(
  'the first new words with a late visitor',
  all.flatMap(({ firstNewsMs }) => firstNewsMs),
);
printTimes(
  'from the end of the talk to its minutes',
  all.flatMap(({ minutesMs }) => minutesMs),
);
/**
 * Given the earlier reading, cpuUsage returns the difference in microseconds, and a thousandth of
 * it is the milliseconds that seconds takes.
 */
const { user, system } = process.cpuUsage(cpuBefore);
report({ name: 'processor time of the service', measured: seconds((user + system) / 1000), aim: '' });
report({
  name: `visitors with all ${expected} lines, each once`,
  measured: `${complete}, ${repeated} lines twice`,
  aim: `${visitors}`,
  isMet: complete === visitors && repeated === 0,
});
console.log(`\n${load()} programs at work at the end`);
await service.close();
process.exitCode = isMet ? 0 : 1;

function report(figure: Figure): void {
  printFigure(figure);
  // A figure without isMet counts as met, and once false the result stays false.
  isMet &&= figure.isMet !== false;
}

/**
 * Publishes the conference first, then the session in it, each time with the etag from the answer
 * before. Attaching is left to the caller, since no recording exists yet.
 */
async function publishSession({ call }: TestService, { accessToken, userId }: SignedIn) {
  const slug = 'full-hall';
  const created = await call(
    'POST /admin/conferences',
    { slug, name: 'Full hall', organizerUserId: userId },
    accessToken,
  );
  const { conference } = created.body.conference;
  const own = `/organizer/conferences/${conference.conferenceId}` as const;
  const change = { ...conference, status: 'CONFERENCE_STATUS_PUBLISHED', expectedEtag: conference.etag };
  await call(`PUT ${own}`, change, accessToken);
  const planned = { session: { title: 'Tides', startsAt: new Date().toISOString() } };
  const { sessionId, etag } = (await call(`POST ${own}/sessions`, planned, accessToken)).body;
  const published = { published: true, expectedEtag: etag };
  await call(`POST ${own}/sessions/${sessionId}:publish`, published, accessToken);
  return {
    slug,
    sessionId,
    attach: (momentId: number) =>
      call(`POST ${own}/sessions/${sessionId}:attach-moment`, { momentId }, accessToken),
  };
}

/**
 * Calls the service's relay directly instead of going through speech. One transaction holds all
 * the lines, which spares a commit for each, and transaction returns a function, hence the call at
 * the end.
 */
function speakForHours({ areas, database }: TestService, momentId: number): void {
  const { relay } = areas.conferences;
  const text = 'The tide comes in twice a day, and nobody who has seen it from the ridge forgets the sound.';
  const speaker = { speakerId: 'speaker-1', displayName: 'Elin Aasen' };
  database.transaction(() => {
    for (let line = 0; line < linesBefore; line++) {
      const segmentId = `before-${line}`;
      relay(momentId, { case: 'asrFinal', value: { segmentId, text: `${line}: ${text}`, speaker } });
      if (line % linesPerNote !== 0) continue;
      const upserts = [{ blockId: segmentId, markdown: text }];
      const change = { case: 'blocks', value: { upserts } } as const;
      relay(momentId, { case: 'liveSummary', value: { revision: BigInt(line), change } });
    }
  })();
}

async function openHall(): Promise<ChildProcess> {
  const hall = fork(new URL('hall.ts', import.meta.url), { execArgv: ['--import', 'tsx'] });
  await once(hall, 'message');
  return hall;
}

async function fill(hall: ChildProcess): Promise<HallReport> {
  const invitation: Invitation = {
    origin: service.origin,
    slug: session.slug,
    sessionId: session.sessionId,
    visitors: visitors / halls,
    withinMs: arrivalMs,
  };
  hall.send(invitation);
  // Nothing can slip by between sending and listening, as both happen before the event loop turns.
  // The next message is taken to be the report.
  const [report] = (await once(hall, 'message')) as [HallReport];
  return report;
}

function joined(reports: HallReport[]): HeardLine[] {
  const lines = new Map<number, HeardLine>();
  for (const line of reports.flatMap((report) => report.lines)) {
    // Halls report the same line separately: 125 visitors with 300 ms and 125 with 450 ms become
    // 250 with 450 ms.
    const other = lines.get(line.sequence);
    lines.set(line.sequence, {
      ...line,
      visitors: line.visitors + (other?.visitors ?? 0),
      slowestMs: Math.max(line.slowestMs, other?.slowestMs ?? 0),
    });
  }
  return [...lines.values()];
}

function printDelay(name: string, heard: HeardLine[]): void {
  const slowest = heard.map(({ slowestMs }) => slowestMs);
  // Without lines this is -Infinity, which would pass the limit, so isMet asks for at least one
  // line as well.
  const most = Math.max(...slowest);
  report({
    name: `${heard.length} ${name}`,
    measured: `with the last visitor after ${seconds(median(slowest))}, at most ${seconds(most)}`,
    aim: `at most ${seconds(mostDelayMs)}`,
    isMet: heard.length > 0 && most <= mostDelayMs,
  });
}

function printTimes(name: string, times: number[]): void {
  const measured = `${seconds(median(times))}, at most ${seconds(percentile(times, 100))}`;
  report({ name, measured, aim: '' });
}
