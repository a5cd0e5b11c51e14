import { create } from '@bufbuild/protobuf';
import { timestampDate } from '@bufbuild/protobuf/wkt';
import { describe, expect, test } from 'vitest';
import { SuggestionKind } from '../../src/schema/gen/suggestion/v1/payload_pb';
import { SummaryMode, type SummarizeTemplate } from '../../src/schema/gen/summary/v1/document_pb';
import { TaskStatus } from '../../src/schema/gen/summary/v1/sections_pb';
import type { SourceReference } from '../../src/schema/gen/summary/v1/source_pb';
import { TranscriptSegmentSchema } from '../../src/schema/gen/summary/v1/transcript_pb';
import { productMeeting } from './fixtures/productMeeting';
import { recordScript, type RecordedScript, type ScriptLine } from './fixtures/script';
import { tidesLecture } from './fixtures/tidesLecture';
import { minutesOf, type Minutes } from './minutes';

type Kind = NonNullable<SummarizeTemplate['template']['case']>;
type Section<K extends Kind> = Extract<SummarizeTemplate['template'], { case: K }>['value'];

function sectionOf<K extends Kind>({ document }: Minutes, kind: K): Section<K> | undefined {
  return document.templates.find(({ template }) => template.case === kind)?.template.value as
    Section<K> | undefined;
}

const about = {
  documentId: 'document-1',
  momentId: '7',
  startedAt: new Date('2026-03-10T10:00:00Z'),
  timeZone: 'UTC',
  generatedAt: new Date('2026-03-10T11:00:00Z'),
};

function minutesOfRecording({ segments, startedAt, timeZone }: RecordedScript): Minutes {
  return minutesOf({ in: 'transcript', segments }, { ...about, startedAt, timeZone });
}

function minutesOfTalk(lines: ScriptLine[]): Minutes {
  return minutesOfRecording(
    recordScript({
      title: '',
      startedAt: '2026-03-10T10:00:00Z',
      timeZone: 'UTC',
      self: '',
      charactersPerSecond: 15,
      lines,
    }),
  );
}

/** As the local recogniser writes: lower case, no full stops, nobody's name. */
function minutesOfPlainLines(lines: string[]): Minutes {
  const segments = lines.map((text, index) =>
    create(TranscriptSegmentSchema, {
      segmentId: `segment-${index}`,
      text,
      startMs: BigInt(index * 5000),
      durationMs: 4000n,
    }),
  );
  return minutesOf({ in: 'transcript', segments }, about);
}

function tasksOf(minutes: Minutes, timeZone = 'UTC'): string[] {
  const day = new Intl.DateTimeFormat('en-CA', { timeZone, dateStyle: 'short' });
  return (sectionOf(minutes, 'todoTemplate')?.tasks ?? []).map(({ assigneeDisplayName, title, dueAt }) =>
    [assigneeDisplayName || '-', title, dueAt ? day.format(timestampDate(dueAt)) : '-'].join(' | '),
  );
}

function decisionsOf(minutes: Minutes): string[] {
  return (sectionOf(minutes, 'decisionsTemplate')?.decisions ?? []).map(({ title }) => title);
}

function expectOutcome(talk: ScriptLine[], tasks: string[], decisions: string[]): void {
  const minutes = minutesOfTalk(talk);
  expect(tasksOf(minutes)).toEqual(tasks);
  expect(decisionsOf(minutes)).toEqual(decisions);
}

function referencesIn(value: unknown): SourceReference[] {
  if (Array.isArray(value)) return value.flatMap(referencesIn);
  if (typeof value !== 'object' || value === null) return [];
  if ('$typeName' in value && value.$typeName === 'summary.v1.SourceReference')
    return [value as SourceReference];
  return Object.values(value).flatMap(referencesIn);
}

describe('a product meeting', () => {
  const minutes = minutesOfRecording(productMeeting);

  test('has the to-dos that people took on, with their owners and dates', () => {
    expect(tasksOf(minutes, productMeeting.timeZone)).toEqual([
      'Priya Raman | Draw the area picker | 2026-03-12',
      "Tom Okafor | Offline maps: I'll test that on the old Android phones this week | 2026-03-13",
      "Jonas Weller | Write to last year's testers | 2026-03-16",
      'Tom Okafor | Set up the crash reports | -',
      '- | Submit the build | 2026-03-12',
      'Priya Raman | Write new texts for the onboarding pages | 2026-03-20',
      'Priya Raman | Take the calls | -',
      'Priya Raman | Prepare the questions with Jonas | 2026-03-11',
      '- | Fill in the travel form | 2026-03-11',
    ]);
  });

  test('has what was decided, and why', () => {
    const decisions = decisionsOf(minutes);
    for (const announced of [
      'Not to ship offline search in the beta',
      'Start the beta on March 23 with two hundred people',
      'Send a reminder seven days before every renewal',
    ])
      expect(decisions).toContain(announced);
    expect(sectionOf(minutes, 'decisionsTemplate')?.decisions[0]?.reason).toBe('The season starts in April.');
  });

  test('names who was there and who was not, and what it was for', () => {
    const overview = sectionOf(minutes, 'meetingOverviewTemplate');
    expect(
      overview?.participants.map(({ displayName, attendanceStatus }) => [displayName, attendanceStatus]),
    ).toEqual([
      ['Maya Lindqvist', 1],
      ['Tom Okafor', 1],
      ['Priya Raman', 1],
      ['Jonas Weller', 1],
      ['Lena', 2],
    ]);
    expect(overview?.objective).toMatch(/^Decide what goes into the offline maps beta/);
  });

  test('follows the agenda and takes its title from it', () => {
    expect(sectionOf(minutes, 'fullContentTemplate')?.sections.map(({ title }) => title)).toEqual([
      'Offline maps',
      'Onboarding numbers',
      'Pricing',
    ]);
    expect(minutes.title).toBe('Offline maps and onboarding numbers');
    expect(minutes.document.resolvedMode).toBe(SummaryMode.MEETING);
  });

  test('offers the user only to-dos of their own or of nobody, and the people who were there', () => {
    const offered = (kind: SuggestionKind) =>
      minutes.suggestions.filter((suggestion) => suggestion.kind === kind);
    const todos = offered(SuggestionKind.USER_TODO).map(
      ({ payload }) => payload.case === 'todo' && payload.value,
    );
    expect(todos.map((todo) => todo && todo.content?.title)).toEqual([
      'Submit the build',
      'Fill in the travel form',
    ]);
    expect(offered(SuggestionKind.PROFILE_RELATION).map(({ dedupeKey }) => dedupeKey)).toEqual([
      'relation:tom okafor',
      'relation:priya raman',
      'relation:jonas weller',
    ]);
  });
});

