// Sections about what came out of a conversation and what is still open: tasks, decisions, questions, risks, disagreements.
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
import { TaskStatus } from '../../../src/schema/gen/summary/v1/sections_pb';
import { joined, type Task } from '../conversation';
import { referencesTo, type Material, type Sentence } from '../material';
import { capitalised, clip } from '../wording';
import { gistOf, longestTitle, section, type Source } from './section';

/** Less is a date, or a word cut differently: whoever reads it has read it in the title. */
const worthDetails = 0.3;

/** The words of a task where they say more than its title, its owner and its date. */
function detailsOf({ language, nameOf }: Material, { action, sentence }: Task): string {
  const told = new Set(language.contentWords(action).map(({ key }) => key));
  const untold = sentence.words.filter(({ key, shown }) => !told.has(key) && !nameOf(shown));
  const untoldLength = untold.reduce((sum, { shown }) => sum + shown.length, 0);
  return untoldLength > action.length * worthDetails ? language.withoutLeadIn(sentence.text) : '';
}

export function todoSection({ material, findings }: Source): SummarizeTemplate | undefined {
  if (findings.tasks.length === 0) return undefined;
  const evidence = findings.tasks.map(({ sentence }) => sentence);
  return section(
    'todo',
    {
      case: 'todoTemplate',
      value: {
        tasks: findings.tasks.map((task) => ({
          taskId: task.taskId,
          title: clip(task.action, longestTitle),
          content: detailsOf(material, task),
          assigneeDisplayName: task.owner,
          dueAt: task.due && timestampFromDate(task.due),
          status: task.done ? TaskStatus.COMPLETED : TaskStatus.PENDING,
          sources: referencesTo(task.evidence),
        })),
      },
    },
    evidence,
  );
}

export function decisionsSection(source: Source): SummarizeTemplate | undefined {
  const { decisions } = source.findings;
  if (decisions.length === 0) return undefined;
  const evidence = decisions.flatMap((decision) => decision.evidence);
  return section(
    'decisions',
    {
      case: 'decisionsTemplate',
      value: {
        decisions: decisions.map(({ decision, reason, evidence }) => ({
          title: gistOf(source, { text: decision }),
          reason,
          sources: referencesTo(evidence),
        })),
      },
    },
    evidence,
  );
}

export function questionsSection({ findings: { questions } }: Source): SummarizeTemplate | undefined {
  if (questions.length === 0) return undefined;
  return section('questions', {
    case: 'questionsTemplate',
    value: {
      questions: questions.map(({ question, answer, evidence }) => ({
        question,
        sources: referencesTo(evidence),
        resolution:
          answer === undefined
            ? { case: 'open' as const, value: create(OpenQuestionSchema) }
            : { case: 'answered' as const, value: create(AnsweredQuestionSchema, { answer }) },
      })),
    },
  });
}

const warningTypes = { risk: RiskIssueType.RISK, issue: RiskIssueType.ISSUE, blocker: RiskIssueType.BLOCKER };

export function risksSection(source: Source): SummarizeTemplate | undefined {
  const { warnings } = source.findings;
  if (warnings.length === 0) return undefined;
  const evidence = warnings.map(({ sentence }) => sentence);
  return section(
    'risks',
    {
      case: 'risksIssuesTemplate',
      value: {
        items: warnings.map(({ of, sentence, details }, index) => ({
          riskIssueId: `risk-${index + 1}`,
          type: warningTypes[of],
          title: gistOf(source, sentence),
          description: joined(source.material, details),
          status: RiskIssueStatus.OPEN,
          sources: referencesTo([sentence, ...details]),
        })),
      },
    },
    evidence,
  );
}

export function conflictsSection(source: Source): SummarizeTemplate | undefined {
  const { material, findings, chapters } = source;
  if (findings.disagreements.length === 0) return undefined;
  return section('conflicts', {
    case: 'conflictsTemplate',
    value: {
      conflicts: findings.disagreements.map(({ claim, objection, settledBy }, index) => {
        const chapter = chapters.find(({ sentences }) => objection[0] && sentences.includes(objection[0]));
        const positions = [claim, objection].map((sentences) => ({
          speaker: sentences[0]?.line.speaker,
          position: joined(material, sentences),
          sources: referencesTo(sentences),
        }));
        return {
          conflictId: `conflict-${index + 1}`,
          type: ConflictType.VIEWPOINT,
          title: sharedSubject(source, claim, objection) || chapter?.title || '',
          positions,
          resolution: settledBy ? gistOf(source, { text: settledBy.decision }) : '',
          status: settledBy ? ConflictStatus.RESOLVED : ConflictStatus.OPEN,
          sources: referencesTo([...claim, ...objection]),
        };
      }),
    },
  });
}

/** What both sides speak about. */
function sharedSubject({ vocabulary }: Source, claim: Sentence[], objection: Sentence[]): string {
  const phrase = vocabulary.phrases.find(
    ({ sentences }) =>
      claim.some((sentence) => sentences.includes(sentence)) &&
      objection.some((sentence) => sentences.includes(sentence)),
  );
  return capitalised(phrase?.shown ?? '');
}
