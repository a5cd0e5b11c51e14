// Sections about what came out of a conversation: tasks, decisions, and what stands in their way.
import { timestampFromDate } from '@bufbuild/protobuf/wkt';
import type { SummarizeTemplate } from '../../../src/schema/gen/summary/v1/document_pb';
import { RiskIssueStatus, RiskIssueType } from '../../../src/schema/gen/summary/v1/sections_more_pb';
import { TaskStatus } from '../../../src/schema/gen/summary/v1/sections_pb';
import type { Decision } from '../decisions';
import { asDialogue } from '../quotes';
import type { Task } from '../tasks';
import { referencesTo, type Material } from '../material';
import { capitalised, clip, lengthOf, withoutStop } from '../wording';
import { gistOf, longestTitle, section, type Source } from './section';

/**
 * Turns the tasks, decisions and warnings already found in a conversation into three summary
 * sections, each undefined when it would have no items. A builder maps its findings to template
 * items that refer back to the sentences behind them, then hands these to section along with the
 * sentences the findings came from. Tasks and decisions share withContext, which quotes the lines
 * around a sentence that leans on what came before. Where it has nothing to quote, a task falls
 * back on what its own sentence adds to the title.
 */
const shortReply = 80;

/** What somebody has to read as well, to know what "it" is, and how the next to speak took it. */
export function withContext(
  { before, sentence }: Pick<Task, 'before' | 'sentence'>,
  material: Material,
): string {
  if (before.length === 0) return '';
  // The slice starts at the sentence itself, so index has to be its position in
  // material.sentences. The rest of the same turn is passed over, and the result is undefined if
  // nobody else speaks afterwards.
  const reply = material.sentences.slice(sentence.index).find(({ turn }) => turn !== sentence.turn);
  // A reply of length 80 still goes in; one of 81 is left out whole, not cut.
  const said = [...before, sentence, ...(reply && lengthOf(reply.text) <= shortReply ? [reply] : [])];
  return asDialogue(material, said, { withNames: true });
}

/** Less is a date, or a word cut differently: whoever reads it has read it in the title. */
const worthDetails = 0.3;

/** The words of a task where they say more than its title, its owner and its date. */
function detailsOf({ language, nameOf }: Material, { action, sentence }: Task): string {
  const told = new Set(language.contentWords(action).map(({ key }) => key));
  // Names don't count as untold, since the owner has a field of its own.
  const untold = sentence.words.filter(({ key, shown }) => !told.has(key) && !nameOf(shown));
  const untoldLength = untold.reduce((sum, { shown }) => sum + shown.length, 0);
  // For an action of 40 characters the untold words need more than 12 between them; exactly 12
  // still gives an empty string. The full action is the measure, even where the title shows it
  // clipped.
  return untoldLength > action.length * worthDetails ? language.withoutLeadIn(sentence.text) : '';
}

export function todoSection(source: Source): SummarizeTemplate | undefined {
  const { material, findings } = source;
  if (findings.tasks.length === 0) return undefined;
  return section(
    'todo',
    {
      case: 'todoTemplate',
      value: {
        tasks: findings.tasks.map((task) => ({
          taskId: task.taskId,
          title: clip(task.action, longestTitle),
          content: withContext(task, material) || detailsOf(material, task),
          assigneeDisplayName: task.owner,
          dueAt: task.due && timestampFromDate(task.due),
          status: task.done ? TaskStatus.COMPLETED : TaskStatus.PENDING,
          sources: referencesTo(task.evidence),
        })),
      },
    },
    findings.tasks.map(({ sentence }) => sentence),
    findings.areLikely,
  );
}

/** "Breakfast: The seventeenth, then" */
function titleOf(source: Source, { subject, decision, said }: Decision): string {
  // With no subject to name it, a decision reached over several sentences takes the exchange
  // itself as its title.
  if (!subject && said.length > 1) return clip(withoutStop(asDialogue(source.material, said)), longestTitle);
  const gist = gistOf(source, { text: decision });
  // The subject is added after the gist is made, so the joined title needs a clip of its own.
  return subject ? clip(`${capitalised(subject)}: ${gist}`, longestTitle) : gist;
}

export function decisionsSection(source: Source): SummarizeTemplate | undefined {
  const { decisions } = source.findings;
  if (decisions.length === 0) return undefined;
  return section(
    'decisions',
    {
      case: 'decisionsTemplate',
      value: {
        decisions: decisions.map((decision) => ({
          title: titleOf(source, decision),
          content: withContext(decision, source.material),
          reason: decision.reason,
          sources: referencesTo(decision.evidence),
        })),
      },
    },
    decisions.map(({ sentence }) => sentence),
    source.findings.areLikely,
  );
}

const warningTypes = { risk: RiskIssueType.RISK, blocker: RiskIssueType.BLOCKER };

/**
 * Ids come from the position in the list: the first warning is risk-1, and one added ahead of it
 * would renumber the rest.
 */
export function risksSection(source: Source): SummarizeTemplate | undefined {
  const { warnings } = source.findings;
  if (warnings.length === 0) return undefined;
  return section(
    'risks',
    {
      case: 'risksIssuesTemplate',
      value: {
        items: warnings.map(({ of, sentence }, index) => ({
          riskIssueId: `risk-${index + 1}`,
          type: warningTypes[of],
          title: gistOf(source, sentence),
          status: RiskIssueStatus.OPEN,
          sources: referencesTo([sentence]),
        })),
      },
    },
    warnings.map(({ sentence }) => sentence),
  );
}
