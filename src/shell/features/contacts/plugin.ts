/*
 * Contributes the contacts route and one dialog that the names CONTACTS and INVITE share; page and
 * dialog both sit behind dynamic imports.
 */
import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';

const ContactsDialog = lazyPart(() => import('./ContactsDialog.tsx'));

export default {
  dialogs: { CONTACTS: ContactsDialog, INVITE: ContactsDialog },
  routes: [
    {
      name: 'contacts',
      path: '/contacts',
      hidden: { selectMode: false, selectType: '', afterSuccessfulLogin: '' },
      page: () => import('./Contacts.tsx'),
    },
  ],
} satisfies Plugin;
