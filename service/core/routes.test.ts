/*
 * Exercises the route layer over HTTP on one test service, shared by the tests below, with probe
 * routes added in `beforeAll`. The GET probes keep the decoded request in `lastRequest`, so a test
 * can see what a query turned into. The POST probes write a row, may fail on demand, and answer
 * with a running number, which tells a repeated answer from a fresh one. Later tests call the
 * service's own routes with broken, random and non-HTTP input and check that it still answers.
 */
import * as fc from 'fast-check';
import net from 'node:net';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import {
  ListMomentsRequestSchema,
  ListMomentsResponseSchema,
  UpdateMomentRequestSchema,
  UpdateMomentResponseSchema,
} from '../../src/schema/gen/parlevo/v1/moment_pb';
import {
  AdminListUsersRequestSchema,
  AdminListUsersResponseSchema,
} from '../../src/schema/gen/parlevo/v1/admin_pb';
import { startTestService, type SignedIn, type TestService } from '../testing';

let service: TestService;
let mei: SignedIn;
let lin: SignedIn;
/**
 * Set only inside the GET handlers, so a call that is refused earlier leaves the value of the call
 * before. Read it after awaiting the call.
 */
let lastRequest: object;
/**
 * Grows by one for each POST that gets past the 'bad' check. Two answers with the same number come
 * from the same run of the handler.
 */
let handled = 0;

beforeAll(async () => {
  service = await startTestService({}, ({ routes, database }) => {
    database.tables('test', ['CREATE TABLE notes (text TEXT)']);
    const select = database.prepare('SELECT * FROM notes WHERE rowid = ?');
    const write = database.prepare('INSERT INTO notes VALUES (?)');
    // The handler keeps the request and answers `{}`, an empty message, since these tests look
    // only at what came in.
    routes.route(
      'GET /test/moments',
      { request: ListMomentsRequestSchema, response: ListMomentsResponseSchema },
      ({ request }) => ((lastRequest = request), {}),
    );
    routes.route(
      'GET /test/users',
      { request: AdminListUsersRequestSchema, response: AdminListUsersResponseSchema, for: 'administrators' },
      ({ request }) => ((lastRequest = request), {}),
    );
    // One route per way of treating a repeated key, with the mode as part of the path. `{id}` has
    // to be a field of the request message, or adding the route throws.
    for (const idempotent of ['same-answer', 'same-body-only'] as const)
      routes.route(
        `POST /test/${idempotent}/{id}:process`,
        { request: UpdateMomentRequestSchema, response: UpdateMomentResponseSchema, idempotent },
        ({ request }) => {
          select.get(request.id);
          // Must come before the throw: the test of failing calls needs a row that was already
          // written and then undone. A call without a title stores an empty text.
          write.run(request.title ?? '');
          if (request.title === 'bad') throw new Error('A fault of the area');
          return { moment: { id: request.id, title: request.title, durationSec: ++handled } };
        },
      );
  });
  // The tests need mei to pass the administrator check and lin to fail it.
  mei = await service.signIn();
  lin = await service.signIn();
});
afterAll(() => service.close());

test('a query fills the request in both name styles, pages and lists included', async () => {
  const ask = (query: string) => service.call(`GET /test/moments?${query}`, undefined, mei.accessToken);
  // Covers an escaped blank, an enum value by its name, fields inside `page`, and a name that no
  // field has. The last must not stop the call, or `lastRequest` would not be filled.
  await ask('query=a%20b&type=MOMENT_TYPE_NOTE&page.offset=50&page.limit=20&unknown=1');
  expect(lastRequest).toMatchObject({ query: 'a b', type: 2, page: { offset: 50, limit: 20 } });
  // As the administration lists write it.
  await service.call('GET /test/users?query=&offset=10&limit=5', undefined, mei.accessToken);
  // Here `offset` and `limit` come without the `page.` prefix and still have to land in `page`.
  expect(lastRequest).toMatchObject({ query: '', page: { offset: 10, limit: 5 } });
  // Text can't become a number, and `page` is a message that takes no plain value. Either is the
  // client's mistake, hence 400.
  expect((await ask('page.limit=many')).status).toBe(400);
  expect((await ask('page=many')).status).toBe(400);
});

test('administrators only, signed-in users only', async () => {
  // Lin's token is good, so she gets as far as the audience check. Without a token the call
  // already ends where the caller is looked up.
  expect((await service.call('GET /test/users', undefined, lin.accessToken)).status).toBe(403);
  expect((await service.call('GET /test/users')).status).toBe(401);
});

