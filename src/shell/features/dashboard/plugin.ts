import type { Plugin } from '../../core/plugin.ts';
import Dashboard from './Dashboard.tsx';

export default {
  // Most visits begin with it: fetched by itself, it would wait for all that the page does meanwhile.
  routes: [{ name: 'DASHBOARD', path: '/', page: async () => ({ default: Dashboard }), hasFirstTexts: true }],
} satisfies Plugin;
