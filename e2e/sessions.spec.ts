// Sessions in real tabs, with access tokens that live two seconds.
import type { BrowserContext, Page } from '@playwright/test';
import type { FaultOrder } from '../service/core/faults';
import type { RunningService } from '../service/service';
import { clientOf as clientOfService } from '../service/testing';
import { administrator, createAccount, expect, test as withService, type Account } from './support/service';
import { holdBack } from './support/slowNetwork';
import { serveSources, type SourceServer } from './support/sources';

/** What the tests use of the client, in the tab's window. */
interface Client {
  /**
   * These are types alone and load nothing into the test process. The modules themselves are
   * imported in the tab by addClient.
   */
  auth: typeof import('../src/core/auth/authStore').useAuthStore;
  api: typeof import('../src/core/http/api').api;
  tokens: typeof import('../src/core/http/tokens');
  impersonation: typeof import('../src/core/session/impersonation');
  /** What the stores of user data were told, in order. */
  events: string[];
}

declare global {
  interface Window {
    client: Client;
  }
}

/**
 * Sets both the service's token lifetime, 2000 / 1000 = 2 seconds, and the wait in tokensExpire,
 * so the two cannot drift apart.
 */
const accessTokenMs = 2000;

const test = withService.extend<object, { sources: SourceServer }>({
  sources: [
    async ({ service }, provide) => {
      // Started once for each worker and closed when its tests are done. As the baseURL, this
      // origin has to answer for the client's modules under /src as well as for the service's /api
      // paths.
      const sources = await serveSources(service.origin);
      await provide(sources);
      await sources.close();
    },
    { scope: 'worker' },
  ],
  baseURL: ({ sources }, provide) => provide(sources.origin),
});

test.use({ serviceSettings: { accessTokenSeconds: accessTokenMs / 1000 } });
// One after the other: each further worker would prepare the sources anew, which takes longer than the tests.
test.describe.configure({ mode: 'default' });

async function openTab(context: BrowserContext): Promise<Page> {
  const tab = await context.newPage();
  await tab.goto('/info');
  await clientOf(tab);
  return tab;
}

/** Waits until the tab has restored its session, after a reload too. */
async function clientOf(tab: Page): Promise<void> {
  // A reload discards window.client, so this has to be called again after each one. While the
  // service withholds the session the second wait would not end; such tests call addClient alone.
  await addClient(tab);
  await tab.waitForFunction(() => !window.client.auth.getState().bootstrapping);
}

async function addClient(tab: Page): Promise<void> {
  // The browser evaluates a module once per address, so these imports share their state with the
  // page's own code where it loads the same addresses. The list of events starts empty on each
  // call and records the reasons for resets along with 'clear' for the sign-out hook.
  await tab.addScriptTag({
    type: 'module',
    content: `
      import { useAuthStore as auth } from '/src/core/auth/authStore.ts';
      import { onSignOut } from '/src/core/auth/userHooks.ts';
      import { api } from '/src/core/http/api.ts';
      import * as tokens from '/src/core/http/tokens.ts';
      import { onSessionReset } from '/src/core/session/generation.ts';
      import * as impersonation from '/src/core/session/impersonation.ts';
      const events = [];
      onSessionReset((reason) => void events.push(reason));
      onSignOut(async () => void events.push('clear'));
      window.client = { auth, api, tokens, impersonation, events };`,
  });
  // A module script runs once its imports are loaded, which may be after addScriptTag has
  // returned.
  await tab.waitForFunction(() => window.client);
}

/**
 * The credentials are passed as an argument, because the callback runs in the tab and cannot see
 * the test's variables. A failed sign-in rejects here too, with the message that the tests look
 * for.
 */
const signIn = (tab: Page, { email, password }: Account) =>
  tab.evaluate((credentials) => window.client.auth.getState().signIn(credentials), { email, password });
