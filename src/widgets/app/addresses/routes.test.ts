/*
 * Checks how findRoute weighs a route's role against the account's: a different role is refused,
 * an unknown one passes, and a route without a role ignores it. Nobody is signed out and no
 * feature is asked for, so only the role decides.
 */
import { expect, test } from 'vitest';

import { lazyScreen } from '../screen/lazyScreen.tsx';
import { findRoute } from './routes.ts';

const screen = lazyScreen(async () => ({ default: () => null }));
const table = [
  { path: '/list', screen },
  { path: '/list/edit/:id', prefix: true as const, screen, role: 'expert' },
];

test.each([
  ['/list/edit/7', 'expert', 'screen'],
  ['/list/edit/7', 'technician', 'not-authorized'],
  // The server didn't tell: it decides what it stores.
  ['/list/edit/7', undefined, 'screen'],
  ['/list', 'technician', 'screen'],
])('%s for an account as %s: %s', (address, role, page) => {
  const features = { enabled: {}, optional: {} };
  expect(findRoute(table, address, { isLoggedIn: true, features, role }).page).toBe(page);
});
