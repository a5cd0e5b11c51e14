// The user's memory: what stays of the moments, and what the user keeps of it.
import { MemorySource } from '../../src/schema/gen/common/v1/common_pb';
import { ProfileRelationEdgeSchema } from '../../src/schema/gen/parlevo/v1/relation_edge_pb';
import { ScheduleEventSchema } from '../../src/schema/gen/parlevo/v1/schedule_pb';
import type { SuggestionCandidate } from '../../src/schema/gen/suggestion/v1/payload_pb';
import type { ProfileEvidence } from '../../src/schema/gen/userprofile/v1/profile_pb';
import { todoKey } from '../minutes/suggestions';
import type { Moments } from '../moments/moment';
import type { RunStore } from '../runs/runs';
import type { Service } from '../pieces';
import { addActivity } from './activity';
import { auditOf } from './audit';
import { addChat } from './chat/chat';
import { addGoals } from './goals';
import { addHotwords } from './hotwords';
import { createKeeping } from './keeping';
import { createKeepsakes } from './keepsakes';
import { addProfile } from './profile';
import type { Learnt } from './learn';
import { createRecollections, type Recollections, type RememberedMoment } from './recollections';
import { addRelations } from './relations';
import { everything } from './search';
import { statementsIn } from './statements';
import { addSuggestions } from './suggestions';
import { addTodos } from './todos';
import { addVoiceprints, type Voiceprints } from './voiceprints';

/** What other areas need of the memory. */
export interface Memory {
  /**
   * A run has ended: takes in what the moment holds, and proposes what the user may want to keep of it. Call it in the
   * transaction that makes the minutes readable. Called again for the same moment, it replaces what it knew.
   */
  proposeFrom(moment: RememberedMoment, learnt: Learnt, candidates: readonly SuggestionCandidate[]): void;
  /** Answers then quote the words as they stand now. */
  remember(moment: RememberedMoment, learnt: Learnt): void;
  /** The words were corrected, and will be remembered anew once they are read. */
  correct: Recollections['correct'];
  corrected: Recollections['corrected'];
  /** The user's own vocabulary, for recognising speech. */
  hotwordsOf(userId: number): string[];
  /** The voices that the user has named. */
  voices: Pick<Voiceprints, 'knownTo' | 'namedIn' | 'onNamed'>;
  /** Everything that is kept of a user, for the administrators' export: one value a line of JSON. */
  audit(userId: number, includeSuperseded: boolean): object[];
}

export function addMemory(
  service: Service,
  { moments, runs }: { moments: Moments; runs: Pick<RunStore, 'documentOf' | 'transcripts'> },
): Memory {
  const { database } = service;
  const recollections = createRecollections(database);
  const hotwords = addHotwords(service);
  const relations = addRelations(service, hotwords);
  const goals = addGoals(service);
  const todos = addTodos(service);
  const voiceprints = addVoiceprints(service, { moments, runs });
  // The client has no pages for these two: they come from suggestions only.
  const connections = createKeepsakes(database, {
    schema: ProfileRelationEdgeSchema,
    idField: 'edgeId',
    name: 'connection',
    notFoundCode: 'PROFILE_RESOURCE_NOT_FOUND',
    etagCode: 'PROFILE_RESOURCE_ETAG_MISMATCH',
  });
  const schedule = createKeepsakes(database, {
    schema: ScheduleEventSchema,
    idField: 'scheduleId',
    name: 'event',
    notFoundCode: 'SCHEDULE_EVENT_NOT_FOUND',
    etagCode: 'SCHEDULE_EVENT_ETAG_MISMATCH',
  });
  const suggestions = addSuggestions(
    service,
    createKeeping({ moments, goals, relations, todos, hotwords, voiceprints, connections, schedule }),
  );
  const momentsIn = database.prepare<
    [object],
    { id: number; title: string; summary: string; occurredAt: number; durationSec: number }
  >(
    `SELECT id, title, summary, occurred_at, duration_sec FROM moments
     WHERE user_id = @userId AND place >= (@from << 20) AND place < (@to << 20) ORDER BY place DESC LIMIT @count`,
  );
  const remember: Memory['remember'] = (moment, learnt) => {
    const minutes = runs.documentOf(moment.id)?.document;
    recollections.remember(moment, learnt, minutes && statementsIn(minutes, learnt.passages));
  };
  const titleOf = (momentId: number) => moments.find(momentId)?.title ?? '';
  const chat = addChat(service, {
    recollections,
    goals,
    relations,
    todos,
    minutesOf: (momentId) => runs.documentOf(momentId)?.document,
    recentMoments: (userId, count, span = everything) => momentsIn.all({ userId, count, ...span }),
    titleOf,
    isTaskDecidedOn: (userId, momentId, taskId) => suggestions.isDecidedOn(userId, todoKey(momentId, taskId)),
  });
  const profileSources = { recollections, goals, relations, chat, titleOf };
  addProfile(service, profileSources);
  addActivity(service, recollections);

  // What the user kept of it stays; the words and the way back to them go.
  moments.onDeleted(({ id, userId }) => {
    recollections.forget(id);
    chat.forget(userId, id);
    suggestions.forget({ id, userId });
    voiceprints.forget(id);
    const isOfMoment = ({ source, externalId }: ProfileEvidence) =>
      source === MemorySource.PARLEVO_MOMENT && externalId === String(id);
    for (const { goalId, evidence } of goals.all(userId))
      if (evidence.some(isOfMoment))
        goals.change(userId, goalId, () => ({ evidence: evidence.filter((one) => !isOfMoment(one)) }));
    for (const { relationId, evidence } of relations.all(userId))
      if (evidence.some(isOfMoment))
        relations.change(userId, relationId, () => ({
          evidence: evidence.filter((one) => !isOfMoment(one)),
        }));
    for (const { todoId, content, sourceMomentId } of todos.all(userId))
      if (content && sourceMomentId === BigInt(id))
        todos.change(userId, todoId, () => ({
          sourceMomentId: 0n,
          content: { ...content, sourceTask: undefined },
        }));
  });

  return {
    proposeFrom: database.transaction(
      (moment: RememberedMoment, learnt: Learnt, candidates: readonly SuggestionCandidate[]): void => {
        remember(moment, learnt);
        suggestions.propose(moment, candidates);
      },
    ),
    remember,
    correct: recollections.correct,
    corrected: recollections.corrected,
    voices: voiceprints,
    hotwordsOf: (userId) => hotwords.all(userId).map(({ phrase }) => phrase),
    audit: (userId, includeSuperseded) =>
      auditOf({ ...profileSources, todos, connections, schedule }, userId, includeSuperseded),
  };
}
