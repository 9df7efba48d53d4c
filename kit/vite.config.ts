import { fileURLToPath } from 'node:url';

import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

import { icons } from '../scripts/build/icons.ts';

/** Every icon there is: the product's own font is cut to what it uses when it is built. */
const wholeIconFont: Plugin = {
  name: 'whole-icon-font',
  apply: 'serve',
  transformIndexHtml: () => [
    { tag: 'link', attrs: { rel: 'stylesheet', href: '/node_modules/material-icons/iconfont/filled.css' } },
  ],
};

/** The kit's page stands beside the product's pages and talks to a running local platform. */
export default defineConfig(() => {
  const platform = process.env.PLATFORM ?? 'http://127.0.0.1:8080';
  return {
    root: fileURLToPath(new URL('..', import.meta.url)),
    plugins: [react(), wholeIconFont, icons()],
    cacheDir: 'node_modules/.vite-kit',
    // Found at the start: what is met later reloads the page.
    optimizeDeps: { entries: ['kit/main.tsx', 'kit/samples/*.tsx', 'components/**/*.html'] },
    server: { host: '127.0.0.1', proxy: { '/api': platform, '/auth': platform } },
    build: {
      outDir: 'dist/kit',
      target: 'es2022',
      chunkSizeWarningLimit: 800,
      rolldownOptions: { input: ['kit/index.html', 'components/3rdParty/pdfjs/web/viewer.html'] },
    },
  };
});
