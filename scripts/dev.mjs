// Runs the product from its source: a saved change shows at once.
import { serve } from './serve.mjs';

await serve({ config: 'vite.config.ts', page: '/', data: 'data/dev' });
