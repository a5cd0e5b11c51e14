// What the service has learned about the user, with the goals and relations that he edits.
import { create } from 'zustand';
import type { GoalInput, GoalState, RelationInput } from '../../api/memory';
import type { ProfileGoalRecord, ProfileRecord, ProfileRelationRecord } from '../../api/records/profile';
import type { CursorPageWithMore } from '../../api/records/shared';
import { apiErrorCode, apiErrorMessage } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { i18n } from '../../core/language/i18n';
import { isSessionCurrent, onSessionReset, sessionGeneration } from '../../core/session/generation';

/** Where the next page of a list begins; the first page has no token. */
interface ListCursor {
  token: string;
  hasMore: boolean;
}

interface ProfileData {
  /** With the goals and relations read since. */
  profile: ProfileRecord | null;
  loading: boolean;
  /** For the user: why the profile, or more of it, could not be read. */
  error: string | null;
  /** For the user: why a goal or relation could not be changed. */
  goalActionError: string | null;
  /** Goals whose state is being changed. */
  updatingGoalIds: string[];
  /** A goal or relation is being saved, merged or deleted. */
  savingResource: boolean;
  goalsCursor: ListCursor;
  relationsCursor: ListCursor;
  loadingMoreGoals: boolean;
  loadingMoreRelations: boolean;
}

/** What changes something answers whether it did; why not stands in `goalActionError`. */
interface ProfileActions {
  loadProfile(): Promise<void>;
  /** With as much of the lists as was there: somebody may be reading or editing far down. */
  refreshProfile(): Promise<void>;
  loadMoreGoals(): Promise<void>;
  loadMoreRelations(): Promise<void>;
  /** Shows at once, and is taken back when the service refuses. */
  updateGoalState(goalId: string, fields: GoalState): Promise<boolean>;
  createGoal(input: GoalInput, idempotencyKey: string): Promise<boolean>;
  updateGoal(goalId: string, input: GoalInput): Promise<boolean>;
  deleteGoal(goalId: string): Promise<boolean>;
  createRelation(input: RelationInput, idempotencyKey: string): Promise<boolean>;
  updateRelation(relationId: string, input: RelationInput): Promise<boolean>;
  deleteRelation(relationId: string): Promise<boolean>;
  mergeRelations(targetId: string, sourceIds: string[]): Promise<boolean>;
  /** For a dialog that opens: the last failure was not its own. */
  clearGoalActionError(): void;
  reset(): void;
}

export type ProfileStore = ProfileData & ProfileActions;

/** The profile holds so many goals and relations at most; the others come in pages. */
const inlineListSize = 100;

const nothing: ProfileData = {
  profile: null,
  loading: false,
  error: null,
  goalActionError: null,
  updatingGoalIds: [],
  savingResource: false,
  goalsCursor: { token: '', hasMore: false },
  relationsCursor: { token: '', hasMore: false },
  loadingMoreGoals: false,
  loadingMoreRelations: false,
};

const pagedLists = {
  goals: { cursor: 'goalsCursor', loading: 'loadingMoreGoals' },
  relations: { cursor: 'relationsCursor', loading: 'loadingMoreRelations' },
} as const;

type ReadPage<Item> = (pageToken?: string) => Promise<CursorPageWithMore<Item>>;

const idOfGoal = ({ goal_id }: ProfileGoalRecord) => goal_id;
const idOfRelation = ({ relation_id }: ProfileRelationRecord) => relation_id;

let pendingLoad: Promise<void> | undefined;
/** Changes that the service has made so far. */
let changesMade = 0;

/** An answer that a change has overtaken would undo it on the screen. */
export async function readProfile(): Promise<ProfileRecord> {
  for (;;) {
    const changesBefore = changesMade;
    const profile = await api.getProfile();
    if (changesMade === changesBefore) return profile;
  }
}

/** The profile as the service gives it: the lists begin anew. */
export function freshProfile(
  profile: ProfileRecord,
): Pick<ProfileData, 'profile' | 'goalsCursor' | 'relationsCursor'> {
  const firstPage = (list: unknown[]) => ({ token: '', hasMore: list.length >= inlineListSize });
  return {
    profile,
    goalsCursor: firstPage(profile.goals),
    relationsCursor: firstPage(profile.relations),
  };
}

