/*
 * Lists the shell's pages with their addresses, the code each one loads and the condition for
 * entering it, and answers whether a visitor may open one. A page's component is imported when
 * `page` is called, so listing a route loads nothing, except for the error page, which is bundled
 * in. `mayEnter` first applies the rule for administrators and then the route's own `enter`. Its
 * answers have the form that a router's guard gives: open, refuse or lead elsewhere.
 */
import type { ComponentType } from 'react';

import ErrorPage from '../frame/status/ErrorPage.tsx';
import type { Auth } from './auth/auth.ts';
import type { CallControl } from './call/callControl.ts';
import type { Platform } from './platform.ts';
import type { RoutePattern, Transition } from './router/router.ts';

/**
 * Only what the rules ask about a person and the device, so a caller need not supply the whole
 * services.
 */
interface Visitor {
  auth: Pick<Auth, 'isAdmin' | 'hasAdminPrivileges'>;
  callControl: Pick<CallControl, 'getCallID'>;
  platform: Pick<Platform, 'vuzix'>;
}

type Answer = true | false | Transition;

export interface Route extends RoutePattern {
  /** Loaded when the page first opens. */
  page(): Promise<{ default: ComponentType }>;
  /** Stands alone, without the shell's frame around it. */
  isFrameless?: true;
  /**
   * A route without it is open to whoever passes the rule for administrators in `mayEnter`.
   */
  enter?(visitor: Visitor): Answer;
}

const goTo = (name: string): Transition => ({ name, params: {} });

/**
 * Several routes share this one function and so the same component; which of them is open has to
 * be told from the transition.
 */
const widgetsPage = () => import('../features/embedded/WidgetsPage.tsx');

/**
 * Shared by the two join routes, which differ in name and path only. A value in `hidden` is what a
 * page gets when a move or a reload doesn't bring one.
 */
const join = {
  page: widgetsPage,
  query: ['role'],
  hidden: { joinPerIntent: '', autoJoin: false },
};

/** Every page of the shell. A state's name is the id of its feature, whose rules say who may open it. */
export const routes: Route[] = [
  { name: 'DASHBOARD', path: '/', page: () => import('../features/dashboard/Dashboard.tsx') },
  {
    name: 'login',
    path: '/login',
    page: () => import('../features/account/Login.tsx'),
    // Glasses have no keyboard to sign in with.
    enter: ({ platform }) => !platform.vuzix || goTo('GET_SERVICE'),
  },
  {
    name: 'RESET_PASSWORD',
    path: '/reset/:token?',
    hidden: { email: '' },
    page: () => import('../features/account/ResetPassword.tsx'),
  },
  {
    name: 'QR_CODE_SCANNER',
    path: '/qr-code-scanner',
    page: () => import('../features/account/QrCodeScanner.tsx'),
    isFrameless: true,
  },
  {
    name: 'ADMIN',
    path: '/admin',
    page: () => import('../features/admin/Admin.tsx'),
    isFrameless: true,
    enter: ({ auth }) => auth.hasAdminPrivileges() || goTo('login'),
  },
  {
    name: 'conference',
    path: '/conference',
    hidden: { multipointPartnerJoined: '' },
    page: () => import('../features/call/Conference.tsx'),
    isFrameless: true,
    // The page is frameless, so administrators get past the general rule and have to be sent away
    // here. For others a missing call refuses the move with false, which keeps the present page
    // instead of leading to another.
    enter: ({ auth, callControl }) => (auth.isAdmin() ? goTo('ADMIN') : callControl.getCallID() !== ''),
  },
  {
    name: 'contacts',
    path: '/contacts',
    hidden: { selectMode: false, selectType: '', afterSuccessfulLogin: '' },
    page: () => import('../features/contacts/Contacts.tsx'),
  },
  {
    name: 'GET_SERVICE',
    path: '/get-service',
    page: widgetsPage,
    hidden: { afterSuccessfulLogin: '' },
  },
  {
    name: 'PROVIDE_SERVICE',
    path: '/provide-service/:serviceId?/:password?',
    query: ['refdata'],
    page: widgetsPage,
  },
  { ...join, name: 'JOIN', path: '/join/:joinID*' },
  { ...join, name: 'SCHEDULING_JOIN', path: '/scheduling-join/:joinID*' },
  { name: 'SCHEDULING', path: '/scheduling', page: widgetsPage },
  { name: 'INSTRUCTIONS', path: '/instructions', page: widgetsPage },
  { name: 'TRAINING', path: '/training', page: widgetsPage },
  { name: 'PRODUCTS', path: '/products', page: widgetsPage },
  {
    name: 'BROWSER_NOT_SUPPORTED',
    path: '/browser-not-supported',
    page: () => import('../frame/status/BrowserNotSupported.tsx'),
  },
  {
    name: 'PERMISSIONS_NOT_GRANTED',
    path: '/permissions-not-granted',
    page: () => import('../frame/status/PermissionsNotGranted.tsx'),
  },
  {
    name: 'OTHER_INSTANCE_LOGGED_IN',
    path: '/other-instance-logged-in',
    page: () => import('../frame/status/OtherInstanceLoggedIn.tsx'),
  },
  {
    name: 'UPDATE_REQUIRED',
    path: '/update-required',
    page: () => import('../frame/status/UpdateRequired.tsx'),
  },
  {
    name: 'ERROR',
    path: '/error',
    hidden: { error: '' },
    // At hand even when nothing can be loaded.
    page: async () => ({ default: ErrorPage }),
    isFrameless: true,
  },
];

/** Administrators have a page of their own and see none inside the frame. */
export function mayEnter({ name }: Transition, visitor: Visitor): Answer {
  const route = routes.find((route) => route.name === name);
  // An administrator who asks for "contacts" is led to ADMIN. The guard is then asked about ADMIN,
  // which is frameless and passes this line; were it framed, it would lead to itself over and
  // over.
  if (!route?.isFrameless && visitor.auth.isAdmin()) return goTo('ADMIN');
  // Only a missing rule may become true. With `||` in place of `??`, a rule that answers false
  // would let the visitor in.
  return route?.enter?.(visitor) ?? true;
}