describe('a lesson in Chinese', () => {
  const minutes = minutesOfRecording(tidesLecture);

  test('explains its terms in the words of the teacher', () => {
    const points = sectionOf(minutes, 'knowledgePointsTemplate')?.knowledgePoints ?? [];
    expect(points.map(({ title }) => title)).toEqual(['潮汐', '引力', '引潮力', '大潮', '小潮', '潮汐能']);
    expect(points[0]?.definition).toBe('海水在月球和太阳的引力作用下产生的周期性涨落');
    expect(minutes.document).toMatchObject({ language: 'zh', resolvedMode: SummaryMode.CLASSROOM });
  });

  test('has the homework and who was asked for what', () => {
    expect(tasksOf(minutes, tidesLecture.timeZone)).toEqual([
      '- | 练习册第十二页，下周三之前交 | 2026-03-18',
      '李浩然 | 收一下作业 | -',
      '- | 穿运动鞋 | 2026-03-20',
      '王思雨 | 把家长同意书带来给我 | 2026-03-13',
      '周敏 | 把今天的课件发到班级群里 | -',
    ]);
  });
});

describe.each([
  ['the product meeting', productMeeting],
  ['the lesson', tidesLecture],
])('nothing in the minutes of %s is invented', (_, recording) => {
  const { document } = minutesOfRecording(recording);
  const segments = new Map(recording.segments.map((segment) => [segment.segmentId, segment]));

  test('every reference points at the words that it quotes', () => {
    const references = referencesIn(document.templates);
    expect(references.length).toBeGreaterThan(25);
    for (const { locator, text, speaker } of references) {
      if (locator.case !== 'transcriptRange') throw new Error(`no place for "${text}"`);
      const segment = segments.get(locator.value.segmentId);
      expect(segment?.text).toContain(text);
      expect(locator.value).toMatchObject({ startMs: segment?.startMs, durationMs: segment?.durationMs });
      expect(speaker?.displayName).toBe(segment?.speaker?.displayName);
    }
  });

  test('what people are said to have said is what they said', () => {
    const items = document.templates.flatMap(({ template }) => {
      if (template.case === 'fullContentTemplate')
        return template.value.sections.flatMap((group) => group.items.map(({ text }) => text));
      if (template.case === 'todoTemplate') return template.value.tasks.map(({ content }) => content);
      if (template.case === 'decisionsTemplate')
        return template.value.decisions.flatMap(({ title, content }) => [title, content]);
      if (template.case === 'knowledgePointsTemplate')
        return template.value.knowledgePoints.map(({ definition }) => definition);
      return [];
    });
    const letters = (text: string) => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');
    const all = letters(recording.segments.map(({ text }) => text).join(' '));
    expect(items.length).toBeGreaterThan(20);
    const turns = items
      .flatMap((text) => text.split(/ [–…] /))
      .map((turn) => turn.replace(/^[^:]{1,20}: /, ''));
    const sentences = turns.flatMap((turn) => turn.split(/(?<=[.?!。？！]) /));
    for (const text of sentences) expect(all).toContain(letters(text));
  });
});

const ana = 'Ana';
const ben = 'Ben';

