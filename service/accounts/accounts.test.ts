/*
 * Runs registration, sign-in, tokens and account settings against a running service, mostly
 * through its HTTP calls. Most tests share one service, so they use separate phone numbers and
 * e-mail addresses; those that need an empty or differently configured one start their own. Codes
 * are read back with codeSentTo instead of from a real message. Expiry and cooldowns are tested by
 * moving the Date of this process, which the service shares, and the clock is set right after each
 * test.
 */
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { startTestService, type TestService } from '../testing';

// Hashing a password is slow on purpose.
vi.setConfig({ testTimeout: 30_000 });

/**
 * Not a constant, because one test restarts the service and stores the new one here. The helpers
 * and the final close read the variable when they run, so they reach the current service.
 */
let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());
// Without this, a test that moved the clock would hand its future time to the tests after it.
afterEach(() => void vi.useRealTimers());

const minute = 60_000;

/**
 * Date.now() is read from the clock as already moved, so calls add up: one minute and then ten
 * make eleven. Only Date is replaced; real timers go on, so requests and polling still work.
 * Between two calls the replaced Date stands still.
 */
function letTimePass(milliseconds: number) {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + milliseconds });
}

/** What the sign-up form sends, with the code that arrived. */
async function registration(email: string, more = {}) {
  // Code and verification id must stem from the same request, so both are taken here. The numbers
  // checked below explain the steps of time in the tests: 60 seconds until the next code, 600
  // until a code expires.
  const sent = await service.call('POST /auth/email/send-code', {
    email,
    scene: 'EMAIL_CODE_SCENE_REGISTER',
  });
  expect(sent.body).toMatchObject({ cooldownSeconds: 60, expiresInSeconds: 600 });
  return {
    email,
    username: 'Mei',
    password: 'correct horse',
    code: await service.codeSentTo(email),
    verification_id: sent.body.verificationId,
    ...more,
  };
}

/**
 * The account gets the password 'correct horse' from the registration form, and the tests that log
 * in later rely on it.
 */
async function register(email: string) {
  const answer = await service.call('POST /auth/email/register', await registration(email));
  expect(answer.status).toBe(200);
  return answer.body.tokens as { accessToken: string; refreshToken: string };
}

