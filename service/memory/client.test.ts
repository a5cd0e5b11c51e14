// The client's own calls against the service: what one writes, the other must understand.
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { RealApi } from '../../src/api/realApi';
import { productMeeting } from '../minutes/fixtures/productMeeting';
import { startMemoryTest, type MemoryTest } from './testing';

/**
 * The tests share this service and one signed-in user and build on each other's state: the chat
 * test, for one, expects its session to be the sole one in the list.
 */
let service: MemoryTest;
let api: RealApi;
// The client modules are imported inside the hook, after the globals are stubbed. A static import
// would load them before the hook runs, so at the top of the file RealApi comes in as a type
// alone, which leaves no import at run time.
beforeAll(async () => {
  service = await startMemoryTest();
  // The client reads the service's address when it loads.
  vi.stubGlobal('location', { origin: service.origin, pathname: '/', search: '' });
  vi.stubGlobal('document', { documentElement: {} });
  const { startLanguage } = await import('../../src/core/language/i18n');
  const { storeTokens } = await import('../../src/core/http/tokens');
  api = (await import('../../src/api/realApi')).realApi;
  await startLanguage('en');
  const user = await service.signIn();
  storeTokens({ access_token: user.accessToken, refresh_token: user.refreshToken, expires_in: 900 });
  // The order of the two counts: the to-do test expects the plumber task to come from moment '2'.
  service.add(user, productMeeting);
  service.add(user, { text: "I'm a gardener. My sister Clara called. I'll call the plumber tomorrow." });
});
afterAll(async () => {
  vi.unstubAllGlobals();
  await service.close();
});

test('a chat that breaks three times arrives whole, without a missing or a doubled piece', async () => {
  // With a fixed 0, nothing drawn from Math.random during the retries differs from run to run.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  await service.orderFaults({ next: { 'chat-breaks': 3 } });
  const pieces: string[] = [];
  const answer = await api.chatWithProfileStream('What did we decide about the beta?', undefined, (piece) =>
    pieces.push(piece),
  );
  // A piece lost at a break would make the joined text shorter than the final answer, and one sent
  // twice would make it longer.
  expect(pieces.join('')).toBe(answer.answer);
  expect(answer.references.length).toBeGreaterThan(0);
  const { sessions } = await api.listChatSessions();
  // Four attempts, one session: a retry that started a new chat would show up here as a second id.
  expect(sessions.map(({ session_id }) => session_id)).toEqual([answer.session_id]);
  const { messages } = await api.getChatSessionMessages(answer.session_id);
  // The question is stored once too, however often it had to be sent.
  expect(messages.map(({ role }) => role)).toEqual(['user', 'assistant']);
});

test('profile, goals and people are read as they were written', async () => {
  const goal = await api.createProfileGoal({
    title: 'Read',
    kind: 'habit',
    status: 'active',
    progress_current: 3,
  });
  // Zero is the telling value: if it were dropped as empty on the way, the progress would stay at
  // 3. Title and kind are left out here and have to survive the update.
  const reset = await api.updateProfileGoalState(
    goal.goal_id,
    { progress_current: 0, status: 'completed' },
    goal.etag!,
  );
  expect(reset).toMatchObject({ progress_current: 0, status: 'completed', title: 'Read', kind: 'habit' });
  const input = { roles: [{ type: 'other' as const, custom_type: 'Neighbour' }], reciprocal_roles: [] };
  const [anna, ann] = [
    await api.createProfileRelation({ ...input, person_name: 'Anna', aliases: ['Anni'] }),
    await api.createProfileRelation({ ...input, person_name: 'Ann', aliases: [] }),
  ];
  // The first person stays, under the etag it was created with; the second one's name joins the
  // aliases, behind those already there.
  const merged = await api.mergeProfileRelations(anna!.relation_id, [ann!.relation_id], anna!.etag!);
  expect(merged).toMatchObject({ type: 'other', custom_type: 'Neighbour', aliases: ['Anni', 'Ann'] });

  const profile = await api.getProfile();
  // toMatchObject compares the length of arrays too, so this also proves that Ann is gone from the
  // relations after the merge.
  expect(profile).toMatchObject({
    positioning: 'Gardener',
    goals: [{ goal_id: goal.goal_id }],
    relations: [{ relation_id: anna!.relation_id }],
    fact_categories: [{ category_id: 'work' }],
  });
  expect(profile.profile_etag).not.toBe('');
});

test('suggestions are accepted and to-dos ticked off', async () => {
  const { items } = await api.listSuggestions({ kind: 'user_todo', limit: 100 });
  const plumber = items.find(({ todo }) => /plumber/.test(todo?.title ?? ''))!;
  expect((await api.listSuggestions({ suggestion_ids: [plumber.suggestion_id] })).items).toEqual([plumber]);
  const wanted = { suggestion_id: plumber.suggestion_id, expected_etag: plumber.etag };
  // Read before accepting, because the last check counts from here: accepting, ticking off and
  // refreshing together may move the cursor by exactly one.
  const before = await api.getSuggestionEventCursor();
  const { accepted } = await api.acceptSuggestions([wanted]);
  const todo = accepted[0]!.todo!;
  const done = await api.updateTodo(todo.todo_id, { title: todo.title, status: 'completed' }, todo.etag);
  expect(done).toMatchObject({ source_task: todo.source_task, source_moment_id: '2', origin: 'suggested' });
  expect((await api.listTodos({ status: 'completed' })).items).toEqual([done]);
  const { suggestions } = await api.refreshSuggestions(['user_todo']);
  // The sentence about the plumber is still in the conversation, so a refresh could find it again;
  // what has been accepted must not be offered twice.
  expect(suggestions.map(({ suggestion_id }) => suggestion_id)).not.toContain(plumber.suggestion_id);
  // The user's other windows hear of it.
  expect(await api.getSuggestionEventCursor()).toBe(before + 1n);
});

test('no dictation is offered while there is no channel for it', async () => {
  const { supported_scenes } = await api.getDictationCapabilities();
  // The expectation follows the service's own list of sockets, so the test holds with the
  // dictation channel and without it.
  expect(supported_scenes).toEqual(service.sockets.list.includes('/ws/dictation') ? ['note', 'query'] : []);
});
