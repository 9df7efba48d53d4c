const FIRST_DELAY = 2500;
const LONGEST_DELAY = 10_000;

/** Plans further attempts. At most one waits, each longer than the one before. */
export function createRetry(again: () => void) {
  let delay = FIRST_DELAY;
  let pending: { timer: ReturnType<typeof setTimeout>; wish: string | undefined } | undefined;

  function cancel(): void {
    clearTimeout(pending?.timer);
    pending = undefined;
  }

  return {
    cancel,
    /** `wish` is what failed: nothing but another wish may be tried before the time. */
    schedule(wish: string | undefined): void {
      cancel();
      const timer = setTimeout(() => {
        pending = undefined;
        again();
      }, delay);
      pending = { timer, wish };
      delay = Math.min(delay * 2, LONGEST_DELAY);
    },
    isPending: (wish: string | undefined) => Boolean(pending && pending.wish === wish),
    succeeded(): void {
      delay = FIRST_DELAY;
    },
  };
}