test.each<[talk: ScriptLine[], tasks: string[], decisions: string[]]>([
  // Promises, and what only sounds like one.
  [[[ana, "I'll send the contract by Friday."]], ['Ana | Send the contract | 2026-03-13'], []],
  [[[ana, "I'll be honest, I'll never send that."]], [], []],
  [[[ana, "If it rains, I'll cancel the picnic."]], [], []],
  [[[ana, "I won't send the contract."]], [], []],
  [[[ana, "I'll share my screen. I'll start with the numbers."]], [], []],
  [[[ana, "He said I'll get the report on Monday."]], [], []],
  // What is asked for and promised in the answer is one to-do; what comes on top is another.
  [
    [
      [ana, 'Ben, can you call the venue by Friday?'],
      [ben, "Yes, I'll call them tomorrow."],
    ],
    ['Ben | Call the venue | 2026-03-11'],
    [],
  ],
  [
    [
      [ana, 'Ben, can you book the train?'],
      [ben, "Yes, and I'll also write the agenda."],
    ],
    ['Ben | Book the train | -', 'Ben | Write the agenda | -'],
    [],
  ],
  // Requests count when they are taken on.
  [
    [
      [ana, 'Can you book the room for next Tuesday?'],
      [ben, 'Sure.'],
    ],
    ['Ben | Book the room | 2026-03-17'],
    [],
  ],
  [
    [
      [ana, 'Ben, could you book the room?'],
      [ben, "Sorry, I can't."],
    ],
    [],
    [],
  ],
  [
    [
      [ana, 'Can you book the room?'],
      [ben, 'The room is too small.'],
    ],
    [],
    [],
  ],
  [
    [
      [ana, 'Ben will write the press release by the 20th.'],
      [ben, 'Right.'],
    ],
    ['Ben | Write the press release | 2026-03-20'],
    [],
  ],
  // Needs and duties.
  [[[ana, "We don't need to update the handbook."]], [], []],
  [[[ana, 'We need to talk about the handbook.']], [], []],
  [
    [[ana, 'We have to update the handbook by the end of the month.']],
    ['- | Update the handbook | 2026-03-31'],
    [],
  ],
  [[[ana, "Don't forget to sign the form."]], ['- | Sign the form | -'], []],
  [[[ana, 'People should read the handbook.']], [], []],
  [
    [
      [ana, 'You should read the handbook, it explains everything.'],
      [ben, 'Good to know.'],
    ],
    [],
    [],
  ],
  // Decisions, and the lack of them.
  [[[ana, 'We decided not to hire a new designer.']], [], ['Not to hire a new designer']],
  [[[ana, "We haven't decided on the colour yet."]], [], []],
  [[[ana, 'Have we decided on the colour?']], [], []],
  [[[ana, 'If we decide to move, everything changes.']], [], []],
  [
    [
      [ana, "Let's order the blue chairs."],
      [ben, 'Sounds good.'],
    ],
    [],
    ['Order the blue chairs'],
  ],
  [
    [
      [ana, "Let's order the blue chairs."],
      [ben, 'No, they are ugly.'],
    ],
    [],
    [],
  ],
  [
    [
      [ana, "Let's take a short break."],
      [ben, 'Good.'],
    ],
    [],
    [],
  ],
  // The same in Chinese.
  [[['张伟', '我明天把合同发给客户。']], ['张伟 | 把合同发给客户 | 2026-03-11'], []],
  [[['张伟', '我来给大家讲一下背景。']], [], []],
  [[['张伟', '不用写总结，我昨天已经发了邮件。']], [], []],
  [[['张伟', '我昨天把登录页面改完了，今天继续做支付。']], [], []],
  [[['张伟', '我们需要在月底之前完成上线。']], ['- | 完成上线 | 2026-03-31'], []],
  [[['张伟', '我们需要更多的时间。']], [], []],
  [
    [
      ['张伟', '李娜，你周五之前整理一下用户反馈。'],
      ['李娜', '好的。'],
    ],
    ['李娜 | 整理一下用户反馈 | 2026-03-13'],
    [],
  ],
  [
    [
      ['张伟', '李娜，你能整理一下用户反馈吗？'],
      ['李娜', '不行，我这周没空。'],
    ],
    [],
    [],
  ],
  [[['张伟', '我们决定先不做离线模式。']], [], ['先不做离线模式']],
  [[['张伟', '我们还没决定用哪个方案。']], [], []],
  [[['张伟', '气候决定了植被的分布。']], [], []],
  [
    [
      ['张伟', '那我们就用第二个方案吧。'],
      ['李娜', '同意。'],
    ],
    [],
    ['我们就用第二个方案吧'],
  ],
])('%j', expectOutcome);

/** Nobody says "we decided". */
test.each<[talk: ScriptLine[], decisions: string[]]>([
  [
    [
      [ana, 'What about nine euros for the ticket?'],
      [ben, 'Nine is fine with me.'],
    ],
    ['Nine euros for the ticket'],
  ],
  [
    [
      [ana, "Who's in favour of the later start? Eleven. Against? Two."],
      [ana, "That's accepted."],
    ],
    ["That's accepted"],
  ],
  // The last word counts.
  [
    [
      [ana, "Let's freeze the catalogue on the 21st."],
      [ben, 'Sounds good.'],
      ['Eva', "No, I can't on the 21st."],
      [ana, 'Okay, the 22nd then. Agreed?'],
      [ben, 'Agreed.'],
    ],
    [],
  ],
  // Talk about what is.
  [
    [
      [ana, 'So we have forty members at the moment.'],
      [ben, 'Right.'],
      [ana, "Then we've got the old ones."],
      [ben, 'Yeah.'],
    ],
    [],
  ],
])('what is settled in %j', (talk, decisions) => {
  expect(decisionsOf(minutesOfTalk(talk))).toEqual(decisions);
});

test('a to-do has the words that name what "them" is', () => {
  const minutes = minutesOfTalk([
    [ana, 'We still need twelve kilos of almonds.'],
    [ben, "I'll order them tonight."],
  ]);
  expect(sectionOf(minutes, 'todoTemplate')?.tasks).toMatchObject([
    {
      title: "We still need twelve kilos of almonds. – I'll order them tonight",
      assigneeDisplayName: 'Ben',
      content: '',
    },
  ]);
});

