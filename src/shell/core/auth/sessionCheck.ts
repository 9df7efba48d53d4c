import type { Auth } from './auth.ts';

/** How long a confirmed sign-in is taken for granted, or a request that is always refused would ask without end. */
const TRUST = 60_000;

/** For every refused request of a signed-in client: asks once whether the sign-in still holds. */
export function createSessionCheck(auth: () => Pick<Auth, 'checkLoginInformation'>): () => void {
  let trustedUntil = 0;
  return () => {
    if (Date.now() < trustedUntil) return;
    void auth()
      .checkLoginInformation()
      .then((outcome) => {
        if (outcome === 'ok') trustedUntil = Date.now() + TRUST;
      });
  };
}
