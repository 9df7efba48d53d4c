import type { Plugin } from '../../core/plugin.ts';
import { followIntents } from './followIntents.ts';
import { forgetCustomer } from './forgetCustomer.ts';
import { saveForWidgets } from './saveForWidgets.ts';

const embedded = { page: () => import('./WidgetsPage.tsx'), hasFirstTexts: true } as const;

const join = { query: ['role'], hidden: { joinPerIntent: '', autoJoin: false }, ...embedded };

export default {
  routes: [
    { name: 'GET_SERVICE', path: '/get-service', hidden: { afterSuccessfulLogin: '' }, ...embedded },
    {
      name: 'PROVIDE_SERVICE',
      path: '/provide-service/:serviceId?/:password?',
      query: ['refdata'],
      ...embedded,
    },
    { name: 'JOIN', path: '/join/:joinID*', ...join },
    { name: 'SCHEDULING_JOIN', path: '/scheduling-join/:joinID*', ...join },
    { name: 'SCHEDULING', path: '/scheduling', ...embedded },
    { name: 'INSTRUCTIONS', path: '/instructions', ...embedded },
    { name: 'TRAINING', path: '/training', ...embedded },
    { name: 'PRODUCTS', path: '/products', ...embedded },
  ],
  atStart: [followIntents, forgetCustomer, saveForWidgets],
} satisfies Plugin;
