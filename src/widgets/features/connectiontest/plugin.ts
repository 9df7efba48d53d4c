/*
 * Offers the connection test under its route, through a dynamic import.
 */
import type { Plugin } from '../../app/plugin.ts';
import { lazyScreen } from '../../app/screen/lazyScreen.tsx';

export default {
  routes: [{ path: '/connectiontest', screen: lazyScreen(() => import('./ConnectionTest.tsx')) }],
} satisfies Plugin;
