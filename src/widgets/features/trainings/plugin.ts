import { lazyScreen } from '../../app/lazyScreen.tsx';
import type { Plugin } from '../../app/plugin.ts';

export default {
  routes: [
    { path: '/training/run/:id', prefix: true, screen: lazyScreen(() => import('./run/TrainingRun.tsx')) },
  ],
} satisfies Plugin;
