// The way through the client that everybody takes, in the browser that differs most from Chromium: sound contexts may stay
// silent there, and the recorder writes other files. (Searching Firefox by accessible name takes half a minute: hence CSS.)
import { launch } from 'puppeteer-core';
import { firefoxPath } from '../tools/firefox.mjs';
import { canInstallPrograms } from '../tools/machine.mjs';
import { createAccount, expect, test } from './support/service';

const spokenSeconds = 3;
const microphone = { 'media.navigator.streams.fake': true, 'media.navigator.permission.disabled': true };

// It draws and records without any help from the machine's graphics card.
test.setTimeout(120_000);

test('Firefox signs in, comes back and records', async ({ service }) => {
  const executablePath = firefoxPath();
  // Where ./test could have installed it, its absence is a fault.
  test.skip(!executablePath && !canInstallPrograms(), 'Firefox is not on this machine');
  expect(executablePath, 'the path of Firefox').toBeTruthy();

  const { email, password } = await createAccount(service);
  const firefox = await launch({ browser: 'firefox', executablePath, extraPrefsFirefox: microphone });
  try {
    const page = await firefox.newPage();
    page.setDefaultTimeout(40_000);
    const faults: unknown[] = [];
    page.on('pageerror', (error) => faults.push(error));
    await page.goto(`${service.origin}/login`);
    await page.locator('input[type=email]').fill(email);
    await page.locator('input[type=password]').fill(password);
    await page.keyboard.press('Enter');
    await page.locator('nav').wait();
    await page.reload();
    await page.locator(`aside ::-p-text(${email})`).wait();

    await page.locator('[role=dialog] button ::-p-text(Add it later in Settings)').click();
    // While a dialog leaves, it keeps presses from the page.
    await page.waitForSelector('.pv-overlay', { hidden: true });
    await page.locator('button[aria-label="Start recording"]').click();
    await page.locator('[role=dialog] button ::-p-text(Continue to record)').click();
    await page.locator(`.pv-live-bar__clock ::-p-text(0:0${spokenSeconds})`).wait();
    await page.locator('button[aria-label="Stop recording"]').click();
    await page.locator('::-p-text(Saved to timeline)').wait();
    expect(faults).toEqual([]);
  } finally {
    await firefox.close();
  }
});
