// What only a development build says: React's warnings, and whatever else a page writes to the console.
import { pagePaths, routes } from '../src/core/routes';
import { skinIds } from '../src/core/ui/skinIds';
import { changeLook, faintWords, skinLooks } from './support/look';
import { expect, test } from './support/sample';

/** Between the arrival of a page's code and its first question to the service. */
const longestPauseInLoadingMs = 300;

test('no page has anything to complain about, each in another skin', async ({
  page,
  context,
  service,
  sample,
}) => {
  const { userId, moments, conference, shares } = sample;
  service.database.prepare('UPDATE users SET is_administrator = 1 WHERE id = ?').run(userId);
  // These two have nothing to show to whoever is signed in.
  const { login, authCallback: _passedThrough, ...others } = pagePaths;
  // The spread brings in the remaining pages, and those that need an id or a slug are then
  // overwritten with real ones. A new page of that kind needs its own entry, or its plain path
  // from `pagePaths` is visited.
  const addresses: Record<keyof typeof others, string> = {
    ...others,
    moment: routes.moment(moments.partnerMeeting),
    conference: routes.conference(conference.slug),
    conferenceSession: routes.conferenceSession(conference.slug, conference.liveSessionId),
    conferenceManage: routes.conferenceManage(conference.slug),
    conferenceSessionEdit: routes.conferenceSessionEdit(conference.slug, conference.liveSessionId),
    share: routes.share(shares.valid),
  };

  const complaints: string[] = [];
  let skin: string = skinIds[0];
  // Address and skin are read when the complaint arrives, so each one names the page and skin of
  // that moment.
  const complain = (text: string) => complaints.push(`${new URL(page.url()).pathname} in ${skin}: ${text}`);
  page.on('pageerror', (error) => complain(String(error)));
  page.on('console', (message) => message.type() === 'error' && complain(message.text()));

  // A page counts as complete after more than 300 ms without a request starting or finishing. If
  // the last one ended at 1000, a look at 1250 is too early and one at 1350 passes.
  let lastRequestAt = 0;
  const noteRequest = () => (lastRequestAt = Date.now());
  page.on('request', noteRequest).on('requestfinished', noteRequest);
  const pageIsComplete = () =>
    expect
      .poll(() => Date.now() - lastRequestAt, { intervals: [100] })
      .toBeGreaterThan(longestPauseInLoadingMs);

  // The sign-in page has to be visited before signing in. Its complaints are checked in the first
  // round of the loop.
  await page.goto(login);
  await pageIsComplete();
  await sample.signIn(context);
  await page.goto(routes.home);
  for (const [index, address] of Object.values(addresses).entries()) {
    // The skins take turns: if there were four, the address with index 5 would get the skin with
    // index 1.
    skin = skinIds[index % skinIds.length]!;
    await page.evaluate(
      async ([path, skinId]) => {
        // A module is evaluated once per address, so this import reaches the store that the
        // running page uses.
        const store = '/src/skins/skinStore.ts';
        const { useSkinStore } = await import(/* @vite-ignore */ store);
        useSkinStore.getState().setSkin(skinId);
        // As a link would, without loading the client anew.
        history.pushState(null, '', path);
        // `pushState` fires no event of its own; without this one the client wouldn't notice the
        // new address.
        dispatchEvent(new PopStateEvent('popstate'));
      },
      [address, skin] as const,
    );
    await expect(page.locator('html')).toHaveAttribute('data-skin', skin);
    await pageIsComplete();
    expect(complaints).toEqual([]);
  }
});

test('whatever a skin draws behind the page, its words can be read', async ({ page, context, sample }) => {
  await sample.signIn(context);
  for (const [address, words, width, height] of [
    [routes.timeline, 'Live from the ridge', 1440, 900],
    [routes.moment(sample.moments.workshop), 'Original recording', 390, 844],
  ] as const) {
    await page.setViewportSize({ width, height });
    await page.goto(address);
    await expect(page.getByText(words).first()).toBeVisible();
    for (const look of skinLooks) {
      await changeLook(page, look);
      // A soft expectation lets the loop go on, so one run lists all the looks with faint words.
      expect.soft(await faintWords(page), `${Object.values(look).join(' ')}, ${width} px`).toEqual([]);
    }
  }
});
