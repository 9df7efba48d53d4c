import type { Plugin } from '../../app/plugin.ts';
import { lazyScreen, withProps } from '../../app/screen/lazyScreen.tsx';

const dashboard = lazyScreen(() => import('./dashboard/TrainingDashboard.tsx'));
const editor = {
  screen: lazyScreen(() => import('./editor/TrainingEditor.tsx')),
  authFeatures: ['TRAINING_CARE'],
};

export default {
  routes: [
    {
      path: '/training',
      screen: withProps(dashboard, {
        authorization: { read: [], write: ['TRAINING_CARE'] },
        featureRoles: { trainee: 'TRAINING', trainer: 'TRAINING_CARE' },
      }),
    },
    { path: '/training/create', ...editor },
    { path: '/training/edit/:id', prefix: true, ...editor },
    { path: '/training/run/:id', prefix: true, screen: lazyScreen(() => import('./run/TrainingRun.tsx')) },
  ],
} satisfies Plugin;
