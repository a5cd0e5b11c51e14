import { defineConfig } from '@playwright/test';
import { pageLaunch } from './tools/chromium.mjs';

export default defineConfig({
  testDir: 'e2e',
  globalSetup: './e2e/support/buildOnce.ts',
  fullyParallel: true,
  workers: 6,
  // A machine under load may miss a time-out once; a real fault fails twice.
  retries: 1,
  // Tests wait for what happens. On a machine with much else to do it may take its time; only a fault takes longer.
  timeout: 120_000,
  expect: { timeout: 20_000 },
  reporter: [['list']],
  use: {
    browserName: 'chromium',
    locale: 'en-GB',
    timezoneId: 'Europe/Madrid',
    // Without a graphics processor, moving pictures take most of the machine. The tests of what moves ask for motion.
    contextOptions: { reducedMotion: 'reduce' },
    // Recording every test would take a good part of the machine.
    trace: 'on-first-retry',
    launchOptions: pageLaunch,
  },
});
