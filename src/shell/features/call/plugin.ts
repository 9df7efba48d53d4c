import { goTo } from '../../core/catalogue/routes.ts';
import type { Plugin } from '../../core/plugin.ts';

export default {
  routes: [
    {
      name: 'conference',
      path: '/conference',
      hidden: { multipointPartnerJoined: '' },
      page: () => import('./Conference.tsx'),
      isFrameless: true,
      enter: ({ auth, callControl }) => (auth.isAdmin() ? goTo('ADMIN') : callControl.getCallID() !== ''),
    },
  ],
} satisfies Plugin;
