import type { Plugin } from '../../core/plugin.ts';
import { goTo } from '../../core/routes.ts';

export default {
  routes: [
    {
      name: 'ADMIN',
      path: '/admin',
      page: () => import('./Admin.tsx'),
      isFrameless: true,
      enter: ({ auth }) => auth.hasAdminPrivileges() || goTo('login'),
    },
  ],
} satisfies Plugin;
