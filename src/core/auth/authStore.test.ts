/*
 * Tests the auth store together with the token, generation, impersonation and user hook modules,
 * while the API, the refresh call and the outage watch are mocked. Each test loads these modules
 * afresh through loadPage, which stands for opening the page, and localStorage is a map that the
 * test can change as another tab would. Most cases are about order: answers are held back with
 * deferred so that sign-ins, sign-outs and failures overlap in a known way.
 */
import { beforeEach, expect, it, vi } from 'vitest';

/**
 * vi.mock factories are moved above the imports, so the mocks they refer to must be created in
 * vi.hoisted to exist by then.
 */
const api = vi.hoisted(() => ({
  login: vi.fn(),
  logout: vi.fn(async () => undefined),
  getMe: vi.fn(),
  changePassword: vi.fn(),
}));
const refreshAccessToken = vi.hoisted(() => vi.fn());
vi.mock('../http/api', () => ({ api }));
vi.mock('../http/refresh', () => ({ refreshAccessToken, endSessionHere: vi.fn() }));
vi.mock('../http/outage', () => ({ watchForReturn: vi.fn(), onServiceReturn: vi.fn() }));

/**
 * The name makes tokens traceable: tokens('bob') holds 'bob-access' and 'bob-refresh', so an
 * assertion shows whose session is in use.
 */
const tokens = (name: string) => ({
  access_token: `${name}-access`,
  refresh_token: `${name}-refresh`,
  expires_in: 60,
});
const storage = new Map<string, string>();
const credentials = { email: 'a@example.com', password: 'secret' };

/** An answer that arrives when the test says so. */
function deferred() {
  // A promise runs its executor at once, so both functions are assigned before deferred returns;
  // the exclamation marks tell the compiler so.
  let resolve!: (value: unknown) => void;
  let reject!: (failure: Error) => void;
  const promise = new Promise((onResolve, onReject) => {
    resolve = onResolve;
    reject = onReject;
  });
  return { promise, resolve, reject };
}

beforeEach(() => {
  // The store and the tokens are module state. Without the reset, the next import would return the
  // modules of the previous test, with its session still in them.
  vi.resetModules();
  // This clears the recorded calls but keeps implementations, which is why getMe gets its default
  // back below.
  vi.clearAllMocks();
  storage.clear();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
    removeItem: (key: string) => storage.delete(key),
  });
  api.getMe.mockImplementation(async () => ({ id: 1, username: 'Alice' }));
});

/**
 * The modules are imported dynamically, after the reset, and together, so that they share one set
 * of state. `store` is a getter: calling it again gives the present state, whereas a kept result
 * would be a snapshot.
 */
async function loadPage() {
  const [{ useAuthStore, ...auth }, hooks, tokenState, generation, impersonation] = await Promise.all([
    import('./authStore'),
    import('./userHooks'),
    import('../http/tokens'),
    import('../session/generation'),
    import('../session/impersonation'),
  ]);
  const loadedUsers: number[] = [];
  hooks.onUserLoaded((userId) => loadedUsers.push(userId));
  return {
    ...hooks,
    ...tokenState,
    ...generation,
    ...impersonation,
    ...auth,
    loadedUsers,
    store: useAuthStore.getState,
  };
}

it('lets the later of two sign-ins win, whichever answers first', async () => {
  const page = await loadPage();
  const first = deferred();
  api.login.mockReturnValueOnce(first.promise).mockResolvedValueOnce(tokens('second'));
  const firstSignIn = page.store().signIn(credentials);
  await page.store().signIn(credentials);
  // The first sign-in gets its answer after the second has finished. Its tokens must be dropped,
  // and the single entry in loadedUsers shows that it announced no user either.
  first.resolve(tokens('first'));
  await firstSignIn;
  expect(page.accessToken()).toBe('second-access');
  expect(page.store()).toMatchObject({ authed: true, loading: false, user: { id: 1 } });
  expect(page.loadedUsers).toEqual([1]);
  expect(page.currentOwnerId()).toBe('1');
});

it('stays signed out when the user signs out during a sign-in', async () => {
  const page = await loadPage();
  const user = deferred();
  api.login.mockResolvedValue(tokens('alice'));
  api.getMe.mockReturnValue(user.promise);
  const signIn = page.store().signIn(credentials);
  // Waiting for getMe makes sure that the login has been answered and the sign-out falls between
  // the tokens and the user.
  await expect.poll(() => api.getMe).toHaveBeenCalled();
  const signOut = page.store().signOut();
  // Checked before anything is awaited: the sign-out shows in the state at once, not after the
  // service has answered.
  expect(page.store()).toMatchObject({ authed: false, loading: false });
  user.resolve({ id: 1 });
  await Promise.all([signIn, signOut]);
  expect(page.store()).toMatchObject({ authed: false, user: null });
  expect(page.loadedUsers).toEqual([]);
  expect(page.hasAccessToken()).toBe(false);
  // The tokens of the abandoned sign-in are revoked at the service too.
  expect(api.logout).toHaveBeenCalledWith('alice-refresh', 'alice-access');
});

it('signs the next user in only when nothing of the last one is being cleared any more', async () => {
  const page = await loadPage();
  const cleared = deferred();
  // This sign-out hook stays pending and so holds up the sign-in that starts after it.
  page.onSignOut(() => cleared.promise);
  api.login.mockResolvedValue(tokens('alice'));
  await page.store().signIn(credentials);
  const signOut = page.store().signOut();
  const signIn = page.store().signIn(credentials);
  // A short real delay gives the sign-in time to go ahead wrongly; it must still be loading.
  await new Promise((resolve) => setTimeout(resolve, 10));
  expect(page.store()).toMatchObject({ authed: false, loading: true });
  // Failed clearing ends the wait as well: the error reaches the caller of signOut, and the
  // waiting sign-in completes.
  cleared.reject(new Error('The database is blocked'));
  await expect(signOut).rejects.toThrow('The database is blocked');
  await signIn;
  expect(page.store().authed).toBe(true);
});

