import type { Plugin } from '../../app/plugin.ts';
import { lazyScreen } from '../../app/screen/lazyScreen.tsx';

const editor = lazyScreen(() => import('./editor/ScheduledCallEditor.tsx'));

export default {
  routes: [
    { path: '/scheduling', screen: lazyScreen(() => import('./agenda/SchedulingAgenda.tsx')) },
    { path: '/scheduling/create', screen: editor },
    { path: '/scheduling/edit/:id', prefix: true, screen: editor },
  ],
} satisfies Plugin;
