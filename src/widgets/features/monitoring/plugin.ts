import { lazyScreen } from '../../app/lazyScreen.tsx';
import type { Plugin } from '../../app/plugin.ts';

export default {
  routes: [{ path: '/monitoring', screen: lazyScreen(() => import('./MonitoringPage.tsx')) }],
} satisfies Plugin;
