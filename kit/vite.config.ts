import { fileURLToPath } from 'node:url';

import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

const platform = process.env.PLATFORM ?? 'http://127.0.0.1:8080';

/** The kit's page stands beside the product's pages and talks to a running local platform. */
export default defineConfig({
  root: fileURLToPath(new URL('..', import.meta.url)),
  plugins: [react()],
  cacheDir: 'node_modules/.vite-kit',
  server: { host: '127.0.0.1', proxy: { '/api': platform, '/auth': platform } },
});