test('a repeated key gets the first answer, and only on the same call of the same user', async () => {
  const post = (id: number, body: object, who = mei) =>
    service.call(`POST /test/same-answer/${id}:process`, body, who.accessToken);
  const first = await post(7, { title: 'one', idempotency_key: 'k' });
  expect(first.body.moment).toMatchObject({ id: '7', title: 'one' });
  // The other spelling of the key field counts as the same key. The answer still has title 'one'
  // and the old number, so the handler did not run for 'two'.
  expect((await post(7, { title: 'two', idempotencyKey: 'k' })).body).toEqual(first.body);
  // Same key, but another id or another user, so the handler runs again. When the file runs from
  // the top, the first call gets 1, its repetition 1 again, and these two get 2 and 3.
  for (const another of [
    await post(8, { idempotency_key: 'k' }),
    await post(7, { idempotency_key: 'k' }, lin),
  ])
    expect(another.body.moment.durationSec).toBeGreaterThan(first.body.moment.durationSec);

  const strict = (title: string) =>
    service.call('POST /test/same-body-only/7:process', { title, idempotency_key: 'k' }, mei.accessToken);
  // Key 'k' is new on this route although the other route has seen it. The second call has the
  // same body and passes; the third differs in its title and is a conflict.
  expect((await strict('one')).status).toBe(200);
  expect((await strict('one')).status).toBe(200);
  expect((await strict('two')).body.code).toBe('IDEMPOTENCY_CONFLICT');
});

test('a long answer comes compressed to whoever can read it', async () => {
  const ask = (accepted: string) =>
    fetch(`${service.origin}/api/v1/test/same-answer/1:process`, {
      method: 'POST',
      headers: {
        authorization: `Bearer ${mei.accessToken}`,
        'content-type': 'application/json',
        'accept-encoding': accepted,
      },
      body: JSON.stringify({ title: 'word '.repeat(2000) }),
    });
  // The handler echoes the title, so 10,000 characters come back. `fetch` unpacks gzip by itself
  // but leaves the header, so both bodies can be read as JSON and compared.
  const [compressed, plain] = [await ask('gzip'), await ask('identity')];
  expect([compressed, plain].map(({ headers }) => headers.get('content-encoding'))).toEqual(['gzip', null]);
  expect((await compressed.json()).moment.title).toBe((await plain.json()).moment.title);
});

test('long answers are not kept for weeks', async () => {
  // Reads the stored answers directly. The prefix keeps out rows of other tests, whose keys are
  // 'k' and 'again'.
  const keptSizes = () =>
    service.database.prepare("SELECT length(answer) FROM answers WHERE key LIKE 'long%'").pluck().all();
  const post = async (key: string) => {
    // Signs in before each call, so that the token of the third one is issued under the shifted
    // clock.
    const { accessToken } = await service.signIn('13700000001');
    const body = { title: 'word '.repeat(20_000), idempotency_key: key };
    expect((await service.call('POST /test/same-answer/1:process', body, accessToken)).status).toBe(200);
  };
  await post('long 1');
  await post('long 2');
  expect(keptSizes()).toHaveLength(2);
  // Two hours ahead. Only `Date` is faked; with faked timers too, the network calls might never
  // finish.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * 60 * 60 * 1000 });
  await post('long 3');
  // Before the count, so that a wrong count doesn't leave the following tests in the shifted time.
  vi.useRealTimers();
  expect(keptSizes()).toHaveLength(1);
});

// The id is 2^64 - 1, while a rowid in SQLite is a signed 64-bit number and ends at
// 9223372036854775807.
test('an id that no row can have is not found', async () => {
  const answer = await service.call(
    'POST /test/same-answer/18446744073709551615:process',
    {},
    mei.accessToken,
  );
  expect(answer.status).toBe(404);
});

test('a call that fails leaves nothing behind, its key included', async () => {
  const post = (title: string) =>
    service.call('POST /test/same-answer/9:process', { title, idempotency_key: 'again' }, mei.accessToken);
  const failed = await post('bad');
  expect(failed).toMatchObject({ status: 500, body: { code: 'INTERNAL_ERROR', retryable: true } });
  expect(failed.body.message).not.toContain('fault of the area');
  // The handler had inserted this row before it threw; the transaction around it took the row
  // back.
  expect(service.database.prepare("SELECT * FROM notes WHERE text = 'bad'").all()).toEqual([]);
  // The same key with another title has to run the handler afresh. A key kept from the failed call
  // would stand in its way.
  expect((await post('good')).body.moment.title).toBe('good');
});

// No case sends a token, so the errors must come without a sign-in. The closed nesting is valid
// JSON, 200,000 levels deep, which could exhaust the stack of code that walks it recursively.
test.each([
  ['no JSON', 'POST', '/auth/login', '{"email":', 400],
  ['a list for a message', 'POST', '/auth/login', '[]', 400],
  ['a wrong type', 'POST', '/auth/login', '{"email":{"a":1}}', 400],
  ['a poisoned prototype', 'POST', '/auth/login', '{"__proto__":{"email":"a"}}', 400],
  ['endless nesting', 'POST', '/auth/login', '['.repeat(500_000), 400],
  [
    'deep but closed nesting',
    'POST',
    '/auth/login',
    `{"a":${'['.repeat(200_000)}${']'.repeat(200_000)}}`,
    400,
  ],
  ['too much', 'POST', '/auth/login', `{"email":"${'a'.repeat(3_000_000)}"}`, 413],
  ['an unknown path', 'GET', '/nowhere', undefined, 404],
  ['an unknown verb', 'POST', '/users/me:explode', '{}', 404],
  ['a broken escape', 'GET', '/users/%E0%A4%A', undefined, 404],
])('%s gets an error body with a trace id', async (_name, method, path, body, status) => {
  const response = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    body,
    headers: body === undefined ? {} : { 'content-type': 'application/json' },
  });
  const error = (await response.json()) as Record<string, string>;
  expect(response.status).toBe(status);
  expect(error).toMatchObject({ code: expect.any(String), message: expect.any(String) });
  expect(error.traceId).toMatch(/^[\da-f]{32}$/);
  // The id in the body and the one in the header must agree, so that either leads to the same
  // call.
  expect(response.headers.get('x-trace-id')).toBe(error.traceId);
});