/** Nobody reads out an agenda, and nobody says "I propose". */
test.each<[about: string, talk: ScriptLine[], tasks: string[], decisions: string[]]>([
  [
    'a weekend',
    [
      [ana, 'We had the best weekend. We went up to the lake, the four of us.'],
      [ben, 'Was it not freezing?'],
      [ana, 'It was, but then the sun came out, and Tom fell in.'],
      [ben, 'No! With his clothes on?'],
      [ana, "With his phone on. He'll never go in a boat again."],
      [ben, 'We could all move to the lake and keep goats.'],
      [ana, "You're scared of goats."],
    ],
    [],
    [],
  ],
  [
    'dough, which is a lesson',
    [
      [ana, 'Salt makes the dough tighter. No salt means a slack dough, and then the bread goes flat.'],
      [ben, 'How much salt do you take?'],
      [ana, 'Two percent. Then we knead it, and the threads get longer and line up.'],
      [ana, "If you stop too early, it tears. So we don't stop until it's smooth."],
      [ana, 'After ten minutes we let the steam out, and from then on the crust gets hard.'],
      [ben, 'What do I get with a kilo of flour? Two loaves?'],
      [ana, 'Perfect.'],
    ],
    [],
    [],
  ],
  [
    'a projector: a time, a complaint, jokes, and what is done already',
    [
      [ana, "Ten forty-one. Where's the projector?"],
      [ben, "Hettie's two are in her car, and the third one smokes."],
      ['Eva', "This one makes the noise again. I've written it in the book three times."],
      [ana, "One of these days I'll push it in the pond."],
      [ben, "Then I'll wear my swimming trunks."],
      ['Eva', 'No trunks, no pond.'],
      [ana, 'I ordered a new one on Friday, it comes with the paper.'],
      [ben, 'So we had no slides last week, and nobody noticed.'],
      ['Eva', "There's a lesson in that, then."],
    ],
    [],
    [],
  ],
  [
    'a concert: two others say yes, and somebody else takes it over',
    [
      [ana, 'The hall is gone on the fourth, the school has it.'],
      [ben, 'And the church has no heating. My mother sang in gloves last time.'],
      [ana, 'What about the eleventh, in the hall?'],
      ['Eva', 'Suits me.'],
      [ben, 'Yep, fine with me.'],
      [ana, "I'll write to the caretaker, then."],
      ['Eva', "No, let me. I'll write to him tonight, he's my neighbour."],
    ],
    [
      "Eva | I'll write to the caretaker, then. – No, let me. I'll write to him tonight, he's my neighbour | 2026-03-10",
    ],
    [],
  ],
])('what comes of a talk about %s', (_, talk, tasks, decisions) => {
  const minutes = minutesOfTalk(talk);
  expect(tasksOf(minutes)).toEqual(tasks);
  expect(decisionsOf(minutes)).toEqual(decisions);
});

/** People change their minds without naming the matter again, and hand errands on. */
test.each<[about: string, talk: ScriptLine[], tasks: string[], decisions: string[]]>([
  [
    "days that are not the errand's own",
    [
      [ana, 'The feast is on Saturday the 28th of March.'],
      [ben, "Tom isn't here today, I'll wash the van."],
      ['Eva', "And I'll bring the lamps on Saturday."],
      [ana, "I'll order the bread by Friday."],
    ],
    ['Ben | Wash the van | -', 'Eva | Bring the lamps on Saturday | -', 'Ana | Order the bread | 2026-03-13'],
    [],
  ],
])('what still holds after a talk about %s', (_, talk, tasks, decisions) => {
  const minutes = minutesOfTalk(talk);
  expect(tasksOf(minutes)).toEqual(tasks);
  expect(decisionsOf(minutes)).toEqual(decisions);
});

