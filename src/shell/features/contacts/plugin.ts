import type { Plugin } from '../../core/plugin.ts';

export default {
  routes: [
    {
      name: 'contacts',
      path: '/contacts',
      hidden: { selectMode: false, selectType: '', afterSuccessfulLogin: '' },
      page: () => import('./Contacts.tsx'),
    },
  ],
} satisfies Plugin;
