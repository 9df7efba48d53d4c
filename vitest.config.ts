import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';

import { documentTexts } from './scripts/build/documentTexts.ts';
import { programs } from './scripts/build/programs.ts';
import { wholeTexts } from './scripts/build/wholeTexts.ts';

// From version 25 on, Node has a localStorage of its own: an empty one, which would hide that of the tests' pages.
const withoutStorage = process.allowedNodeEnvironmentFlags.has('--webstorage') ? ['--no-webstorage'] : [];

export default defineConfig({
  plugins: [react(), documentTexts(), programs(), wholeTexts()],
  test: {
    environment: 'node',
    setupFiles: 'scripts/testSetup.mjs',
    execArgv: withoutStorage,
    // Loading a whole app takes long on a busy machine.
    testTimeout: 30_000,
    hookTimeout: 30_000,
    include: ['src/**/*.test.{ts,tsx}', '{platform,scripts}/**/*.test.{ts,mjs}'],
  },
});