/** What is announced, promised and asked for in plain words, and what only sounds like it. */
test.each<[about: string, talk: ScriptLine[], tasks: string[], decisions: string[]]>([
  [
    'a decision, and the next meeting',
    [
      [ana, "We've decided to open the hut on Friday, because most people come with the first snow."],
      [ben, "Good. I'd ask the warden first."],
      [ana, 'When do we meet again?'],
      [ben, "I can't on Friday."],
      [ana, 'Then we meet on Thursday at ten.'],
      [ben, 'Fine with me.'],
    ],
    [],
    ['Open the hut on Friday', 'We meet on Thursday at ten'],
  ],
  [
    'two decisions in one breath',
    [
      [ana, "We've decided to buy forty chairs. And we've decided to paint the hall."],
      [ben, "Then that's settled."],
    ],
    [],
    ['Buy forty chairs', 'Paint the hall'],
  ],
  [
    'decisions in the present tense',
    [
      [ana, 'We decide that the party is on the twentieth of June.'],
      [ben, 'We agree to put the barbecue behind the building.'],
      [
        ana,
        'We decide on Friday. We agree that the soup was cold. If we decide to move, everything changes.',
      ],
      [ben, "We've decided: no dogs in the hall."],
    ],
    [],
    ['The party is on the twentieth of June', 'Put the barbecue behind the building', 'No dogs in the hall'],
  ],
  [
    'a promise and a request in one sentence',
    [
      [ana, 'I will call the plumber tomorrow, please send me the address by Friday.'],
      [ben, 'Okay.'],
      [ana, 'Please ask the mayor before Friday, and I will write the invitation by next Wednesday.'],
      [ben, 'Good.'],
      [ana, 'Ben, please book the room by Thursday, Eva, please write the agenda by Monday.'],
      ['Eva', "I'll ask the shop, and if they're closed, I'll buy a tap in town."],
    ],
    [
      'Ana | Call the plumber | 2026-03-11',
      'Ben | Please send me the address by Friday | 2026-03-13',
      'Ben | Ask the mayor | 2026-03-13',
      'Ana | Write the invitation | 2026-03-18',
      'Ben | Book the room | 2026-03-12',
      'Eva | Write the agenda | 2026-03-16',
      "Eva | I'll ask the shop, and if they're closed, I'll buy a tap in town | -",
    ],
    [],
  ],
  [
    'a decision and what follows from it',
    [
      [ana, "We've decided to hire Perez, so please call him by Friday."],
      [ben, 'Okay.'],
    ],
    ['Ben | Please call him by Friday | 2026-03-13'],
    ['Hire Perez'],
  ],
  [
    'decisions in Spanish',
    [
      ['Marta', 'Tenemos tres ofertas para la caldera.'],
      ['Luis', 'Hemos decidido contratar a Pérez porque puede empezar en agosto.'],
      ['Marta', 'Yo le escribo hoy.'],
      ['Luis', 'Se ha decidido que la fiesta es el veinte de junio.'],
      ['Marta', 'Y acordamos poner la barbacoa detrás del edificio.'],
      ['Luis', 'Entonces quedamos en que Nuria lleva las sillas.'],
      ['Marta', 'Decidimos no subir la cuota, así que yo aviso al banco mañana.'],
    ],
    ['Marta | Yo le escribo hoy | 2026-03-10', 'Marta | Yo aviso al banco mañana | 2026-03-11'],
    [
      'Contratar a Pérez',
      'La fiesta es el veinte de junio',
      'Poner la barbacoa detrás del edificio',
      'Nuria lleva las sillas',
      'No subir la cuota',
    ],
  ],
  [
    'no decisions in Spanish',
    [
      ['Marta', 'Todavía no hemos decidido el color de la sala.'],
      ['Luis', 'Eso lo decidimos el lunes. Si decidimos vender, os aviso.'],
      ['Marta', 'Nos acordamos de la abuela y de sus gatos.'],
      ['Luis', 'Mi hijo ha decidido estudiar medicina.'],
    ],
    [],
    [],
  ],
  [
    'decisions, promises and requests in Chinese',
    [
      ['张伟', '那就定了：周六去爬山。'],
      ['李娜', '我们同意把烧烤架放在楼后面。'],
      ['张伟', '我们决定请老周来装修，我明天联系他。'],
      ['李娜', '那就这么定了。'],
      ['张伟', '我明天给水管工打电话，请你周五之前把地址发给我。'],
      ['李娜', '好的。我们同意你的看法。'],
    ],
    [
      '张伟 | 我明天联系他 | 2026-03-11',
      '张伟 | 给水管工打电话 | 2026-03-11',
      '李娜 | 把地址发给我 | 2026-03-13',
    ],
    ['周六去爬山', '把烧烤架放在楼后面', '请老周来装修'],
  ],
])('what is said clearly stands there: %s', (_, talk, tasks, decisions) => {
  expectOutcome(talk, tasks, decisions);
});

test('who was not there can read what a short to-do is about, and no joke stands over the meeting', () => {
  const minutes = minutesOfTalk([
    [ben, 'Ugh. The clocks changed, and the calendar was an hour late.'],
    ['Eva', 'My mother would turn up an hour early and blame the dog.'],
    [ana, 'Should we have a test for the clock change? We had one in the old repository.'],
    [ben, 'Somebody deleted it.'],
    [ben, "I'll bring the test back."],
    ['Eva', "I'll get Jonas some cables, give me until Friday."],
  ]);
  const tasks = sectionOf(minutes, 'todoTemplate')?.tasks ?? [];
  expect(tasks.map(({ title }) => title)).toEqual(['Bring the test back', 'Get Jonas some cables']);
  expect(tasks[0]?.content).toContain('a test for the clock change? We had one in the old repository. – ');
  expect(minutes.summary).toBe('');
});

test('of a talk without an agenda only what came of it stands there, and no sentence by chance', () => {
  const minutes = minutesOfTalk([
    [ana, 'The bottle stand broke in two pieces, and my grandmother laughed.'],
    [ben, 'Your grandmother welded it with a candle and a bicycle pump.'],
    ['Eva', 'We could hang the bottles from the bicycle pump.'],
    [ana, "No. I'll ring her tonight."],
    [ben, 'Then we buy a new stand in April.'],
    ['Eva', 'Agreed.'],
  ]);
  expect(minutes.summary).toBe('');
  expect(minutes.document.templates.map(({ template }) => template.case)).toEqual([
    'decisionsTemplate',
    'todoTemplate',
    'meetingOverviewTemplate',
    'speakersTemplate',
  ]);
  expect(sectionOf(minutes, 'speakersTemplate')?.speakers.flatMap(({ keyPoints }) => keyPoints)).toEqual([]);
});

test('a sentence that a pause has cut in two is one', () => {
  const minutes = minutesOfTalk([
    [ana, 'I have to.'],
    [ana, 'Renew the insurance by Friday.'],
  ]);
  expect(tasksOf(minutes)).toEqual(['Ana | Renew the insurance | 2026-03-13']);
  const [task] = sectionOf(minutes, 'todoTemplate')?.tasks ?? [];
  expect(task?.sources.map(({ text }) => text)).toEqual(['I have to.', 'Renew the insurance by Friday.']);
});

test('lines without punctuation, capitals or speakers give modest minutes', () => {
  const minutes = minutesOfPlainLines([
    'good morning everybody',
    'this is the planning meeting for the summer festival',
    'we need to book the band by the end of the month',
    "uh i'll call the the band tomorrow",
    'what happens if it rains',
    'if it rains we move the stage into the hall',
    'so we decided to sell only a hundred and fifty tickets',
    "we don't need a new website",
  ]);
  expect(minutes.title).toBe('Planning meeting for the summer festival');
  expect(tasksOf(minutes)).toEqual(['- | Book the band | 2026-03-31', '- | Call the band | 2026-03-11']);
  expect(decisionsOf(minutes)).toEqual(['Sell only a hundred and fifty tickets']);
  // Its title, its owner and its date say all of "i'll call the band tomorrow".
  expect(sectionOf(minutes, 'todoTemplate')?.tasks[1]?.content).toBe('');
  expect(sectionOf(minutes, 'speakersTemplate')).toBeUndefined();
});

