import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

import { askAhead } from './scripts/build/askAhead.ts';
import { drawings } from './scripts/build/drawings.ts';
import { firstChunks } from './scripts/build/firstChunks.ts';
import { formerFiles } from './scripts/build/formerFiles.ts';
import { fromSource } from './scripts/build/fromSource.ts';
import { icons } from './scripts/build/icons.ts';
import { licenses } from './scripts/build/licenses.ts';
import { offlineCache } from './scripts/build/offlineCache.ts';
import { ownCopy } from './scripts/build/ownCopy.ts';
import { ownPage } from './scripts/build/ownPage.ts';
import { pdfFiles } from './scripts/build/pdfFiles.ts';
import { phonePage } from './scripts/build/phonePage.ts';
import { textFont } from './scripts/build/textFont.ts';
import { wholeTexts } from './scripts/build/wholeTexts.ts';

const pages = [
  'index.html',
  'widgets/index.html',
  'assets/araudio/index.html',
  'components/3rdParty/pdfjs/web/viewer.html',
  'components/privacy/de.html',
  'components/privacy/en.html',
];

export default defineConfig({
  plugins: [
    react(),
    fromSource(pages),
    icons(),
    textFont(),
    drawings(),
    pdfFiles(),
    licenses(),
    ownPage(),
    phonePage(),
    offlineCache(),
    wholeTexts(),
    ownCopy(),
    firstChunks(),
    askAhead(),
    formerFiles(),
  ],
  build: {
    outDir: 'dist/pages',
    target: 'es2022',
    // Every browser that runs the client preloads modules by itself.
    modulePreload: { polyfill: false },
    // The PDF page is large by nature, and nobody else loads it.
    chunkSizeWarningLimit: 800,
    rolldownOptions: { input: pages },
  },
});
