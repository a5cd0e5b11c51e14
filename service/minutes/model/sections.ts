// The sections that every talk can have, from the notes that a model took of it.
import { create } from '@bufbuild/protobuf';
import { timestampFromDate } from '@bufbuild/protobuf/wkt';
import type { SummarizeTemplate } from '../../../src/schema/gen/summary/v1/document_pb';
import {
  AnsweredQuestionSchema,
  ConflictStatus,
  ConflictType,
  OpenQuestionSchema,
  RiskIssueStatus,
  RiskIssueType,
} from '../../../src/schema/gen/summary/v1/sections_more_pb';
import { ContentItemType, TaskStatus } from '../../../src/schema/gen/summary/v1/sections_pb';
import { nameOfSpeaker, referencesTo, type Passage } from '../material';
import { section, type Content } from '../sections/section';
import type { Chapter, Note } from './notes';
import type { Talk } from './talk';

const itemTypes: Record<Note['kind'], ContentItemType> = {
  point: ContentItemType.NORMAL,
  decision: ContentItemType.DECISION,
  task: ContentItemType.ACTION,
  question: ContentItemType.QUESTION,
  risk: ContentItemType.RISK,
  disagreement: ContentItemType.NORMAL,
};

export function sectionsOf(talk: Talk, chapters: readonly Chapter[]): SummarizeTemplate[] {
  const notes = chapters.flatMap((chapter) => chapter.notes);
  const speakerOf = (name: string) =>
    talk.lines.find((line) => nameOfSpeaker(line) === talk.person(name))?.speaker;

  const sections: SummarizeTemplate[] = [];
  const add = (id: string, found: readonly Note[], content: Content) => {
    const evidence = found.flatMap(({ said }) => said);
    if (found.length > 0) sections.push(section(id, content, evidence));
  };

  const decisions = notes.filter(({ kind }) => kind === 'decision');
  add('decisions', decisions, {
    case: 'decisionsTemplate',
    value: {
      decisions: decisions.map(({ text, more, said }) => ({
        title: text,
        reason: more,
        sources: referencesTo(said),
      })),
    },
  });

  const tasks = notes.filter(({ kind }) => kind === 'task');
  add('todo', tasks, {
    case: 'todoTemplate',
    value: {
      tasks: tasks.map(({ text, who, due, said }, index) => {
        const dueAt = due ? talk.dueAt(due) : undefined;
        return {
          taskId: taskIdOf(said[0]!, tasks.slice(0, index)),
          title: text,
          // A day that nobody can place is told in the words that were said.
          content: dueAt ? '' : due,
          assigneeDisplayName: who,
          dueAt: dueAt && timestampFromDate(dueAt),
          status: TaskStatus.PENDING,
          sources: referencesTo(said),
        };
      }),
    },
  });

  /** An answered question would look like an open one, a disagreement like a fact. In a short talk there is no order to be seen. */
  const isShownInOrder = ({ kind, more }: Note) =>
    kind === 'point' ||
    (chapters.length > 1 && kind !== 'disagreement' && (kind !== 'question' || more === ''));
  add('content', notes.filter(isShownInOrder), {
    case: 'fullContentTemplate',
    value: {
      sections: chapters
        .map((chapter) => ({
          title: chapter.title,
          items: chapter.notes.filter(isShownInOrder).map(({ kind, text, who, said }) => ({
            text,
            type: itemTypes[kind],
            assigneeHint: who,
            sources: referencesTo(said),
          })),
        }))
        .filter(({ items }) => items.length > 0),
    },
  });

  const questions = notes.filter(({ kind }) => kind === 'question');
  add('questions', questions, {
    case: 'questionsTemplate',
    value: {
      questions: questions.map(({ text, more, said }) => ({
        question: text,
        sources: referencesTo(said),
        resolution: more
          ? { case: 'answered' as const, value: create(AnsweredQuestionSchema, { answer: more }) }
          : { case: 'open' as const, value: create(OpenQuestionSchema) },
      })),
    },
  });

  const risks = notes.filter(({ kind }) => kind === 'risk');
  add('risks', risks, {
    case: 'risksIssuesTemplate',
    value: {
      items: risks.map(({ text, more, said }, index) => ({
        riskIssueId: `risk-${index + 1}`,
        type: RiskIssueType.RISK,
        title: text,
        description: more,
        status: RiskIssueStatus.OPEN,
        sources: referencesTo(said),
      })),
    },
  });

  const disagreements = notes.filter(({ kind }) => kind === 'disagreement');
  add('conflicts', disagreements, {
    case: 'conflictsTemplate',
    value: {
      conflicts: disagreements.map(({ text, more, views, said }, index) => ({
        conflictId: `conflict-${index + 1}`,
        type: ConflictType.VIEWPOINT,
        title: text,
        positions: views.map(({ who, view }) => ({
          speaker: speakerOf(who),
          position: view,
          sources: referencesTo(said.filter(({ line }) => line.speaker === speakerOf(who))),
        })),
        resolution: more,
        status: more ? ConflictStatus.RESOLVED : ConflictStatus.OPEN,
        sources: referencesTo(said),
      })),
    },
  });

  const quotes = chapters.flatMap((chapter) => chapter.quotes);
  if (quotes.length > 0)
    sections.push(
      section(
        'quotes',
        {
          case: 'quotesTemplate',
          value: {
            quotes: quotes.map((passage) => ({
              content: passage.spoken,
              speaker: nameOfSpeaker(passage.line),
              source: referencesTo([passage])[0],
            })),
          },
        },
        quotes,
      ),
    );
  return sections;
}

/** The same when the minutes are made anew, so that a to-do that the user has taken over isn't proposed again. */
function taskIdOf({ line: { place }, offset }: Passage, before: readonly Note[]): string {
  const id = place.in === 'transcript' ? `${place.segmentId}-${offset}` : String(place.offset + offset);
  const same = before.filter(({ said: [first] }) => first!.line.place === place && first!.offset === offset);
  return same.length > 0 ? `task-${id}-${same.length + 1}` : `task-${id}`;
}

const leastBranches = 3;
const mostLeaves = 4;
const longestLeaf = 70;

export function mindmapOf(chapters: readonly Chapter[], title: string): SummarizeTemplate[] {
  if (chapters.length < leastBranches) return [];
  const children = chapters.map((chapter) => ({
    title: chapter.title,
    sources: referencesTo([chapter.first]),
    children: chapter.notes
      .filter(({ kind, text }) => kind !== 'disagreement' && text.length <= longestLeaf)
      // What came of it says more than what was told.
      .sort((one, other) => Number(one.kind === 'point') - Number(other.kind === 'point'))
      .slice(0, mostLeaves)
      .map(({ text, said }) => ({ title: text, sources: referencesTo(said) })),
  }));
  return [section('mindmap', { case: 'mindmapTemplate', value: { root: { title, children } } })];
}
