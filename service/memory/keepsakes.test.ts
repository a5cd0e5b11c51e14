/*
 * Tests goals, people with their hotwords, and to-dos through the routes of one running service
 * that all tests here share. `call` sends an operation as a signed-in user, and most tests sign in
 * an owner of their own, so that what one leaves behind doesn't count in another. Within a test
 * the steps depend on their order: ids and etags from one answer go into the next request.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { SignedIn } from '../testing';
import { startMemoryTest, type MemoryTest } from './testing';

let service: MemoryTest;
let user: SignedIn;
let stranger: SignedIn;
beforeAll(async () => {
  service = await startMemoryTest();
  user = await service.signIn();
  stranger = await service.signIn();
});
afterAll(() => service.close());

type Operation = Parameters<MemoryTest['call']>[0];
/**
 * The default `user` is looked up at each call, not when `call` is defined, so it is there once
 * `beforeAll` has signed in.
 */
const call = (operation: Operation, body?: unknown, { accessToken } = user) =>
  service.call(operation, body, accessToken);

/**
 * `more` is spread last, so it can replace the status as well as add fields.
 */
const goal = (title: string, more = {}) => ({
  content: { title },
  status: 'PROFILE_GOAL_STATUS_ACTIVE',
  ...more,
});

test('a goal is changed whole or by its named fields, and only on top of its latest version', async () => {
  const { body: created } = await call(
    'POST /profile/goals',
    goal('Run', { progressTarget: 10, progressUnit: 'km' }),
  );
  expect(created).toMatchObject({ origin: 'PROFILE_RESOURCE_ORIGIN_USER_CREATED', progressTarget: 10 });

  // The path stays the same for all changes below, while the etag moves on with each change that
  // succeeds.
  const path = `PATCH /profile/goals/${created.goalId}` as const;
  const { body: done } = await call(path, {
    expectedEtag: created.etag,
    status: 'PROFILE_GOAL_STATUS_COMPLETED',
    updateMask: 'status,progressCurrent',
  });
  // A named field that didn't come is 0; what isn't named stays.
  expect(done).toMatchObject({
    status: 'PROFILE_GOAL_STATUS_COMPLETED',
    content: { title: 'Run' },
    progressTarget: 10,
  });

  // Without a mask all fields are replaced, so the target of 10, which isn't sent, goes back to 0
  // and is left out of the answer.
  const { body: replaced } = await call(path, { ...goal('Walk'), expectedEtag: done.etag });
  expect(replaced).toMatchObject({ content: { title: 'Walk' } });
  expect(replaced.progressTarget).toBeUndefined();

  // The replacement above used up `done.etag`, so the same etag now fails.
  const stale = await call(path, { ...goal('Swim'), expectedEtag: done.etag });
  expect([stale.status, stale.body.code]).toEqual([409, 'PROFILE_RESOURCE_ETAG_MISMATCH']);
  // Someone else's goal looks like one that doesn't exist: 404, not a refusal that would give it
  // away.
  expect((await call(path, goal('Swim'), stranger)).status).toBe(404);
  const removal = (etag: string) => `DELETE /profile/goals/${created.goalId}?expected_etag=${etag}` as const;
  expect((await call(removal(done.etag))).status).toBe(409);
  expect((await call(removal(replaced.etag))).status).toBe(200);
});

test('the profile brings the first hundred goals, and the pages go on after them', async () => {
  const owner = await service.signIn();
  // 103 goals are one full page of 100 and three more. Each create is awaited, so the titles come
  // in a known order.
  for (let index = 0; index < 103; index += 1)
    await call('POST /profile/goals', goal(`Goal ${index}`), owner);
  const titles = (goals: { content: { title: string } }[]) => goals.map(({ content }) => content.title);
  const { body: profile } = await call('GET /profile?time_zone=Asia%2FShanghai', undefined, owner);
  expect(profile.goalsTruncated).toBe(true);
  const { body: first } = await call('GET /profile/goals', undefined, owner);
  // The profile and the first page must hold the same goals, or a client that goes on with the
  // next page would miss some or get them twice.
  expect(titles(first.goals)).toEqual(titles(profile.goals));
  const next = `GET /profile/goals?page.page_token=${first.pageInfo.nextPageToken}` as const;
  const { body: second } = await call(next, undefined, owner);
  expect(titles(second.goals)).toEqual(['Goal 100', 'Goal 101', 'Goal 102']);
  // A false value is left out of the JSON, so the last page has no `hasMore` at all.
  expect(second.pageInfo.hasMore).toBeUndefined();
});

