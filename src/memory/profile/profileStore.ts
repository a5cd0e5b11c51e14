// What the service has learned about the user, with the goals and relations that he edits.
import { create } from 'zustand';
import type { GoalInput, GoalState, RelationInput } from '../../api/memory';
import type { ProfileGoalRecord, ProfileRecord } from '../../api/records/profile';
import { apiErrorCode, apiErrorMessage } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { i18n } from '../../core/language/i18n';
import { isSessionCurrent, onSessionReset, sessionGeneration } from '../../core/session/generation';
import { sharedRuns } from '../../core/util/singleFlight';
import {
  firstCursor,
  goalList,
  readOn,
  relationList,
  withChanged,
  withNew,
  without,
  type ListCursor,
  type ProfileList,
} from './profileLists';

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

const loads = sharedRuns();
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
  return {
    profile,
    goalsCursor: firstCursor(goalList, profile),
    relationsCursor: firstCursor(relationList, profile),
  };
}

export const useProfileStore = create<ProfileData & ProfileActions>()((set, get) => {
  function find<Item>({ itemsOf, idOf }: ProfileList<Item>, id: string): Item | undefined {
    const { profile } = get();
    return profile ? itemsOf(profile).find((item) => idOf(item) === id) : undefined;
  }

  function changeItems<Item>(
    { name, itemsOf }: ProfileList<Item>,
    change: (items: readonly Item[]) => Item[],
  ): void {
    set(({ profile }) => ({ profile: profile && { ...profile, [name]: change(itemsOf(profile)) } }));
  }

  async function load(): Promise<void> {
    const session = sessionGeneration();
    set({ loading: true });
    try {
      const profile = await readProfile();
      if (isSessionCurrent(session)) set({ ...freshProfile(profile), error: null });
    } catch (failure) {
      if (isSessionCurrent(session)) set({ error: apiErrorMessage(failure) });
    } finally {
      if (isSessionCurrent(session)) set({ loading: false });
    }
  }

  async function loadMore<Item>(list: ProfileList<Item>): Promise<void> {
    const { profile, [list.cursor]: start, [list.loading]: isLoading } = get();
    if (isLoading || !profile) return;
    const session = sessionGeneration();
    set({ [list.loading]: true });
    try {
      const more = await readOn(list, list.itemsOf(profile), start);
      // Read anew meanwhile, the list has begun again.
      if (!isSessionCurrent(session) || get()[list.cursor] !== start) return;
      changeItems(list, (items) => withNew(list, items, more.items));
      set({ [list.cursor]: more.cursor });
    } catch (failure) {
      if (isSessionCurrent(session)) set({ error: apiErrorMessage(failure) });
    } finally {
      if (isSessionCurrent(session)) set({ [list.loading]: false });
    }
  }

  async function loadUpTo<Item>(list: ProfileList<Item>, length: number): Promise<void> {
    const { profile, error, [list.cursor]: cursor, [list.loading]: isLoading } = get();
    if (!profile || error || isLoading) return;
    if (!cursor.hasMore || list.itemsOf(profile).length >= length) return;
    await loadMore(list);
    await loadUpTo(list, length);
  }

  /** One at a time: `change` sends it, and `show` says what the list becomes. */
  async function guardedSave<Item, Answer>(
    list: ProfileList<Item>,
    change: () => Promise<Answer>,
    show: (items: readonly Item[], answer: Answer) => Item[],
  ): Promise<boolean> {
    if (get().savingResource) return false;
    const session = sessionGeneration();
    set({ savingResource: true, goalActionError: null });
    try {
      const answer = await change();
      if (!isSessionCurrent(session)) return false;
      changesMade += 1;
      changeItems(list, (items) => show(items, answer));
      return true;
    } catch (failure) {
      if (isSessionCurrent(session)) refuse(failure);
      return false;
    } finally {
      if (isSessionCurrent(session)) set({ savingResource: false });
    }
  }

  /** The same for an item that is there already. Without an etag it can't be changed. */
  async function guardedChange<Item extends { etag?: string }, Answer>(
    list: ProfileList<Item>,
    id: string,
    change: (etag: string) => Promise<Answer>,
    show: (items: readonly Item[], answer: Answer) => Item[],
  ): Promise<boolean> {
    const etag = find(list, id)?.etag;
    return etag ? guardedSave(list, () => change(etag), show) : false;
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

    loadProfile: () => loads.share('profile', load),

    async refreshProfile() {
      const before = get().profile;
      await get().loadProfile();
      if (!before) return;
      await loadUpTo(goalList, before.goals.length);
      await loadUpTo(relationList, before.relations.length);
    },

    loadMoreGoals: () => loadMore(goalList),
    loadMoreRelations: () => loadMore(relationList),

    async updateGoalState(goalId, fields) {
      const before = find(goalList, goalId);
      if (!before?.etag || get().updatingGoalIds.includes(goalId)) return false;
      const session = sessionGeneration();
      const expected = { ...before, ...fields };
      const replace = (shown: ProfileGoalRecord, goal: ProfileGoalRecord) =>
        changeItems(goalList, (goals) => goals.map((one) => (one === shown ? goal : one)));

      set(({ updatingGoalIds }) => ({
        goalActionError: null,
        updatingGoalIds: [...updatingGoalIds, goalId],
      }));
      replace(before, expected);
      try {
        const changed = await api.updateProfileGoalState(goalId, fields, before.etag);
        if (!isSessionCurrent(session)) return false;
        changesMade += 1;
        changeItems(goalList, (goals) => withChanged(goalList, goals, changed));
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
        goalList,
        () => api.createProfileGoal(input, idempotencyKey),
        (goals, created) => withNew(goalList, goals, [created]),
      ),
    updateGoal: (goalId, input) =>
      guardedChange(
        goalList,
        goalId,
        (etag) => api.updateProfileGoal(goalId, input, etag),
        (goals, changed) => withChanged(goalList, goals, changed),
      ),
    deleteGoal: (goalId) =>
      guardedChange(
        goalList,
        goalId,
        (etag) => api.deleteProfileGoal(goalId, etag),
        (goals) => without(goalList, goals, [goalId]),
      ),

    createRelation: (input, idempotencyKey) =>
      guardedSave(
        relationList,
        () => api.createProfileRelation(input, idempotencyKey),
        (relations, created) => withNew(relationList, relations, [created]),
      ),
    updateRelation: (relationId, input) =>
      guardedChange(
        relationList,
        relationId,
        (etag) => api.updateProfileRelation(relationId, input, etag),
        (relations, changed) => withChanged(relationList, relations, changed),
      ),
    deleteRelation: (relationId) =>
      guardedChange(
        relationList,
        relationId,
        (etag) => api.deleteProfileRelation(relationId, etag),
        (relations) => without(relationList, relations, [relationId]),
      ),
    async mergeRelations(targetId, sourceIds) {
      if (sourceIds.length === 0) return false;
      return guardedChange(
        relationList,
        targetId,
        (etag) => api.mergeProfileRelations(targetId, sourceIds, etag),
        (relations, merged) => withChanged(relationList, without(relationList, relations, sourceIds), merged),
      );
    },

    clearGoalActionError: () => set({ goalActionError: null }),

    reset() {
      loads.clear();
      set(nothing);
    },
  };
});

onSessionReset(() => useProfileStore.getState().reset());
