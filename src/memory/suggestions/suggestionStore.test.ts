/*
 * Drives the real store with a replaced API and a replaced event stream. `beforeEach` starts the
 * stream, so that `hear` can pick up the callback the store handed over and call it as a live
 * event would. Answers are queued on the mocks in the order in which the store will ask, and
 * `slowly` holds one back so that other changes can overtake it. The checks then read the lists by
 * their view keys, and resetting the session clears the store between tests.
 */
import { create } from '@bufbuild/protobuf';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { SuggestionKind, SuggestionRecord } from '../../api/records/suggestion';
import { api } from '../../core/http/api';
import { resetSessionState } from '../../core/session/generation';
import { MemorySource } from '../../schema/gen/common/v1/common_pb';
import { SuggestionEventSchema } from '../../schema/gen/parlevo/v1/suggestion_pb';
import { followSuggestionEvents } from './suggestionEvents';
import { useSuggestionStore } from './suggestionStore';
import { suggestionViewKey } from './suggestionViews';

vi.mock('../../core/http/api', () => ({
  api: {
    listSuggestions: vi.fn(),
    refreshSuggestions: vi.fn(),
    acceptSuggestions: vi.fn(),
    dismissSuggestions: vi.fn(),
    getProfile: vi.fn(),
  },
}));
vi.mock('./suggestionEvents', () => ({ followSuggestionEvents: vi.fn() }));

const service = vi.mocked(api);
const store = () => useSuggestionStore.getState();
const idsOf = (key: string) => store().suggestionViews[key]?.ids;

/**
 * All share one `updated_at` unless a test says otherwise. With equal times the record read last
 * replaces the known one, so a test about versions has to set the times itself.
 */
function suggestion(id: string, fields: Partial<SuggestionRecord> = {}): SuggestionRecord {
  return {
    suggestion_id: id,
    kind: 'user_hotword',
    dedupe_key: id,
    score: 1,
    mention_count: 1,
    producers: [],
    evidence: [],
    etag: 'first',
    action: 'create',
    updated_at: '2026-03-01T08:00:00Z',
    ...fields,
  };
}
const person = (id: string, fields = {}) => suggestion(id, { kind: 'profile_relation', ...fields });

/**
 * Without a token there is no further page, so a list that runs empty asks for nothing more.
 */
const page = <Item>(items: Item[], next_page_token = '') => ({ items, next_page_token });

/** An answer that takes its time. */
function slowly<Answer>(): { answer: Promise<Answer>; arrive: (answer: Answer) => void } {
  let arrive!: (answer: Answer) => void;
  // The order of the two properties matters: the promise calls its function at once, which fills
  // `arrive` before the second property reads it.
  return { answer: new Promise((resolve) => (arrive = resolve)), arrive };
}

/** The service has found or changed something. */
async function hear(suggestions: SuggestionRecord[], momentId?: number, named = suggestions): Promise<void> {
  // Queued for the re-read by id that the handler makes. A list request that is to get an answer
  // queued earlier must have been started before this. `named` may hold more than the answer does;
  // the surplus counts as no longer open.
  service.listSuggestions.mockResolvedValueOnce(page(suggestions));
  // The callback from the latest start, as each test begins with a new one.
  const onEvent = vi.mocked(followSuggestionEvents).mock.lastCall![1];
  await onEvent(
    create(SuggestionEventSchema, {
      changed: {
        suggestionIds: named.map(({ suggestion_id }) => suggestion_id),
        triggerSource: momentId ? MemorySource.PARLEVO_MOMENT : MemorySource.CHAT,
        triggerExternalId: String(momentId ?? ''),
      },
    }),
  );
}

beforeEach(() => {
  vi.resetAllMocks();
  // A stream that never ends, as when the app stays open. After the reset above the mock would
  // give undefined, and the store could not attach its `catch` to that.
  vi.mocked(followSuggestionEvents).mockReturnValue(new Promise(() => {}));
  store().startSuggestionEvents();
});
// The ids already seen or decided and the stream's controller live outside the store's state. Left
// over, they would hide suggestions from the next test and keep its stream from starting.
afterEach(() => resetSessionState('signed-out'));

