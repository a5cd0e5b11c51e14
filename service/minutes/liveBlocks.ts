// The blocks of which live notes consist, as pages draw them.
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import {
  LiveSummaryBlockKind,
  LiveSummaryBlockType,
  LiveSummaryContentFormat,
  RealtimeLiveSummaryBlockSchema,
  type RealtimeLiveSummaryBlock,
} from '../../src/schema/gen/summary/v1/realtime_pb';
import type { Task } from './tasks';
import type { SpokenLanguage } from './language/language';
import { referencesTo, type Sentence } from './material';
import { escaped } from './wording';

export function block(
  blockId: string,
  blockType: LiveSummaryBlockType,
  rest: MessageInitShape<typeof RealtimeLiveSummaryBlockSchema>,
): RealtimeLiveSummaryBlock {
  return create(RealtimeLiveSummaryBlockSchema, { ...rest, blockId, blockType });
}

export function titleBlock(title: string): RealtimeLiveSummaryBlock {
  return block('title', LiveSummaryBlockType.TITLE, {
    markdown: `# ${escaped(title)}`,
    content: title,
    contentFormat: LiveSummaryContentFormat.TEXT,
    level: 1,
  });
}

export function headingBlock(sectionId: string, title: string, first?: Sentence): RealtimeLiveSummaryBlock {
  return block(sectionId, LiveSummaryBlockType.SECTION_HEADING, {
    markdown: `## ${escaped(title)}`,
    content: title,
    contentFormat: LiveSummaryContentFormat.TEXT,
    sectionId,
    level: 2,
    sources: referencesTo(first ? [first] : []),
  });
}

const leastDeadlines = 2;
const mostDeadlines = 12;

/** What is due when, once everything was said. */
export function deadlineBlocks(
  language: SpokenLanguage,
  tasks: readonly Task[],
  timeZone?: string,
): RealtimeLiveSummaryBlock[] {
  const label = language.deadlinesHeading;
  const due = tasks
    .flatMap((task) => (task.due ? [{ ...task, due: task.due }] : []))
    .sort((one, other) => one.due.getTime() - other.due.getTime())
    .slice(0, mostDeadlines);
  if (!label || due.length < leastDeadlines) return [];
  const day = new Intl.DateTimeFormat(language.tag, {
    weekday: 'short',
    day: 'numeric',
    month: 'short',
    timeZone,
  });
  const nodes = due.map((task) => ({
    label: day.format(task.due),
    description: task.owner ? `${task.owner}: ${task.action}` : task.action,
  }));
  return [
    headingBlock('deadlines', label),
    block('deadlines-timeline', LiveSummaryBlockType.TIMELINE, {
      markdown: nodes.map((node) => `- **${node.label}** ${escaped(node.description)}`).join('\n'),
      content: JSON.stringify({ label, nodes }),
      contentFormat: LiveSummaryContentFormat.JSON,
      kind: LiveSummaryBlockKind.ACTION,
      sectionId: 'deadlines',
      sources: referencesTo(due.map(({ sentence }) => sentence)),
    }),
  ];
}