test('where nothing was said, nothing stands', () => {
  for (const lines of [[], ['   '], ['...']]) {
    const minutes = minutesOfPlainLines(lines);
    expect(minutes.document.templates).toEqual([]);
    expect([minutes.title, minutes.summary, minutes.suggestions]).toEqual(['', '', []]);
  }
  const noise = minutesOfPlainLines(['the a of and', 'uh', 'ten or the']);
  expect(noise.document.templates.map(({ template }) => template.case)).toEqual(['fullContentTemplate']);
});

/** Few words are sure in Spanish: promises in the first person, and what follows from a discussion. */
test.each<[talk: ScriptLine[], tasks: string[], decisions: string[]]>([
  [
    [
      ['Marta', 'La caldera hace un ruido horrible. ¿Quién habla con el fontanero?'],
      ['Luis', 'Yo hablo con el fontanero mañana.'],
      ['Marta', '¿Y la cena, dentro o en la terraza?'],
      ['Luis', 'En la terraza hizo frío.'],
      ['Marta', 'Pues este año la cena se queda dentro.'],
    ],
    ['Luis | Yo hablo con el fontanero mañana | 2026-03-11'],
    [],
  ],
  [
    [
      ['Marta', 'El año pasado lo pedimos tres veces.'],
      ['Luis', 'Yo no llamo a nadie, que luego me riñen.'],
      ['Marta', 'Te lo llevo diciendo desde la feria.'],
      ['Luis', 'Pues sí. Si me toca la lotería, compro el bar.'],
      ['Marta', '¿Y si cerramos en agosto?'],
      ['Luis', 'Uf, ya veremos.'],
    ],
    [],
    [],
  ],
  // Another day, and another price.
  // Somebody else takes it over.
  [
    [
      ['Marta', '¿Quién llama al electricista?'],
      ['Luis', 'Yo llamo al electricista mañana.'],
      ['Marta', 'Perfecto. ¿Y las bebidas?'],
      ['Nuria', 'Las bebidas las compro yo el viernes.'],
      ['Marta', 'Al electricista lo llamo yo, que es mi primo.'],
      ['Luis', 'Pues mejor.'],
    ],
    [
      'Nuria | Las bebidas las compro yo el viernes | 2026-03-13',
      'Marta | Al electricista lo llamo yo, que es mi primo | -',
    ],
    [],
  ],
  // Habits, complaints and jokes.
  [
    [
      ['Marta', 'Yo riego cada mañana antes de ir al trabajo.'],
      ['Luis', 'Yo traigo hambre.'],
      ['Marta', 'Yo escribo en Word y se me borra todo.'],
      ['Luis', 'Les mando tres correos y ni caso.'],
      ['Marta', 'Pues en mi edificio pagamos doscientos.'],
      ['Luis', 'Pues qué pena.'],
    ],
    [],
    [],
  ],
])('what is sure in %j', expectOutcome);

test('a language without word lists gets what holds everywhere', () => {
  const { document } = minutesOfTalk([
    ['Marta', 'Oggi parliamo del bilancio per la festa e di niente altro. Quanto costa l’orchestra?'],
    ['Luca', 'L’orchestra costa ottocento euro.'],
    ['Marta', 'Allora il bilancio basta per l’orchestra e per la cena.'],
  ]);
  expect(document.language).toBe('it');
  expect(document.templates.map(({ template }) => template.case)).toEqual([
    'meetingOverviewTemplate',
    'fullContentTemplate',
    'speakersTemplate',
  ]);
});

describe('a written text', () => {
  const text = [
    '# Move to Lisbon',
    '',
    'My goal for this year is to learn Portuguese. My friend Teresa knows a teacher.',
    '- [x] Cancel the contract',
    '- [ ] Call the landlord by Friday',
    "I'll send the **papers** to Teresa tomorrow.",
  ].join('\r\n');

  test('has its to-dos, ticked or not, and its references count characters of the text', () => {
    const minutes = minutesOf({ in: 'text', text, kind: 'note' }, about);
    const tasks = sectionOf(minutes, 'todoTemplate')?.tasks ?? [];
    expect(tasks.map(({ title, status }) => [title, status])).toEqual([
      ['Cancel the contract', TaskStatus.COMPLETED],
      ['Call the landlord', TaskStatus.PENDING],
      ['Send the papers to Teresa', TaskStatus.PENDING],
    ]);
    expect(minutes.title).toBe('Move to Lisbon');
    for (const { locator, text: quoted } of referencesIn(minutes.document.templates)) {
      if (locator.case !== 'textRange') throw new Error(`no place for "${quoted}"`);
      const start = Number(locator.value.startOffset);
      expect(text.slice(start, start + Number(locator.value.length))).toBe(quoted);
    }
  });

  test('suggests the goal and the friend, and no task that is done', () => {
    const keys = minutesOf({ in: 'text', text, kind: 'note' }, about).suggestions.map(
      ({ dedupeKey }) => dedupeKey.split(':')[0],
    );
    expect(keys).toEqual(['todo', 'todo', 'goal', 'relation']);
  });

  test("somebody else's text has only the to-dos that are marked as such", () => {
    expect(tasksOf(minutesOf({ in: 'text', text, kind: 'document' }, about))).toEqual([
      '- | Cancel the contract | -',
      '- | Call the landlord | 2026-03-13',
    ]);
  });
});

