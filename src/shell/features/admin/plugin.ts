import { goTo } from '../../core/catalogue/routes.ts';
import type { Plugin } from '../../core/plugin.ts';

export default {
  routes: [
    {
      name: 'ADMIN',
      path: '/admin',
      query: ['view'],
      page: () => import('./Admin.tsx'),
      isFrameless: true,
      enter: ({ auth }) => auth.hasAdminPrivileges() || goTo('login'),
    },
  ],
} satisfies Plugin;
