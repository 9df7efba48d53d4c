import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

import { icons } from './scripts/icons.mjs';
import { phonePage } from './scripts/phonePage.mjs';

export default defineConfig({
  plugins: [react(), icons(), phonePage()],
  build: {
    outDir: 'dist/pages',
    target: 'es2022',
    rolldownOptions: { input: ['index.html', 'widgets/index.html'] },
  },
});