test('a slow list brings back nothing that was decided, no older version, and loses nothing new', async () => {
  const slow = slowly<ReturnType<typeof page<SuggestionRecord>>>();
  service.listSuggestions.mockReturnValueOnce(slow.answer);
  const load = store().loadSuggestions();
  const changed = suggestion('changed', { etag: 'second', updated_at: '2026-03-02T08:00:00Z' });
  await hear([changed, suggestion('new')]);
  service.dismissSuggestions.mockResolvedValueOnce();
  // Never shown in a list here; that its id was decided is enough to drop it from the answer
  // below.
  await store().dismissSuggestion(suggestion('dismissed'));

  slow.arrive(page([suggestion('old'), suggestion('dismissed'), suggestion('changed')], 'more'));
  await load;
  // The two live ones stand reversed, the last first, and before the answer. Of the answer,
  // "dismissed" is dropped, and "changed" keeps its place among the live ones, so only "old" is
  // added.
  expect(idsOf('all')).toEqual(['new', 'changed', 'old']);
  expect(store().suggestions.changed!.etag).toBe('second');

  // Nor does the next page lose what came while it was on its way.
  const next = slowly<ReturnType<typeof page<SuggestionRecord>>>();
  service.listSuggestions.mockReturnValueOnce(next.answer);
  const loadMore = store().loadMoreSuggestions();
  await hear([suggestion('newest')]);
  next.arrive(page([suggestion('old'), suggestion('oldest')]));
  await loadMore;
  expect(idsOf('all')).toEqual(['newest', 'new', 'changed', 'old', 'oldest']);
});

test('news stand first in their lists, those of a moment in its own too; what is no longer open goes', async () => {
  service.listSuggestions.mockResolvedValue(page([suggestion('a'), suggestion('b')]));
  const loads = [undefined, 'user_hotword', 'profile_relation'] as const;
  for (const kind of loads) await store().loadSuggestions(kind);
  for (const momentId of [7, 8]) await store().loadSuggestions(undefined, { momentId });
  expect(service.listSuggestions).toHaveBeenCalledTimes(5);
  // The mock gives the same two hotwords for any kind, so the list of relations is emptied by
  // hand.
  useSuggestionStore.setState(({ suggestionViews }) => ({
    suggestionViews: {
      ...suggestionViews,
      profile_relation: { ...suggestionViews.profile_relation!, ids: [] },
    },
  }));

  // The event names "a" but the re-read does not return it, so it leaves every list. "tom" belongs
  // to moment 7: the list of moment 8 loses "a" and gains nothing.
  await hear([suggestion('b'), person('tom')], 7, [suggestion('a'), suggestion('b'), person('tom')]);
  expect(idsOf('all')).toEqual(['tom', 'b']);
  expect(idsOf('user_hotword')).toEqual(['b']);
  expect(idsOf('profile_relation')).toEqual(['tom']);
  expect(idsOf(suggestionViewKey(undefined, 7))).toEqual(['tom', 'b']);
  expect(idsOf(suggestionViewKey(undefined, 8))).toEqual(['b']);
});

test('the notice names the moment as long as all comes from one, and each suggestion once', async () => {
  await hear([suggestion('a')], 7);
  // Only "b" is news here, as "a" was delivered before.
  await hear([suggestion('a'), suggestion('b')], 7);
  expect(store().suggestionNotice).toEqual({ source: 'moment', momentId: 7, ids: ['a', 'b'] });
  await hear([suggestion('c')], 8);
  expect(store().suggestionNotice).toEqual({ source: 'profile', ids: ['a', 'b', 'c'] });

  store().dismissSuggestionNotice();
  // Dismissing the notice does not make "a" news again.
  await hear([suggestion('a')], 7);
  expect(store().suggestionNotice).toBeUndefined();
});

