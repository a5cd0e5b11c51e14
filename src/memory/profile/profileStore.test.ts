/*
 * Runs the real profile store, and the polling built on it, against a mocked service. A test
 * queues the service's answers, fills the store through `load`, calls the store's actions and then
 * reads the state back. Queued answers are used up in the order of the calls, so their order in a
 * test is part of what it says. The store is one object for the whole module, so the session is
 * reset after each test to empty it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ProfileGoalRecord, ProfileRecord, ProfileRelationRecord } from '../../api/records/profile';
import { ServiceError } from '../../core/errors/apiError';
import { api } from '../../core/http/api';
import { startLanguage } from '../../core/language/i18n';
import { resetSessionState } from '../../core/session/generation';
import { pollProfileAfterAnswer } from './profileAfterAnswer';
import { useProfileStore } from './profileStore';

// Vitest lifts this above the imports, so the store already gets the mock when it is loaded. Just
// these six methods exist: a test that deletes a goal or creates a relation has to add its method
// here first.
vi.mock('../../core/http/api', () => ({
  api: {
    getProfile: vi.fn(),
    listProfileGoals: vi.fn(),
    createProfileGoal: vi.fn(),
    updateProfileGoal: vi.fn(),
    updateProfileGoalState: vi.fn(),
    mergeProfileRelations: vi.fn(),
  },
}));

const service = vi.mocked(api);
const store = () => useProfileStore.getState();
/**
 * Throws while no profile is loaded, since the `!` quiets the compiler and checks nothing.
 */
const goals = () => store().profile!.goals.map(({ goal_id }) => goal_id);
/**
 * The store compares this code to tell a conflict from other failures: it then shows the conflict
 * text and reads the profile again.
 */
const stale = new ServiceError('', { status: 409, data: { code: 'PROFILE_RESOURCE_ETAG_MISMATCH' } });

/**
 * Has an etag unless a test takes it away, because the store refuses to change a goal without one.
 */
function goal(id: string, fields: Partial<ProfileGoalRecord> = {}): ProfileGoalRecord {
  const status = 'active';
  return { goal_id: id, title: id, kind: 'habit', status, progress_current: 0, etag: 'first', ...fields };
}
const relation = (id: string) => ({ relation_id: id, etag: 'first' }) as ProfileRelationRecord;

function profile(fields: Partial<ProfileRecord> = {}): ProfileRecord {
  return {
    fact_count: 0,
    thought_topics: [],
    thought_source_record_count: 0,
    thoughts: [],
    thought_groups: [],
    fact_categories: [],
    goals: [],
    relations: [],
    profile_etag: 'first',
    warnings: [],
    ...fields,
  };
}

/**
 * The answer has to be queued before the call, which asks the service straight away.
 */
async function load(fields: Partial<ProfileRecord>): Promise<void> {
  service.getProfile.mockResolvedValueOnce(profile(fields));
  await store().loadProfile();
}

beforeEach(async () => {
  // Also drops answers that an earlier test queued and never used, which would otherwise shift the
  // order in the next one.
  vi.resetAllMocks();
  await startLanguage('en');
});
afterEach(async () => {
  await resetSessionState('signed-out');
  vi.useRealTimers();
});

test('further goals are read until there is a new one, and begin anew with the profile', async () => {
  const inline = Array.from({ length: 100 }, (_, index) => goal(String(index)));
  await load({ goals: inline });
  service.listProfileGoals.mockResolvedValueOnce({
    items: inline.slice(0, 50),
    nextPageToken: 'second',
    hasMore: true,
  });
  service.listProfileGoals.mockResolvedValueOnce({
    items: [inline[99]!, goal('new')],
    nextPageToken: 'third',
    hasMore: true,
  });
  // The first call marks the list as loading before it waits for anything, so the second returns
  // at once. The two requests seen below both belong to the first call: the page of 50 known goals
  // brought nothing new, so it read on with 'second'.
  await Promise.all([store().loadMoreGoals(), store().loadMoreGoals()]);
  expect(service.listProfileGoals.mock.calls).toEqual([[undefined], ['second']]);
  expect(goals().slice(99)).toEqual(['99', 'new']);
  expect(store().goalsCursor).toEqual({ token: 'third', hasMore: true });

  // 99 goals leave nothing to read on, whereas the 100 above did. The token 'third' is forgotten
  // with the old list.
  await load({ goals: inline.slice(1) });
  expect(store().goalsCursor).toEqual({ token: '', hasMore: false });
});

