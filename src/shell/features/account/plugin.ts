import { lazyPart } from '../../../ui/lazyPart.tsx';
import { goTo } from '../../core/catalogue/routes.ts';
import type { Plugin } from '../../core/plugin.ts';

export default {
  routes: [
    {
      name: 'login',
      path: '/login',
      page: () => import('./Login.tsx'),
      // Glasses have no keyboard to sign in with.
      enter: ({ platform }) => !platform.vuzix || goTo('GET_SERVICE'),
    },
    {
      name: 'RESET_PASSWORD',
      path: '/reset/:token?',
      hidden: { email: '' },
      page: () => import('./ResetPassword.tsx'),
    },
    {
      name: 'QR_CODE_SCANNER',
      path: '/qr-code-scanner',
      page: () => import('./scanning/QrCodeScanner.tsx'),
      isFrameless: true,
      ownsBack: true,
    },
  ],
  dialogs: {
    ACCOUNT_SETTINGS: lazyPart(() => import('./profile/Profile.tsx')),
    LANGUAGE_SELECTION: lazyPart(() => import('./language/LanguageSelection.tsx')),
  },
} satisfies Plugin;
