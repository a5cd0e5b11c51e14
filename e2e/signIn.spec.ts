// Every way into Parlevo, and what the page says when one fails. Invite codes have a file of their own.
import type { Page } from '@playwright/test';
import { clientOf } from '../service/testing';
import { accessibilityFaults } from './support/look';
import { accessTokenOf, createAccount, expect, test, type Account } from './support/service';

const phoneScreen = { width: 390, height: 844 };

async function openSignIn(page: Page, language = 'en'): Promise<void> {
  await page.addInitScript((code) => localStorage.setItem('parlevo.lang', code), language);
  await page.goto('/login');
}

async function fillIn(page: Page, { email, password }: Account): Promise<void> {
  await page.getByLabel('Email').fill(email);
  await page.getByLabel('Password').fill(password);
  await page.keyboard.press('Enter');
}

/** Whoever is signed in stands in the sidebar. */
function userIn(page: Page, name: string) {
  return page.getByRole('complementary').getByText(name, { exact: true });
}

test('greets a newcomer, and whoever was here before as such', async ({ page, service }) => {
  await page.goto('/');
  await expect(page.getByRole('heading', { name: 'Welcome to Parlevo' })).toBeVisible();
  await expect(page.getByText('Recording, transcript and minutes, all in one pass.')).toBeVisible();
  await page.getByRole('button', { name: 'Create account' }).click();
  await expect(page.getByRole('heading', { name: 'Create your account' })).toBeVisible();
  await page.getByRole('button', { name: 'Back to sign-in' }).click();

  const account = await createAccount(service);
  await fillIn(page, account);
  await expect(userIn(page, account.username)).toBeVisible();
  await page.evaluate(() => localStorage.removeItem('parlevo.refresh_token'));
  await page.goto('/login');
  await expect(page.getByRole('heading', { name: 'Welcome back' })).toBeVisible();
});

test('a link leads where it points once its reader has signed in, but not the next user', async ({
  page,
  service,
}) => {
  const [reader, other] = [await createAccount(service), await createAccount(service)];
  await page.goto('/timeline?q=budget');
  await fillIn(page, reader);
  await expect(page).toHaveURL('/timeline?q=budget');

  // His session ends in the middle of something.
  const token = await accessTokenOf(service, reader);
  const changed = { currentPassword: reader.password, newPassword: 'a new password' };
  await clientOf(service.origin).call('POST /auth/password/change', changed, token);
  await expect(page).toHaveURL('/login');
  await fillIn(page, other);
  await expect(page).toHaveURL('/');

  await page.getByRole('button', { name: 'Add it later in Settings' }).click();
  await page.goto('/settings');
  await page.getByRole('main').getByRole('button', { name: 'Sign out' }).click();
  await fillIn(page, other);
  await expect(page).toHaveURL('/');
});

test('with a code by SMS, in Chinese, on a phone, and with all that moves', async ({ page, service }) => {
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  const { codeSentTo } = clientOf(service.origin);
  await page.setViewportSize(phoneScreen);
  await openSignIn(page, 'zh');
  await page.getByRole('button', { name: '获取验证码' }).click();
  await expect(page.getByText('请先输入手机号')).toBeVisible();

  await page.getByLabel('手机号').pressSequentially('1391111');
  await page.getByRole('button', { name: '获取验证码' }).click();
  await expect(page.getByText('请输入 11 位中国大陆手机号')).toBeVisible();

  // No digit of a number from elsewhere is lost, or it would be another one.
  await page.getByLabel('手机号').fill('');
  await page.getByLabel('手机号').pressSequentially('+33 6 12 34 56 78');
  await expect(page.getByLabel('手机号')).toHaveValue('+33612345678');
  await expect(page.getByLabel('手机号')).toHaveAccessibleDescription('请输入 11 位中国大陆手机号');

  await page.getByLabel('手机号').fill('');
  await page.getByLabel('手机号').pressSequentially('+86 139-1111 2222');
  await page.getByRole('button', { name: '获取验证码' }).click();
  await expect(page.getByText('验证码已发送')).toBeVisible();
  await expect(page.getByRole('button', { name: /秒后重发/ })).toBeDisabled();
  await expect(page.getByLabel('验证码')).toBeFocused();

  const code = await codeSentTo('13911112222');
  const wrongCode = code === '111111' ? '222222' : '111111';
  await page.getByLabel('验证码').fill(wrongCode);
  await page.getByRole('button', { name: '登录', exact: true }).click();
  await expect(page.getByRole('alert')).toContainText('验证码不正确');
  await expect(page.getByLabel('手机号')).toHaveValue('13911112222');
  await expect(page.getByLabel('验证码')).toHaveValue(wrongCode);
  expect(await accessibilityFaults(page)).toEqual([]);

  await page.getByLabel('验证码').fill(code);
  await page.getByLabel('验证码').press('Enter');
  await expect(page).toHaveURL('/');
  await expect(page.getByRole('navigation')).toBeVisible();
});