test('a profile that a change has overtaken is read again', async () => {
  await load({});
  let answer!: (profile: ProfileRecord) => void;
  // The promise runs its function at once, so `answer` is set before anything uses it. The reload
  // now hangs until the test lets it go.
  service.getProfile.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const reload = store().loadProfile();
  service.createProfileGoal.mockResolvedValueOnce(goal('new'));
  expect(await store().createGoal({ title: 'new', kind: 'habit' }, 'key')).toBe(true);
  // The reload finds that a change was made while it waited, drops the empty profile and asks a
  // second time. This answer has to be queued by then.
  service.getProfile.mockResolvedValueOnce(profile({ goals: [goal('new')] }));
  answer(profile());
  await reload;
  expect(goals()).toEqual(['new']);
});

test('a goal that was changed elsewhere is shown as it is now', async () => {
  await load({ goals: [goal('a')] });
  service.updateProfileGoal.mockRejectedValueOnce(stale);
  service.getProfile.mockResolvedValueOnce(profile({ goals: [goal('a', { etag: 'second' })] }));
  expect(await store().updateGoal('a', { title: 'b', kind: 'habit' })).toBe(false);
  expect(store().goalActionError).toMatch('changed elsewhere');
  // The store starts the refresh without waiting for it, so `updateGoal` returns before the new
  // etag is there.
  await vi.waitFor(() => expect(store().profile!.goals[0]!.etag).toBe('second'));
});

test('a conflict far down a long list leaves it as long as it was', async () => {
  const all = Array.from({ length: 102 }, (_, index) => goal(String(index)));
  const rest = { items: all.slice(100), nextPageToken: '', hasMore: false };
  await load({ goals: all.slice(0, 100) });
  // Answers every call, because the page is read twice: once here and once more by the refresh
  // after the conflict.
  service.listProfileGoals.mockResolvedValue(rest);
  await store().loadMoreGoals();
  service.updateProfileGoal.mockRejectedValueOnce(stale);
  service.getProfile.mockResolvedValueOnce(profile({ goals: all.slice(0, 100), profile_etag: 'second' }));
  await store().updateGoal('101', { title: 'b', kind: 'habit' });
  // The list is 102 long before the refresh too, so waiting for the length alone would pass too
  // early. The new etag shows that the first 100 have been replaced.
  await vi.waitFor(() => expect(store().profile!.profile_etag).toBe('second'));
  await vi.waitFor(() => expect(goals()).toHaveLength(102));
});

test('a change of state shows at once, and is taken back when it is refused', async () => {
  await load({ goals: [goal('a'), goal('b', { etag: undefined })] });
  service.updateProfileGoalState.mockRejectedValueOnce(new Error('No'));
  // Not awaited, so that the state in between can be seen. While it is under way a second change
  // of 'a' is refused, and 'b' is refused for want of an etag. Neither reaches the service, hence
  // the single call at the end.
  const change = store().updateGoalState('a', { status: 'completed' });
  expect(store().profile!.goals[0]!.status).toBe('completed');
  expect(await store().updateGoalState('a', { status: 'paused' })).toBe(false);
  expect(await store().updateGoalState('b', { status: 'paused' })).toBe(false);
  expect(await change).toBe(false);
  expect(store()).toMatchObject({ goalActionError: 'No', updatingGoalIds: [] });
  expect(store().profile!.goals[0]!.status).toBe('active');
  expect(service.updateProfileGoalState).toHaveBeenCalledTimes(1);
});

test('merged people become one, at the place of the one that stays', async () => {
  await load({ relations: ['a', 'b', 'c'].map(relation) });
  service.mergeProfileRelations.mockResolvedValueOnce({ ...relation('b'), etag: 'second' });
  // Without sources nothing is sent, so the queued answer is still there for the next call.
  expect(await store().mergeRelations('b', [])).toBe(false);
  expect(await store().mergeRelations('b', ['a', 'c'])).toBe(true);
  expect(store().profile!.relations).toEqual([{ ...relation('b'), etag: 'second' }]);
});

test('after an answer the profile is looked at until it has changed', async () => {
  // Has to come before the polling starts, or its waits would run on the real clock.
  vi.useFakeTimers();
  await load({});
  service.getProfile.mockResolvedValueOnce(profile());
  service.getProfile.mockRejectedValueOnce(new Error('away'));
  service.getProfile.mockResolvedValueOnce(profile({ profile_etag: 'second' }));
  const polling = pollProfileAfterAnswer('first');
  // The unchanged profile and the failed read both lie within this time, and neither ends the
  // polling. The third answer arrives at exactly 14,000 ms.
  await vi.advanceTimersByTimeAsync(13_999);
  expect(store().profile!.profile_etag).toBe('first');
  await vi.advanceTimersByTimeAsync(1);
  await polling;
  expect(store().profile!.profile_etag).toBe('second');
});
