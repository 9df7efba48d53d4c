import type { Plugin } from '../../app/plugin.ts';
import { lazyScreen } from '../../app/screen/lazyScreen.tsx';

const editor = { screen: lazyScreen(() => import('./editor/InstructionEditor.tsx')), role: 'expert' };

export default {
  routes: [
    { path: '/instructions', screen: lazyScreen(() => import('./list/InstructionList.tsx')) },
    { path: '/instructions/create', ...editor },
    { path: '/instructions/edit/:id', prefix: true, ...editor },
    {
      path: '/instructions/run/:id',
      prefix: true,
      screen: lazyScreen(() => import('./run/InstructionRun.tsx')),
    },
  ],
} satisfies Plugin;
