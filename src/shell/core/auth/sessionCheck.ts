import type { Toast } from '../overlays/toast.ts';
import type { Auth } from './auth.ts';

/** In ms. A confirmed sign-in isn't checked again so soon: a request that is always refused would check without end. */
const TRUST = 60_000;

const ENDED = 'service.connection.toast.sessionExpired';

/**
 * Called for every refused request of a signed-in client: asks once whether the sign-in still holds. If it doesn't, the
 * login page opens, and a toast says why. At the start there is no toast, since nobody has begun anything yet.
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