const refresh = (refreshToken: string) => service.call('POST /auth/refresh', { refresh_token: refreshToken });
/** A call that a proxy passes on. */
function callFrom(address: string, path: string, body: object, cookie = ''): Promise<Response> {
  // The forwarded address decides whose tries are counted together, so one test can play a
  // stranger and the owner side by side. The raw Response is returned because some tests need its
  // headers.
  const headers = { 'content-type': 'application/json', 'x-forwarded-for': address, cookie };
  return fetch(`${service.origin}/api/v1${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
}

const me = (accessToken: string) => service.call('GET /users/me', undefined, accessToken);

describe('registering and signing in', () => {
  test('the first account of a service administers, the next ones do not', async () => {
    // The shared service may already have accounts, so the rule about the first one needs a
    // service of its own.
    const fresh = await startTestService();
    const administrator = await fresh.signIn();
    const other = await fresh.signIn();
    expect((await fresh.call('GET /users/me', undefined, administrator.accessToken)).body.user.isAdmin).toBe(
      true,
    );
    expect(
      (await fresh.call('GET /users/me', undefined, other.accessToken)).body.user.isAdmin,
    ).toBeUndefined();
    await fresh.close();
  });

  test('by e-mail: the code belongs to its address, its purpose and its request', async () => {
    const form = await registration('mei@example.org');
    // Lin's address gets a code too. The first wrong form below thus fails because Mei's code
    // belongs to another address, and not because none was sent to Lin's.
    await registration('lin@example.org');
    // Each form differs from the valid one in a single field. The replacement code depends on the
    // real one, so that it is wrong even if the real one happens to be 000000.
    for (const wrong of [
      { email: 'lin@example.org' },
      { verification_id: 'another' },
      { code: form.code === '000000' ? '000001' : '000000' },
      { password: 'short' },
      { username: ' ' },
      { email: 'no address' },
      // It is printed in a terminal.
      { email: 'mei\u001b[2J@example.org' },
    ])
      expect((await service.call('POST /auth/email/register', { ...form, ...wrong })).status).toBe(400);

    // The seven refused forms have not used up the code: the untouched form still registers.
    const registered = await service.call('POST /auth/email/register', form);
    expect(registered.body.user).toMatchObject({ email: 'mei@example.org', username: 'Mei' });
    // Spent, and the address has its account now.
    expect((await service.call('POST /auth/email/register', form)).body.code).toBe('AUTH_CODE_EXPIRED');

    // Spaces and capitals in the address don't matter at login. The access token lasts 900
    // seconds, which is why a later test lets 16 minutes pass.
    const login = { email: ' Mei@Example.org ', password: form.password };
    expect((await service.call('POST /auth/login', login)).body.tokens.expiresIn).toBe(900);
    const wrong = await service.call('POST /auth/login', { ...login, password: 'wrong horse' });
    const unknown = await service.call('POST /auth/login', { ...login, email: 'nobody@example.org' });
    expect(wrong.status).toBe(400);
    // Nobody learns from it who has an account.
    expect({ ...unknown.body, traceId: '' }).toEqual({ ...wrong.body, traceId: '' });
  });

  test('by phone: the first sign-in makes the account, the next one finds it', async () => {
    const phone = '13900000001';
    const first = await service.signIn(phone);
    expect((await me(first.accessToken)).body.user).toMatchObject({
      username: phone,
      phone,
      email: `${phone}@phone.parlevo.local`,
      authBindings: [{ provider: 'phone' }],
    });
    // signIn asks for a new code for the same number, and that is possible only after the 60
    // seconds of cooldown.
    letTimePass(2 * minute);
    expect((await service.signIn(phone)).userId).toBe(first.userId);
    letTimePass(2 * minute);
    // With the country code and a space it is still the same number: the code is found under the
    // short form, and the sign-in leads to the same account.
    const inFull = `+86 ${phone}`;
    await service.call('POST /auth/sms-code', { phone: inFull });
    const again = await service.call('POST /auth/sms-login', {
      phone: inFull,
      code: await service.codeSentTo(phone),
    });
    expect((await me(again.body.tokens.accessToken)).body.user.id).toBe(String(first.userId));
  });

  test('a code has few tries and ten minutes, and the next one takes a minute', async () => {
    const phone = '13900000002';
    const send = () => service.call('POST /auth/sms-code', { phone });
    const tryCode = (code: string) => service.call('POST /auth/sms-login', { phone, code });
    await send();
    const tooSoon = await send();
    expect(tooSoon).toMatchObject({ status: 429, body: { code: 'RATE_LIMITED', retryable: true } });

    // Exactly the cooldown, so the next code goes out. The ten minutes after it are exactly the
    // lifetime of that code, and at this limit it already counts as expired.
    letTimePass(minute);
    await send();
    const late = await service.codeSentTo(phone);
    letTimePass(10 * minute);
    expect((await tryCode(late)).body.code).toBe('AUTH_CODE_EXPIRED');

    // The clock was ahead all the time and is set right.
    await send();
    // The clock jumps back by eleven minutes, so the last code now seems to be sent in the future.
    // The next request must pass at once and not wait until the clock has caught up.
    vi.useRealTimers();
    expect((await send()).status).toBe(200);

    const answers = new Set<string>();
    // The twenty tries run at the same time and nobody awaits them; a rejected one is ignored. The
    // poll ends once both answers have been seen, a wrong code and too many tries, with no third
    // kind among them.
    for (let count = 0; count < 20; count++)
      tryCode('wrong').then(
        ({ body }) => answers.add(body.code),
        () => {},
      );
    await expect.poll(() => answers).toEqual(new Set(['AUTH_CODE_INVALID', 'RATE_LIMITED']));
  });

  test('ten wrong passwords of a stranger don’t keep the owner out', async () => {
    await register('guessed@example.org');
    const logIn = (password: string) =>
      service.call('POST /auth/login', { email: 'guessed@example.org', password });
    // Sent together, and all ten must be judged as wrong passwords, none turned away for too many
    // tries. The right password then works immediately.
    const tries = Array.from({ length: 10 }, (_, index) => logIn(`wrong horse ${index}`));
    for (const { body } of await Promise.all(tries)) expect(body.code).toBe('AUTH_CREDENTIALS_INVALID');
    expect((await logIn('correct horse')).status).toBe(200);
  });

  test('the owner gets in while strangers guess the password, from elsewhere and from a browser that is known', async () => {
    const [password, email] = ['correct horse', 'besieged@example.org'];
    await register(email);
    const logIn = (address: string, guess: string, cookie?: string) =>
      callFrom(address, '/auth/login', { email, password: guess }, cookie);
    // The successful login sets a cookie that marks this browser as known. Only the part before
    // the first semicolon, name and value, is sent back later.
    const [known = ''] = ((await logIn('198.51.100.1', password)).headers.get('set-cookie') ?? '').split(';');

    const stranger = '203.0.113.7';
    const refused: number[] = [];
    const end = new AbortController();
    // Four loops guess without pause, each sending its next guess once the last is answered. They
    // go on during the owner's logins below, until the signal is aborted.
    const guessing = Array.from({ length: 4 }, async () => {
      while (!end.signal.aborted) refused.push((await logIn(stranger, 'wrong horse')).status);
    });
    // More than ten refusals show that the limit is in force before the owner tries. Otherwise the
    // logins below would prove nothing.
    await expect.poll(() => refused.filter((status) => status === 429).length).toBeGreaterThan(10);
    expect((await logIn('198.51.100.2', password)).status).toBe(200);
    // The same address is blocked for the guesses, yet the known browser gets in from there. With
    // the last character of its cookie changed it is treated as unknown and gets 429.
    expect((await logIn(stranger, password, known)).status).toBe(200);
    expect((await logIn(stranger, password, known.replace(/.$/, '_'))).status).toBe(429);
    end.abort();
    // Some still wait for their turn.
    service = await service.restart();
    // The restart may break off requests that still wait, and their loops then reject. allSettled
    // accepts that, where Promise.all would fail the test.
    await Promise.allSettled(guessing);
  });

  test('strangers who ask for codes and guess them keep nobody from using his own', async () => {
    const [stranger, owner] = ['203.0.113.7', '198.51.100.1'];
    const [phone, email] = ['13900000009', 'pestered@example.org'];
    await register(email);
    const reset = { email, scene: 'EMAIL_CODE_SCENE_RESET_PASSWORD' };
    // The stranger asks first, so the cooldown for both the phone and the e-mail address has begun
    // when the owner comes.
    for (const [path, body] of [
      ['/auth/sms-code', { phone }],
      ['/auth/email/send-code', reset],
    ] as const)
      expect((await callFrom(stranger, path, body)).status).toBe(200);
    for (let count = 0; count < 8; count++)
      await callFrom(stranger, '/auth/sms-login', { phone, code: 'wrong' });

    // Within the minute that the stranger's request began, but from another address: the owner
    // must not be made to wait, nor suffer from the eight wrong tries.
    expect((await callFrom(owner, '/auth/sms-code', { phone })).status).toBe(200);
    const code = await service.codeSentTo(phone);
    // Long enough for the stranger to ask for another code. The owner's older one has to remain
    // valid beside it.
    letTimePass(2 * minute);
    await callFrom(stranger, '/auth/sms-code', { phone });
    expect((await callFrom(owner, '/auth/sms-login', { phone, code })).status).toBe(200);

    vi.useRealTimers();
    // The stranger asked for a reset code for this address at the start of the test. The owner
    // gets his own nevertheless, and its verification id belongs to his request.
    const { verificationId } = await (await callFrom(owner, '/auth/email/send-code', reset)).json();
    const form = { email, code: await service.codeSentTo(email), new_password: 'battery staple' };
    const answer = await callFrom(owner, '/auth/password/reset', {
      ...form,
      verification_id: verificationId,
    });
    expect(answer.status).toBe(200);
  });

  test('where invitations are needed, a code lets one person in and the SMS code outlives the question', async () => {
    const closed = await startTestService({ inviteRequired: true });
    const administrator = await closed.signIn();
    expect((await closed.call('GET /auth/config')).body.inviteRequired).toBe(true);
    const [invite] = closed.invites.issue(1, administrator.userId);
    // Reads the code that was sent last and asks for no new one. The three sign-ups of the first
    // phone therefore use the same SMS code, which shows that a refused invitation does not spend
    // it.
    const signUp = async (phone: string, inviteCode: string) => {
      const form = { phone, code: await closed.codeSentTo(phone), invite_code: inviteCode };
      return (await closed.call('POST /auth/sms-login', form)).body;
    };
    for (const phone of ['13900000003', '13900000004']) await closed.call('POST /auth/sms-code', { phone });
    expect((await signUp('13900000003', '')).code).toBe('AUTH_INVITE_CODE_REQUIRED');
    expect((await signUp('13900000003', 'NONSENSE')).code).toBe('AUTH_INVITE_CODE_INVALID');
    // An invitation is accepted in small letters too. It is spent with this sign-up, so the second
    // phone gets the same answer as for nonsense.
    expect((await signUp('13900000003', invite?.code.toLowerCase() ?? '')).tokens).toBeDefined();
    expect((await signUp('13900000004', invite?.code ?? '')).code).toBe('AUTH_INVITE_CODE_INVALID');
    await closed.close();
  });

  test('by WeChat: an unknown person proves a phone once and is known from then on', async () => {
    // Confirms in the place of the page and returns the credential that the client would build.
    // `redirect: 'manual'` keeps fetch from following the redirect, so the code can be read from
    // its location header. Each use starts a new authorisation, because a code works once.
    const authorise = async () => {
      const form = new URLSearchParams({
        redirect_uri: `${service.origin}/auth/callback`,
        state: 'pvd_1',
        wechat_id: 'mei_wechat',
      });
      const answer = await fetch(`${service.origin}/wechat/connect/confirm`, {
        method: 'POST',
        body: form,
        redirect: 'manual',
      });
      const back = new URL(answer.headers.get('location') ?? '');
      expect([back.pathname, back.searchParams.get('state')]).toEqual(['/auth/callback', 'pvd_1']);
      return {
        provider: 'wechat',
        credential: { authorization_code: { code: back.searchParams.get('code') } },
      };
    };
    const credential = await authorise();
    // An unknown person receives no tokens yet but a ticket, and the answer says that a phone has
    // to be proved.
    const { onboarding } = (await service.call('POST /auth/oauth/login', credential)).body;
    expect(onboarding.requiredBindingProvider).toBe('phone');
    expect((await service.call('POST /auth/oauth/login', credential)).body.code).toBe('AUTH_OAUTH_EXPIRED');

    const phone = '13900000005';
    await service.call('POST /auth/sms-code', { phone });
    const proof = { identifier: phone, code: await service.codeSentTo(phone) };
    // The ticket stands for the WeChat identity and the proof for the phone. The shared service
    // needs no invitation, so that code stays empty.
    const completion = {
      ticket: onboarding.ticket,
      binding_proof: { provider: 'phone', verification_code: proof },
      invite_code: '',
    };
    const { tokens } = (await service.call('POST /auth/oauth/complete', completion)).body;
    expect((await me(tokens.accessToken)).body.user).toMatchObject({ phone, wechatBound: true });
    expect((await service.call('POST /auth/oauth/complete', completion)).body.code).toBe(
      'AUTH_OAUTH_EXPIRED',
    );
    // A new authorisation by the same person now leads directly to tokens, without the detour over
    // the phone.
    expect((await service.call('POST /auth/oauth/login', await authorise())).body.tokens).toBeDefined();

    // Another account can't take the same WeChat.
    const other = await service.signIn();
    const bound = await service.call('POST /auth/oauth/bind', await authorise(), other.accessToken);
    expect(bound).toMatchObject({ status: 409, body: { code: 'AUTH_IDENTITY_TAKEN' } });
  });

  test("WeChat's page leads to no other site", async () => {
    const query = new URLSearchParams({
      redirect_uri: 'https://elsewhere.example/auth/callback',
      state: '1',
    });
    expect((await fetch(`${service.origin}/wechat/connect/qrconnect?${query}`)).status).toBe(400);
  });
});

describe('tokens', () => {
  test('a spent refresh token brings its successor again until that is spent, however late', async () => {
    const first = await service.signIn();
    const second = (await refresh(first.refreshToken)).body.tokens;
    // A client that lost the answer can repeat the request: it gets the same pair of tokens, not a
    // second successor.
    expect((await refresh(first.refreshToken)).body.tokens).toEqual(second);
    letTimePass(24 * 60 * minute);
    // A day later the refresh token is still the same successor. The access token has to be a new
    // one, since the first would have ended after 15 minutes, and it works.
    const late = (await refresh(first.refreshToken)).body.tokens;
    expect(late.refreshToken).toBe(second.refreshToken);
    expect((await me(late.accessToken)).status).toBe(200);

    // Spending the second token ends the leniency for the first, which now counts as reused and is
    // refused.
    const third = (await refresh(second.refreshToken)).body.tokens;
    expect(await refresh(first.refreshToken)).toMatchObject({
      status: 401,
      body: { code: 'AUTH_TOKEN_REUSE_DETECTED' },
    });
    // The tab that slept costs the others nothing.
    expect((await refresh(third.refreshToken)).status).toBe(200);
    expect((await refresh('rubbish')).body.code).toBe('AUTH_TOKEN_INVALID');

    // The third token was spent a moment ago, so this brings its unused successor again. After 100
    // days without use that one has expired as well.
    const unused = (await refresh(third.refreshToken)).body.tokens;
    letTimePass(100 * 24 * 60 * minute);
    expect((await refresh(unused.refreshToken)).status).toBe(401);
  });

  test('an access token ends with its time, and both end with the sign-out', async () => {
    const { accessToken, refreshToken } = await service.signIn();
    // The payload is the middle part of the token and can be read without the key. Its uid is a
    // number, while the user's id in an answer is text.
    const claims = JSON.parse(Buffer.from(accessToken.split('.')[1] ?? '', 'base64url').toString());
    expect((await me(accessToken)).body.user.id).toBe(String(claims.uid));
    letTimePass(16 * minute);
    expect((await me(accessToken)).body.code).toBe('AUTH_TOKEN_EXPIRED');
    // The refresh token outlives the access token and brings a new pair. Signing out with it also
    // ends the new access token, though its 15 minutes have hardly begun.
    const { tokens } = (await refresh(refreshToken)).body;
    await service.call('POST /auth/logout', { refresh_token: tokens.refreshToken });
    expect((await me(tokens.accessToken)).status).toBe(401);
    expect((await refresh(tokens.refreshToken)).status).toBe(401);
  });

  test('a token with another content, key or algorithm is none', async () => {
    const { accessToken, userId } = await service.signIn();
    const [header, payload = '', signature] = accessToken.split('.');
    const claims = JSON.parse(Buffer.from(payload, 'base64url').toString());
    const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
    const forged = encode({ ...claims, uid: userId - 1 });
    // In readAccessToken the first of these fails at the signature, which was made for another
    // payload. The second fails at the header, the third lacks its signature, and the empty one
    // has not even a header.
    for (const token of [
      `${header}.${forged}.${signature}`,
      `${encode({ alg: 'none', typ: 'JWT' })}.${forged}.`,
      `${header}.${payload}`,
      '',
    ])
      expect((await me(token)).status).toBe(401);
  });

  test('what is public ignores a stale token', async () => {
    for (const operation of ['GET /auth/config', 'GET /app/releases/latest?platform=android'] as const)
      expect((await service.call(operation, undefined, 'stale')).status).toBe(200);
  });

  test('everything survives a restart', async () => {
    let restarted = await startTestService();
    const { accessToken, refreshToken } = await restarted.signIn();
    // The old access token must still be accepted afterwards, so the key that signs it and the
    // session behind it have to outlast the process.
    restarted = await restarted.restart();
    expect((await restarted.call('GET /users/me', undefined, accessToken)).status).toBe(200);
    expect((await restarted.call('POST /auth/refresh', { refresh_token: refreshToken })).status).toBe(200);
    await restarted.close();
  });
});

describe('the own account', () => {
  test('a new password ends every other session; a wrong current one is no 401', async () => {
    // Two sessions of one account: this one from the registration, the other from the login below.
    // The password is changed with the second, so the first is the one that has to end.
    const elsewhere = await register('change@example.org');
    const login = { email: 'change@example.org', password: 'correct horse' };
    const { accessToken } = (await service.call('POST /auth/login', login)).body.tokens;
    const change = (current: string, next: string) =>
      service.call(
        'POST /auth/password/change',
        { current_password: current, new_password: next },
        accessToken,
      );
    expect((await change('wrong horse', 'battery staple')).status).toBe(400);
    // Here the current password is right, so the refusal is due to the new one with its 73
    // characters.
    expect((await change('correct horse', 'x'.repeat(73))).status).toBe(400);
    // The change answers with new tokens, and with them the caller stays signed in.
    const { tokens } = (await change('correct horse', 'battery staple')).body;
    expect((await me(tokens.accessToken)).status).toBe(200);
    expect((await refresh(elsewhere.refreshToken)).status).toBe(401);
    expect((await service.call('POST /auth/login', login)).status).toBe(400);
  });

  test('an open session is no way to guess its password, and an administrator who looks in can not change it', async () => {
    const { accessToken } = await register('left.open@example.org');
    const change = (current: string, token = accessToken) =>
      service.call(
        'POST /auth/password/change',
        { current_password: current, new_password: 'battery staple' },
        token,
      );
    const answers: number[] = [];
    // All twenty carry a valid access token, so being signed in does not exempt from the limit.
    // They are not awaited, and the poll ends as soon as one of them is refused with 429.
    for (let count = 0; count < 20; count++)
      void change('wrong horse').then(
        ({ status }) => answers.push(status),
        () => {},
      );
    await expect.poll(() => answers).toContain(429);

    // A token for the same account, but issued to an administrator who acts as the user. Even the
    // right password does not help, and the code shows that the refusal is about who is asking.
    const viewing = service.sessions.impersonate(service.sessions.callerWith(accessToken), 1).accessToken;
    expect((await change('correct horse', viewing)).body.code).toBe('ACCOUNT_OWNER_REQUIRED');
  });

  test('a forgotten password is set anew by a code; a stranger learns nothing', async () => {
    await register('forgot@example.org');
    const ask = (email: string) =>
      service.call('POST /auth/email/send-code', { email, scene: 'EMAIL_CODE_SCENE_RESET_PASSWORD' });
    const sent = await ask('forgot@example.org');
    // The answer is the same 200 as for a known address, but no code is sent, so codeSentTo
    // rejects.
    expect((await ask('stranger@example.org')).status).toBe(200);
    await expect(service.codeSentTo('stranger@example.org')).rejects.toThrow();
    const answer = await service.call('POST /auth/password/reset', {
      email: 'forgot@example.org',
      code: await service.codeSentTo('forgot@example.org'),
      new_password: 'battery staple',
      verification_id: sent.body.verificationId,
    });
    expect((await me(answer.body.tokens.accessToken)).status).toBe(200);
  });

  test('a phone account takes an e-mail address with a password, but not that of somebody else', async () => {
    await register('taken@example.org');
    const { accessToken } = await service.signIn();
    // Goes the whole way for one address: asks for a code to bind it, reads the code and sends it
    // with a password. The code is proved in both cases, so the taken address is refused for its
    // owner and not for the code.
    const bind = async (email: string) => {
      const sent = await service.call('POST /auth/email/send-code', {
        email,
        scene: 'EMAIL_CODE_SCENE_BIND',
      });
      const code = await service.codeSentTo(email);
      const form = { email, code, password: 'correct horse', verification_id: sent.body.verificationId };
      return service.call('POST /auth/email/bind', form, accessToken);
    };
    expect((await bind('taken@example.org')).body.code).toBe('AUTH_IDENTITY_TAKEN');
    expect((await bind('new@example.org')).body.user.authBindings).toHaveLength(2);
    const login = { email: 'new@example.org', password: 'correct horse' };
    expect((await service.call('POST /auth/login', login)).status).toBe(200);
    // A code for binding went to this address just before, yet one for registering must still go
    // out at once: registration checks that answer. The refusal then comes from the account that
    // exists.
    const again = await service.call('POST /auth/email/register', await registration(login.email));
    expect(again.body.code).toBe('AUTH_ACCOUNT_EXISTS');
  });

  test('name and picture', async () => {
    const { accessToken } = await service.signIn();
    const rename = (body: object) => service.call('PATCH /users/me', body, accessToken);
    // The name is stored without the spaces around it. A request without a name leaves it as it
    // is, but one of spaces alone is refused.
    expect((await rename({ username: ' 梅 ' })).body.user.username).toBe('梅');
    expect((await rename({})).body.user.username).toBe('梅');
    expect((await rename({ username: '  ' })).status).toBe(400);

    // The leading bytes mark the data as PNG and the rest is filler, 2,000,008 bytes together.
    // That size is accepted, while the 4,000,008 bytes further down are too large and give 413.
    const picture = Buffer.concat([Buffer.from('89504e470d0a1a0a', 'hex'), Buffer.alloc(2_000_000, 7)]);
    const put = (data: Buffer) =>
      service.call(
        'PUT /users/me/avatar',
        { data: data.toString('base64'), mime_type: 'image/png' },
        accessToken,
      );
    const { avatarUrl } = (await put(picture)).body.user;
    const served = await fetch(avatarUrl);
    expect(served.headers.get('content-type')).toBe('image/png');
    expect(Buffer.from(await served.arrayBuffer()).equals(picture)).toBe(true);
    // Both are announced as image/png like the real picture, so the refusal must come from looking
    // at the bytes.
    for (const other of ['<svg onload="alert(1)"/>', 'RIFF0000WAVEfmt '])
      expect((await put(Buffer.from(other))).status).toBe(400);
    expect((await put(Buffer.concat([picture, Buffer.alloc(2_000_000)]))).status).toBe(413);
    // Even the same picture gets a new address when it is stored again, and the old address stops
    // working.
    await put(picture);
    expect((await fetch(avatarUrl)).status).toBe(404);
  });
});
