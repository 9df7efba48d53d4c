import { defineConfig } from 'vite';

import { documentTexts } from './scripts/build/documentTexts.ts';
import { programs } from './scripts/build/programs.ts';

export default defineConfig({
  plugins: [documentTexts(), programs()],
  publicDir: false,
  build: {
    ssr: 'platform/main.ts',
    outDir: 'dist/platform',
    target: 'node20',
  },
});
