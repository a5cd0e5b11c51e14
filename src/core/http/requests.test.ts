// The road of a request, against a small service on a port of its own: who a request acts as, and what a 401 leads to.
import { createServer, type IncomingMessage, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { WebSocket, WebSocketServer } from 'ws';

interface Answer {
  status: number;
  /** JSON when left out. */
  type?: string;
  body?: unknown;
}
/**
 * Gets what the tests look at: who the request acts as and what it sends. It runs before the
 * answer leaves, so a handler can also change tokens or storage while the client is still waiting.
 */
type Handler = (request: { authorization?: string; body: string }) => Answer | Promise<Answer>;

let server: Server;
/**
 * Keyed like the calls below; a call without an entry is answered with 404.
 */
let routes: Record<string, Handler>;
/** "POST /auth/refresh" and so on, in the order of their arrival. */
let calls: string[];
/**
 * Plays the browser's storage, which tabs share: a test writes to it directly to act as another
 * tab. It outlives a reset of the modules, as real storage outlives a reload.
 */
const storage = new Map<string, string>();
const reload = vi.fn();

/** An access token of that user, as far as the client can tell. */
const tokenOf = (uid: number, name: string) => `${name}.${btoa(JSON.stringify({ uid }))}.signature`;
/**
 * The tokens as the service sends them, in camel case; the next helper gives them as the client
 * holds them.
 */
const answerTokens = (access: string, refresh: string): Answer => ({
  status: 200,
  body: { tokens: { accessToken: access, refreshToken: refresh, expiresIn: 60 } },
});
const held = (access: string, refresh: string) => ({
  access_token: access,
  refresh_token: refresh,
  expires_in: 60,
});

/**
 * The first is the one that `GET /me` refuses by default. The second belongs to the same user, so
 * a renewal may take it over; Bob's has another uid, which a page that was Alice's must not
 * accept.
 */
const alice1 = tokenOf(1, 'alice1');
const alice2 = tokenOf(1, 'alice2');
const bob = tokenOf(2, 'bob');

// The clients read the base URL once, when their module loads. The server must therefore have its
// port, and `location` must name it, before a test loads the page.
beforeEach(async () => {
  vi.resetModules();
  storage.clear();
  reload.mockClear();
  calls = [];
  // An accepted request gets its own authorization back, so the answer shows whom it acted as.
  routes = {
    'GET /me': ({ authorization }) =>
      authorization === `Bearer ${alice1}` ? { status: 401 } : { status: 200, body: authorization },
  };
  server = createServer(async (request, response) => {
    const call = `${request.method} ${request.url!.replace('/api/v1', '')}`;
    // Noted before the handler runs, so refused and unknown calls count too.
    calls.push(call);
    const answer = (await routes[call]?.({
      authorization: request.headers.authorization,
      body: await bodyOf(request),
    })) ?? { status: 404 };
    response.writeHead(answer.status, { 'Content-Type': answer.type ?? 'application/json' });
    response.end(JSON.stringify(answer.body ?? {}));
  });
  // Port 0 lets the system choose a free one.
  await new Promise<void>((listening) => server.listen(0, listening));
  vi.stubGlobal('location', {
    origin: `http://localhost:${(server.address() as AddressInfo).port}`,
    pathname: '/',
    search: '',
    reload,
  });
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
    removeItem: (key: string) => storage.delete(key),
  });
});

afterEach(() => {
  vi.unstubAllGlobals();
  // Connections that the client keeps alive would otherwise hold the server open.
  server.closeAllConnections();
  server.close();
});

async function bodyOf(request: IncomingMessage): Promise<string> {
  let body = '';
  for await (const chunk of request) body += chunk;
  return body;
}

/**
 * A reload: the tokens and the session in memory are gone, what is in storage stays.
 */
async function loadNextPage() {
  vi.resetModules();
  return loadPage();
}

/** The client as a page has it that was just loaded. */
async function loadPage() {
  // Comes first because tests compare the English texts of failures.
  const { startLanguage } = await import('../language/i18n');
  await startLanguage('en');
  // Imported here and not at the top, so that after a reset they share one new set of tokens and
  // one session.
  const [clients, follow, live, refresh, tokens, generation, impersonation] = await Promise.all([
    import('./clients'),
    import('../live/follow'),
    import('../live/openApiWebSocket'),
    import('./refresh'),
    import('./tokens'),
    import('../session/generation'),
    import('../session/impersonation'),
  ]);
  // The reasons for which the session was reset, in order.
  const resets: string[] = [];
  generation.onSessionReset((reason) => void resets.push(reason));
  return { ...clients, ...follow, ...live, ...refresh, ...tokens, ...generation, ...impersonation, resets };
}

