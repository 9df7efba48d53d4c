import { lazyScreen } from '../../app/lazyScreen.tsx';
import type { Plugin } from '../../app/plugin.ts';

export default {
  routes: [
    { path: '/instructions', screen: lazyScreen(() => import('./list/InstructionList.tsx')) },
    { path: '/instructions/run/:id', screen: lazyScreen(() => import('./run/InstructionRun.tsx')) },
  ],
} satisfies Plugin;
