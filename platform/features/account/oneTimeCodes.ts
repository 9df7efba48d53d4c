import { digest, newToken } from '../../core/people/secrets.ts';
import { steadyNow } from '../../core/time.ts';

/** Secrets that let their holder act for a user, once and for a short time. A new one replaces the user's last. */
export function createOneTimeCodes(lifetime: number, now = steadyNow) {
  const issued = new Map<string, { code: string; expires: number }>();

  return {
    issue(user: string, time = lifetime): string {
      const code = newToken();
      issued.set(user, { code: digest(code), expires: now() + time });
      return code;
    },
    /** The user whom the code stands for; from then on it is worthless. */
    redeem(code: string): string | undefined {
      for (const [user, entry] of issued) {
        if (entry.code !== digest(code)) continue;
        issued.delete(user);
        return entry.expires > now() ? user : undefined;
      }
      return undefined;
    },
    revoke(user: string) {
      issued.delete(user);
    },
  };
}