it('renews the token once for all requests that were refused, and repeats each once', async () => {
  const page = await loadPage();
  page.storeTokens(held(alice1, 'r1'));
  routes['POST /auth/refresh'] = () => answerTokens(alice2, 'r2');

  // The first refusal starts the renewal; the others find it in flight and wait for the same
  // token.
  const answers = await Promise.all([1, 2, 3].map(() => page.apiHttp.get('/me')));

  expect(answers.map(({ data }) => data)).toEqual(Array(3).fill(`Bearer ${alice2}`));
  expect(calls.filter((call) => call === 'POST /auth/refresh')).toHaveLength(1);
  expect(storage.get('parlevo.refresh_token')).toBe('r2');
});

it('takes a web page in place of an answer for a service that is away', async () => {
  const page = await loadPage();
  const { apiErrorMessage } = await import('../errors/apiError');
  // By its status alone this would pass for a deletion that went through.
  routes['DELETE /moments/1'] = () => ({ status: 200, type: 'text/html', body: 'Welcome on board' });
  const failure = await page.apiHttp.delete('/moments/1').catch((error: unknown) => error);
  expect(apiErrorMessage(failure)).toContain('Parlevo can’t be reached');
});

it('passes a second refusal on, and a refusal of a sign-in at once', async () => {
  const page = await loadPage();
  page.storeTokens(held(alice1, 'r1'));
  routes['POST /auth/refresh'] = () => answerTokens(alice2, 'r2');
  // Refuses the renewed token too. The repeated request is marked as retried, so its 401 goes to
  // the caller and starts no second renewal.
  routes['GET /me'] = () => ({ status: 401 });
  routes['POST /auth/login'] = ({ authorization }) => ({ status: 401, body: { authorization } });

  await expect(page.apiHttp.get('/me')).rejects.toMatchObject({ response: { status: 401 } });
  expect(calls).toEqual(['GET /me', 'POST /auth/refresh', 'GET /me']);
  await expect(page.apiHttp.post('/auth/login')).rejects.toMatchObject({ response: { data: {} } });
  // One call more than before: a refused sign-in leads to no renewal.
  expect(calls).toHaveLength(4);
});

it('leaves an authorization alone that the caller has set', async () => {
  const page = await loadPage();
  page.storeTokens(held(alice1, 'r1'));
  // The interceptor adds a token only where no authorization is set.
  const answer = await page.apiHttp.get('/me', { headers: { Authorization: 'Bearer ended' } });
  expect(answer.data).toBe('Bearer ended');
});

it('neither repeats a request of an earlier session nor disturbs the sign-in that followed', async () => {
  const page = await loadPage();
  page.storeTokens(held(alice1, 'r1'));
  let signInBegins = () => {};
  // Lets the session change after the request was sent and before its refusal arrives.
  routes['GET /me'] = async () => {
    signInBegins();
    return { status: 401 };
  };

  // The next user is signed in already when the refusal arrives.
  signInBegins = () => {
    page.clearTokens();
    void page.resetSessionState('signing-in');
    page.storeTokens(held(bob, 'b1'));
  };
  await expect(page.apiHttp.get('/me')).rejects.toMatchObject({ response: { status: 401 } });

  // The next user is still signing in.
  page.storeTokens(held(alice1, 'r1'));
  // Now there is no access token at all when the refusal comes, so there is nothing to renew.
  signInBegins = () => {
    page.clearTokens();
    void page.resetSessionState('signing-in');
  };
  await expect(page.apiHttp.get('/me')).rejects.toMatchObject({ response: { status: 401 } });

  // No renewal was tried, and no reset for an expired session hit the new sign-in.
  expect(calls).toEqual(['GET /me', 'GET /me']);
  expect(page.resets).toEqual(['signing-in', 'signing-in']);
});

it('does not act for a signed-out page with the token that another tab has stored', async () => {
  const page = await loadPage();
  // Only in storage: this page itself holds no access token, and that decides whether a refusal
  // may start a renewal.
  storage.set('parlevo.refresh_token', 'b1');
  routes['GET /me'] = () => ({ status: 401 });
  await expect(page.apiHttp.get('/me')).rejects.toMatchObject({ response: { status: 401 } });
  await expect(page.freshAccessToken()).rejects.toThrow('Session expired');
  expect(calls).toEqual(['GET /me']);
});

it('leaves the next user’s token alone when it hears late that the last one signed out in another tab', async () => {
  const page = await loadPage();
  page.storeTokens(held(alice1, 'r1'));
  storage.set('parlevo.refresh_token', 'b1');
  // Drops what this page holds. Clearing storage as well would sign out the user of the other tab.
  page.endSessionHere('signed-out');
  expect(page.accessToken()).toBeNull();
  expect(storage.get('parlevo.refresh_token')).toBe('b1');
});

