import type { ComponentType } from 'react';

import type { FeatureList } from '../../../protocol/bridge.ts';
import { matchPath, type PathParams } from '../../../shared/patterns/pathPattern.ts';
import type { LazyScreen } from '../screen/lazyScreen.tsx';
import { isFeatureEnabled } from '../user/userSlice.ts';

/** What every screen gets from the address. */
export interface ScreenProps {
  params: PathParams;
  query: URLSearchParams;
}

/** A screen and its address. The first route that fits an address opens. */
export interface Route {
  path: string;
  /** `path` need only fit the beginning. */
  prefix?: true;
  /** `lazyScreen(() => import('…'))`, so that its code loads on first use. Inside `Themed` it may use the control kit. */
  screen: ComponentType<ScreenProps> | LazyScreen<ScreenProps>;
  /** Open to people without a sign-in too. */
  signedOut?: true;
  /** The user's team needs one of these features. */
  authFeatures?: string[];
  /**
   * The role that the page needs. It is closed to everybody else, also to people who were at work there before their
   * role was changed.
   */
  role?: string;
  /** Dark whatever the person chose. */
  alwaysDark?: true;
}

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
  { isLoggedIn, features, role }: { isLoggedIn: boolean; features: FeatureList; role?: string },
): Found {
  const [path = '', query] = address.split('?', 2);
  for (const route of table) {
    const params = matchPath(route.path, path, { prefix: route.prefix });
    if (!params) continue;
    if (!isLoggedIn && !route.signedOut) break;
    const hasFeature = !route.authFeatures || route.authFeatures.some((id) => isFeatureEnabled(features, id));
    const hasRole = !route.role || !role || role === route.role;
    if (!hasFeature || !hasRole) return { page: 'not-authorized' };
    return { page: 'screen', route, props: { params, query: new URLSearchParams(query) } };
  }
  if (!isLoggedIn) return { page: 'signed-out' };
  return { page: path === '/notauthorized' ? 'not-authorized' : 'not-found' };
}