test('by registering; the session then outlives a reload and is there in other tabs', async ({
  page,
  context,
  service,
}) => {
  const { codeSentTo } = clientOf(service.origin);
  await openSignIn(page);
  await page.getByRole('button', { name: 'Create account' }).click();
  expect(await accessibilityFaults(page)).toEqual([]);

  await page.getByLabel('Email').fill('first@example.com');
  await page.getByRole('button', { name: 'Send code' }).click();
  await expect(page.getByText('Verification code sent')).toBeVisible();
  // The code was sent to another address than the one that now stands there.
  const earlierCode = await codeSentTo('first@example.com');
  await page.getByLabel('Verification code').fill(earlierCode);
  await page.getByLabel('Email').fill('mara@example.com');
  await expect(page.getByLabel('Verification code')).toHaveValue('');
  await page.getByLabel('Verification code').fill(earlierCode);
  await page.getByLabel('Username').fill('Mara Lindqvist');
  const password = page.getByLabel('Password');
  // A password manager's may be longer than the service takes: cut off, it would be another one.
  await password.fill('0123456789'.repeat(8));
  await page.getByRole('button', { name: 'Create and sign in' }).click();
  await expect(password).toHaveJSProperty('validationMessage', 'Use 72 characters at most');
  await password.fill('a long password');
  await page.getByRole('button', { name: 'Create and sign in' }).click();
  await expect(page.getByRole('alert')).toContainText('no longer valid');

  // Who looked for the code in another app finds that the phone has loaded the page again.
  await page.reload();
  await page.getByRole('button', { name: 'Create account' }).click();
  await page.getByLabel('Email').fill('first@example.com');
  await page.getByLabel('Verification code').fill(earlierCode);
  await page.getByLabel('Username').fill('Mara Lindqvist');
  await password.fill('a long password');
  await page.getByRole('button', { name: 'Create and sign in' }).click();
  await expect(userIn(page, 'Mara Lindqvist')).toBeVisible();
  await page.reload();
  await expect(userIn(page, 'Mara Lindqvist')).toBeVisible();

  const secondTab = await context.newPage();
  await secondTab.goto('/login');
  await expect(secondTab).toHaveURL('/');
  await expect(userIn(secondTab, 'Mara Lindqvist')).toBeVisible();
});

test('with e-mail and password, after a wrong one and a forgotten one', async ({ page, service }) => {
  const account = await createAccount(service);
  await openSignIn(page, 'fr');
  await page.getByLabel('E-mail').fill(account.email);
  await page.getByLabel('Mot de passe').fill('not it');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toContainText('le mot de passe est incorrect');
  await expect(page.getByLabel('Mot de passe')).toHaveValue('not it');

  await page.getByRole('button', { name: 'Mot de passe oublié ?' }).click();
  await expect(page.getByLabel('E-mail')).toHaveValue(account.email);
  await page.getByRole('button', { name: 'Envoyer le code' }).click();
  await expect(page.getByText('Code envoyé')).toBeVisible();
  await page.getByLabel('Code').fill(await clientOf(service.origin).codeSentTo(account.email));
  await page.getByLabel('Nouveau mot de passe').fill('a new password');
  await page.getByLabel('Nouveau mot de passe').press('Enter');
  await expect(userIn(page, account.email)).toBeVisible();

  await page.evaluate(() => localStorage.removeItem('parlevo.refresh_token'));
  await page.goto('/login');
  await page.getByLabel('E-mail').fill(account.email);
  await page.getByLabel('Mot de passe').fill('a new password');
  await page.keyboard.press('Enter');
  await expect(userIn(page, account.email)).toBeVisible();
});

