// Sections that help with some talks only. The model that has read the notes says which, and fills each with a request of its own.
import { z } from 'zod';
import {
  KnowledgeGraphNodeType,
  PracticeDifficulty,
  PracticeItemType,
} from '../../../src/schema/gen/summary/v1/sections_more_pb';
import { FlowchartNodeType } from '../../../src/schema/gen/summary/v1/sections_pb';
import type { SourceReference } from '../../../src/schema/gen/summary/v1/source_pb';
import type { Content } from '../sections/section';

/** The words behind some notes, by their numbers. */
type Cite = (notes: readonly number[]) => SourceReference[];

export interface Extra {
  /** When it helps. Missing where something else than the model decides that. */
  for?: string;
  /** Of the answer. */
  form: string;
  wanted: string;
  /** Undefined when too little is left of the answer. */
  fill(ask: <Answer>(shape: z.ZodType<Answer>) => Promise<Answer>, cite: Cite): Promise<Content | undefined>;
}

function extra<Answer>({
  shape,
  write,
  ...rest
}: Omit<Extra, 'fill'> & {
  shape: z.ZodType<Answer>;
  write(answer: Answer, cite: Cite): Content | undefined;
}): Extra {
  return { ...rest, fill: async (ask, cite) => write(await ask(shape), cite) };
}

const text = z.string();
const notes = z.array(z.number());

/** What no note says is left out. */
function sourced<Item extends { notes: number[] }>(items: readonly Item[], cite: Cite) {
  return items
    .map((item) => ({ ...item, sources: cite(item.notes) }))
    .filter(({ sources }) => sources.length > 0);
}

export const extras = {
  topics: extra({
    for: 'there are many notes, and a few subjects come back in several chapters',
    form: `{"topics": [{"notes": [3, 15], "title": "…", "summary": "…"}]}`,
    wanted: `The 2 to 5 subjects that took most of the time, the most important one first, each with one or two sentences on what came of it.`,
    shape: z.object({ topics: z.array(z.object({ notes, title: text, summary: text })) }),
    write({ topics }, cite) {
      const known = sourced(topics, cite);
      return known.length > 1 ? { case: 'topicsTemplate', value: { topics: known } } : undefined;
    },
  }),

  chapters: extra({
    for: 'one person spoke for long, and whoever hears it again will look for a certain part',
    form: `{"chapters": [{"notes": [1, 4], "title": "…", "summary": "…"}]}`,
    wanted: `The 3 to 10 parts of the talk in order, each with one sentence on what it covers; "notes" begins with the first note of the part.`,
    shape: z.object({ chapters: z.array(z.object({ notes, title: text, summary: text })) }),
    write({ chapters }, cite) {
      const known = sourced(chapters, cite);
      return known.length > 2 ? { case: 'chaptersTemplate', value: { chapters: known } } : undefined;
    },
  }),

  table: extra({
    for: 'several things were compared by the same properties',
    form: `{"columns": ["…"], "rows": [{"notes": [3], "cells": ["…"]}]}`,
    wanted: `A table with 2 to 5 columns, the first of which names the things. Each row has a cell for each column, empty if nobody said it.`,
    shape: z.object({ columns: z.array(text), rows: z.array(z.object({ notes, cells: z.array(text) })) }),
    write({ columns, rows }, cite) {
      const known = sourced(rows, cite).filter(({ cells }) => cells.length === columns.length);
      if (known.length < 2 || columns.length < 2) return undefined;
      const value = {
        columns: columns.map((title, at) => ({ columnId: `c${at + 1}`, title })),
        rows: known.map(({ cells }, row) => ({
          rowId: `r${row + 1}`,
          cells: Object.fromEntries(cells.map((cell, at) => [`c${at + 1}`, cell])),
        })),
      };
      return { case: 'tableTemplate', value };
    },
  }),

  flowchart: extra({
    for: 'somebody explained or agreed on a procedure with several steps or branches',
    form: `{"steps": [{"notes": [3], "title": "…", "next": [{"step": 2, "if": "…"}]}]}`,
    wanted: `3 to 10 steps in order, counted from 1. "next" names the steps that follow; "if" is empty, except where the way parts.`,
    shape: z.object({
      steps: z.array(
        z.object({ notes, title: text, next: z.array(z.object({ step: z.number(), if: text })) }),
      ),
    }),
    write({ steps }, cite) {
      const known = sourced(
        steps.map((step, at) => ({ ...step, number: at + 1 })),
        cite,
      );
      if (known.length < 3) return undefined;
      const isKnown = (wanted: number) => known.some(({ number }) => number === wanted);
      const typeOf = (following: number, at: number) => {
        if (at === 0) return FlowchartNodeType.START;
        if (following === 0) return FlowchartNodeType.END;
        return following > 1 ? FlowchartNodeType.DECISION : FlowchartNodeType.STEP;
      };
      const value = {
        nodes: known.map(({ number, title, next, sources }, at) => ({
          id: `s${number}`,
          title,
          type: typeOf(next.length, at),
          sources,
        })),
        edges: known.flatMap(({ number, next }) =>
          next
            .filter(({ step }) => isKnown(step))
            .map(({ step, if: label }) => ({ fromNodeId: `s${number}`, toNodeId: `s${step}`, label })),
        ),
      };
      return { case: 'flowchartTemplate', value };
    },
  }),

  timeline: extra({
    for: 'somebody told a story or a plan with many dates, whose order matters. Due days of tasks and the day of one event are none',
    form: `{"events": [{"notes": [3], "time": "…", "title": "…"}]}`,
    wanted: `The events in the order in which they happen; "time" as it was said.`,
    shape: z.object({ events: z.array(z.object({ notes, time: text, title: text })) }),
    write({ events }, cite) {
      const known = sourced(events, cite).filter(({ time }) => time.trim());
      if (known.length < 3) return undefined;
      const value = {
        events: known.map(({ time, title, sources }) => ({
          time: { case: 'timeText' as const, value: time },
          title,
          sources,
        })),
      };
      return { case: 'timelineTemplate', value };
    },
  }),

  graph: extra({
    for: 'many people and things hang together in ways that a list would hide',
    form: `{"things": [{"notes": [3], "name": "…", "is": "person"}], "links": [{"from": "…", "to": "…", "how": "…"}]}`,
    wanted: `4 to 12 things; "is" is one of person, topic, issue, artifact, decision; links name things as in the list.`,
    shape: z.object({
      things: z.array(
        z.object({ notes, name: text, is: z.enum(['person', 'topic', 'issue', 'artifact', 'decision']) }),
      ),
      links: z.array(z.object({ from: text, to: text, how: text })),
    }),
    write({ things, links }, cite) {
      const known = sourced(things, cite);
      const ids = new Map(known.map(({ name }, at) => [name, `n${at + 1}`]));
      const edges = links.flatMap(({ from, to, how }) => {
        const [fromNodeId, toNodeId] = [ids.get(from), ids.get(to)];
        return fromNodeId && toNodeId ? [{ fromNodeId, toNodeId, label: how }] : [];
      });
      if (edges.length < 3) return undefined;
      const nodes = known.map(({ name, is, sources }) => ({
        nodeId: ids.get(name)!,
        label: name,
        type: KnowledgeGraphNodeType[is.toUpperCase() as keyof typeof KnowledgeGraphNodeType],
        sources,
      }));
      return { case: 'knowledgeGraphTemplate', value: { nodes, edges } };
    },
  }),
} as const;

