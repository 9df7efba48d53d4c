import { lazyScreen } from '../../app/lazyScreen.tsx';
import type { Plugin } from '../../app/plugin.ts';

export default {
  routes: [
    { path: '/privacy', screen: lazyScreen(() => import('./PrivacyInformationPage.tsx')), signedOut: true },
  ],
} satisfies Plugin;
