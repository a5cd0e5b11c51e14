/*
 * Runs the administrators' calls against a real service over HTTP: invite codes, the search for
 * users, impersonation and the memory export. All tests share one service with an administrator
 * and an ordinary user, set up once before them. Because the data stays between tests, the counts
 * in the invite test include what the setup issued, and later tests see the accounts that earlier
 * ones registered. Every area is also tried with something that must be refused or not found.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestService, type SignedIn, type TestService } from '../testing';

let service: TestService;
let administrator: SignedIn;
let user: SignedIn;

// The order matters. The first sign-in works without an invite because there are no accounts yet,
// and it makes that account the administrator. Only then can a code be issued, which the user
// needs to register. The odd name gives the search an accent, an underscore, a space and a percent
// sign to cope with.
beforeAll(async () => {
  service = await startTestService({ inviteRequired: true });
  administrator = await service.signIn();
  const { body } = await issue({ count: 1 });
  user = await register('13900001234', body.codes[0].code);
  await service.call('PATCH /users/me', { username: 'Élan_Lin 50%' }, user.accessToken);
});
afterAll(() => service.close());

/**
 * Reads the administrator's token when called, so it can be defined here although the token is
 * only there after the setup has begun.
 */
const issue = (fields: object) =>
  service.call('POST /admin/invites:batchCreate', fields, administrator.accessToken);

async function register(phone: string, inviteCode: string): Promise<SignedIn> {
  await service.call('POST /auth/sms-code', { phone });
  const code = await service.codeSentTo(phone);
  const { body } = await service.call('POST /auth/sms-login', { phone, code, invite_code: inviteCode });
  // Raises with the service's failure code as the message, which lets a test expect a refused
  // registration by that code.
  if (!body.tokens) throw new Error(body.code);
  const me = await service.call('GET /users/me', undefined, body.tokens.accessToken);
  return { ...body.tokens, userId: Number(me.body.user.id) };
}

test('a revoked invite code is worthless, and a used one keeps its story', async () => {
  const { codes } = (await issue({ count: 3, note: 'For the team' })).body;
  const [first, second, third] = codes.map(({ code }: { code: string }) => code);
  expect((await issue({ count: 0 })).status).toBe(400);
  expect((await issue({ count: 101 })).status).toBe(400);
  // Already expired when issued: it counts in the full list but must be absent from the usable
  // codes.
  await issue({ count: 1, expires_at: '2020-01-01T00:00:00Z' });

  const revoke = (code: string) =>
    service.call(`POST /admin/invites/${code}:revoke`, {}, administrator.accessToken);
  const revoked = await revoke(first);
  expect(revoked.body.code).toMatchObject({ code: first, note: 'For the team' });
  // Revoking twice is harmless and gives the same answer, unlike revoking a used code further
  // down, which is a conflict.
  expect((await revoke(first)).body).toEqual(revoked.body);
  await expect(register('13900000002', first)).rejects.toThrow('AUTH_INVITE_CODE_INVALID');

  const { userId } = await register('13900000003', second);
  expect((await revoke(second)).status).toBe(409);
  expect((await revoke('UNKNOWN')).status).toBe(404);

  const list = async (query: string) =>
    (await service.call(`GET /admin/invites?${query}`, undefined, administrator.accessToken)).body;
  const everything = await list('unused_only=false&offset=0&limit=50');
  // One code from the setup, three for the team and the expired one make 5; the two refused
  // batches have added nothing.
  expect(everything.pageInfo.total).toBe(5);
  expect(everything.codes.find(({ code }: { code: string }) => code === second)).toMatchObject({
    usedBy: String(userId),
    createdBy: String(administrator.userId),
  });
  const usable = await list('unused_only=true&limit=50');
  // The setup's code and the second are used, the first is revoked and one has expired, which
  // leaves the third.
  expect(usable.codes.map(({ code }: { code: string }) => code)).toEqual([third]);
});

