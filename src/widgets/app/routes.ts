import type { ComponentType } from 'react';

import type { FeatureList } from '../../protocol/bridge.ts';
import { matchPath, type PathParams } from '../../shared/pathPattern.ts';
import { lazyScreen, type LazyScreen } from './lazyScreen.tsx';
import { isFeatureEnabled } from './userSlice.ts';

/** What every screen gets besides the `props` of its route. */
export interface ScreenProps {
  params: PathParams;
  query: URLSearchParams;
}

interface Route {
  path: string;
  /** `path` need only fit the beginning. */
  prefix?: true;
  /** `lazyScreen(() => import('…'))`, so that its code loads on first use. Inside `Themed` it may use the control kit. */
  screen: ComponentType<any> | LazyScreen<any>;
  props?: Record<string, unknown>;
  /** Open to people without a sign-in too. */
  signedOut?: true;
  /** The user's team needs one of these features. */
  authFeatures?: string[];
}

const conference = lazyScreen(() => import('../features/conference/Conference.tsx'));
const remoteService = lazyScreen(() => import('../features/sessions/RemoteService.tsx'));

/** The first route that fits opens. */
export const routes: Route[] = [
  {
    path: '/conference',
    signedOut: true,
    screen: conference,
  },
  {
    path: '/join/:callID?/:inviteID?',
    signedOut: true,
    screen: lazyScreen(() => import('../features/sessions/JoinCall.tsx')),
    props: { prepareConference: conference.preload },
  },
  { path: '/get-service', signedOut: true, screen: remoteService },
  { path: '/provide/:serviceId?/:servicePassword?', screen: remoteService, props: { provide: true } },
];

/** Fetches the code of the screen at `address` before it is known whether, and to whom, it may be shown. */
export function preloadScreen(table: Route[], address: string): void {
  const [path = ''] = address.split('?', 1);
  const route = table.find((route) => matchPath(route.path, path, { prefix: route.prefix }));
  if (route && 'preload' in route.screen) route.screen.preload();
}

export type Found =
  | { page: 'screen'; route: Route; props: ScreenProps }
  | { page: 'not-authorized' }
  | { page: 'not-found' }
  | { page: 'signed-out' };

export function findRoute(
  table: Route[],
  address: string,
  { isLoggedIn, features }: { isLoggedIn: boolean; features: FeatureList },
): Found {
  const [path = '', query] = address.split('?', 2);
  for (const route of table) {
    const params = matchPath(route.path, path, { prefix: route.prefix });
    if (!params) continue;
    if (!isLoggedIn && !route.signedOut) break;
    if (route.authFeatures && !route.authFeatures.some((id) => isFeatureEnabled(features, id))) {
      return { page: 'not-authorized' };
    }
    return { page: 'screen', route, props: { params, query: new URLSearchParams(query) } };
  }
  if (!isLoggedIn) return { page: 'signed-out' };
  return { page: path === '/notauthorized' ? 'not-authorized' : 'not-found' };
}
