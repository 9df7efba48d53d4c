import type { Auth } from '../../core/auth/auth.ts';

/** Whose a snapshot or a board is: the user's address, or a guest's service number. */
export const uploaderId = (auth: Pick<Auth, 'getCurrentUser' | 'getServiceId' | 'isLoggedIn'>) =>
  (auth.isLoggedIn() && auth.getCurrentUser().email) || auth.getServiceId();