it('drops the answer of a refresh that outlives its session', async () => {
  const page = await loadPage();
  page.storeTokens(held(alice1, 'r1'));
  // The session ends while the answer is on its way. The renewal checks the session before it
  // takes the tokens over, so r2 never reaches storage.
  routes['POST /auth/refresh'] = () => {
    page.clearTokens();
    void page.resetSessionState('signed-out');
    return answerTokens(alice2, 'r2');
  };
  await expect(page.refreshAccessToken()).rejects.toThrow('The signed-in session changed');
  expect(page.accessToken()).toBeNull();
  expect(storage.size).toBe(0);
  expect(page.resets).toEqual(['signed-out']);
});

it('tries the token that another tab has stored before it ends the session', async () => {
  const page = await loadPage();
  page.storeTokens(held(alice1, 'r1'));
  // The service refuses r1 just as another tab stores r2. The renewal reads storage again after a
  // refusal, finds a token not yet refused and sends that, which brings r3.
  routes['POST /auth/refresh'] = ({ body }) => {
    if (body.includes('"r2"')) return answerTokens(alice2, 'r3');
    storage.set('parlevo.refresh_token', 'r2');
    // The code alone marks this as a refusal, as the status is neither 401 nor 403.
    return { status: 400, body: { code: 'AUTH_TOKEN_REUSE_DETECTED' } };
  };
  expect(await page.refreshAccessToken()).toBe(alice2);
  expect(storage.get('parlevo.refresh_token')).toBe('r3');
  expect(page.resets).toEqual([]);
});

it('follows another tab that signs in or out while the session is being restored', async () => {
  const page = await loadPage();
  storage.set('parlevo.refresh_token', 'r1');
  // When the answer for r1 arrives, storage holds b1, which is neither the spent token nor the new
  // r2. The answer is dropped and b1 is sent instead.
  routes['POST /auth/refresh'] = ({ body }) => {
    if (body.includes('"b1"')) return answerTokens(bob, 'b2');
    storage.set('parlevo.refresh_token', 'b1');
    return answerTokens(alice1, 'r2');
  };
  // Bob is accepted because this page had no user yet; compare the test below where Alice was
  // signed in.
  expect(await page.refreshAccessToken()).toBe(bob);
  expect(storage.get('parlevo.refresh_token')).toBe('b2');

  const next = await loadNextPage();
  // Now the other tab signs out: storage is empty when b3 arrives, so b3 is dropped and no token
  // is left to try.
  routes['POST /auth/refresh'] = () => {
    storage.clear();
    return answerTokens(bob, 'b3');
  };
  await expect(next.refreshAccessToken()).rejects.toThrow('Session expired');
  expect([next.accessToken(), storage.size]).toEqual([null, 0]);
});

it('goes on with the token in memory when storage has no room for it', async () => {
  const page = await loadPage();
  page.storeTokens(held(alice1, 'r9'));
  const spent = ['r9'];
  routes['POST /auth/refresh'] = ({ body }) => {
    const { refresh_token: given } = JSON.parse(body) as { refresh_token: string };
    // Accepts only the token handed out last. Storage stays at r9, so the second renewal succeeds
    // only if the page sends r10 from memory.
    if (given !== spent.at(-1)) return { status: 401 };
    const next = `r${9 + spent.length}`;
    spent.push(next);
    return answerTokens(alice2, next);
  };
  const { setItem } = localStorage;
  localStorage.setItem = () => {
    throw new DOMException('Full', 'QuotaExceededError');
  };
  for (let renewal = 0; renewal < 3; renewal++) expect(await page.refreshAccessToken()).toBe(alice2);
  expect(storage.get('parlevo.refresh_token')).toBe('r9');

  localStorage.setItem = setItem;
  await page.refreshAccessToken();
  // Three renewals gave r10 to r12; the fourth gives r13, and it can be stored again.
  expect(storage.get('parlevo.refresh_token')).toBe('r13');
});

it('opens live channels with a token that is good, whatever happens to the clock or to the session', async () => {
  const page = await loadPage();
  vi.stubGlobal('WebSocket', WebSocket);
  // Shares the port of the HTTP server, so channels and renewals reach the same service.
  const channels = new WebSocketServer({ server });
  const opened: (string | null)[] = [];
  channels.on('connection', (socket, { url }) => {
    opened.push(new URL(url!, 'ws://localhost').searchParams.get('access_token'));
    // A session that has ended, of which this page hasn't heard yet.
    if (opened.length === 1) socket.close(1008, 'AUTH_TOKEN_INVALID');
    else socket.send(Uint8Array.of(1));
  });
  routes['POST /auth/refresh'] = () => answerTokens(alice2, 'r2');
  page.storeTokens(held(alice1, 'r1'));
  const done = await page.followStream({
    name: 'test stream',
    open: () => page.openApiWebSocket('/ws/test', page.wsSubprotocols.momentStream),
    request: () => Uint8Array.of(0),
    decode: (message) => message[0],
    sequenceOf: () => 1n,
    handle: () => 'done',
    reconnect: page.giveUpAfterQuickRetries,
    signal: new AbortController().signal,
  });
  expect(done).toBe('done');
  expect(opened).toEqual([alice1, alice2]);

  page.storeTokens(held(alice1, 'r1'));
  const now = Date.now();
  // The wall clock goes back an hour while the monotonic clock moves on by the token's whole
  // lifetime. By the wall clock the token would still look new; alice2 can only come from a
  // renewal.
  vi.spyOn(Date, 'now').mockReturnValue(now - 3_600_000);
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 60_000);
  expect(await page.freshAccessToken()).toBe(alice2);
  vi.restoreAllMocks();
  channels.close();
});

