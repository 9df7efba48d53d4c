import { lazyScreen } from '../../app/lazyScreen.tsx';
import type { Plugin } from '../../app/plugin.ts';

export default {
  routes: [{ path: '/connectiontest', screen: lazyScreen(() => import('./ConnectionTest.tsx')) }],
} satisfies Plugin;
