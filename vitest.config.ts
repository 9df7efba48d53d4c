import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';

import { documentTexts } from './scripts/build/documentTexts.ts';
import { programs } from './scripts/build/programs.ts';
import { wholeTexts } from './scripts/build/wholeTexts.ts';

export default defineConfig({
  plugins: [react(), documentTexts(), programs(), wholeTexts()],
  test: {
    environment: 'node',
    setupFiles: 'scripts/testSetup.mjs',
    // Loading a whole app takes long on a busy machine.
    testTimeout: 30_000,
    hookTimeout: 30_000,
    include: ['src/**/*.test.{ts,tsx}', '{platform,scripts}/**/*.test.{ts,mjs}'],
  },
});
