import { goTo } from '../../core/catalogue/routes.ts';
import type { Plugin } from '../../core/plugin.ts';
import { wayBack } from './returning.ts';

export default {
  routes: [
    {
      name: 'conference',
      path: '/conference',
      hidden: { multipointPartnerJoined: '' },
      page: () => import('./Conference.tsx'),
      isFrameless: true,
      ownsBack: true,
      enter: ({ auth, callControl, platform }) =>
        auth.isAdmin() ? goTo('ADMIN') : callControl.getCallID() !== '' || (wayBack(platform) ?? false),
    },
  ],
} satisfies Plugin;
