import { defineConfig } from 'vite';

export default defineConfig({
  publicDir: false,
  build: {
    ssr: 'platform/main.ts',
    outDir: 'dist/platform',
    target: 'node20',
  },
});
