import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    environment: 'node',
    include: ['e2e/**/*.test.ts'],
    testTimeout: 90_000,
    hookTimeout: 60_000,
    // Each file starts browsers with cameras of their own: more at once would measure the machine, not the product.
    maxWorkers: 2,
  },
});