test.each([
  ['names', 'Ana: ', 'Ben Okri: '],
  ['names and times', '[10:04] Ana: ', '[10:05] Ben Okri: '],
  ['names with times', 'Ana 10:04: ', 'Ben Okri (10:05): '],
])('a pasted transcript with %s is one', (_, first, second) => {
  const text = [
    `${first}Ben, can you book the hall by Friday?`,
    `${second}Sure.`,
    `${first}Thanks. I'll write to the band.`,
  ].join('\n');
  const minutes = minutesOf({ in: 'text', text, kind: 'document' }, about);
  expect(tasksOf(minutes)).toEqual(['Ben Okri | Book the hall | 2026-03-13', 'Ana | Write to the band | -']);
  expect(minutes.document.resolvedMode).toBe(SummaryMode.MEETING);
});

test('lines like "Place: …" make no transcript', () => {
  const text = "Date: Monday\nPlace: the hall\nI'll bring the keys.";
  expect(tasksOf(minutesOf({ in: 'text', text, kind: 'note' }, about))).toEqual(['- | Bring the keys | -']);
});

test('what looks like Markdown stays in the minutes', () => {
  const text =
    "We decided to rename the <title> tag to <name>. I'll change Map<String> to Map<Long> by Friday.\n3. January is the deadline, we decided that 2. January is too early.";
  const minutes = minutesOf({ in: 'text', text, kind: 'note' }, about);
  expect(decisionsOf(minutes)).toEqual([
    String.raw`Rename the \<title\> tag to \<name\>`,
    String.raw`3\. January is the deadline, we decided that 2. January is too early`,
  ]);
  expect(tasksOf(minutes)).toEqual([String.raw`- | Change Map\<String\> to Map\<Long\> | 2026-03-13`]);
});

test('a pasted letter is summed up by its words and not by its signature, and an address in it stays whole', () => {
  const request = 'Please look at https://example.com/plan?page=2 first.';
  const signature = 'Martin Schulz | Head of Buying | Nordwind\n| Martin Schulz | Nordwind |';
  expect(minutesOf({ in: 'text', text: `${request}\n${signature}`, kind: 'note' }, about).summary).toBe(
    request,
  );
});

test('three hours of talk take no noticeable time', () => {
  const count = 3000;
  const segments = Array.from({ length: count }, (_, index) => {
    const { text, speaker } = productMeeting.segments[index % productMeeting.segments.length] ?? {};
    const place = { segmentId: `segment-${index}`, startMs: BigInt(index * 3600), durationMs: 3000n };
    return create(TranscriptSegmentSchema, { text, speaker, ...place });
  });
  const start = performance.now();
  minutesOf({ in: 'transcript', segments }, about);
  // A third of a second on a laptop; the rest is room for a busy one.
  expect(performance.now() - start).toBeLessThan(10_000);
});

test.each([
  ['one endless line', 'when i will if we decided '.repeat(10_000)],
  ['brackets that never close', '[[![('.repeat(50_000)],
  ['lines that say nothing', 'a b\n'.repeat(40_000)],
  ['boxes to tick', '- [ ] do it\n'.repeat(25_000)],
  ['characters without a full stop', '如果我们决定大家记得'.repeat(20_000)],
])('%s takes no longer than other texts of its size', (_, text) => {
  const start = performance.now();
  minutesOf({ in: 'text', text, kind: 'note' }, about);
  expect(performance.now() - start).toBeLessThan(10_000);
});

test.each([
  ['a title that somebody chose', 'Packing for Tromsdal', ''],
  ['the beginning of the note', 'Wool socks, headlamp, so', 'Wool socks, headlamp, something to eat'],
  ['its first words', 'Wool socks, headlamp,…', 'Wool socks, headlamp, something to eat'],
  ['the name of a file', 'list 3.md', ''],
])('to a note that is called by %s, minutes add a title only where it has none', (_, givenTitle, title) => {
  const text = 'Wool socks, headlamp, something to eat.\nThe hut opens at four.';
  expect(minutesOf({ in: 'text', text, kind: 'note' }, { ...about, givenTitle }).title).toBe(title);
});

test('a Chinese to-do stands there once, and the title is the subject itself', () => {
  const minutes = minutesOfTalk([
    ['王思雨', '我们今天讨论离线地图的发布计划。'],
    ['李明', '我周五之前把测试报告发给大家。'],
    ['王思雨', '我们决定四月发布离线地图。'],
  ]);
  expect(minutes.title).toBe('离线地图的发布计划');
  expect(sectionOf(minutes, 'todoTemplate')?.tasks).toMatchObject([
    { title: '把测试报告发给大家', content: '', assigneeDisplayName: '李明' },
  ]);
});