/** In a lesson always. */
export const lesson = {
  knowledge: extra({
    form: `{"terms": [{"notes": [3], "term": "…", "meaning": "…", "why": "…"}]}`,
    wanted: `The terms that a student must know, with their meaning as it was explained, and why it matters.`,
    shape: z.object({ terms: z.array(z.object({ notes, term: text, meaning: text, why: text })) }),
    write({ terms }, cite) {
      const knowledgePoints = sourced(terms, cite).map(({ term, meaning, why, sources }, at) => ({
        knowledgePointId: `k${at + 1}`,
        title: term,
        definition: meaning,
        explanation: why,
        sources,
      }));
      if (knowledgePoints.length === 0) return undefined;
      return { case: 'knowledgePointsTemplate', value: { knowledgePoints } };
    },
  }),

  examples: extra({
    form: `{"examples": [{"notes": [3], "title": "…", "steps": ["…"], "takeaway": "…"}]}`,
    wanted: `Examples from the lesson that explain something step by step. None if there were none.`,
    shape: z.object({
      examples: z.array(z.object({ notes, title: text, steps: z.array(text), takeaway: text })),
    }),
    write({ examples: all }, cite) {
      const examples = sourced(all, cite).map(({ title, steps, takeaway, sources }, at) => ({
        exampleId: `e${at + 1}`,
        title,
        explanationSteps: steps,
        takeaway,
        sources,
      }));
      return examples.length > 0 ? { case: 'examplesTemplate', value: { examples } } : undefined;
    },
  }),

  practice: extra({
    form: `{"questions": [{"notes": [3], "question": "…", "options": ["…"], "right": 1, "why": "…"}]}`,
    wanted: `3 to 5 questions with which a student checks what he has learnt; the notes have the answers. 3 or 4 options each; "right" is the number of the right one, counted from 1.`,
    shape: z.object({
      questions: z.array(
        z.object({ notes, question: text, options: z.array(text), right: z.number(), why: text }),
      ),
    }),
    write({ questions }, cite) {
      const items = sourced(questions, cite)
        .filter(({ options, right }) => options.length > 1 && options[right - 1])
        .map(({ question, options, right, why, sources }, at) => ({
          practiceItemId: `p${at + 1}`,
          type: PracticeItemType.SINGLE_CHOICE,
          question,
          options: options.map((content, option) => ({ optionId: `o${option + 1}`, content })),
          answer: { case: 'choiceAnswer' as const, value: { correctOptionIds: [`o${right}`] } },
          explanation: why,
          difficulty: PracticeDifficulty.BASIC,
          sources,
        }));
      return items.length > 0 ? { case: 'practiceTemplate', value: { items } } : undefined;
    },
  }),
} as const;
