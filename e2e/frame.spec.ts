// The frame around the signed-in app: where its navigation stands, and what happens when a page can't be fetched.
import type { Page } from '@playwright/test';
import { clientOf } from '../service/testing';
import { accessibilityFaults, brokenTexts, colourAt, widerThanWindow } from './support/look';
import { accessTokenOf, administrator, expect, signIn, test } from './support/service';
import { holdBack } from './support/slowNetwork';
import { userIdOf } from './support/talks';

const navigation = (page: Page) => page.getByRole('navigation');
/**
 * The search box is sought within the search landmark, which tells the frame's own search from one
 * that a page may hold.
 */
const topSearch = (page: Page) => page.getByRole('search').getByRole('searchbox');

test('the navigation stands where the width has room for it', async ({ page, account }) => {
  // Three widths, two thresholds. At 1280 both the sidebar, recognised by the email address, and
  // the top search are there; at 1024 the search has gone; at 1023, one pixel less, the sidebar
  // has gone too.
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto('/profile');
  await expect(page.getByText(account.email)).toBeVisible();
  await expect(topSearch(page)).toBeVisible();

  await page.setViewportSize({ width: 1024, height: 800 });
  await expect(page.getByText(account.email)).toBeVisible();
  await expect(topSearch(page)).toBeHidden();

  await page.setViewportSize({ width: 1023, height: 800 });
  await expect(page.getByText(account.email)).toBeHidden();
  await navigation(page).getByRole('link', { name: 'Chat' }).click();
  await expect(page).toHaveURL('/chat');

  // The browser's previous entry is /chat, yet the page's own Back button must lead to the
  // timeline, where a moment belongs.
  await page.goto('/moments/7');
  await expect(navigation(page)).toBeHidden();
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await expect(page).toHaveURL('/timeline');
});

test('in a wide window, the browser’s Back goes through the pages that were visited', async ({
  page,
  account,
}) => {
  await page.goto('/');
  await expect(page.getByText(account.email)).toBeVisible();
  // The second press on 'Chat' must not add another entry to the history: a single step back from
  // there has to reach the timeline.
  for (const name of ['Timeline', 'Chat', 'Chat'])
    await navigation(page).getByRole('link', { name, exact: true }).click();
  await expect(page).toHaveURL('/chat');
  await page.goBack();
  await expect(page).toHaveURL('/timeline');
  await page.goBack();
  await expect(page).toHaveURL('/');
});

test('the search works from other pages, and stands once on the timeline', async ({ page, account }) => {
  for (const text of ['budget', 'two words']) {
    // Each round starts from the home page, because the search before it ended on the timeline,
    // where the top search is hidden.
    await page.goto('/');
    await expect(page.getByText(account.email)).toBeVisible();
    await topSearch(page).fill(text);
    await topSearch(page).press('Enter');
    // The second text checks the encoding: 'two words' must become `two%20words`, not `two+words`.
    await expect(page).toHaveURL(`/timeline?q=${encodeURIComponent(text)}`);
    await expect(topSearch(page)).toBeHidden();
  }
});

test('a new language reaches texts, page and tab at once, and stays', async ({ page, account }) => {
  await page.goto('/');
  await expect(page).toHaveTitle('Record - Parlevo');
  await page.getByText(account.email).click();
  await page.getByRole('combobox', { name: 'Language' }).selectOption('中文');
  await expect(page.locator('html')).toHaveAttribute('lang', 'zh-CN');
  // From here on, elements are found by their Chinese names, since the English ones no longer
  // exist.
  await expect(page.getByRole('combobox', { name: '语言' })).toBeVisible();
  await expect(page).toHaveTitle('记录 - Parlevo');
  // After a reload the language can only come from what was stored.
  await page.reload();
  await expect(page.locator('html')).toHaveAttribute('lang', 'zh-CN');
  await page.getByRole('link', { name: '时间轴' }).click();
  await expect(page).toHaveTitle('时间轴 - Parlevo');
});