const signOut = (tab: Page) => tab.evaluate(() => window.client.auth.getState().signOut());
/** The name that the service knows the caller by. */
const askName = (tab: Page) => tab.evaluate(async () => (await window.client.api.getMe()).username);
/**
 * A write, used where a request sent as the wrong user would leave a visible trace in that user's
 * account.
 */
const rename = (tab: Page, username: string) =>
  tab.evaluate((name) => window.client.api.updateMe({ username: name }), username);
/**
 * Reads what the tab believes, without asking the service. Compared with askName, it reveals a tab
 * that shows one user and acts as another. It gives undefined when nobody is signed in.
 */
const shownName = (tab: Page) => tab.evaluate(() => window.client.auth.getState().user?.username);
/**
 * Waits 2000 + 100 = 2100 ms, a little longer than a token lives. Time passes for the other tabs
 * too, so waiting in one is enough.
 */
const tokensExpire = (tab: Page) => tab.waitForTimeout(accessTokenMs + 100);

const orderFaults = ({ origin }: RunningService, order: FaultOrder) =>
  clientOfService(origin).orderFaults(order);

/** Signs in as the administrator, who then looks at the account. */
async function lookAt(tab: Page, service: RunningService, account: Account): Promise<void> {
  // The account signs in first just so that its id can be read. The administrator then takes its
  // place in the same tab.
  await signIn(tab, account);
  const userId = await tab.evaluate(() => window.client.auth.getState().user!.id);
  await signIn(tab, administrator);
  const administratorToken = await tab.evaluate(() => window.client.tokens.accessToken()!);
  // The token for the view is taken directly from the running service, not through the
  // administrator's pages.
  const { accessToken } = service.sessions.impersonate(
    service.sessions.callerWith(administratorToken),
    userId,
  );
  await tab.evaluate((token) => {
    const { user } = window.client.auth.getState();
    window.client.impersonation.startImpersonation(token, user!, 60);
  }, accessToken);
  // The reload makes the tab start from what startImpersonation has stored, as it would for a real
  // administrator. The page's memory is lost, hence the new client.
  await tab.reload();
  await clientOf(tab);
}

for (const locks of ['with', 'without']) {
  test(`two tabs that renew their tokens at once stay signed in, ${locks} locks`, async ({
    context,
    service,
  }) => {
    // A page on plain http outside this machine has none.
    if (locks === 'without')
      await context.addInitScript(() => Object.defineProperty(navigator, 'locks', { value: undefined }));
    // The script above has to be added before the tabs are opened, since it affects only pages
    // that load afterwards.
    const alice = await createAccount(service);
    const tabs = [await openTab(context), await openTab(context)];
    await signIn(tabs[0]!, alice);
    // The second tab was opened signed out. Reloading it makes it restore the session from the
    // storage it shares with the first.
    await tabs[1]!.reload();
    await clientOf(tabs[1]!);

    // Both tabs ask at the same moment with expired tokens. The second round shows that what the
    // first renewal left behind can itself be renewed.
    for (let round = 0; round < 2; round++) {
      await tokensExpire(tabs[0]!);
      expect(await Promise.all(tabs.map(askName))).toEqual([alice.username, alice.username]);
    }
    // Restoring the session at start-up is the other moment at which two tabs can renew at once.
    await Promise.all(tabs.map((tab) => tab.reload()));
    await Promise.all(tabs.map(clientOf));
    expect(await Promise.all(tabs.map(shownName))).toEqual([alice.username, alice.username]);
  });
}