test('a repeated create makes one goal; another one under the same key is refused', async () => {
  const owner = await service.signIn();
  const create = (title: string) => call('POST /profile/goals', goal(title, { idempotencyKey: 'k1' }), owner);
  // The two awaits run one after the other, so the second create comes when the first is already
  // answered.
  const [{ body: first }, { body: second }] = [await create('Read'), await create('Read')];
  expect(second.goalId).toBe(first.goalId);
  // The key is the same but the title differs, which the route's 'same-body-only' refuses.
  expect((await create('Write')).status).toBe(409);
  expect((await call('GET /profile/goals', undefined, owner)).body.goals).toHaveLength(1);
});

test('people bring their names as hotwords, which follow them through changes and merges', async () => {
  const owner = await service.signIn();
  const hotwords = async () => {
    const { body } = await call('GET /users/me/hotwords', undefined, owner);
    // An empty list is left out of the JSON, hence the fallback.
    return (body.hotwords ?? []).map((word: { phrase: string; linkedRelationId?: string }) => [
      word.phrase,
      word.linkedRelationId,
    ]);
  };
  const person = (personName: string, aliases: string[] = []) => ({
    personName,
    aliases,
    syncHotwords: true,
  });
  // Entered before any person, so that Anna's alias "Kit" meets a word that is already there.
  await call('POST /users/me/hotwords', { phrase: 'Kit' }, owner);
  const { body: anna } = await call('POST /profile/relations', person('Anna Holm', ['Kit', 'Anni']), owner);
  // "anni" is the same name as Anna's "Anni", so Ann brings only "Ann" and the other word stays
  // with Anna.
  const { body: ann } = await call('POST /profile/relations', person('Ann', ['anni']), owner);
  const [annaId, annId] = [anna.relationId, ann.relationId];
  expect(await hotwords()).toEqual([
    // The user's own word stays the user's own.
    ['Kit', undefined],
    ['Anna Holm', annaId],
    ['Anni', annaId],
    ['Ann', annId],
  ]);

  const path = `PUT /profile/relations/${annaId}` as const;
  // The new version has no aliases, so "Anna Holm" and "Anni" both go and "Anna Berg" is added at
  // the end.
  const { body: renamed } = await call(path, { ...person('Anna Berg'), expectedEtag: anna.etag }, owner);
  expect(await hotwords()).toEqual([
    ['Kit', undefined],
    ['Ann', annId],
    ['Anna Berg', annaId],
  ]);

  const merge = { targetRelationId: annaId, sourceRelationIds: [annId], expectedEtag: renamed.etag };
  const { body: merged } = await call('POST /profile/relations:merge', merge, owner);
  expect(merged.relation).toMatchObject({
    relationId: annaId,
    personName: 'Anna Berg',
    aliases: ['Ann', 'anni'],
  });
  expect((await call('GET /profile/relations', undefined, owner)).body.relations).toHaveLength(1);
  // "Ann" keeps its place and only changes its link. The merged alias "anni" gets no hotword in
  // this step.
  expect(await hotwords()).toEqual([
    ['Kit', undefined],
    ['Ann', annaId],
    ['Anna Berg', annaId],
  ]);
  // The target is still there, but the source became part of it, so repeating the merge finds
  // nobody to merge.
  expect((await call('POST /profile/relations:merge', merge, owner)).status).toBe(404);

  await call(`DELETE /profile/relations/${annaId}?expected_etag=${merged.relation.etag}`, undefined, owner);
  // Deleting the person leaves the words in the list; only the phrases are compared here.
  expect((await hotwords()).map(([phrase]: string[]) => phrase)).toEqual(['Kit', 'Ann', 'Anna Berg']);
});

