import { lazyScreen } from '../../app/lazyScreen.tsx';
import type { Plugin } from '../../app/plugin.ts';

export default {
  routes: [
    { path: '/contentmanagement', screen: lazyScreen(() => import('./ContentManagementList.tsx')) },
    {
      path: '/contentmanagement/detail',
      screen: lazyScreen(() => import('./editor/ContentManagementDetail.tsx')),
    },
  ],
} satisfies Plugin;
