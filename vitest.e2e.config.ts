import { defineConfig } from 'vitest/config';

import { documentTexts } from './scripts/build/documentTexts.ts';

const browserRuns = {
  environment: 'node',
  testTimeout: 240_000,
  hookTimeout: 120_000,
  // As patient as the driver of the browsers: a busy machine may need more than a second to draw an answer.
  expect: { poll: { timeout: 30_000 } },
} as const;
/** The runs use the platform's source, too. */
const plugins = [documentTexts()];

export default defineConfig({
  test: {
    // Each file starts browsers with cameras of their own: more at once would measure the machine, not the product.
    maxWorkers: 2,
    projects: [
      { plugins, test: { name: 'people', include: ['e2e/**/*.test.ts'], ...browserRuns } },
      { plugins, test: { name: 'size', include: ['e2e/size.ts'], ...browserRuns } },
      { plugins, test: { name: 'pictures', include: ['e2e/pictures/pictures.ts'], ...browserRuns } },
      {
        plugins,
        test: { name: 'bench', include: ['e2e/benchmarks/*.ts'], ...browserRuns, testTimeout: 300_000 },
      },
    ],
  },
});
