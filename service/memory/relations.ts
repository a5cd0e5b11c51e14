// The people around the user.
import {
  CreateProfileRelationRequestSchema,
  DeleteProfileRelationRequestSchema,
  DeleteProfileRelationResponseSchema,
  ListProfileRelationsRequestSchema,
  ListProfileRelationsResponseSchema,
  MergeProfileRelationsRequestSchema,
  MergeProfileRelationsResponseSchema,
  ProfileRelationSchema,
  ProfileResourceOrigin,
  UpdateProfileRelationRequestSchema,
  type ProfileRelation,
} from '../../src/schema/gen/parlevo/v1/profile_pb';
import type { UserHotword } from '../../src/schema/gen/parlevo/v1/hotword_voiceprint_pb';
import type { ParlevoProfileRelationRole } from '../../src/schema/gen/userprofile/v1/profile_pb';
import { Failure } from '../core/errors';
import type { Service } from '../pieces';
import type { Hotwords } from './hotwords';
import { createKeepsakes, type Keepsakes } from './keepsakes';
import { nameKey } from './names';

/** As many as the profile brings along, so that the first page holds nothing new. */
export const relationsPageSize = 100;

/**
 * The whole store of people, for other parts to read from, with the link to the hotwords added.
 */
export interface Relations extends Keepsakes<ProfileRelation> {
  /** Makes the names and aliases hotwords; returns the new ones. */
  nameHotwords(userId: number, relation: ProfileRelation): UserHotword[];
}

/**
 * Registers the routes to list, create, change, delete and merge people, all over one store, and
 * returns that store. Hotwords are tied to a person by relationId, so each route that takes a
 * person away also has to settle what becomes of the hotwords.
 */
export function addRelations({ database, routes }: Service, hotwords: Hotwords): Relations {
  const kept = createKeepsakes(database, {
    schema: ProfileRelationSchema,
    idField: 'relationId',
    name: 'person',
    notFoundCode: 'PROFILE_RESOURCE_NOT_FOUND',
    etagCode: 'PROFILE_RESOURCE_ETAG_MISMATCH',
  });
  // Hands over the relationId with the names; deleting and merging later find the hotwords by it.
  const nameHotwords: Relations['nameHotwords'] = (userId, { relationId, personName, aliases }) =>
    hotwords.follow(userId, relationId, [personName, ...aliases]);

  routes.route(
    'GET /profile/relations',
    { request: ListProfileRelationsRequestSchema, response: ListProfileRelationsResponseSchema },
    ({ request: { page, origin }, caller }) => {
      const { rows, pageInfo } = kept.page(caller.userId, page, {
        filter: { origin },
        usual: relationsPageSize,
      });
      return { relations: rows, pageInfo };
    },
  );

  routes.route(
    'POST /profile/relations',
    {
      request: CreateProfileRelationRequestSchema,
      response: ProfileRelationSchema,
      idempotent: 'same-body-only',
    },
    ({ request, caller: { userId } }) => {
      // readPerson passes on only the fields a client may set, and the origin is added here, so a
      // request cannot choose its own.
      const relation = kept.add(userId, {
        ...readPerson(request),
        origin: ProfileResourceOrigin.USER_CREATED,
      });
      // Comes after the person is added, because the hotwords need the new relationId.
      if (request.syncHotwords) nameHotwords(userId, relation);
      return relation;
    },
  );

  routes.route(
    'PUT /profile/relations/{relation_id}',
    { request: UpdateProfileRelationRequestSchema, response: ProfileRelationSchema },
    ({ request, caller: { userId } }) => {
      // The new values come from the request alone and not from the stored person, so an empty
      // alias list in the request means no aliases. Evidence is not among them.
      const relation = kept.change(
        userId,
        request.relationId,
        () => readPerson(request),
        request.expectedEtag,
      );
      if (request.syncHotwords) nameHotwords(userId, relation);
      return relation;
    },
  );

  routes.route(
    'DELETE /profile/relations/{relation_id}',
    { request: DeleteProfileRelationRequestSchema, response: DeleteProfileRelationResponseSchema },
    ({ request: { relationId, expectedEtag, deleteLinkedHotwords }, caller: { userId } }) => {
      // Goes first, so that a removal that fails, for instance over the etag, leaves the hotwords
      // as they were.
      kept.remove(userId, relationId, expectedEtag);
      // The hotwords either go with the person or lose their link; otherwise they would refer to
      // somebody who is gone.
      if (deleteLinkedHotwords) hotwords.removeLinked(userId, relationId);
      else hotwords.relink(userId, relationId, '');
      return {};
    },
  );

  routes.route(
    'POST /profile/relations:merge',
    { request: MergeProfileRelationsRequestSchema, response: MergeProfileRelationsResponseSchema },
    ({ request: { targetRelationId, sourceRelationIds, expectedEtag }, caller: { userId } }) => {
      // An id given twice counts once: b, b, c becomes b, c. Otherwise its evidence would be added
      // twice and the person removed twice.
      const mergedRelationIds = [...new Set(sourceRelationIds)];
      // The target may not be among the sources, since the sources are deleted at the end.
      if (mergedRelationIds.length === 0 || mergedRelationIds.includes(targetRelationId))
        throw new Failure('invalid', 'PROFILE_MERGE_INVALID', 'Choose at least one other person to merge.');
      // All sources are read before anything is written, so a failure here changes nothing.
      const sources = mergedRelationIds.map((id) => kept.get(userId, id));
      // The expected etag covers the target only; the sources are removed without one.
      const relation = kept.change(
        userId,
        targetRelationId,
        (target) => merged(target, sources),
        expectedEtag,
      );
      // Only now, when the target holds everything, may the sources go. Their hotwords move to the
      // target.
      for (const { relationId } of sources) {
        kept.remove(userId, relationId);
        hotwords.relink(userId, relationId, targetRelationId);
      }
      return { relation, mergedRelationIds };
    },
  );

  return { ...kept, nameHotwords };
}

