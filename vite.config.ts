import path from 'node:path';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { firstFrame } from './tools/firstFrame.mjs';
import { startFile } from './tools/startFile.mjs';

/** Where `npm run dev` finds the API, the sockets and the object store: the local service. */
const service = `http://localhost:${process.env.PARLEVO_PORT ?? 8787}`;

export default defineConfig({
  plugins: [react(), firstFrame()],
  envPrefix: 'PARLEVO_BUILD_',
  build: {
    manifest: true,
    target: 'es2022',
    rolldownOptions: { output: { codeSplitting: startFile(path.resolve('src/main.tsx')) } },
    // A Chinese font's slices are fetched when a page shows their characters; written into the sheet, all would come.
    assetsInlineLimit: (file) => (/\.woff2?$/.test(file) ? false : undefined),
  },
  server: {
    watch: { ignored: ['**/speech-models/**'] },
    proxy: {
      '/api': { target: service, ws: true },
      '/objects': service,
      '/files': service,
      '/outbox': service,
      '/wechat': service,
    },
  },
});