test('users are found by name, phone and e-mail, with what they really gave', async () => {
  await service.call(
    'POST /moments',
    { title: 'One', type: 'MOMENT_TYPE_NOTE', sources: [{ type: 'SOURCE_TYPE_TEXT', text: 'One' }] },
    user.accessToken,
  );
  const search = async (query: string) =>
    (
      await service.call(
        `GET /admin/users?limit=12&query=${encodeURIComponent(query)}`,
        undefined,
        administrator.accessToken,
      )
    ).body;
  const { users, pageInfo } = await search('');
  // Holds as long as all accounts fit into the limit of 12.
  expect(pageInfo.total).toBe(users.length);
  // In turn: spaces around and another case, digits from the middle of the number, a number with
  // country code and separators, and a percent sign, which is a wildcard in SQL's LIKE. Each must
  // find exactly this one user, as the expected array has a single entry.
  for (const query of [' Élan_lin ', '0000123', '+86 139-0000 1234', '50%']) {
    const found = await search(query);
    expect(found.users).toMatchObject([
      { id: String(user.userId), username: 'Élan_Lin 50%', phone: '13900001234', momentCount: 1 },
    ]);
    // The made-up address of an account without one is nothing to write to.
    expect(found.users[0].email).toBeUndefined();
  }
  // An empty list may be left out of the answer altogether.
  expect((await search('nobody')).users ?? []).toEqual([]);
});

test('an administrator looks through the eyes of a user, and only an administrator', async () => {
  const enter = (who: SignedIn, id = user.userId) =>
    service.call(`POST /admin/users/${id}:impersonate`, { reason: 'admin console' }, who.accessToken);
  expect((await enter(user, administrator.userId)).status).toBe(403);
  expect((await enter(administrator, 999)).status).toBe(404);
  const { body } = await enter(administrator);
  expect(body.user).toMatchObject({ id: String(user.userId) });
  const me = await service.call('GET /users/me', undefined, body.accessToken);
  expect(me.body.user).toEqual(body.user);
  // The token carries the user's rights and not the administrator's, so the administration is
  // closed to it.
  expect((await service.call('GET /admin/users', undefined, body.accessToken)).status).toBe(403);

  // With an address of their own bound to it, they could come back whenever they like.
  const email = 'administrator@example.org';
  // The code is requested and read properly, so that the 403 below comes from the borrowed session
  // and not from a faulty proof.
  const sent = await service.call('POST /auth/email/send-code', { email, scene: 'EMAIL_CODE_SCENE_BIND' });
  const proof = {
    email,
    code: await service.codeSentTo(email),
    password: 'correct horse',
    verification_id: sent.body.verificationId,
  };
  expect((await service.call('POST /auth/email/bind', proof, body.accessToken)).status).toBe(403);
});

test('the export of a memory says what was replaced when it is asked to', async () => {
  // Uses fetch directly because the export is read as text with one JSON object per line.
  const ask = async (who: SignedIn, call: string, body?: object) => {
    const response = await fetch(`${service.origin}/api/v1${call}`, {
      method: body ? 'POST' : 'GET',
      headers: { authorization: `Bearer ${who.accessToken}`, 'content-type': 'application/json' },
      body: body && JSON.stringify(body),
    });
    return { status: response.status, text: await response.text() };
  };
  // Sent one after the other, as the second home has to replace the first. The message doubles as
  // the idempotency key, so the two count as different requests.
  for (const message of ['I live in Hamburg.', 'I live in Lisbon.'])
    await ask(user, '/profile/chat:stream', { message, idempotency_key: message });

  const path = `/admin/users/${user.userId}/kg-memory-audit`;
  // Without trimEnd the last line break would leave an empty line, on which JSON.parse fails.
  const places = async (query: string) =>
    (await ask(administrator, path + query)).text
      .trimEnd()
      .split('\n')
      .map((line) => JSON.parse(line).fact.text);
  // The order is part of the expectation: the current fact first, then the one it replaced.
  expect(await places('?include_superseded=true')).toEqual([
    expect.stringContaining('Lisbon'),
    expect.stringContaining('Hamburg'),
  ]);
  expect(await places('')).toEqual([expect.stringContaining('Lisbon')]);
  expect((await ask(user, path)).status).toBe(403);
  expect((await ask(administrator, '/admin/users/999/kg-memory-audit')).status).toBe(404);
});
