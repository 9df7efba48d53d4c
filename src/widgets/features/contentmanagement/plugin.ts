import type { Plugin } from '../../app/plugin.ts';
import { lazyScreen } from '../../app/screen/lazyScreen.tsx';

export default {
  routes: [
    { path: '/contentmanagement', screen: lazyScreen(() => import('./ContentManagementList.tsx')) },
    {
      path: '/contentmanagement/detail',
      screen: lazyScreen(() => import('./editor/ContentManagementDetail.tsx')),
    },
  ],
} satisfies Plugin;
