// Serves the client's sources in front of a service, so that a test can use single modules of it in a real tab.
import { rm } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { createServer } from 'vite';

export interface SourceServer {
  origin: string;
  close(): Promise<void>;
}

export async function serveSources(serviceOrigin: string): Promise<SourceServer> {
  // Of its own: another development server may be replacing the usual one.
  const cacheDir = `node_modules/.vite-e2e-${process.pid}`;
  const server = await createServer({
    logLevel: 'error',
    cacheDir,
    server: {
      port: 20_000 + Math.floor(Math.random() * 20_000),
      // Sources that change during a test must not reload its tabs.
      hmr: false,
      watch: null,
      proxy: {
        '/api': { target: serviceOrigin, ws: true },
        '/objects': serviceOrigin,
        '/files': serviceOrigin,
      },
    },
  });
  await server.listen();
  return {
    origin: server.resolvedUrls!.local[0]!.replace(/\/$/, ''),
    async close() {
      await server.close();
      await rm(cacheDir, { recursive: true, force: true });
    },
  };
}

/** The tab's window has the module under this name, once its session is restored. */
export async function importInTab(tab: Page, file: string, name: keyof Window & string): Promise<void> {
  await tab.addScriptTag({
    type: 'module',
    content: `
      import { sessionRestored } from '/e2e/support/inTab.ts';
      import * as imported from '${file}';
      await sessionRestored();
      window.${name} = imported;`,
  });
  await tab.waitForFunction((known) => window[known], name);
}
