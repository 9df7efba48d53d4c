import { lazyScreen } from '../../app/lazyScreen.tsx';
import type { Plugin } from '../../app/plugin.ts';

const editor = lazyScreen(() => import('./editor/ScheduledCallEditor.tsx'));

export default {
  routes: [
    { path: '/scheduling', screen: lazyScreen(() => import('./agenda/SchedulingAgenda.tsx')) },
    { path: '/scheduling/create', screen: editor },
    { path: '/scheduling/edit/:id', prefix: true, screen: editor },
  ],
} satisfies Plugin;