export const useProfileStore = create<ProfileStore>()((set, get) => {
  const findGoal = (goalId: string) => get().profile?.goals.find((goal) => goal.goal_id === goalId);
  const findRelation = (relationId: string) =>
    get().profile?.relations.find((relation) => relation.relation_id === relationId);

  function changeProfile(change: (profile: ProfileRecord) => Partial<ProfileRecord>): void {
    set(({ profile }) => ({ profile: profile && { ...profile, ...change(profile) } }));
  }

  async function load(session: number): Promise<void> {
    set({ loading: true, error: null });
    try {
      const profile = await readProfile();
      if (isSessionCurrent(session)) set(freshProfile(profile));
    } catch (failure) {
      if (isSessionCurrent(session)) set({ error: apiErrorMessage(failure) });
    }
  }

  async function loadMore<Item>(
    list: keyof typeof pagedLists,
    itemsOf: (profile: ProfileRecord) => readonly Item[],
    readPage: ReadPage<Item>,
    idOf: (item: Item) => string,
  ): Promise<void> {
    const { cursor, loading } = pagedLists[list];
    const { profile, [cursor]: start, [loading]: isLoading } = get();
    if (isLoading || !profile) return;
    const session = sessionGeneration();
    set({ [loading]: true });
    try {
      const more = await readOn(itemsOf(profile), start, readPage, idOf);
      // Read anew meanwhile, the list has begun again.
      if (!isSessionCurrent(session) || get()[cursor] !== start) return;
      changeProfile((current) => ({ [list]: withNew(itemsOf(current), more.items, idOf) }));
      set({ [cursor]: more.cursor });
    } catch (failure) {
      if (isSessionCurrent(session)) set({ error: apiErrorMessage(failure) });
    } finally {
      if (isSessionCurrent(session)) set({ [loading]: false });
    }
  }

  /** One at a time: `change` sends it, and `show` says what the profile becomes. */
  async function guardedSave<Answer>(
    change: () => Promise<Answer>,
    show: (profile: ProfileRecord, answer: Answer) => Partial<ProfileRecord>,
  ): Promise<boolean> {
    if (get().savingResource) return false;
    const session = sessionGeneration();
    set({ savingResource: true, goalActionError: null });
    try {
      const answer = await change();
      if (!isSessionCurrent(session)) return false;
      changesMade += 1;
      changeProfile((profile) => show(profile, answer));
      return true;
    } catch (failure) {
      if (isSessionCurrent(session)) refuse(failure);
      return false;
    } finally {
      if (isSessionCurrent(session)) set({ savingResource: false });
    }
  }

  /** What was changed or deleted elsewhere is shown as it is now, for the next attempt. */
  function refuse(failure: unknown): void {
    const code = apiErrorCode(failure);
    const isStale = code === 'PROFILE_RESOURCE_ETAG_MISMATCH';
    set({ goalActionError: isStale ? i18n.t('profile.resourceConflict') : apiErrorMessage(failure) });
    if (isStale || code === 'PROFILE_RESOURCE_NOT_FOUND') void get().refreshProfile();
  }

  return {
    ...nothing,

    loadProfile() {
      if (pendingLoad) return pendingLoad;
      const session = sessionGeneration();
      const own = load(session).finally(() => {
        if (pendingLoad !== own) return;
        pendingLoad = undefined;
        if (isSessionCurrent(session)) set({ loading: false });
      });
      pendingLoad = own;
      return own;
    },

    async refreshProfile() {
      const before = get().profile;
      await get().loadProfile();
      const isShort = (list: keyof typeof pagedLists) => {
        const {
          profile,
          error,
          [pagedLists[list].cursor]: cursor,
          [pagedLists[list].loading]: loading,
        } = get();
        if (!profile || !before || error || loading) return false;
        return cursor.hasMore && profile[list].length < before[list].length;
      };
      /* Each page begins where the last one ended. */
      /* oxlint-disable no-await-in-loop */
      while (isShort('goals')) await get().loadMoreGoals();
      while (isShort('relations')) await get().loadMoreRelations();
      /* oxlint-enable no-await-in-loop */
    },

    loadMoreGoals: () => loadMore('goals', ({ goals }) => goals, api.listProfileGoals, idOfGoal),
    loadMoreRelations: () =>
      loadMore('relations', ({ relations }) => relations, api.listProfileRelations, idOfRelation),

    async updateGoalState(goalId, fields) {
      const before = findGoal(goalId);
      if (!before?.etag || get().updatingGoalIds.includes(goalId)) return false;
      const session = sessionGeneration();
      const expected = { ...before, ...fields };
      const replace = (shown: ProfileGoalRecord, goal: ProfileGoalRecord) =>
        changeProfile(({ goals }) => ({ goals: goals.map((one) => (one === shown ? goal : one)) }));

      set(({ updatingGoalIds }) => ({
        goalActionError: null,
        updatingGoalIds: [...updatingGoalIds, goalId],
      }));
      replace(before, expected);
      try {
        const changed = await api.updateProfileGoalState(goalId, fields, before.etag);
        if (!isSessionCurrent(session)) return false;
        changesMade += 1;
        changeProfile(({ goals }) => ({ goals: withChanged(goals, changed, idOfGoal) }));
        return true;
      } catch (failure) {
        if (!isSessionCurrent(session)) return false;
        // A goal that was read anew meanwhile is newer than the one from before.
        replace(expected, before);
        refuse(failure);
        return false;
      } finally {
        if (isSessionCurrent(session))
          set(({ updatingGoalIds }) => ({ updatingGoalIds: updatingGoalIds.filter((id) => id !== goalId) }));
      }
    },

    createGoal: (input, idempotencyKey) =>
      guardedSave(
        () => api.createProfileGoal(input, idempotencyKey),
        ({ goals }, created) => ({ goals: withNew(goals, [created], idOfGoal) }),
      ),

    async updateGoal(goalId, input) {
      const etag = findGoal(goalId)?.etag;
      if (!etag) return false;
      return guardedSave(
        () => api.updateProfileGoal(goalId, input, etag),
        ({ goals }, changed) => ({ goals: withChanged(goals, changed, idOfGoal) }),
      );
    },

    async deleteGoal(goalId) {
      const etag = findGoal(goalId)?.etag;
      if (!etag) return false;
      return guardedSave(
        () => api.deleteProfileGoal(goalId, etag),
        ({ goals }) => ({ goals: goals.filter((goal) => goal.goal_id !== goalId) }),
      );
    },

    createRelation: (input, idempotencyKey) =>
      guardedSave(
        () => api.createProfileRelation(input, idempotencyKey),
        ({ relations }, created) => ({ relations: withNew(relations, [created], idOfRelation) }),
      ),

    async updateRelation(relationId, input) {
      const etag = findRelation(relationId)?.etag;
      if (!etag) return false;
      return guardedSave(
        () => api.updateProfileRelation(relationId, input, etag),
        ({ relations }, changed) => ({ relations: withChanged(relations, changed, idOfRelation) }),
      );
    },

    async deleteRelation(relationId) {
      const etag = findRelation(relationId)?.etag;
      if (!etag) return false;
      return guardedSave(
        () => api.deleteProfileRelation(relationId, etag),
        ({ relations }) => ({
          relations: relations.filter(({ relation_id }) => relation_id !== relationId),
        }),
      );
    },

    async mergeRelations(targetId, sourceIds) {
      const etag = findRelation(targetId)?.etag;
      if (!etag || sourceIds.length === 0) return false;
      return guardedSave(
        () => api.mergeProfileRelations(targetId, sourceIds, etag),
        ({ relations }, merged) => ({
          relations: withChanged(
            relations.filter(({ relation_id }) => !sourceIds.includes(relation_id)),
            merged,
            idOfRelation,
          ),
        }),
      );
    },

    clearGoalActionError: () => set({ goalActionError: null }),

    reset() {
      pendingLoad = undefined;
      set(nothing);
    },
  };
});

onSessionReset(() => useProfileStore.getState().reset());

/** Until something new has come: the first page repeats what the profile holds itself. */
async function readOn<Item>(
  known: readonly Item[],
  cursor: ListCursor,
  readPage: ReadPage<Item>,
  idOf: (item: Item) => string,
): Promise<{ items: Item[]; cursor: ListCursor }> {
  let { token } = cursor;
  for (;;) {
    const page = await readPage(token || undefined);
    token = page.nextPageToken;
    const hasMore = page.hasMore && token !== '';
    if (!hasMore || withNew(known, page.items, idOf).length > known.length)
      return { items: page.items, cursor: { token, hasMore } };
  }
}

function withNew<Item>(list: readonly Item[], items: readonly Item[], idOf: (item: Item) => string): Item[] {
  const known = new Set(list.map(idOf));
  return [...list, ...items.filter((item) => !known.has(idOf(item)))];
}

function withChanged<Item>(list: readonly Item[], changed: Item, idOf: (item: Item) => string): Item[] {
  return list.map((item) => (idOf(item) === idOf(changed) ? changed : item));
}