it('ends the session when no token is accepted any more', async () => {
  const page = await loadPage();
  page.storeTokens(held(alice1, 'r1'));
  routes['POST /auth/refresh'] = () => ({ status: 401, body: { message: 'Signed out elsewhere' } });
  // The caller gets the refusal of the renewal, with its message, not the first 401 of `GET /me`.
  await expect(page.apiHttp.get('/me')).rejects.toMatchObject({
    response: { data: { message: 'Signed out elsewhere' } },
  });
  // A refused token isn't sent again: one renewal call, without the retries that a passing failure
  // gets.
  expect(calls).toEqual(['GET /me', 'POST /auth/refresh']);
  expect(page.resets).toEqual(['expired']);
  expect(storage.size).toBe(0);
});

it('keeps the session through failures that pass', async () => {
  const page = await loadPage();
  page.storeTokens(held(alice1, 'r1'));
  // The 403 would count as a refusal if it weren't a web page; as one, it is treated like a 503.
  // Both are retried, and the third and last attempt brings the tokens.
  const passing = [{ status: 503 }, { status: 403, type: 'text/html', body: 'Blocked by a firewall' }];
  routes['POST /auth/refresh'] = () => passing.shift() ?? answerTokens(alice2, 'r2');
  expect(await page.refreshAccessToken()).toBe(alice2);
});

it('does not go on under the name of another user who signed in in another tab', async () => {
  const page = await loadPage();
  page.storeTokens(held(alice1, 'r1'));
  storage.set('parlevo.refresh_token', 'b1');
  // The renewal brings tokens of uid 2 to a page of uid 1. The page must not use them, but b1 is
  // spent by now.
  routes['POST /auth/refresh'] = () => answerTokens(bob, 'b2');
  await expect(page.apiHttp.get('/me')).rejects.toThrow('The signed-in session changed');
  expect(calls).toEqual(['GET /me', 'POST /auth/refresh']);
  expect(page.resets).toEqual(['user-changed']);
  expect(page.accessToken()).not.toBe(bob);
  // The other tab needs the token that replaced its own.
  expect(storage.get('parlevo.refresh_token')).toBe('b2');
  // The reload waits for the reset of the session, so it may come after the request has failed.
  await expect.poll(() => reload).toHaveBeenCalledOnce();
});

it('keeps the tokens of a password change that ended during a refresh', async () => {
  const page = await loadPage();
  page.storeTokens(held(alice1, 'r1'));
  const changed = tokenOf(1, 'changed');
  routes['POST /auth/refresh'] = () => {
    // An access token other than the one before the renewal has come meanwhile: it wins, and the
    // answer with alice2 and r2 is dropped.
    page.storeTokens(held(changed, 'c1'));
    return answerTokens(alice2, 'r2');
  };
  expect(await page.refreshAccessToken()).toBe(changed);
  expect(page.accessToken()).toBe(changed);
  expect(storage.get('parlevo.refresh_token')).toBe('c1');
});

it('acts as the impersonated user until the service refuses that, then as the administrator', async () => {
  const page = await loadPage();
  // Bob is the administrator here; his tokens stay in place beneath the impersonation.
  page.storeTokens(held(bob, 'b1'));
  const user = { id: 1, username: 'Alice' } as Parameters<typeof page.startImpersonation>[1];
  page.startImpersonation(alice2, user, 60);
  expect((await page.apiHttp.get('/me')).data).toBe(`Bearer ${alice2}`);

  // Refused by the default route. An impersonation isn't renewed: it ends, the request fails
  // without being repeated, and the page reloads as Bob.
  page.startImpersonation(alice1, user, 60);
  await expect(page.apiHttp.get('/me')).rejects.toMatchObject({ response: { status: 401 } });
  expect(page.isImpersonating()).toBe(false);
  expect(page.resets).toEqual(['impersonation-ended']);
  await expect.poll(() => reload).toHaveBeenCalledOnce();
  // The administrator's refresh token wasn't spent on any of this.
  expect(storage.get('parlevo.refresh_token')).toBe('b1');
});
