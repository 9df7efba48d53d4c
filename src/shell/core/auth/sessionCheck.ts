import type { Toast } from '../overlays/toast.ts';
import type { Auth } from './auth.ts';

/** How long a confirmed sign-in is taken for granted, or a request that is always refused would ask without end. */
const TRUST = 60_000;

const ENDED = 'service.connection.toast.sessionExpired';

/**
 * For every refused request of a signed-in client: asks once whether the sign-in still holds. Where it doesn't, the login
 * page opens, and a toast says why: not every screen that asked knows more than that it got nothing. At the start none has
 * asked yet.
 */
export function createSessionCheck(
  auth: () => Pick<Auth, 'checkLoginInformation' | 'isLoggedIn'>,
  toast: Pick<Toast, 'current' | 'show'>,
): () => void {
  let trustedUntil = 0;
  let isAsking = false;
  return () => {
    if (isAsking || Date.now() < trustedUntil) return;
    isAsking = true;
    const wasLoggedIn = auth().isLoggedIn();
    void auth()
      .checkLoginInformation()
      .then((outcome) => {
        isAsking = false;
        if (outcome === 'ok') trustedUntil = Date.now() + TRUST;
        const isTold = toast.current.get()?.text === ENDED;
        if (outcome === 'error' && wasLoggedIn && !isTold) toast.show({ text: ENDED, type: 'warn' });
      });
  };
}
