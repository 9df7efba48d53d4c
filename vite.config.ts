import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

import { drawings } from './scripts/drawings.mjs';
import { icons } from './scripts/icons.mjs';
import { licenses } from './scripts/licenses.mjs';
import { offlineCache } from './scripts/offlineCache.mjs';
import { pdfFiles } from './scripts/pdfFiles.mjs';
import { phonePage } from './scripts/phonePage.mjs';

export default defineConfig({
  plugins: [react(), icons(), drawings(), pdfFiles(), licenses(), phonePage(), offlineCache()],
  build: {
    outDir: 'dist/pages',
    target: 'es2022',
    // The PDF page is large by nature, and nobody else loads it.
    chunkSizeWarningLimit: 800,
    rolldownOptions: {
      input: ['index.html', 'widgets/index.html', 'components/3rdParty/pdfjs/web/viewer.html'],
    },
  },
});
