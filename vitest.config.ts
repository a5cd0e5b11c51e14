import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { chromiumLaunch } from './tools/chromium.mjs';

/** Tests wait for what happens. On a machine with much else to do it may take its time; only a fault takes longer. */
const patience = {
  testTimeout: 300_000,
  hookTimeout: 300_000,
  expect: { poll: { timeout: 120_000 } },
};

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'node',
          include: ['src/**/*.test.ts', 'service/**/*.test.ts', 'tools/**/*.test.ts'],
          exclude: ['**/*.browser.test.*'],
          environment: 'node',
          ...patience,
        },
      },
      {
        plugins: [react()],
        // Found while the first test runs, a dependency would reload the page under the others.
        optimizeDeps: {
          entries: ['src/**/*.browser.test.{ts,tsx}', 'src/main.tsx'],
          include: ['vitest-browser-react'],
        },
        test: {
          name: 'browser',
          include: ['src/**/*.browser.test.{ts,tsx}'],
          ...patience,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: chromiumLaunch,
              // Whoever grants one refuses all others.
              contextOptions: { permissions: ['microphone', 'screen-wake-lock'] },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
    ],
  },
});
