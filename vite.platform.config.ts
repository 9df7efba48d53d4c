import { defineConfig } from 'vite';

import { programs } from './scripts/build/programs.ts';

export default defineConfig({
  plugins: [programs()],
  publicDir: false,
  build: {
    ssr: 'platform/main.ts',
    outDir: 'dist/platform',
    target: 'node20',
  },
});
