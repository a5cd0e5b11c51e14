// Words of the user's own, which speech recognition should know.
import {
  CreateUserHotwordRequestSchema,
  CreateUserHotwordResponseSchema,
  DeleteUserHotwordRequestSchema,
  DeleteUserHotwordResponseSchema,
  ListUserHotwordsRequestSchema,
  ListUserHotwordsResponseSchema,
  UpdateUserHotwordRequestSchema,
  UpdateUserHotwordResponseSchema,
  UserHotwordSchema,
  type UserHotword,
} from '../../src/schema/gen/parlevo/v1/hotword_voiceprint_pb';
import { Failure } from '../core/errors';
import type { Service } from '../pieces';
import { createKeepsakes } from './keepsakes';
import { sameName } from './names';

/**
 * Keeps the user's hotwords different from each other and within a limit, both for the routes and
 * for the people whose names become hotwords. What the user enters goes through `readPhrase`,
 * which answers bad input with a failure; a person's names go through `follow`, which passes over
 * those that don't fit. `linkedRelationId` ties a hotword to its person. `follow`, `relink` and
 * `removeLinked` pick the hotwords they change or remove by it, so words without that link are
 * left alone.
 */
const mostHotwords = 100;
const longestPhrase = 128;

export interface Hotwords {
  all(userId: number): UserHotword[];
  /** Raises when the phrase is there already or there is no room. */
  add(userId: number, phrase: string): UserHotword;
  /**
   * Makes a person's names the hotwords that belong to that person. Names that are hotwords already stay as they are, and
   * names for which there is no room are left out. Returns the new ones.
   */
  follow(userId: number, relationId: string, names: readonly string[]): UserHotword[];
  /** The person is gone or has become part of another one. */
  relink(userId: number, relationId: string, to: string): void;
  removeLinked(userId: number, relationId: string): void;
}

export function addHotwords({ database, routes }: Service): Hotwords {
  const kept = createKeepsakes(database, {
    schema: UserHotwordSchema,
    idField: 'hotwordId',
    name: 'hotword',
    notFoundCode: 'USER_HOTWORD_NOT_FOUND',
    etagCode: 'USER_HOTWORD_ETAG_MISMATCH',
  });

  /** `except` is the hotword that gets this phrase. */
  function readPhrase(userId: number, text: string, except?: string): string {
    // Trimming comes first, so that blank text counts as empty and outer spaces don't use up the
    // length, which is counted in UTF-16 units.
    const phrase = text.trim();
    if (!phrase || phrase.length > longestPhrase)
      throw new Failure(
        'invalid',
        'USER_HOTWORD_INVALID',
        `A hotword needs 1 to ${longestPhrase} characters.`,
      );
    // A hotword that is being changed must not collide with itself: without `except`, "Avanta"
    // couldn't become "AVANTA". It isn't counted against the limit either, so a change still works
    // in a full list, where 99 others remain.
    const others = kept.all(userId).filter(({ hotwordId }) => hotwordId !== except);
    // Duplicates are looked for before the limit, so a known word gets the same answer in a full
    // list.
    if (others.some((other) => sameName(other.phrase, phrase)))
      throw new Failure('alreadyExists', 'USER_HOTWORD_EXISTS', 'This hotword is already in your list.');
    if (others.length >= mostHotwords)
      throw new Failure(
        'conflict',
        'USER_HOTWORD_LIMIT_EXCEEDED',
        `You can have up to ${mostHotwords} hotwords.`,
      );
    return phrase;
  }

  const linkedTo = (userId: number, relationId: string) =>
    kept.all(userId).filter(({ linkedRelationId }) => linkedRelationId === relationId);

  const hotwords: Hotwords = {
    all: kept.all,
    // `readPhrase` runs before `kept.add`, so a refused phrase stores nothing.
    add: (userId, phrase) => kept.add(userId, { phrase: readPhrase(userId, phrase) }),
    follow(userId, relationId, names) {
      // Names that the person no longer has go first, which makes room for the new ones: in a full
      // list, going from "Anna Holm" to "Anna Berg" frees one place and fills it again.
      for (const { hotwordId, phrase } of linkedTo(userId, relationId))
        if (!names.some((name) => sameName(name, phrase))) kept.remove(userId, hotwordId);
      // Read after the removals, and with the hotwords of everyone in it, so that a word which the
      // user or another person already brought is skipped.
      const phrases = kept.all(userId).map(({ phrase }) => phrase);
      const added: UserHotword[] = [];
      for (const name of names) {
        const phrase = name.trim();
        const fits = phrase && phrase.length <= longestPhrase && phrases.length < mostHotwords;
        if (!fits || phrases.some((other) => sameName(other, phrase))) continue;
        // Keeps this list in step with the store: a name given twice is added once, and the limit
        // counts what the loop has added so far.
        phrases.push(phrase);
        added.push(kept.add(userId, { phrase, linkedRelationId: relationId }));
      }
      return added;
    },
    relink(userId, relationId, to) {
      // `linkedTo` filters into an array of its own before the first change, so changing the links
      // doesn't disturb the loop.
      for (const { hotwordId } of linkedTo(userId, relationId))
        kept.change(userId, hotwordId, () => ({ linkedRelationId: to }));
    },
    removeLinked(userId, relationId) {
      for (const { hotwordId } of linkedTo(userId, relationId)) kept.remove(userId, hotwordId);
    },
  };

  routes.route(
    'GET /users/me/hotwords',
    { request: ListUserHotwordsRequestSchema, response: ListUserHotwordsResponseSchema },
    ({ caller }) => ({ hotwords: kept.all(caller.userId) }),
  );

  routes.route(
    'POST /users/me/hotwords',
    {
      request: CreateUserHotwordRequestSchema,
      response: CreateUserHotwordResponseSchema,
      idempotent: 'same-body-only',
    },
    ({ request, caller }) => ({ hotword: hotwords.add(caller.userId, request.phrase) }),
  );

  routes.route(
    'PUT /users/me/hotwords/{hotword_id}',
    { request: UpdateUserHotwordRequestSchema, response: UpdateUserHotwordResponseSchema },
    ({ request: { hotwordId, phrase, expectedEtag }, caller: { userId } }) => ({
      hotword: kept.change(
        userId,
        hotwordId,
        () => ({ phrase: readPhrase(userId, phrase, hotwordId) }),
        expectedEtag,
      ),
    }),
  );

  routes.route(
    'DELETE /users/me/hotwords/{hotword_id}',
    { request: DeleteUserHotwordRequestSchema, response: DeleteUserHotwordResponseSchema },
    ({ request: { hotwordId, expectedEtag }, caller }) => {
      kept.remove(caller.userId, hotwordId, expectedEtag);
      return {};
    },
  );

  return hotwords;
}