test('thousands of random calls get an answer each, and the service goes on', async () => {
  // Each sign-in hashes a password, which is slow on purpose.
  const operations = service.routes.list.filter((operation) => operation !== 'POST /auth/login');
  const names = [
    'email',
    'phone',
    'password',
    'code',
    'username',
    'ticket',
    'credential',
    'scene',
    'data',
    'level',
  ];
  // Valid JSON of any shape, strings that are mostly no JSON, and objects with plausible keys.
  // Purely random keys would hardly ever spell `phone`, which the call for an SMS code reads.
  const body = fc.oneof(
    fc.json(),
    fc.string({ unit: 'binary' }),
    fc.dictionary(fc.constantFrom(...names), fc.jsonValue()).map((value) => JSON.stringify(value)),
  );
  const call = fc.record({
    operation: fc.constantFrom(...operations),
    id: fc.oneof(fc.string(), fc.constantFrom('..', '.', '0', '-1', '18446744073709551616', 'null')),
    query: fc.string(),
    token: fc.constantFrom('', 'rubbish', mei.accessToken),
    type: fc.constantFrom('application/json', 'text/plain', 'multipart/form-data; boundary=x', 'x'),
    body,
  });
  const failures: unknown[] = [];
  await fc.assert(
    fc.asyncProperty(fc.array(call, { minLength: 10, maxLength: 20 }), async (calls) => {
      // The 10 to 20 calls of a run go out together; 200 runs make 2,000 to 4,000 calls.
      const answers = calls.map(async ({ operation, id, query, token, type, body }) => {
        const [method = '', template = ''] = operation.split(' ');
        // Each placeholder gets the same id. An empty one becomes '0', because an empty segment
        // would miss the route.
        const address = template.replace(/\{\w+\}/g, encodeURIComponent(id) || '0');
        const response = await fetch(`${service.origin}/api/v1${address}?${encodeURIComponent(query)}`, {
          method,
          body: method === 'GET' ? undefined : body,
          headers: { 'content-type': type, ...(token && { authorization: `Bearer ${token}` }) },
        });
        // A file is not JSON, and parsing it would fail the test for no reason.
        const isFile = response.headers.has('content-disposition');
        const answer = (isFile ? {} : await response.json()) as { code?: string };
        // Refusing a random call is fine as long as the error has a code; a status from 500 up
        // never is.
        if (response.status >= 500 || (!response.ok && !answer.code))
          failures.push({ operation, body, answer });
      });
      await Promise.all(answers);
      expect(failures).toEqual([]);
    }),
    { numRuns: 200 },
  );
});

test('rubbish instead of HTTP ends only its own connection', async () => {
  const port = Number(new URL(service.origin).port);
  const noise = fc.sample(fc.uint8Array({ minLength: 1, maxLength: 500 }), 200);
  await Promise.all(
    noise.map(
      (bytes) =>
        new Promise((resolve) => {
          const socket = net.connect(port, '127.0.0.1', () => socket.end(bytes));
          // An 'error' event without a listener would be thrown and end the test run. 'close'
          // follows it anyway and settles the promise.
          socket.on('close', resolve).on('error', () => {});
          // Discards what the service sends back. Unread data would keep the socket from closing,
          // and the test would hang.
          socket.resume();
        }),
    ),
  );
  expect((await service.call('GET /auth/config')).status).toBe(200);
});

test('a failure speaks the language of the page', async () => {
  const phone = '13700000001';
  const ask = async (languages: string) => {
    const response = await fetch(`${service.origin}/api/v1/auth/sms-code`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', 'accept-language': languages },
      body: JSON.stringify({ phone }),
    });
    return ((await response.json()) as { message: string }).message;
  };
  // Starts the waiting time for this number, so the next two calls are refused with a message to
  // compare.
  await ask('en');
  // German is not on offer, so Chinese at 0.8 wins over English at 0.5. 59 allows for a second
  // that passed in between.
  expect(await ask('de-DE, zh-CN;q=0.8, en;q=0.5')).toMatch(/^请 (60|59) 秒后再试。$/);
  expect(await ask('en-US, zh;q=0.5')).toMatch(/^Please wait \d+ seconds and try again\.$/);
});