test('a tab that hears nothing of the sign-in in another one never acts as the next user', async ({
  context,
  service,
}) => {
  // Silences the messages between tabs, so the forgotten tab has to notice the change of user by
  // itself.
  await context.addInitScript(() => {
    BroadcastChannel.prototype.postMessage = () => {};
  });
  const [alice, bob] = [await createAccount(service), await createAccount(service)];
  const tab = await openTab(context);
  await signIn(tab, alice);
  const forgotten = await openTab(context);
  expect(await shownName(forgotten)).toBe(alice.username);

  await signIn(tab, bob);
  // The forgotten tab's token is older than Bob's sign-in, so after this wait it has expired as
  // well, and the rename cannot go through on it.
  await tokensExpire(tab);
  // The wait is set up before the rename, as the reload may come before the rename is rejected.
  const reloaded = forgotten.waitForEvent('load');
  await expect(rename(forgotten, 'Renamed by Alice')).rejects.toThrow();
  await reloaded;
  await clientOf(forgotten);
  expect(await shownName(forgotten)).toBe(bob.username);

  await tokensExpire(tab);
  // The service still gives Bob's original name, which shows that Alice's rename was not carried
  // out in his account.
  expect(await Promise.all([tab, forgotten].map(askName))).toEqual([bob.username, bob.username]);
});

test('a forgotten sign-in form costs nobody his session', async ({ context, service }) => {
  const alice = await createAccount(service);
  const form = await openTab(context);
  const tab = await openTab(context);
  await signIn(tab, alice);

  // Two ways to fail: a wrong password, then a service that refuses a single login. Neither may
  // touch the session that another tab has begun since the form was opened.
  await expect(signIn(form, { ...alice, password: 'mistyped' })).rejects.toThrow('400');
  await orderFaults(service, { calls: [{ path: '/api/v1/auth/login', times: 1, status: 503 }] });
  await expect(signIn(form, alice)).rejects.toThrow('503');

  await tokensExpire(tab);
  expect(await askName(tab)).toBe(alice.username);
  // A fresh tab has just the shared storage to go by, so it shows that the stored session has
  // survived.
  expect(await shownName(await openTab(context))).toBe(alice.username);
  // The one entry comes from the tab's own sign-in. A second would mean that the form's failures
  // had reset it.
  expect(await tab.evaluate(() => window.client.events)).toEqual(['signing-in']);
});

test('whoever signs in takes the place of the last user in every tab', async ({ context, service }) => {
  const [alice, bob] = [await createAccount(service), await createAccount(service)];
  const tab = await openTab(context);
  const signedOut = await openTab(context);
  await signIn(tab, alice);
  // A tab without a user takes on the new one without a reload being awaited, whereas the tab
  // below, which already has a user, is expected to load anew.
  await expect.poll(() => shownName(signedOut)).toBe(alice.username);

  const next = await openTab(context);
  const reloaded = tab.waitForEvent('load');
  await signIn(next, bob);
  await reloaded;
  await clientOf(tab);
  expect(await shownName(tab)).toBe(bob.username);
  expect(await Promise.all([tab, next].map(askName))).toEqual([bob.username, bob.username]);
});

test('signing out in one tab signs out the others', async ({ context, service }) => {
  const alice = await createAccount(service);
  const tab = await openTab(context);
  await signIn(tab, alice);
  const other = await openTab(context);
  expect(await shownName(other)).toBe(alice.username);
  await signOut(tab);
  await other.waitForFunction(() => !window.client.auth.getState().user);
  // What he has agreed to lose there is cleared here, too.
  expect(await other.evaluate(() => window.client.events)).toEqual(['clear', 'signed-out']);
});

test('a request that outlives its session is not repeated as the next user', async ({ context, service }) => {
  const [alice, bob] = [await createAccount(service), await createAccount(service)];
  const tab = await openTab(context);
  await signIn(tab, alice);

  const release = await holdBack(tab, '**/users/me', 'PATCH');
  // The expectation is attached at once and awaited later, so a rejection in between is already
  // handled.
  const renaming = expect(rename(tab, 'Renamed by Alice')).rejects.toThrow('401');
  await signOut(tab);
  await signIn(tab, bob);
  // Alice's request reaches the service after her session is revoked and while Bob is signed in.
  // Its 401 must go back to the caller instead of leading to a renewal and a repetition with Bob's
  // tokens.
  release();
  await renaming;
  expect(await askName(tab)).toBe(bob.username);
  // The exact list also rules out an 'expired' at the end: the late 401 must not end Bob's
  // session.
  expect(await tab.evaluate(() => window.client.events)).toEqual([
    'signing-in',
    'clear',
    'signed-out',
    'signing-in',
  ]);
});