/** Nobody says "我们决定" over a cup of tea. */
test.each<[talk: ScriptLine[], tasks: string[], decisions: string[]]>([
  [
    [
      ['林姐', '下礼拜六的市集还去不去？'],
      ['小赵', '上次下雨，一整天就卖了三杯。'],
      ['林姐', '那就不去了，等天暖和了再说。'],
      ['小赵', '行，我去跟主办的人说一声。'],
    ],
    ['小赵 | 去跟主办的人说一声 | -'],
    ['那就不去了，等天暖和了再说'],
  ],
  [
    [
      ['林姐', '海报谁画？'],
      ['小赵', '海报我画，周四给你看草稿。'],
      ['林姐', '底色用蓝的吧，红的像超市。'],
      ['小赵', '蓝的就蓝的。'],
      ['林姐', '小赵，你把去年的照片也找出来，别忘了。'],
      ['小赵', '嗯。'],
    ],
    ['小赵 | 海报我画，周四给你看草稿 | 2026-03-12', '小赵 | 把去年的照片也找出来 | -'],
    [],
  ],
  [
    [
      ['林姐', '那就礼拜五晚上排练。'],
      ['小赵', '礼拜五不行，我要值班。'],
      ['林姐', '那礼拜天晚上吧。'],
      ['小赵', '礼拜天可以。'],
    ],
    [],
    ['礼拜天晚上吧'],
  ],
  // Stories, and what people do all day.
  [
    [
      ['林姐', '我昨天去看了那套房子，楼道里全是猫。'],
      ['小赵', '我也想养猫，就是我妈不让。'],
      ['林姐', '你去看看就知道了，一共十几只。'],
      ['小赵', '那不是跟你家一样？'],
      ['林姐', '我家才两只，一只还是邻居的。'],
    ],
    [],
    [],
  ],
  [
    [
      ['林姐', '礼拜三谁有空？'],
      ['小赵', '我礼拜三要接孙子。'],
      ['林姐', '上回的羊腿谁买的？'],
      ['小赵', '去年我去买的羊腿，跑了三条街。'],
      ['林姐', '我买条裤子才五十，它要八十。'],
    ],
    [],
    [],
  ],
  // Remarks with a number in them, while a question is open.
  [
    [
      ['林姐', '咱们要不要搬到东街去？'],
      ['小赵', '东街三万，我这儿人手不够，扛不住。'],
      ['林姐', '去年四月份搬过一回！'],
      ['小赵', '四月份！'],
      ['林姐', '那咱们才三个人，忙不过来啊。'],
    ],
    [],
    [],
  ],
  // Done already, over in a moment, or nobody's plan.
  [
    [
      ['林姐', '昨晚的单子呢？'],
      ['小赵', '我早上六点手动补完了。'],
      ['林姐', '那是我婆婆在炒菜，我换个房间。'],
      ['小赵', '我推荐一个牌子，我给好几家装过。'],
      ['林姐', '上个月我脑子发热。'],
    ],
    [],
    [],
  ],
  [
    [
      ['林姐', '车是哪天的？'],
      ['小赵', '十二号，科技馆那天关门。'],
      ['林姐', '那不完了。'],
      ['小赵', '去年浩浩让鹅追着跑，我笑了一个礼拜。'],
      ['林姐', '那我们的鹅都叫浩浩。'],
    ],
    [],
    [],
  ],
  // Somebody else takes it over.
  [
    [
      ['林姐', '小赵，你找一下上次那个电工。'],
      ['小赵', '他回老家了。'],
      ['阿美', '我认识一个，我来找吧。'],
    ],
    ['阿美 | 我认识一个，我来找吧 | -'],
    [],
  ],
  // Another day takes the place of the first.
  // The first idea doesn't last.
  // Who can't do it after all hands it on.
  [
    [
      ['林姐', '幼儿园那边谁联系？'],
      ['小赵', '我来联系幼儿园，明天打电话。'],
      ['林姐', '好。横幅呢？'],
      ['阿美', '横幅我做，礼拜五贴出去。'],
      ['小赵', '完了，明天我一整天都在外面，幼儿园联系不了。'],
      ['阿美', '那我联系吧，园长我认识。'],
    ],
    [
      '阿美 | 横幅我做，礼拜五贴出去 | 2026-03-13',
      '阿美 | 完了，明天我一整天都在外面，幼儿园联系不了。 – 那我联系吧，园长我认识 | -',
    ],
    [],
  ],
  // Habits, complaints, opening hours, and what somebody says to a decision.
  [
    [
      ['林姐', '我每个礼拜天去给我妈送饭，那家超市九点才开门。'],
      ['小赵', '我每次修好一个，又坏两个。'],
      ['林姐', '放着更亏，仓库一个月四千。'],
      ['小赵', '那就热闹了。'],
      ['林姐', '好，省事。'],
    ],
    [],
    [],
  ],
  // Today he isn't there: that is no day to do it.
  [
    [
      ['林姐', '他那件衣服怎么办？'],
      ['小赵', '他今天不在，回头我让他洗一下。'],
    ],
    ['小赵 | 他那件衣服怎么办？ – 他今天不在，回头我让他洗一下 | -'],
    [],
  ],
])('what comes of %j', expectOutcome);

test('what was heard badly is no to-do, and what may be wrong is marked', () => {
  const { segments, ...recording } = recordScript({
    title: '',
    startedAt: '2026-03-11T09:00:00Z',
    timeZone: 'UTC',
    self: '',
    charactersPerSecond: 15,
    lines: [
      [ana, "I'll change the thigh cost until the robber comes."],
      [ben, "I'll order the paint tomorrow."],
    ],
  });
  const heard = (confidence: number) =>
    minutesOfRecording({
      ...recording,
      segments: [
        { ...segments[0]!, confidence: 0.4 },
        { ...segments[1]!, confidence },
      ],
    });
  expect(tasksOf(heard(0.95))).toEqual(['Ben | Order the paint | 2026-03-12']);
  const todoOf = ({ document }: Minutes) =>
    document.templates.find(({ templateId }) => templateId === 'todo');
  expect(todoOf(heard(0.95))?.needsReview).toBe(false);
  expect(todoOf(heard(0.7))?.needsReview).toBe(true);
});
