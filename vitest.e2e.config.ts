import { defineConfig } from 'vitest/config';

import { documentTexts } from './scripts/build/documentTexts.ts';

const browserRuns = { environment: 'node', testTimeout: 240_000, hookTimeout: 120_000 } as const;

export default defineConfig({
  test: {
    // Each file starts browsers with cameras of their own: more at once would measure the machine, not the product.
    maxWorkers: 2,
    projects: [
      {
        // Some compare with what the platform writes.
        plugins: [documentTexts()],
        test: { name: 'people', include: ['e2e/**/*.test.ts'], ...browserRuns },
      },
      { test: { name: 'size', include: ['e2e/size.ts'], ...browserRuns } },
      { test: { name: 'bench', include: ['e2e/benchmarks/*.ts'], ...browserRuns, testTimeout: 300_000 } },
    ],
  },
});
