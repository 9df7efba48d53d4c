import { steadyNow } from '../time.ts';

/** Strangers make up as many keys as they like. */
const MOST_KEPT = 100_000;

/** Counts wrong passwords a key (an e-mail, a caller) and blocks it for a while after too many. */
export function createAttempts({ allowed = 5, blockFor = 120_000, now = steadyNow } = {}) {
  const failures = new Map<string, { count: number; until: number }>();
  const current = (key: string) => {
    const entry = failures.get(key);
    return entry && entry.until > now() ? entry : undefined;
  };
  return {
    /** Whole seconds until the key may try again; 0 when it may now. */
    blockTime(key: string) {
      const entry = current(key);
      return entry && entry.count >= allowed ? Math.ceil((entry.until - now()) / 1000) : 0;
    },
    failed(key: string) {
      // The oldest stand first, so that a failure costs the same however many there are.
      for (const [old, { until }] of failures) {
        if (until > now() && failures.size < MOST_KEPT) break;
        failures.delete(old);
      }
      const count = (current(key)?.count ?? 0) + 1;
      failures.delete(key);
      failures.set(key, { count, until: now() + blockFor });
    },
    succeeded(key: string) {
      failures.delete(key);
    },
    block(key: string, time: number) {
      failures.set(key, { count: allowed, until: now() + time });
    },
  };
}
