import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  plugins: [react()],
  test: {
    environment: 'node',
    // Loading a whole app takes long on a busy machine.
    testTimeout: 30_000,
    include: ['src/**/*.test.{ts,tsx}', '{platform,scripts}/**/*.test.ts'],
  },
});
