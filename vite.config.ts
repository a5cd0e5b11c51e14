import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { firstFrame } from './tools/firstFrame.mjs';

/** Where `npm run dev` finds the API, the sockets and the object store: the local service. */
const service = `http://localhost:${process.env.PARLEVO_PORT ?? 8787}`;

export default defineConfig({
  plugins: [react(), firstFrame()],
  envPrefix: 'PARLEVO_BUILD_',
  build: {
    manifest: true,
    // One stylesheet for every page and skin, so that the first frame is right.
    cssCodeSplit: false,
    target: 'es2022',
  },
  server: {
    proxy: {
      '/api': { target: service, ws: true },
      '/objects': service,
      '/files': service,
      '/outbox': service,
      '/wechat': service,
    },
  },
});
