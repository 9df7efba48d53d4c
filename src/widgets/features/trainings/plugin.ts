import type { Plugin } from '../../app/plugin.ts';
import { lazyScreen, withProps } from '../../app/screen/lazyScreen.tsx';

const dashboard = lazyScreen(() => import('./dashboard/TrainingDashboard.tsx'));
const editor = lazyScreen(() => import('./editor/TrainingEditor.tsx'));

export default {
  routes: [
    {
      path: '/training',
      screen: withProps(dashboard, {
        authorization: { read: [], write: ['TRAINING_CARE'] },
        featureRoles: { trainee: 'TRAINING', trainer: 'TRAINING_CARE' },
      }),
    },
    // Open to every expert, too.
    { path: '/training/create', screen: editor },
    { path: '/training/edit/:id', prefix: true, screen: editor, authFeatures: ['TRAINING_CARE'] },
    { path: '/training/run/:id', prefix: true, screen: lazyScreen(() => import('./run/TrainingRun.tsx')) },
  ],
} satisfies Plugin;