test('what was accepted leaves the lists, and what could not be says why', async () => {
  // Without occurrences, accepting it has no moment refreshed.
  const voice = suggestion('voice', {
    kind: 'voiceprint',
    voiceprint: { suggested_display_name: '', speaker_subject: 'unspecified', occurrences: [] },
  });
  // One for each outcome: accepted with and without a relation, refused for good, refused for its
  // version, and not mentioned in the answer at all.
  const items = [person('tom'), suggestion('known'), suggestion('stale'), suggestion('silent'), voice];
  service.listSuggestions.mockResolvedValueOnce(page(items));
  await store().loadSuggestions();
  service.acceptSuggestions.mockResolvedValueOnce({
    accepted: [
      { suggestion_id: 'tom', created_hotwords: [], relation: { relation_id: '1' } as never },
      { suggestion_id: 'voice', created_hotwords: [] },
    ],
    skipped: [
      { suggestion_id: 'known', reason: 'resource_exists' },
      { suggestion_id: 'stale', reason: 'stale_etag' },
    ],
  });
  // For the re-read of "stale" that follows the acceptance.
  service.listSuggestions.mockResolvedValueOnce(page([suggestion('stale', { etag: 'second' })]));
  const name = { suggested_display_name: 'Ada', speaker_subject: 'other' } as const;
  // Not awaited, so that the second call finds all five ids still busy and sends nothing.
  const first = store().acceptSuggestions(items, { voice: name });
  // Pressed twice.
  expect(await store().acceptSuggestions(items)).toEqual({ accepted: [], skipped: new Map() });
  const { skipped } = await first;

  expect(service.acceptSuggestions).toHaveBeenCalledTimes(1);
  expect(service.acceptSuggestions.mock.lastCall![0]).toMatchObject([
    { suggestion_id: 'tom', expected_etag: 'first', also_create_hotwords: true },
    { suggestion_id: 'known', also_create_hotwords: false },
    { suggestion_id: 'stale' },
    { suggestion_id: 'silent' },
    { suggestion_id: 'voice', voiceprint_override: { ...name, occurrences: [] } },
  ]);
  expect(Object.fromEntries(skipped)).toEqual({
    known: 'resource_exists',
    stale: 'stale_etag',
    silent: 'unknown',
  });
  // "known" goes although it was refused, because it exists already. "stale" and "silent" are
  // still undecided and stay.
  expect(idsOf('all')).toEqual(['stale', 'silent']);
  expect(store().busySuggestionIds).toEqual([]);
  expect(service.getProfile).toHaveBeenCalledTimes(1);
  // The next attempt is made with the version of today.
  await vi.waitFor(() => expect(store().suggestions.stale!.etag).toBe('second'));
});

test('a refresh of one kind leaves the others where they were', async () => {
  const at = (hour: number) => ({ updated_at: `2026-03-01T0${hour}:00:00Z` });
  service.listSuggestions.mockResolvedValueOnce(
    page([person('tom', at(8)), suggestion('a', at(7)), suggestion('gone', at(6))], 'more'),
  );
  await store().loadSuggestions();
  const refresh = (suggestions: SuggestionRecord[], kinds?: SuggestionKind[]) => {
    service.refreshSuggestions.mockResolvedValueOnce({ suggestions, warnings: [] });
    return store().refreshSuggestions(kinds);
  };
  // "gone" is a hotword that the answer lacks, so it leaves; "tom" is of another kind and is
  // sorted in by age: 9, 8, 7. The token stays, since relations may have further pages.
  await refresh([suggestion('b', at(9)), suggestion('a', at(7))], ['user_hotword']);
  expect(store().suggestionViews.all).toMatchObject({ ids: ['b', 'tom', 'a'], nextPageToken: 'more' });
  // Without kinds the answer covers everything: it replaces the list and ends its paging.
  await refresh([person('ada')]);
  expect(store().suggestionViews.all).toMatchObject({ ids: ['ada'], nextPageToken: '' });
  service.refreshSuggestions.mockRejectedValueOnce(new Error('away'));
  await expect(store().refreshSuggestions()).rejects.toThrow('away');
  expect(store().refreshingSuggestions).toBe(false);
});

test('answers for a user who has gone change nothing', async () => {
  const slow = slowly<ReturnType<typeof page<SuggestionRecord>>>();
  service.listSuggestions.mockReturnValueOnce(slow.answer);
  const load = store().loadSuggestions();
  // The list request is still under way when the session ends; its answer arrives only afterwards.
  await resetSessionState('signed-out');
  expect(vi.mocked(followSuggestionEvents).mock.lastCall![0].aborted).toBe(true);
  slow.arrive(page([suggestion('a')]));
  await load;
  expect([store().suggestions, store().suggestionViews]).toEqual([{}, {}]);
});
