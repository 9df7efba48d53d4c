/*
 * Registers the frame's status pages as routes, all of them dead ends. Four are fetched by a
 * dynamic import when their page is asked for, while ErrorPage comes with this module and is
 * wrapped in a promise to fit the same `page` signature.
 */
import type { Plugin } from '../core/plugin.ts';
import ErrorPage from './status/ErrorPage.tsx';

/**
 * `satisfies` checks the routes against Plugin but keeps their own, narrower type.
 */
export default {
  routes: [
    {
      name: 'BROWSER_NOT_SUPPORTED',
      path: '/browser-not-supported',
      page: () => import('./status/BrowserNotSupported.tsx'),
      isDeadEnd: true,
    },
    {
      name: 'PERMISSIONS_NOT_GRANTED',
      path: '/permissions-not-granted',
      page: () => import('./status/PermissionsNotGranted.tsx'),
      isDeadEnd: true,
    },
    {
      name: 'OTHER_INSTANCE_LOGGED_IN',
      path: '/other-instance-logged-in',
      page: () => import('./status/OtherInstanceLoggedIn.tsx'),
      isDeadEnd: true,
    },
    {
      name: 'UPDATE_REQUIRED',
      path: '/update-required',
      page: () => import('./status/UpdateRequired.tsx'),
      isDeadEnd: true,
    },
    {
      name: 'ERROR',
      path: '/error',
      hidden: { error: '' },
      // This page is at hand even when nothing can be loaded.
      page: async () => ({ default: ErrorPage }),
      isFrameless: true,
      isDeadEnd: true,
    },
  ],
} satisfies Plugin;