test('with WeChat, binding a phone the first time', async ({ page, service }) => {
  const { codeSentTo } = clientOf(service.origin);
  async function scanCode() {
    await page.getByRole('button', { name: 'Sign in with WeChat' }).click();
    await page.getByLabel('WeChat name').fill('mei');
    await page.getByRole('button', { name: 'Allow' }).click();
  }
  await openSignIn(page);
  await scanCode();
  await expect(page.getByRole('heading', { name: 'Link your phone number' })).toBeVisible();
  await expect(page).toHaveURL('/login');
  expect(await accessibilityFaults(page)).toEqual([]);

  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page.getByRole('heading', { name: 'Welcome to Parlevo' })).toBeVisible();
  await scanCode();
  await page.getByLabel('Phone').fill('13922223333');
  await page.getByRole('button', { name: 'Send code' }).click();
  await expect(page.getByText('Verification code sent')).toBeVisible();
  await page.getByLabel('Verification code').fill(await codeSentTo('13922223333'));
  await page.getByRole('button', { name: 'Finish linking' }).click();
  await expect(userIn(page, '13922223333')).toBeVisible();

  await page.evaluate(() => localStorage.removeItem('parlevo.refresh_token'));
  await page.goto('/profile');
  await scanCode();
  await expect(userIn(page, '13922223333')).toBeVisible();
  await expect(page).toHaveURL('/profile');
  await page.goBack();
  expect(page.url()).not.toContain('code=');
});

test('with WeChat in the desktop app, through the system’s browser', async ({ page, context, service }) => {
  const { call, codeSentTo } = clientOf(service.origin);
  // The shell's side: it keeps the links that the system hands it, and says when there is one.
  await page.addInitScript(() => {
    const links: string[] = [];
    let notify = () => {};
    Object.assign(window, {
      parlevoDesktop: {
        isDesktopShell: true,
        deepLink: {
          takePending: async () => links.splice(0),
          onPending: (listener: () => void) => ((notify = listener), () => {}),
        },
      },
      openLink: (link: string) => (links.push(link), notify()),
    });
  });
  await openSignIn(page);
  const opened = context.waitForEvent('page');
  await page.getByRole('button', { name: 'Sign in with WeChat' }).click();
  await expect(page.getByText('WeChat authorization opened in your browser')).toBeVisible();

  const browser = await opened;
  const requests = await context.newCDPSession(browser);
  await requests.send('Page.enable');
  const link = new Promise<string>((resolve) => {
    requests.on('Page.frameRequestedNavigation', ({ url }) => {
      if (url.startsWith('parlevo-oauth:')) resolve(url);
    });
  });
  await browser.getByLabel('WeChat name').fill('desktop user');
  await browser.getByRole('button', { name: 'Allow' }).click();
  await expect(browser.getByRole('button', { name: 'Open Parlevo' })).toBeVisible();
  await page.evaluate(
    (link) => (window as unknown as { openLink(link: string): void }).openLink(link),
    await link,
  );

  await expect(page.getByRole('heading', { name: 'Link your phone number' })).toBeVisible();
  await page.getByLabel('Phone').fill('13944445555');
  await call('POST /auth/sms-code', { phone: '13944445555' });
  await page.getByLabel('Verification code').fill(await codeSentTo('13944445555'));
  await page.getByRole('button', { name: 'Finish linking' }).click();
  await expect(userIn(page, '13944445555')).toBeVisible();
});