/**
 * What a merge combines. Id, origin and etag are not part of it.
 */
type Person = Pick<
  ProfileRelation,
  'personName' | 'aliases' | 'roles' | 'reciprocalRoles' | 'description' | 'evidence'
>;

/**
 * A name of nothing but spaces is refused. Name and aliases are tidied, while roles and
 * description pass through unchanged.
 */
function readPerson(given: Omit<Person, 'evidence'>): Omit<Person, 'evidence'> {
  const { roles, reciprocalRoles, description } = given;
  const personName = given.personName.trim();
  if (!personName) throw new Failure('invalid', 'PERSON_NAME_MISSING', 'Please enter a name.');
  return { personName, aliases: otherNames(personName, given.aliases), roles, reciprocalRoles, description };
}

/** One person out of several: nothing that was known of any of them is lost. */
export function merged(target: Person, sources: readonly Person[]): Person {
  // The target stands first, so its roles, aliases and description lead the merged ones.
  const all = [target, ...sources];
  // Equal descriptions appear once and empty ones not at all: "Sister", "", "Sister", "Lives
  // abroad" become two lines. Evidence is joined without looking for repeats.
  return {
    personName: target.personName,
    aliases: otherNames(
      target.personName,
      all.flatMap(({ personName, aliases }) => [personName, ...aliases]),
    ),
    roles: distinctRoles(all.flatMap(({ roles }) => roles)),
    reciprocalRoles: distinctRoles(all.flatMap(({ reciprocalRoles }) => reciprocalRoles)),
    description: [...new Set(all.map(({ description }) => description).filter(Boolean))].join('\n'),
    evidence: all.flatMap(({ evidence }) => evidence),
  };
}

/**
 * Names with the same key count as one: the last spelling stays, in the place of the first. The
 * person's own name and names with an empty key are taken out.
 */
function otherNames(personName: string, names: readonly string[]): string[] {
  const others = new Map(names.map((name) => [nameKey(name), name.trim()]));
  others.delete(nameKey(personName));
  others.delete('');
  return [...others.values()];
}

/**
 * Type and custom type together make a role, so two custom roles of one type both stay if their
 * keys differ. Of equal ones, the last is kept.
 */
function distinctRoles(roles: readonly ParlevoProfileRelationRole[]): ParlevoProfileRelationRole[] {
  return [...new Map(roles.map((role) => [`${role.type} ${nameKey(role.customType)}`, role])).values()];
}