it('leaves a failed sign-in signed out, and the token of another tab alone', async () => {
  const page = await loadPage();
  api.login.mockResolvedValue(tokens('alice'));
  api.getMe.mockRejectedValue(new Error('No such user'));
  await expect(page.store().signIn(credentials)).rejects.toThrow('No such user');
  expect(page.store()).toMatchObject({ authed: false, loading: false, error: 'No such user' });
  // The login had succeeded and only the user was missing, yet no refresh token may remain in
  // storage.
  expect(storage.size).toBe(0);

  // Another tab stores its token while this login is under way. The failure must not clear what
  // this page did not write.
  api.login.mockImplementation(async () => {
    storage.set('parlevo.refresh_token', 'of another tab');
    throw new Error('Wrong password');
  });
  await expect(page.store().signIn(credentials)).rejects.toThrow('Wrong password');
  expect(page.storedRefreshToken()).toBe('of another tab');
});

it('goes on with the session that there was when a sign-in fails, at whatever step', async () => {
  const page = await loadPage();
  api.login.mockResolvedValueOnce(tokens('alice'));
  await page.store().signIn(credentials);
  const generation = page.sessionGeneration();

  // Two attempts fail at different steps: the first at the login itself, the second after the
  // login, when getMe rejects. Alice's session has to survive both.
  api.login.mockRejectedValueOnce(new Error('Wrong password')).mockResolvedValueOnce(tokens('bob'));
  await expect(page.store().signIn(credentials)).rejects.toThrow('Wrong password');
  api.getMe.mockRejectedValueOnce(new Error('Network Error'));
  await expect(page.store().signIn(credentials)).rejects.toThrow('Network Error');

  expect(page.store()).toMatchObject({
    authed: true,
    loading: false,
    error: 'Network Error',
    user: { id: 1 },
  });
  expect([page.accessToken(), page.storedRefreshToken()]).toEqual(['alice-access', 'alice-refresh']);
  // An unchanged generation means that work begun under Alice's session still counts as current.
  expect(page.isSessionCurrent(generation)).toBe(true);
  // Nobody will use it.
  expect(api.logout.mock.calls).toEqual([['bob-refresh', 'bob-access']]);
});

it('ends the session that the page shows, not the one that another tab has begun since', async () => {
  const page = await loadPage();
  api.login.mockResolvedValue(tokens('alice'));
  await page.store().signIn(credentials);
  // Storage is shared between tabs, but the page still holds Alice's tokens in memory. Signing out
  // has to use those, or it would end Bob's session.
  storage.set('parlevo.refresh_token', 'bob-refresh');
  await page.store().signOut();
  expect(api.logout.mock.calls).toEqual([['alice-refresh', 'alice-access']]);
});

it('restores a stored session, and waits for it while the service is out of reach', async () => {
  storage.set('parlevo.refresh_token', 'stored');
  const page = await loadPage();
  // A network failure says nothing about the token, so the page keeps it and goes on bootstrapping
  // instead of showing itself signed out.
  refreshAccessToken.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await page.store().bootstrap();
  expect(page.store()).toMatchObject({ authed: false, bootstrapping: true, error: null });
  expect(page.storedRefreshToken()).toBe('stored');
  // The outage watch is mocked and never calls back, so the test itself plays the return of the
  // service.
  await page.restoreSession();
  expect(page.store()).toMatchObject({ authed: true, bootstrapping: false, user: { id: 1 } });

  // Modules are reset but the storage is kept, which amounts to a reload of the page.
  vi.resetModules();
  const reloaded = await loadPage();
  // Not its refusal, but trying again won't help.
  refreshAccessToken.mockRejectedValueOnce({ response: { status: 400 } });
  await reloaded.store().bootstrap();
  expect(reloaded.store()).toMatchObject({ authed: false, bootstrapping: false });

  vi.resetModules();
  const waiting = await loadPage();
  refreshAccessToken.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await waiting.store().bootstrap();
  // Signed out in another tab.
  storage.clear();
  // The one rejection is used up and another refresh would go through, so ending signed out must
  // come from the token missing in storage.
  await waiting.restoreSession();
  expect(waiting.store()).toMatchObject({ authed: false, bootstrapping: false });
});

it('loads the user once for all who ask at the same time', async () => {
  const page = await loadPage();
  // Both calls start before getMe has answered, so the second has to share the request of the
  // first.
  await Promise.all([page.store().loadMe(), page.store().loadMe()]);
  expect(api.getMe).toHaveBeenCalledOnce();
});

it('keeps an administrator who looks at another account apart from it', async () => {
  const page = await loadPage();
  api.login.mockResolvedValue(tokens('admin'));
  await page.store().signIn(credentials);
  // From here the page acts with Alice's access token, while the stored refresh token remains the
  // administrator's.
  page.startImpersonation('alice-access', page.store().user!, 60);

  // His tokens must not give way to those of her new password.
  api.changePassword.mockResolvedValue(tokens('alice'));
  await page.store().changePassword({ currentPassword: 'old', newPassword: 'new' });
  expect(page.storedRefreshToken()).toBe('admin-refresh');

  // Signing out while impersonating ends the administrator's own session, with his tokens, and the
  // impersonation along with it.
  await page.store().signOut();
  expect(api.logout).toHaveBeenCalledWith('admin-refresh', 'admin-access');
  expect(page.isImpersonating()).toBe(false);
});
