import { create, toJson } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { SummarizeTemplateSchema } from '../../../src/schema/gen/summary/v1/document_pb';
import { SourceReferenceSchema } from '../../../src/schema/gen/summary/v1/source_pb';
import { extras, lesson } from './extras';

/** There are nine notes. */
const cite = (notes: readonly number[]) =>
  notes.filter((note) => note < 10).map((note) => create(SourceReferenceSchema, { text: `note ${note}` }));

const answers: Record<keyof typeof extras | keyof typeof lesson, object> = {
  topics: {
    topics: [
      { notes: [1, 4], title: 'The roof', summary: 'It is repaired.' },
      { notes: [2], title: 'The party', summary: 'It is in June.' },
      { notes: [99], title: 'Invented', summary: 'Nobody said so.' },
    ],
  },
  chapters: {
    chapters: [1, 2, 3, 99].map((note) => ({
      notes: [note],
      title: note === 99 ? 'Invented' : `Part ${note}`,
      summary: '',
    })),
  },
  table: {
    columns: ['Roofer', 'Price'],
    rows: [
      { notes: [1], cells: ['Berger', '4000'] },
      { notes: [2], cells: ['Lang', '5200'] },
      { notes: [3], cells: ['a cell is missing'] },
      { notes: [], cells: ['Invented', '1'] },
    ],
  },
  flowchart: {
    steps: [
      { notes: [1], title: 'Ask for a price', next: [{ step: 2, if: '' }] },
      {
        notes: [2],
        title: 'Is it below 5000?',
        next: [
          { step: 3, if: 'yes' },
          { step: 4, if: 'no' },
        ],
      },
      { notes: [3], title: 'Order', next: [] },
      { notes: [99], title: 'Invented', next: [] },
    ],
  },
  timeline: {
    events: [1, 2, 3, 99].map((note) => ({
      notes: [note],
      time: `19${note + 60}`,
      title: note === 99 ? 'Invented' : `Event ${note}`,
    })),
  },
  graph: {
    things: [
      { notes: [1], name: 'Anna', is: 'person' },
      { notes: [2], name: 'Roof', is: 'artifact' },
      { notes: [3], name: 'Leak', is: 'issue' },
      { notes: [99], name: 'Invented', is: 'topic' },
    ],
    links: [
      { from: 'Anna', to: 'Roof', how: 'repairs' },
      { from: 'Leak', to: 'Roof', how: 'is in' },
      { from: 'Anna', to: 'Leak', how: 'found' },
      { from: 'Invented', to: 'Roof', how: 'hovers over' },
    ],
  },
  knowledge: {
    terms: [
      { notes: [1], term: 'Tide', meaning: 'The sea rises and falls', why: 'Ships wait for it' },
      { notes: [99], term: 'Invented', meaning: '', why: '' },
    ],
  },
  examples: {
    examples: [
      { notes: [1], title: 'A bay', steps: ['The water comes in', 'It has no room'], takeaway: 'It rises' },
      { notes: [], title: 'Invented', steps: [], takeaway: '' },
    ],
  },
  practice: {
    questions: [
      { notes: [1], question: 'What pulls the sea?', options: ['The moon', 'The wind'], right: 1, why: '' },
      { notes: [2], question: 'Invented: none is right', options: ['One', 'Two'], right: 3, why: '' },
      { notes: [99], question: 'Invented', options: ['One', 'Two'], right: 1, why: '' },
    ],
  },
};

test.each(Object.entries({ ...extras, ...lesson }))(
  '%s: what no note says is left out',
  async (name, extra) => {
    const answer = answers[name as keyof typeof answers];
    const template = await extra.fill(async (shape) => shape.parse(answer), cite);
    const section = JSON.stringify(
      toJson(SummarizeTemplateSchema, create(SummarizeTemplateSchema, { template })),
    );
    expect(section).toMatch(/roof|Part 2|Lang|Order|Event 2|Tide|bay|moon/i);
    expect(section).not.toMatch(/Invented|missing/);
    // Nodes of the chart that are left out are no ends of its arrows either.
    expect(section).not.toContain('"s4"');
  },
);