test('hotwords are different from each other, and a hundred at most', async () => {
  const owner = await service.signIn();
  const add = (phrase: string) => call('POST /users/me/hotwords', { phrase }, owner);
  const { body } = await add(' Avanta ');
  expect(body.hotword.phrase).toBe('Avanta');
  // Neither case nor full-width letters make a different word.
  for (const same of ['avanta', 'ＡＶＡＮＴＡ'])
    expect((await add(same)).body.code).toBe('USER_HOTWORD_EXISTS');
  const { hotwordId, etag } = body.hotword;
  const update = (phrase: string, expectedEtag: string) =>
    call(`PUT /users/me/hotwords/${hotwordId}`, { phrase, expectedEtag }, owner);
  // Its own spelling may change.
  expect((await update('AVANTA', etag)).body.hotword.phrase).toBe('AVANTA');
  // The change of spelling gave the hotword a new etag, so the first one is out of date.
  expect((await update('Lisbora', etag)).body.code).toBe('USER_HOTWORD_ETAG_MISMATCH');
  // 99 words and the first one fill the list to exactly 100.
  for (let index = 1; index < 100; index += 1) await add(`Word ${index}`);
  expect((await add('One more')).body.code).toBe('USER_HOTWORD_LIMIT_EXCEEDED');
  // A person can be added all the same.
  const person = { personName: 'Zoe', syncHotwords: true };
  // The full list makes `follow` leave the name out instead of failing, so the count stays at 100.
  expect((await call('POST /profile/relations', person, owner)).status).toBe(200);
  expect(service.areas.memory.hotwordsOf(owner.userId)).toHaveLength(100);
});

test('to-dos come in the order in which clients sort them, on every page', async () => {
  const owner = await service.signIn();
  const add = async (title: string, status: string, dueAt?: string) => {
    const content = { title, ...(dueAt && { dueAt }) };
    return (await call('POST /todos', { content, status: `USER_TODO_STATUS_${status}` }, owner)).body;
  };
  await add('someday', 'PENDING');
  await add('dropped', 'CANCELLED');
  const first = await add('done first', 'COMPLETED');
  expect(first.completedAt).toBeDefined();
  // Sets the two completion times apart; within the same millisecond their order would not be
  // certain.
  await new Promise((resolve) => setTimeout(resolve, 5));
  await add('done last', 'COMPLETED');
  await add('later', 'IN_PROGRESS', '2027-01-02T00:00:00Z');
  await add('soon', 'PENDING', '2026-12-30T00:00:00Z');
  await add('someday too', 'PENDING');

  const titles: string[] = [];
  let token = '';
  // Seven to-dos at two a page take four requests, so the order is also tested across page
  // borders.
  do {
    const page = `GET /todos?page.limit=2&page.page_token=${token}` as const;
    const { body } = await call(page, undefined, owner);
    titles.push(...body.todos.map(({ content }: { content: { title: string } }) => content.title));
    token = body.pageInfo.nextPageToken ?? '';
  } while (token);
  // Open ones with a due date come first, the earliest at the top whatever their status; then open
  // ones without a date, then completed ones with the latest first, and cancelled ones last.
  expect(titles).toEqual(['soon', 'later', 'someday', 'someday too', 'done last', 'done first', 'dropped']);
  const { body } = await call('GET /todos?status=USER_TODO_STATUS_COMPLETED', undefined, owner);
  expect(body.todos).toHaveLength(2);

  const again = { content: { title: 'done first' }, status: 'USER_TODO_STATUS_PENDING' };
  // Going back to pending must also clear the completion time, though the request doesn't mention
  // it.
  const reopened = await call(`PUT /todos/${first.todoId}`, { ...again, expectedEtag: first.etag }, owner);
  expect(reopened.body.completedAt).toBeUndefined();
  expect((await call(`PUT /todos/${first.todoId}`, again, stranger)).status).toBe(404);
});
