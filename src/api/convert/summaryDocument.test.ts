/*
 * Feeds JSON as the service sends it through the real parsers and checks the records that come
 * out. The first four tests build documents with `sectionsOf` and look at made-up ids, fallbacks,
 * edges and table cells; the last one parses a run and looks at its progress. English is started
 * beforehand because one fallback is a translated word.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { startLanguage } from '../../core/language/i18n';
import type { SummarySectionRecord } from '../records/summaryDocument';
import { parseGetDocumentResponse } from './summaryDocument';
import { parseRun } from './summaryRun';

beforeAll(async () => {
  vi.stubGlobal('document', { documentElement: {} });
  await startLanguage('en');
});

/**
 * Each argument is one template, and its place among the arguments is the index that made-up ids
 * are built from.
 */
function sectionsOf(...templates: object[]): SummarySectionRecord[] {
  return parseGetDocumentResponse({ document: { templates } }).sections;
}

test('ids that the service leaves out come from the place in the document, empty sections counted', () => {
  const sections = sectionsOf(
    { topicsTemplate: {} },
    {},
    { todoTemplate: { tasks: [{ title: 'Call' }, { taskId: 'own', title: 'Mail', content: 'to Ana' }] } },
    {
      templateId: 'kp',
      needsReview: true,
      knowledgePointsTemplate: { knowledgePoints: [{ title: 'Photosynthesis' }] },
    },
  );
  expect(sections.map(({ id }) => id)).toEqual(['topics-0', 'todo-2', 'kp']);
  expect(sections[1]).toMatchObject({
    origin: 'generated',
    tasks: [
      { id: 'tpl-2-task-0', content: 'Call', status: 'pending' },
      { id: 'own', content: 'to Ana' },
    ],
  });
  // The point isn't marked itself; it takes the mark from its section.
  expect(sections[2]).toMatchObject({ points: [{ id: 'kp-point-0', needs_review: true }] });
});

test('what the service says in one of several ways, or not at all', () => {
  // The locator is spread in, so `source({})` makes a reference that has none. The length is a
  // string because the JSON form of protobuf writes 64-bit integers that way.
  const source = (locator: object) => ({ text: 'so be it', speaker: { speakerId: 'spk-1' }, ...locator });
  const [timeline, questions, practice, conflicts, speakers] = sectionsOf(
    {
      timelineTemplate: {
        events: [
          { timeText: 'in spring' },
          { occurredAt: '2026-03-01T08:00:00Z' },
          { sources: [source({ textRange: { length: '4' } }), source({})] },
        ],
      },
    },
    { questionsTemplate: { questions: [{ answered: { answer: 'Yes' } }, { open: {} }] } },
    {
      practiceTemplate: {
        items: [{ choiceAnswer: { correctOptionIds: ['b'] } }, { textAnswer: { answer: '42' } }, {}],
      },
    },
    { conflictsTemplate: { conflicts: [{ positions: [{ position: 'No' }] }] } },
    { speakersTemplate: { speakers: [{}] } },
  );
  // The start offset is left out on the wire and reads as 0. The last event has no time, which
  // doesn't count as text.
  expect(timeline).toMatchObject({
    events: [
      { time: 'in spring', time_is_text: true },
      { time: '2026-03-01T08:00:00.000Z', time_is_text: false },
      {
        time_is_text: false,
        sources: [
          { speaker: 'spk-1', text: 'so be it', locator: { kind: 'text', start_offset: 0, length: 4 } },
          { speaker: 'spk-1', text: 'so be it' },
        ],
      },
    ],
  });
  // `expect.anything()` matches all but null and undefined, so the open question must have no
  // answer at all.
  expect(questions).toMatchObject({
    questions: [{ answer: 'Yes' }, expect.not.objectContaining({ answer: expect.anything() })],
  });
  expect(practice).toMatchObject({
    items: [
      { answer: { kind: 'choice', correct_ids: ['b'] } },
      { answer: { kind: 'text', text: '42' } },
      { answer: { kind: 'none' }, type: 'short_answer' },
    ],
  });
  // A position without a speaker gets the translated fallback, a speaker without a name an empty
  // string.
  expect(conflicts).toMatchObject({ conflicts: [{ positions: [{ speaker: 'Speaker' }] }] });
  expect(speakers).toMatchObject({ speakers: [{ name: '' }] });
});

test('a knowledge graph keeps only edges between its nodes; a flowchart keeps all', () => {
  const edges = [
    { fromNodeId: 'a', toNodeId: 'g-kg-1' },
    { fromNodeId: 'a', toNodeId: 'gone' },
  ];
  // The second node has no id and becomes "g-kg-1", which an edge may name. The node "gone"
  // doesn't exist, and the flowchart here has no nodes whatsoever.
  const [graph, flowchart] = sectionsOf(
    { templateId: 'g', knowledgeGraphTemplate: { nodes: [{ nodeId: 'a' }, {}], edges } },
    { flowchartTemplate: { edges } },
  );
  expect(graph).toMatchObject({ edges: [{ from: 'a', to: 'g-kg-1' }] });
  expect(flowchart).toMatchObject({ edges: [{ to: 'g-kg-1' }, { to: 'gone' }] });
});

test('a table cell is found only when it is there, whatever its column is called', () => {
  const [table] = sectionsOf({ tableTemplate: { rows: [{ cells: { city: 'Jena' } }] } });
  // The check narrows the section to a table for the compiler. On ordinary objects the last two
  // lookups below would find inherited functions.
  const cells = table?.kind === 'table' ? table.rows[0]!.cells : {};
  expect([cells['city'], cells['constructor'], cells['toString']]).toEqual(['Jena', undefined, undefined]);
});

test('the progress of a run is always there; its percentage only when the service sends one', () => {
  expect(parseRun({}).progress).toMatchObject({
    stage: 'unspecified',
    detail: 'unspecified',
    total_units: 0,
  });
  // A missing percentage must not turn into 0, since 0 is a value that the service can send.
  expect(parseRun({}).progress).not.toHaveProperty('percent');
  expect(parseRun({ progress: { percent: 0 } }).progress.percent).toBe(0);
});
