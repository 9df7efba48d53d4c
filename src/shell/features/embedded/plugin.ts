import type { Plugin } from '../../core/plugin.ts';
import { followIntents } from './followIntents.ts';
import { saveForWidgets } from './saveForWidgets.ts';

const page = () => import('./WidgetsPage.tsx');

const join = { query: ['role'], hidden: { joinPerIntent: '', autoJoin: false }, page };

export default {
  routes: [
    { name: 'GET_SERVICE', path: '/get-service', hidden: { afterSuccessfulLogin: '' }, page },
    { name: 'PROVIDE_SERVICE', path: '/provide-service/:serviceId?/:password?', query: ['refdata'], page },
    { name: 'JOIN', path: '/join/:joinID*', ...join },
    { name: 'SCHEDULING_JOIN', path: '/scheduling-join/:joinID*', ...join },
    { name: 'SCHEDULING', path: '/scheduling', page },
    { name: 'INSTRUCTIONS', path: '/instructions', page },
    { name: 'TRAINING', path: '/training', page },
    { name: 'PRODUCTS', path: '/products', page },
  ],
  atStart: [followIntents, saveForWidgets],
} satisfies Plugin;
