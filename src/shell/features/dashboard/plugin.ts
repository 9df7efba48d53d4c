import type { Plugin } from '../../core/plugin.ts';

export default {
  routes: [{ name: 'DASHBOARD', path: '/', page: () => import('./Dashboard.tsx'), hasFirstTexts: true }],
} satisfies Plugin;
