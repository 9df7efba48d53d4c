import { lazyScreen } from '../../app/lazyScreen.tsx';
import type { Plugin } from '../../app/plugin.ts';

const editor = {
  screen: lazyScreen(() => import('./editor/TrainingEditor.tsx')),
  authFeatures: ['TRAINING_CARE'],
};

export default {
  routes: [
    { path: '/training/create', ...editor },
    { path: '/training/edit/:id', prefix: true, ...editor },
    { path: '/training/run/:id', prefix: true, screen: lazyScreen(() => import('./run/TrainingRun.tsx')) },
  ],
} satisfies Plugin;