test('signing out leads to the sign-in page, not to the product’s presentation', async ({
  page,
  account,
}) => {
  await page.goto('/');
  await page.getByText(account.email).click();
  await page.getByRole('menuitem', { name: 'Sign out' }).click();
  await expect(page).toHaveURL('/login');
});

test('a chosen dark skin colours the window before the stylesheet and the client have arrived', async ({
  page,
}) => {
  // The choice is written by an init script, so it has to be registered before the page is opened.
  await choose(page, { skin: 'cyber', appearance: 'dark' });
  const letGo = await holdBack(page, /\.(css|js)$/);
  // The load event would wait for the very files that are held back, so the test goes on as soon
  // as the navigation is committed.
  await page.goto('/login', { waitUntil: 'commit' });
  // The colour is given as red, green and blue. With stylesheet and scripts held back, only the
  // HTML itself can have set it.
  await expect.poll(() => colourAt(page, 5, 5)).toBe('4 10 8');
  letGo();
  await expect(page.getByRole('heading').first()).toBeVisible();
  // By then the skin has drawn its pattern on it.
  const drawn = (await colourAt(page, 5, 5)).split(' ').map(Number);
  // The pattern makes the exact colour unpredictable, so only the brightest channel is limited: '4
  // 10 8' gives 10, while white would give 255.
  expect(Math.max(...drawn)).toBeLessThan(60);
});

test('a page whose code is slow has its place kept, and nothing moves when it comes', async ({
  page,
  account,
}) => {
  const letGo = await holdBack(page, /\/assets\/MeetingsPage-[^/]*\.js$/);
  await page.goto('/timeline', { waitUntil: 'commit' });
  // The frame has to be there already while only the page inside it is missing.
  await expect(page.getByText(account.email)).toBeVisible();
  await expect(page.locator('.pv-page-skeleton')).toBeVisible();
  letGo();
  await expect(page.locator('.pv-page-skeleton')).toBeHidden();
  // A font that arrives late can still move text, so the measurement waits for the fonts.
  await page.evaluate(() => document.fonts.ready);
  // One is the whole window, so this allows for a fiftieth of it.
  expect(await layoutShift(page)).toBeLessThan(0.02);
});

