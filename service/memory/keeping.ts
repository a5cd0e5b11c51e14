// What becomes of a proposal when the user accepts it: something new, or more of what is there already.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { SpeakerSubject } from '../../src/schema/gen/common/v1/common_pb';
import { SourceType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import {
  ProfileGoalStatus,
  ProfileResourceOrigin,
  type ProfileGoal,
  type ProfileRelation,
} from '../../src/schema/gen/parlevo/v1/profile_pb';
import type { ProfileRelationEdge } from '../../src/schema/gen/parlevo/v1/relation_edge_pb';
import {
  ScheduleEventOrigin,
  ScheduleEventStatus,
  type ScheduleEvent,
} from '../../src/schema/gen/parlevo/v1/schedule_pb';
import {
  SuggestionSkipReason,
  type AcceptedSuggestionSchema,
  type Suggestion,
} from '../../src/schema/gen/parlevo/v1/suggestion_pb';
import { UserTodoOrigin, UserTodoStatus, type UserTodo } from '../../src/schema/gen/parlevo/v1/todo_pb';
import {
  SuggestionResolutionReason,
  type RelationEdgeSuggestionPayload,
  type RelationSuggestionPayload,
  type VoiceprintSuggestionPayload,
} from '../../src/schema/gen/suggestion/v1/payload_pb';
import { Failure } from '../core/errors';
import type { Moments } from '../moments/moment';
import type { Hotwords } from './hotwords';
import type { Keepsakes } from './keepsakes';
import { nameKey, sameName } from './names';
import { merged, type Relations } from './relations';
import { isOpen } from './todos';
import type { Voiceprints } from './voiceprints';

/**
 * Turns accepted proposals into stored resources, and tells beforehand where they would go.
 * `destinationsFor` compares a payload with what the user has and answers new, known already or
 * part of something. `keep` picks the way by the payload's case, checks what is required and adds
 * to or changes the matching resource; expected refusals leave it as `NotKept` with a reason,
 * other errors as they are. For people, goals and to-dos both use the same comparison, so what is
 * reported as known is also refused, as long as the user's lists stay the same.
 */
type Payload = Suggestion['payload'];
/**
 * Only `keepPerson` fills `createdHotwords`; a hotword that was itself the proposal goes into
 * `created`.
 */
type Kept = Pick<MessageInitShape<typeof AcceptedSuggestionSchema>, 'created' | 'createdHotwords'>;

/** Where a proposal would go. */
export type Destination =
  { is: 'new' } | { is: 'known already' } | { is: 'part of'; id: string; reason: SuggestionResolutionReason };

/** Raised when a proposal can't be kept; nothing of it is then. */
export class NotKept extends Error {
  readonly reason: SuggestionSkipReason;

  constructor(reason: SuggestionSkipReason) {
    super('The suggestion was not kept.');
    this.reason = reason;
  }
}

/**
 * Failure codes from the hotword store and the skip reason for each. With a code that isn't
 * listed, `keep` throws the original failure, so a new refusal needs an entry here to count as a
 * skip.
 */
const reasonOfFailure: Record<string, SuggestionSkipReason> = {
  USER_HOTWORD_EXISTS: SuggestionSkipReason.RESOURCE_EXISTS,
  USER_HOTWORD_LIMIT_EXCEEDED: SuggestionSkipReason.LIMIT_EXCEEDED,
  USER_HOTWORD_INVALID: SuggestionSkipReason.INPUT_REQUIRED,
};

export interface Keeping {
  /** Tells where proposals would go, by what the user has now. */
  destinationsFor(userId: number): (payload: Payload) => Destination;
  /** `payload` may be what the user made of the suggestion. Raises `NotKept`. */
  keep(
    userId: number,
    suggestion: Suggestion,
    payload: Payload,
    options: { alsoCreateHotwords: boolean },
  ): Kept;
}

interface Resources {
  moments: Moments;
  goals: Keepsakes<ProfileGoal>;
  relations: Relations;
  todos: Keepsakes<UserTodo>;
  hotwords: Hotwords;
  voiceprints: Voiceprints;
  /** How the people around the user know each other. */
  connections: Keepsakes<ProfileRelationEdge>;
  schedule: Keepsakes<ScheduleEvent>;
}

export function createKeeping(resources: Resources): Keeping {
  const { moments, goals, relations, todos, hotwords, voiceprints, connections, schedule } = resources;

  // The returned function can judge many payloads with one read of each list. Lists are read when
  // first needed and then stay, so it doesn't see people, phrases or titles added afterwards; call
  // `destinationsFor` again for a fresh view, as `keepGoalOrTodo` does.
  function destinationsFor(userId: number): (payload: Payload) => Destination {
    const people = once(() => relations.all(userId));
    const phrases = once(() => new Set(hotwords.all(userId).map(({ phrase }) => nameKey(phrase))));
    const goalTitles = once(
      () => new Set(goals.all(userId).map(({ content }) => nameKey(content?.title ?? ''))),
    );
    // Only to-dos that `isOpen` accepts count, so the title of one that it rejects can be proposed
    // again.
    const openTodos = once(() => {
      const open = todos.all(userId).filter(isOpen);
      return new Set(open.map(({ content }) => nameKey(content?.title ?? '')));
    });
    const unless = (isKnown: boolean): Destination => ({ is: isKnown ? 'known already' : 'new' });
    return ({ case: kind, value }) => {
      switch (kind) {
        case 'relation':
          return relationAmong(people(), value);
        case 'hotword':
          return unless(phrases().has(nameKey(value.phrase)));
        case 'goal':
          return unless(goalTitles().has(nameKey(value.content?.title ?? '')));
        case 'todo':
          return unless(openTodos().has(nameKey(value.content?.title ?? '')));
        case 'voiceprint': {
          const name = value.suggestedDisplayName.trim();
          // A blank name is not looked up and counts as new here, though `keepVoice` refuses it
          // until the user gives a name.
          const id = name ? voiceprints.findNamed(userId, name) : undefined;
          return id ? { is: 'part of', id, reason: SuggestionResolutionReason.UNSPECIFIED } : { is: 'new' };
        }
        // Connections and events are not compared with what is there, so they come out as new, as
        // does a payload without a case.
        default:
          return { is: 'new' };
      }
    };
  }

  /** Only the suggestion itself knows where the voice was heard; what comes with the call could name any moment. */
  function heardIn(userId: number, { payload }: Suggestion) {
    // For a suggestion of another kind the list is empty, which ends in RESOURCE_MISSING below.
    const occurrences = payload.case === 'voiceprint' ? payload.value.occurrences : [];
    // `find` is not told the user, so ownership is checked here: a moment that isn't found or
    // belongs to someone else drops out, and the remaining ones still count.
    const there = occurrences
      .map(({ momentId, speakerId }) => ({ moment: moments.find(Number(momentId)), speakerId }))
      .flatMap(({ moment, speakerId }) =>
        moment?.userId === userId ? [{ momentId: moment.id, speakerId }] : [],
      );
    if (there.length === 0) throw new NotKept(SuggestionSkipReason.RESOURCE_MISSING);
    // One moment with an audio asset is enough. The two reasons stay apart: RESOURCE_MISSING when
    // no moment is left, SAMPLE_UNUSABLE when there are moments but none has sound to take a
    // sample from.
    const withSound = there.filter(({ momentId }) =>
      moments.sourcesOf(momentId).some(({ type, asset }) => type === SourceType.AUDIO && asset),
    );
    if (withSound.length === 0) throw new NotKept(SuggestionSkipReason.SAMPLE_UNUSABLE);
    return withSound;
  }

  function keepVoice(userId: number, suggestion: Suggestion, voice: VoiceprintSuggestionPayload): Kept {
    const displayName = voice.suggestedDisplayName.trim();
    if (!displayName) throw new NotKept(SuggestionSkipReason.INPUT_REQUIRED);
    // The arguments are worked out before `addHeard` runs, so a refusal from `heardIn` stores
    // nothing. An unspecified subject is 0 and becomes OTHER. A voiceprint found under the same
    // name is passed on as the one to merge into.
    const feature = voiceprints.addHeard(userId, {
      displayName,
      subject: voice.speakerSubject || SpeakerSubject.OTHER,
      heard: heardIn(userId, suggestion),
      mergeInto: voiceprints.findNamed(userId, displayName),
    });
    return { created: { case: 'voiceprint', value: feature } };
  }

  function keepPerson(
    userId: number,
    { evidence }: Suggestion,
    person: RelationSuggestionPayload,
    alsoCreateHotwords: boolean,
  ): Kept {
    if (!person.personName.trim()) throw new NotKept(SuggestionSkipReason.INPUT_REQUIRED);
    // Worked out from the people as they are now, because the list may have changed since the
    // destination was last told.
    const destination = relationAmong(relations.all(userId), person);
    if (destination.is === 'known already') throw new NotKept(SuggestionSkipReason.RESOURCE_EXISTS);
    const { personName, aliases, roles, reciprocalRoles, description } = person;
    // The evidence comes from the suggestion, since the payload may be the user's own edit and has
    // no part in where the facts were found.
    const given = { personName, aliases, roles, reciprocalRoles, description, evidence };
    // For someone known, `merged` builds on the record that the store hands to the callback, so no
    // second person appears. Only a new person gets its origin here.
    const relation =
      destination.is === 'part of'
        ? relations.change(userId, destination.id, (known) => merged(known, [given]))
        : relations.add(userId, { ...given, origin: ProfileResourceOrigin.KG_INFERRED });
    // The hotwords come second because they are made from the stored relation.
    return {
      created: { case: 'relation', value: relation },
      createdHotwords: alsoCreateHotwords ? relations.nameHotwords(userId, relation) : [],
    };
  }

  function keepConnection(userId: number, connection: RelationEdgeSuggestionPayload): Kept {
    const { fromPersonName, toPersonName, roles, reciprocalRoles, description } = connection;
    // The edge holds the id of its first person, so that one must be known; a first name will do
    // if it fits one person only. The other end is stored as the name alone, without a lookup.
    const from = personLike(relations.all(userId), fromPersonName);
    if (!from) throw new NotKept(SuggestionSkipReason.RESOURCE_MISSING);
    const edge = connections.add(userId, {
      fromRelationId: from.relationId,
      to: { case: 'toPersonName', value: toPersonName },
      roles,
      reciprocalRoles,
      description,
      origin: ProfileResourceOrigin.KG_INFERRED,
    });
    return { created: { case: 'relationEdge', value: edge } };
  }

  function keepGoalOrTodo(
    userId: number,
    { evidence, sourceMomentId }: Suggestion,
    payload: Extract<Payload, { case: 'goal' | 'todo' }>,
  ): Kept {
    // Comes before the comparison, which would treat a missing title as an empty one.
    if (!payload.value.content?.title.trim()) throw new NotKept(SuggestionSkipReason.INPUT_REQUIRED);
    if (destinationsFor(userId)(payload).is === 'known already')
      throw new NotKept(SuggestionSkipReason.RESOURCE_EXISTS);
    if (payload.case === 'goal') {
      const goal = goals.add(userId, {
        content: payload.value.content,
        status: ProfileGoalStatus.ACTIVE,
        origin: ProfileResourceOrigin.KG_INFERRED,
        evidence,
      });
      return { created: { case: 'goal', value: goal } };
    }
    const todo = todos.add(userId, {
      content: payload.value.content,
      status: UserTodoStatus.PENDING,
      origin: UserTodoOrigin.SUGGESTED,
      sourceMomentId,
    });
    return { created: { case: 'todo', value: todo } };
  }

  function keepPayload(
    userId: number,
    suggestion: Suggestion,
    payload: Payload,
    alsoCreateHotwords: boolean,
  ): Kept {
    switch (payload.case) {
      case 'relation':
        return keepPerson(userId, suggestion, payload.value, alsoCreateHotwords);
      case 'voiceprint':
        return keepVoice(userId, suggestion, payload.value);
      case 'hotword':
        // The hotword store checks length, duplicates and the limit itself; `keep` translates its
        // failures.
        return { created: { case: 'hotword', value: hotwords.add(userId, payload.value.phrase) } };
      case 'relationEdge':
        return keepConnection(userId, payload.value);
      case 'goal':
      case 'todo':
        return keepGoalOrTodo(userId, suggestion, payload);
      case 'scheduleEvent': {
        const { content } = payload.value;
        if (!content) throw new NotKept(SuggestionSkipReason.INPUT_REQUIRED);
        const event = schedule.add(userId, {
          content,
          status: ScheduleEventStatus.SCHEDULED,
          origin: ScheduleEventOrigin.SUGGESTED,
        });
        return { created: { case: 'scheduleEvent', value: event } };
      }
      default:
        // A payload without a case ends here, as there is nothing to store.
        throw new NotKept(SuggestionSkipReason.INPUT_REQUIRED);
    }
  }

  return {
    destinationsFor,
    keep(userId, suggestion, payload, { alsoCreateHotwords }) {
      try {
        return keepPayload(userId, suggestion, payload, alsoCreateHotwords);
      } catch (error) {
        // What a resource refuses is skipped, and the other suggestions are kept.
        const reason = error instanceof Failure ? reasonOfFailure[error.code] : undefined;
        // A `NotKept` raised further down is not a `Failure`, so it finds no mapped reason and is
        // thrown on with the reason it has.
        throw reason ? new NotKept(reason) : error;
      }
    },
  };
}

/** Reads a list when it is first needed. */
function once<Value>(read: () => Value): () => Value {
  // The wrapping object marks that the read took place, so that even an undefined result is read
  // only once. If `read` throws, nothing is remembered and the next call tries again.
  let value: { read: Value } | undefined;
  return () => (value ??= { read: read() }).read;
}

function relationAmong(people: readonly ProfileRelation[], person: RelationSuggestionPayload): Destination {
  const known = personLike(people, person.personName);
  if (!known) return { is: 'new' };
  // A trial merge that is only compared, not stored. The proposal is more when one of the three
  // lists grows: with one alias before and two after, 2 > 1 makes it part of the known person. A
  // different description alone leaves it known already.
  const more = merged(known, [{ ...person, evidence: [] }]);
  const isMore =
    more.aliases.length > known.aliases.length ||
    more.roles.length > known.roles.length ||
    more.reciprocalRoles.length > known.reciprocalRoles.length;
  if (!isMore) return { is: 'known already' };
  return { is: 'part of', id: known.relationId, reason: SuggestionResolutionReason.ALIAS };
}

/** The one person with this name; or the only one to whom it can belong, as "Tom" to "Tom Okafor". */
function personLike(people: readonly ProfileRelation[], name: string): ProfileRelation | undefined {
  const namesOf = ({ personName, aliases }: ProfileRelation) => [personName, ...aliases];
  // An exact name or alias wins at once, even when longer names would fit: if both "Tom" and "Tom
  // Okafor" are known, "Tom" means the first.
  const same = people.find((person) => namesOf(person).some((known) => sameName(known, name)));
  if (same) return same;
  // The added space keeps to whole words: "Ann" begins "Ann Holm" but not "Anna Holm".
  const begins = (long: string, short: string) => nameKey(long).startsWith(`${nameKey(short)} `);
  // Tried in both directions, so a full name also finds someone who is known by the first name
  // only.
  const alike = people.filter((person) =>
    namesOf(person).some((known) => begins(known, name) || begins(name, known)),
  );
  // With "Tom Okafor" and "Tom Berg" both known, "Tom" fits two people and gives undefined.
  // `relationAmong` then calls the person new instead of picking one.
  return alike.length === 1 ? alike[0] : undefined;
}
