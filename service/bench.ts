// Whether the service stays quick as it fills: the same calls among 100 moments of one user, and among 100,000.
// npm run bench:service
import { create } from '@bufbuild/protobuf';
import { setImmediate } from 'node:timers/promises';
import { MomentStatus, MomentType } from '../src/schema/gen/parlevo/v1/moment_pb';
import { SummarizeDocumentSchema } from '../src/schema/gen/summary/v1/document_pb';
import { RunStatus } from '../src/schema/gen/summary/v1/run_pb';
import { TranscriptSegmentSchema } from '../src/schema/gen/summary/v1/transcript_pb';
import type { Operation } from './core/routes';
import { createMomentTable } from './moments/momentTable';
import { createMomentSearch } from './moments/search';
import type { RunStore } from './runs/runs';
import { startTestService, type SignedIn, type TestService } from './testing';

const few = 100;
const many = 100_000;
/** How much longer a call may take among many moments. */
const mostTimesLonger = 2;
const repetitions = 200;
const momentsPerTransaction = 2000;
const hourMs = 60 * 60 * 1000;
const firstMoment = Date.UTC(2014, 0);

/** Each stands in so many moments, however many there are. */
const rareWords = { 'saffron harvest': 3, 藏红花: 3 };
const usualWords = `the team meeting began with numbers from last week and everyone agreed to ship maps before spring because
  people keep asking for them while support answers questions about missing routes every morning so we plan another
  test with older phones then write down what is left over and decide together whether design needs more time`;
const usualPhrases = [
  '会议纪要',
  '我们下周再讨论',
  '项目进度正常',
  '需要更多时间',
  '请大家准备报告',
  '用户反馈很好',
];

interface Filled {
  service: TestService;
  user: SignedIn;
  moments: number;
  /** In the middle of the list. */
  momentId: number;
}

const searchFor = (words: string) => (): Operation => `GET /moments?query=${encodeURIComponent(words)}`;

/** With the number of moments that each answers. */
const calls: Record<string, [found: number, call: (filled: Filled) => Operation]> = {
  'first page': [50, () => 'GET /moments'],
  'page at offset 5,000': [50, ({ moments }) => `GET /moments?page.offset=${Math.min(5000, moments / 2)}`],
  'search, common word': [50, searchFor('meeting')],
  'search, rare words': [3, searchFor('saffron harvest')],
  'search, common word, Chinese': [50, searchFor('会议')],
  'search, rare word, Chinese': [3, searchFor('藏红花')],
  'search, word that nobody said': [0, searchFor('xylophone')],
  'one moment': [
    0,
    ({ momentId }) =>
      `GET /moments/${momentId}?includes=MOMENT_INCLUDE_DOCUMENT&includes=MOMENT_INCLUDE_EDITABLE_TRANSCRIPT`,
  ],
};

const filled = [await fill(few), await fill(many)] as const;
try {
  let isTooSlow = false;
  for (const [name, [found, callFor]] of Object.entries(calls)) {
    const [quick, slow] = await measure(found, callFor);
    const ratio = slow / quick;
    isTooSlow ||= ratio > mostTimesLonger;
    const times = `${quick.toFixed(2)} ms → ${slow.toFixed(2)} ms`;
    console.log(
      `${ratio > mostTimesLonger ? '✗' : '✓'} ${name.padEnd(30)} ${times.padEnd(22)} × ${ratio.toFixed(2)}`,
    );
  }
  process.exitCode = isTooSlow ? 1 : 0;
} finally {
  for (const { service } of filled) await service.close();
}

async function fill(moments: number): Promise<Filled> {
  const service = await startTestService();
  const user = await service.signIn();
  const began = performance.now();
  const table = createMomentTable(service.database);
  const search = createMomentSearch(service.database);
  const ids: number[] = [];
  const fillSome = service.database.transaction((indices: number[]) => {
    const added = indices.map((index) =>
      addMoment(service.areas.runs, table, user, index, textOf(index, moments)),
    );
    // At the end for all: the search takes in the words of many moments in a row much faster than one by one.
    for (const { moment, text } of added.toReversed()) search.index(moment, `${moment.title}\n${text}`);
    ids.push(...added.map(({ moment }) => moment.id));
  });
  for (let first = 0; first < moments; first += momentsPerTransaction) {
    const size = Math.min(momentsPerTransaction, moments - first);
    fillSome(Array.from({ length: size }, (_, place) => first + place));
    // Connections that were idle for too long end now, and not with the first call.
    await setImmediate();
  }
  const seconds = (performance.now() - began) / 1000;
  console.log(`${moments.toLocaleString('en')} moments written in ${seconds.toFixed(1)} s`);
  return { service, user, moments, momentId: ids[moments / 2]! };
}

/** With minutes, transcript and summary, as after its run. */
function addMoment(
  runs: RunStore,
  table: ReturnType<typeof createMomentTable>,
  { userId }: SignedIn,
  index: number,
  text: string,
) {
  const lines = text.split('\n');
  const occurredAt = firstMoment + index * hourMs;
  const moment = table.insert({
    userId,
    title: `Meeting ${index} 会议`,
    type: MomentType.CONVERSATION,
    status: MomentStatus.DONE,
    durationSec: 1800,
    summary: lines[0]!,
    summaryRunId: '',
    occurredAt,
    createdAt: occurredAt,
    updatedAt: occurredAt,
    transcriptRevision: 1,
    transcriptUserEdited: false,
  });
  runs.transcripts.keep(
    moment.id,
    lines.map((line, place) => create(TranscriptSegmentSchema, { segmentId: `${place}`, text: line })),
  );
  const runId = runs.start(moment.id);
  runs.change(runId, { status: RunStatus.COMPLETED });
  runs.keepMinutes(runId, create(SummarizeDocumentSchema, { title: lines[0] }), '');
  return { moment, text };
}

/** Always the same for the same moment, and never the same for two. */
function textOf(index: number, moments: number): string {
  const pick = pickFrom(index);
  const words = usualWords.split(/\s+/);
  const lines = Array.from({ length: 3 }, () =>
    Array.from({ length: 12 }, () => pick(words))
      .concat(nameOf(pick), pick(usualPhrases))
      .join(' '),
  );
  for (const [rare, times] of Object.entries(rareWords))
    if (index % Math.floor(moments / times) === 1) lines.push(rare);
  return lines.join('\n');
}

type Pick = <Choice>(choices: ArrayLike<Choice>) => Choice;

function pickFrom(seed: number): Pick {
  let state = seed + 1;
  return (choices) => {
    state = (state * 48_271) % 2_147_483_647;
    return choices[state % choices.length]!;
  };
}

function nameOf(pick: Pick): string {
  return Array.from({ length: 3 }, () => pick('bdfgklmnprstvz') + pick('aeiou')).join('');
}

/** The median of each, in milliseconds. In turn, so that whatever else the machine does slows both down. */
async function measure(found: number, callFor: (filled: Filled) => Operation): Promise<[number, number]> {
  const times: [number[], number[]] = [[], []];
  for (let repetition = 0; repetition < repetitions; repetition++)
    for (const [index, one] of filled.entries()) {
      const began = performance.now();
      const { status, body } = await one.service.call(callFor(one), undefined, one.user.accessToken);
      times[index]!.push(performance.now() - began);
      if (status !== 200 || (body.moments ?? []).length !== found)
        throw new Error(`${callFor(one)} answered ${status}: ${JSON.stringify(body)}`);
    }
  return times.map((all) => all.sort((a, b) => a - b)[repetitions / 2]!) as [number, number];
}