test('feedback arrives with what the user wrote', async ({ page, account }) => {
  await page.goto('/');
  await expect(page.getByText(account.email)).toBeVisible();
  await page.getByRole('button', { name: 'Feedback' }).click();
  // Sent empty, the form must ask for a description and stay open for the next step.
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Please describe the problem first')).toBeVisible();

  // The blanks around the text are there to be trimmed: the request below is expected without
  // them.
  await page.getByLabel('Details').fill('  The clock is late  ');
  // Waiting starts before the press, or a quick request could be missed.
  const sent = page.waitForRequest('**/feedback');
  await page.getByRole('button', { name: 'Submit' }).click();
  // Further fields in the request are allowed; only these are compared.
  expect((await sent).postDataJSON()).toMatchObject({
    category: 'FEEDBACK_CATEGORY_BUG',
    content: 'The clock is late',
    contact: '',
    page: '/',
  });
  await expect(page.getByText('Got it, thank you!')).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('a page that cannot be fetched reloads once, then says so with an issue id', async ({
  page,
  account,
}) => {
  await page.goto('/');
  await expect(page.getByText(account.email)).toBeVisible();
  // Counting starts after the first page has loaded. The `goto` below makes one load and the
  // client's own attempt the second; a third would mean that it keeps reloading.
  let loads = 0;
  page.on('load', () => (loads += 1));
  // As after a deployment: the file is gone from the server.
  await page.route(/\/assets\/Layout-.*\.js/, (route) =>
    route.continue({ url: new URL('/assets/gone.js', page.url()).href }),
  );
  await page.goto('/timeline');
  await expect(page.getByRole('heading', { name: 'Something went wrong' })).toBeVisible();
  await expect(page.getByRole('button', { name: /^Issue ID [0-9a-f]{8}$/ })).toBeVisible();
  expect(loads).toBe(2);

  // With the file available again, the Reload button must lead out of the error.
  await page.unrouteAll();
  await page.getByRole('button', { name: 'Reload' }).click();
  await expect(page.getByText(account.email)).toBeVisible();
});

test('without a connection, a page that was never opened says so, and comes with the connection', async ({
  page,
  context,
  account,
}) => {
  await page.goto('/');
  await page.getByText(account.email).click();
  // The menu is opened while there is still a connection, so that only the page behind 'Settings'
  // has to be fetched without one.
  await context.setOffline(true);
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await expect(page.getByRole('alert')).toContainText('Parlevo can’t be reached');
  await context.setOffline(false);
  // Nothing is pressed after the connection returns: the page has to try again by itself.
  await expect(page.getByText('Change password')).toBeVisible();
});

test('what could not be read while the service was away comes without a press', async ({
  page,
  account,
  service,
}) => {
  const { orderFaults } = clientOf(service.origin);
  // Fifty refusals are meant to outlast the client's own repeated attempts, so that the service
  // stays away until the orders are cleared.
  const away = (path: string) => ({ path, times: 50, status: 503 }) as const;
  await orderFaults({ calls: [away('/api/v1/moments'), away('/api/v1/auth/config')] });
  await page.goto('/timeline');
  await expect(page.getByText(account.email)).toBeVisible();
  const retry = page.getByRole('button', { name: 'Retry' });
  // The failure must be on display before the service returns; otherwise the later disappearance
  // would prove nothing.
  await expect(retry).toBeVisible();
  await orderFaults({ clear: true });
  // The client chooses the moment of its next attempt, hence the longer wait. The test itself
  // doesn't press Retry.
  await expect(retry).toBeHidden({ timeout: 30_000 });
});

test('whoever is signed in waits for a service that says nothing, and is not asked to sign in', async ({
  page,
  account,
}) => {
  // Requests to the service are held, not refused. No answer is different from being told that one
  // isn't signed in, and must not lead to the sign-in page.
  const letGo = await holdBack(page, '**/api/**');
  await page.goto('/timeline');
  await expect(page.getByText('Parlevo isn’t answering. Still trying…')).toBeVisible();
  expect(await accessibilityFaults(page, '.pv-full-screen-spinner')).toEqual([]);
  letGo();
  await expect(page.getByText(account.email)).toBeVisible();
  await expect(page).toHaveURL('/timeline');
});

test('an administrator whose view of a user runs out is told that he is himself again', async ({
  page,
  service,
  account,
}) => {
  const administratorToken = await accessTokenOf(service, administrator);
  // The view of the user is created directly in the service, then placed in the page's session
  // storage in the form the client reads on loading.
  const { accessToken } = service.sessions.impersonate(
    service.sessions.callerWith(administratorToken),
    userIdOf(service, account),
  );
  // The administrator's own sign-in has to exist underneath, because that is the account to return
  // to.
  await signIn(page, administrator);
  // Session storage belongs to this tab and this origin. It survives the `goto` below, which is
  // when the client finds it.
  await page.evaluate(
    (impersonation) => sessionStorage.setItem('parlevo.impersonation', JSON.stringify(impersonation)),
    {
      accessToken,
      user: { username: account.username },
      administratorId: userIdOf(service, administrator),
      expiresAt: Date.now() + 600_000,
    },
  );
  await page.goto('/timeline');
  await expect(page.getByRole('complementary').getByText(`Viewing as ${account.username}`)).toBeVisible();
  // The stored view still has about ten minutes to run, so it is the expired token that ends it,
  // once the client next turns to the service.
  await clientOf(service.origin).orderFaults({ expireAccessTokens: true });
  await page.getByRole('link', { name: 'Profile' }).click();
  await expect(page.getByText('You are back in your own account')).toBeVisible();
  await expect(page.getByText(administrator.email)).toBeVisible();
});

for (const [skin, appearance] of [
  ['default', 'light'],
  ['ink', 'light'],
  ['ink', 'dark'],
  ['cyber', 'dark'],
] as const) {
  test(`the frame, its menu and its dialog can be used by everyone, in ${skin} ${appearance}`, async ({
    page,
    account,
  }) => {
    await choose(page, { skin, appearance });
    await page.goto('/');
    await expect(page.getByText(account.email)).toBeVisible();
    // Frame, open menu and open dialog are examined one after another, since what is closed can't
    // be judged. The last check repeats the frame at the width of a phone.
    await page.getByRole('button', { name: 'Account menu' }).click();
    await expect(page.getByRole('menu')).toBeVisible();
    expect(await accessibilityFaults(page)).toEqual([]);
    await page.keyboard.press('Escape');
    await expect(page.getByRole('menu')).toBeHidden();

    await page.getByRole('button', { name: 'Feedback' }).click();
    expect(await accessibilityFaults(page)).toEqual([]);
    // The window shrinks while the dialog is open, so its Cancel button must still be reachable in
    // the narrow layout.
    await page.setViewportSize({ width: 390, height: 780 });
    await page.getByRole('button', { name: 'Cancel' }).click();
    await expect(page.getByRole('dialog')).toBeHidden();
    expect(await accessibilityFaults(page)).toEqual([]);
  });
}

test('who asks for less motion gets none', async ({ page, account }) => {
  // Set before the page is opened, so that entrance animations are covered as well.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.goto('/');
  await expect(page.getByText(account.email)).toBeVisible();
  await page.getByRole('link', { name: 'Chat' }).click();
  await page.getByRole('button', { name: 'Feedback' }).click();
  await expect(page.getByRole('dialog')).toBeVisible();
  // Animations of up to 1 ms count as none. An endless one has an infinite end time and is
  // counted; one without an effect gives NaN, which isn't greater than 1, and is left out.
  const moving = () =>
    page.evaluate(
      () =>
        document.getAnimations().filter(({ effect }) => Number(effect?.getComputedTiming().endTime) > 1)
          .length,
    );
  expect(await moving()).toBe(0);
});

test('by keyboard alone: to another page, into the account menu and back', async ({ page, account }) => {
  await page.goto('/');
  await expect(page.getByText(account.email)).toBeVisible();
  await page.keyboard.press('Tab');
  await expect(page.getByRole('button', { name: 'Collapse sidebar' })).toBeFocused();
  // Enter collapses the sidebar and a second Enter brings it back, which works only if the focus
  // stays on the button although the sidebar has changed.
  await page.keyboard.press('Enter');
  await expect(page.getByText(account.email)).toBeHidden();
  await page.keyboard.press('Enter');

  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  await expect(page.getByRole('link', { name: 'Timeline' })).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL('/timeline');
  // After a change of page the focus belongs to the main area. The next Tab then enters the
  // content instead of going through the navigation again.
  await expect(page.getByRole('main', { name: 'Timeline' })).toBeFocused();
  const firstControl = page.getByRole('main').getByRole('link', { name: 'Start recording' });
  // Pressed before the link exists, Tab would land elsewhere.
  await firstControl.waitFor();
  await page.keyboard.press('Tab');
  await expect(firstControl).toBeFocused();

  const trigger = page.getByRole('button', { name: 'Account menu' });
  await trigger.focus();
  // ArrowUp opens the menu at its last entry. Tab closes it, while Escape closes it and returns
  // the focus to the button; the keys that follow depend on that.
  await page.keyboard.press('ArrowUp');
  await expect(page.getByRole('menuitem', { name: 'Sign out' })).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(page.getByRole('menu')).toBeHidden();
  await trigger.focus();
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('Escape');
  await expect(trigger).toBeFocused();
  // The first ArrowDown opens the menu and the second moves on within it, to the entry that leads
  // to the settings.
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL('/settings');
});

test('at four times its size, the page still has most of the window', async ({ page, account: _account }) => {
  // A window of 1280 by 960 at four times the size leaves 320 by 240 CSS pixels.
  await page.setViewportSize({ width: 320, height: 240 });
  for (const path of ['/', '/chat']) {
    await page.goto(path);
    await expect(navigation(page)).toBeInViewport({ ratio: 1 });
    // More than 150 of the 240 pixels must remain for the page, with the navigation still entirely
    // in view.
    expect((await page.getByRole('main').boundingBox())!.height).toBeGreaterThan(150);
    expect(await widerThanWindow(page)).toBe(false);
  }
});

test('with the few colours of the system, one sees where one is and what records', async ({
  page,
  account,
}) => {
  await page.emulateMedia({ forcedColors: 'active' });
  await page.goto('/');
  await expect(page.getByText(account.email)).toBeVisible();
  // Reads the colour 12 px in from the left edge at half the height. A box at x 20, y 100 with a
  // height of 40 is read at (32, 120).
  const colourOf = async (name: string, role: 'link' | 'button') => {
    const { x, y, height } = (await page.getByRole(role, { name, exact: true }).boundingBox())!;
    return colourAt(page, Math.round(x + 12), Math.round(y + height / 2));
  };
  // The first link is that of the open page, the second isn't; the system's colours must still
  // tell them apart.
  expect(await colourOf('Record', 'link')).not.toBe(await colourOf('Timeline', 'link'));
  expect(await colourOf('Start recording', 'button')).not.toBe(await colourAt(page, 640, 4));
});

test.describe('on a touch screen', () => {
  // Playwright refuses `tap` in a context without touch.
  test.use({ hasTouch: true });

  test('a tap opens the account menu and leaves it open', async ({ page, account }) => {
    await page.goto('/');
    await page.getByText(account.email).tap();
    // Longer than a menu takes to close by itself.
    await page.waitForTimeout(400);
    await expect(page.getByRole('menuitem', { name: 'Sign out' })).toBeVisible();
    await page.getByRole('banner').getByText('Record', { exact: true }).tap();
    await expect(page.getByRole('menu')).toBeHidden();
  });

  test.describe('of a phone', () => {
    // Only the viewport changes; the touch screen is inherited from the surrounding group.
    test.use({ viewport: { width: 360, height: 740 } });

    test('the main pages, the settings and the feedback are a tap away', async ({ page, account }) => {
      await page.goto('/');
      await navigation(page).getByRole('link', { name: 'Profile' }).tap();
      await expect(page).toHaveURL('/profile');
      await page.getByRole('button', { name: 'Settings' }).tap();
      await expect(page).toHaveURL('/settings');
      await page.getByRole('button', { name: 'Back', exact: true }).tap();
      await expect(page).toHaveURL('/profile');

      await page.getByRole('button', { name: 'Feedback' }).tap();
      // The form is filled in with the field in focus, and the button to send it must still be
      // completely visible.
      await page.getByLabel('Contact').tap();
      await page.getByLabel('Contact').fill(account.email);
      await expect(page.getByRole('button', { name: 'Submit' })).toBeInViewport({ ratio: 1 });
    });

    for (const path of ['/timeline', '/settings']) {
      test(`the feedback button leaves the last row of ${path} alone`, async ({
        page,
        account: _account,
      }) => {
        await page.goto(path);
        await expect(page.locator('.pv-route-enter')).toBeVisible();
        // Thirty added rows make the page long enough to scroll whatever it holds. The scrolling
        // is instant, because a smooth one could still be moving when the positions are read.
        await page.locator('.pv-route-enter').evaluate((element) => {
          const rows = Array.from({ length: 30 }, (_, index) => `<p class="pv-card">Row ${index + 1}</p>`);
          element.insertAdjacentHTML('beforeend', rows.join(''));
          element.parentElement!.scrollTo({ top: element.scrollHeight, behavior: 'instant' });
        });
        const row = (await page.getByText('Row 30', { exact: true }).boundingBox())!;
        const button = (await page.locator('.pv-feedback-button').boundingBox())!;
        // The last row has to end above the button: a row at y 600 with a height of 40 needs the
        // button at 640 or lower.
        expect(row.y + row.height).toBeLessThanOrEqual(button.y);
      });
    }

    for (const lang of ['fr', 'ko']) {
      test(`texts keep to their line in ${lang}`, async ({ page, account: _account }) => {
        await choose(page, { lang });
        await page.goto('/profile');
        await expect(navigation(page)).toBeVisible();
        expect(await brokenTexts(page, '.pv-bottom-nav span')).toEqual([]);
        expect(await widerThanWindow(page)).toBe(false);
        // Found by its class, because the button's name is translated in these tests.
        await page.locator('.pv-feedback-button').tap();
        await expect(page.getByRole('dialog')).toBeVisible();
        expect(await brokenTexts(page, '.pv-chip')).toEqual([]);
      });
    }
  });
});

/** As if chosen on an earlier visit. */
async function choose(page: Page, choices: { skin?: string; appearance?: string; lang?: string }) {
  // An init script runs in each new document before the page's own scripts, so the client finds
  // the choice on its first look. It also writes it again on every load, which would undo a change
  // made in the page meanwhile.
  await page.addInitScript((chosen) => {
    // `{ skin: 'ink' }` becomes the entry `parlevo.skin` with the value `ink`. Choices that aren't
    // given leave no entry.
    for (const [name, value] of Object.entries(chosen)) localStorage.setItem(`parlevo.${name}`, value);
  }, choices);
}

/** How much has moved by itself since the page was opened: 1 is the whole window. */
function layoutShift(page: Page): Promise<number> {
  return page.evaluate(
    () =>
      new Promise((resolve) => {
        // `buffered` also delivers the shifts from before the observer existed. They are added up:
        // 0.004 and 0.01 give 0.014.
        new PerformanceObserver((list) => {
          const shifts = list.getEntries() as (PerformanceEntry & { value: number })[];
          resolve(shifts.reduce((sum, { value }) => sum + value, 0));
        }).observe({ type: 'layout-shift', buffered: true });
        // Without any shift the observer isn't called, so after half a second the answer is 0. If
        // a sum came first, this later `resolve` has no effect.
        setTimeout(() => resolve(0), 500);
      }),
  );
}

test.describe('in a phone’s browser', () => {
  test.use({ viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true });

  test('the system’s way back closes a sheet instead of leaving the page', async ({
    page,
    account: _account,
  }) => {
    // There is no such gesture here; it reaches the watcher that the page has made last.
    await page.addInitScript(() => {
      // The browser's own class is kept and extended, so a watcher still behaves as usual and
      // merely listens for the made-up gesture as well. This has to happen before the page's
      // scripts create one.
      const Watcher = window.CloseWatcher;
      window.CloseWatcher = class extends Watcher {
        constructor() {
          super();
          // `requestClose` takes the path of a real request to close, including the events the
          // page listens for. With `once`, a watcher reacts to the first gesture only.
          document.addEventListener('gesture-back', () => this.requestClose(), { once: true });
        }
      };
    });
    await page.goto('/timeline');
    await page.getByRole('button', { name: 'Feedback' }).tap();
    await expect(page.getByRole('dialog')).toBeVisible();
    await page.evaluate(() => document.dispatchEvent(new Event('gesture-back')));
    await expect(page.getByRole('dialog')).toBeHidden();
    // The gesture is used up by the sheet; the page underneath must stay where it was.
    await expect(page).toHaveURL('/timeline');
  });
});
