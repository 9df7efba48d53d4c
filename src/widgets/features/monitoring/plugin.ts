import type { Plugin } from '../../app/plugin.ts';
import { lazyScreen } from '../../app/screen/lazyScreen.tsx';

export default {
  routes: [{ path: '/monitoring', screen: lazyScreen(() => import('./MonitoringPage.tsx')) }],
} satisfies Plugin;
