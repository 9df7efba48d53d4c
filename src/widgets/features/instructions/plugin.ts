import type { Plugin } from '../../app/plugin.ts';
import { lazyScreen } from '../../app/screen/lazyScreen.tsx';

const editor = lazyScreen(() => import('./editor/InstructionEditor.tsx'));

export default {
  routes: [
    { path: '/instructions', screen: lazyScreen(() => import('./list/InstructionList.tsx')) },
    { path: '/instructions/create', screen: editor },
    { path: '/instructions/edit/:id', prefix: true, screen: editor },
    {
      path: '/instructions/run/:id',
      prefix: true,
      screen: lazyScreen(() => import('./run/InstructionRun.tsx')),
    },
  ],
} satisfies Plugin;