test('sign-out revokes the session, ends an impersonation and leaves nothing behind', async ({
  context,
  service,
}) => {
  const alice = await createAccount(service);
  const tab = await openTab(context);
  await lookAt(tab, service, alice);
  expect(await shownName(tab)).toBe(alice.username);

  // Has to be read before the sign-out, which removes it from the storage. Sending it again then
  // shows that the service refuses it, and not merely that the tab forgot it.
  const refreshToken = await tab.evaluate(() => window.client.tokens.storedRefreshToken());
  await signOut(tab);
  const refused = await tab.request.post('/api/v1/auth/refresh', { data: { refresh_token: refreshToken } });
  expect(refused.status()).toBe(401);
  // Keys and values are searched together, so a leftover entry is found by a key that contains
  // "token" as well as by a user name such as "User 1".
  expect(await tab.evaluate(() => JSON.stringify([{ ...localStorage }, { ...sessionStorage }]))).not.toMatch(
    /token|User \d/,
  );

  const bob = await createAccount(service);
  await signIn(tab, bob);
  expect(await askName(tab)).toBe(bob.username);
});

test('an administrator’s view of a user ends with the administrator', async ({ context, service }) => {
  const [alice, bob] = [await createAccount(service), await createAccount(service)];
  const tab = await openTab(context);
  await lookAt(tab, service, alice);
  expect(await askName(tab)).toBe(alice.username);

  // Until the service has confirmed the administrator's session, nobody acts as anybody.
  await orderFaults(service, { calls: [{ path: '/api/v1/auth/refresh', times: 100, status: 503 }] });
  await tab.reload();
  // clientOf would wait here for a start-up that cannot finish while the renewal is refused.
  await addClient(tab);
  await expect(askName(tab)).rejects.toThrow(/401|503/);
  await orderFaults(service, { clear: true });
  // No reload is needed: the tab has to complete its start-up by itself once the service answers,
  // and the view of Alice is then back.
  await clientOf(tab);
  expect(await askName(tab)).toBe(alice.username);

  const next = await openTab(context);
  const reloaded = tab.waitForEvent('load');
  await signIn(next, bob);
  await reloaded;
  await clientOf(tab);
  // Both the service and the tab must name Bob. If the view had outlived the administrator's
  // session, requests would still go out as Alice.
  expect(await askName(tab)).toBe(bob.username);
  expect(await shownName(tab)).toBe(bob.username);
});

test('a service that was away while the page loaded is asked again for the session', async ({
  context,
  service,
}) => {
  const alice = await createAccount(service);
  const tab = await openTab(context);
  await signIn(tab, alice);
  await orderFaults(service, { calls: [{ path: '/api/v1/auth/refresh', times: 100, status: 503 }] });
  await tab.goto('/timeline?q=ferry');
  await expect(tab.getByText('Parlevo isn’t answering')).toBeVisible();
  // The test does not reload the tab after this, so the tab itself has to ask again. The address
  // must keep its query.
  await orderFaults(service, { clear: true });
  await expect(tab.getByText(alice.username, { exact: true })).toBeVisible();
  await expect(tab).toHaveURL('/timeline?q=ferry');
});

test('a session that the service ends is no sign-out', async ({ context, service }) => {
  const alice = await createAccount(service);
  const tab = await openTab(context);
  await signIn(tab, alice);
  // The session is ended inside the service, so the tab finds out through the refusal of its next
  // request.
  service.sessions.endAll(await tab.evaluate(() => window.client.auth.getState().user!.id));
  await expect(askName(tab)).rejects.toThrow('401');
  // Without 'clear', the hooks that delete a user's data at a sign-out have not run: he has agreed
  // to lose nothing.
  expect(await tab.evaluate(() => window.client.events)).toEqual(['signing-in', 'expired']);
  expect(await tab.evaluate(() => window.client.auth.getState().authed)).toBe(false);
});
