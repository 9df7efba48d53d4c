import { fileURLToPath } from 'node:url';

import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

import { fromSource } from '../scripts/build/fromSource.ts';
import { icons } from '../scripts/build/icons.ts';
import { textFont } from '../scripts/build/textFont.ts';

const pages = ['kit/index.html', 'components/3rdParty/pdfjs/web/viewer.html'];

/** The kit's page stands beside the product's pages and talks to a running local platform. */
export default defineConfig({
  root: fileURLToPath(new URL('..', import.meta.url)),
  plugins: [react(), fromSource(pages), icons(['src', 'kit']), textFont()],
  cacheDir: 'node_modules/.vite-kit',
  build: {
    outDir: 'dist/kit',
    target: 'es2022',
    chunkSizeWarningLimit: 800,
    rolldownOptions: { input: pages },
  },
});