test('a callback that nobody here asked for signs nobody in', async ({ page }) => {
  const signIns: string[] = [];
  page.on('request', (request) => request.url().includes('/oauth/login') && signIns.push(request.url()));
  await page.goto('/auth/callback?code=stolen&state=guessed');
  await expect(page).toHaveURL('/login');
  await expect(page.getByRole('button', { name: 'Sign in', exact: true })).toBeVisible();
  expect(signIns).toEqual([]);
});

test('too many tries are told, and how long to wait', async ({ page, service }) => {
  const phone = '13966667777';
  /** As another tab of this browser does, until it is told to wait. */
  const callTooOften = (path: string, body: object) =>
    page.evaluate(
      async ([url, data]) => {
        const headers = { 'content-type': 'application/json' };
        const calls = Array.from({ length: 20 }, async () => {
          const { status } = await fetch(url, { method: 'POST', headers, body: data });
          if (status !== 429) throw new Error(`Answered ${status}`);
        });
        await Promise.any(calls);
      },
      [`/api/v1${path}`, JSON.stringify(body)] as const,
    );

  await openSignIn(page);
  await callTooOften('/auth/sms-code', { phone });
  await page.getByRole('button', { name: 'Use phone number' }).click();
  await page.getByLabel('Phone').fill(phone);
  await page.getByRole('button', { name: 'Send code' }).click();
  await expect(page.getByText(/Please wait \d+ seconds/)).toBeVisible();
  await expect(page.getByRole('button', { name: /Resend in \d+s/ })).toBeDisabled();

  await callTooOften('/auth/sms-login', { phone, code: 'wrong' });
  await page.getByLabel('Verification code').fill(await clientOf(service.origin).codeSentTo(phone));
  await page.keyboard.press('Enter');
  // The toast about the code may still be there.
  await expect(page.getByRole('main').getByText(/Please wait \d+ seconds/)).toBeVisible();
});

test('without the service, the page says so in the user’s language and goes on where it was', async ({
  page,
  service,
}) => {
  const account = await createAccount(service);
  const unreachable = /无法|连不上/;
  await page.route('**/api/v1/auth/config', (route) => route.abort());
  await openSignIn(page, 'zh');
  await expect(page.getByRole('alert')).toHaveText(/连不上 Parlevo/);
  await page.unrouteAll();
  await page.getByRole('button', { name: '重试' }).click();

  await page.getByRole('button', { name: '邮箱密码登录' }).click();
  await page.keyboard.type(account.email);
  await page.getByLabel('密码').fill(account.password);
  for (const fail of ['network', 'gateway', 'user'] as const) {
    await page.route(fail === 'user' ? '**/users/me' : '**/auth/login', (route) =>
      fail === 'gateway' ? route.fulfill({ status: 502, body: 'Bad gateway' }) : route.abort(),
    );
    await page.getByRole('button', { name: '登录', exact: true }).click();
    await expect(page.getByRole('alert')).toHaveText(unreachable);
    await expect(page.getByLabel('密码')).toHaveValue(account.password);
    await page.unrouteAll();
  }
  await page.getByRole('button', { name: '登录', exact: true }).click();
  await expect(userIn(page, account.email)).toBeVisible();
});

test('with less motion, the decoration stands still and the page leaves at once', async ({
  page,
  service,
}) => {
  const account = await createAccount(service);
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await openSignIn(page);
  await page.getByLabel('Reveal the memory').waitFor();
  // No quote comes up while somebody types.
  await page.getByLabel('Email').focus();
  const stoodStill = await page.locator('.pv-memory-river').evaluate(async (canvas: HTMLCanvasElement) => {
    const first = canvas.toDataURL();
    for (let frame = 0; frame < 20; frame++) await new Promise(requestAnimationFrame);
    return canvas.toDataURL() === first;
  });
  expect(stoodStill).toBe(true);

  await fillIn(page, account);
  await expect(userIn(page, account.email)).toBeVisible();
});
