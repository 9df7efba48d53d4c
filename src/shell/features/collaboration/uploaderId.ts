import type { Auth } from '../../core/auth/auth.ts';

/** The owner of a snapshot or a board: the user's address, or a guest's service number. */
export const uploaderId = (auth: Pick<Auth, 'getCurrentUser' | 'getServiceId' | 'isLoggedIn'>) =>
  (auth.isLoggedIn() && auth.getCurrentUser().email) || auth.getServiceId();
