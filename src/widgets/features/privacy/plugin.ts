import type { Plugin } from '../../app/plugin.ts';
import { lazyScreen } from '../../app/screen/lazyScreen.tsx';

export default {
  routes: [
    { path: '/privacy', screen: lazyScreen(() => import('./PrivacyInformationPage.tsx')), signedOut: true },
  ],
} satisfies Plugin;
