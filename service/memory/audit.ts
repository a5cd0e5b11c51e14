// What the memory holds of a user, one value a line, for administrators who look into what it got wrong.
import { writeJson } from '../../src/schema/codec';
import { ProfileGoalSchema, ProfileRelationSchema } from '../../src/schema/gen/parlevo/v1/profile_pb';
import {
  ProfileRelationEdgeSchema,
  type ProfileRelationEdge,
} from '../../src/schema/gen/parlevo/v1/relation_edge_pb';
import { ScheduleEventSchema, type ScheduleEvent } from '../../src/schema/gen/parlevo/v1/schedule_pb';
import { UserTodoSchema, type UserTodo } from '../../src/schema/gen/parlevo/v1/todo_pb';
import type { Keepsakes } from './keepsakes';
import { factsAbout } from './knownFacts';
import type { ProfileSources } from './profile';

interface AuditSources extends ProfileSources {
  todos: Keepsakes<UserTodo>;
  connections: Keepsakes<ProfileRelationEdge>;
  schedule: Keepsakes<ScheduleEvent>;
}

/** Each value stands under the name of its kind. Facts that a later one replaced come only when they are asked for. */
export function auditOf(sources: AuditSources, userId: number, includeSuperseded: boolean): object[] {
  const { goals, relations, todos, connections, schedule } = sources;
  const facts = factsAbout(userId, sources).map((fact) => ({
    ...fact,
    // It was no history yet when it was said.
    superseded: fact.holds === 'historical' && fact.said[0]?.holds !== 'historical',
    said: fact.said.map(({ externalId, occurredAt, quote }) => ({ externalId, occurredAt, quote })),
  }));
  return [
    ...facts.filter(({ superseded }) => includeSuperseded || !superseded).map((fact) => ({ fact })),
    ...relations.all(userId).map((relation) => ({ relation: writeJson(ProfileRelationSchema, relation) })),
    ...goals.all(userId).map((goal) => ({ goal: writeJson(ProfileGoalSchema, goal) })),
    ...todos.all(userId).map((todo) => ({ todo: writeJson(UserTodoSchema, todo) })),
    ...connections.all(userId).map((edge) => ({ connection: writeJson(ProfileRelationEdgeSchema, edge) })),
    ...schedule.all(userId).map((event) => ({ event: writeJson(ScheduleEventSchema, event) })),
  ];
}
