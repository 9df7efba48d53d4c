/** The entry's key, and the `state` in the query of a route that takes it. */
export const HAND_OVER = 'history-state-service';

/**
 * Hands a screen's state over to the next one, once. The address of the next screen announces it with
 * `?state=history-state-service`, so that nobody finds what was left for somebody else.
 */
export const historyStateService = {
  store(state: unknown, storage: Pick<Storage, 'setItem' | 'removeItem'> = localStorage): void {
    if (typeof state !== 'object' || state === null) return;
    try {
      storage.setItem(HAND_OVER, JSON.stringify(state));
    } catch (error) {
      // The next screen opens all the same. What an earlier one left must not reach it.
      storage.removeItem(HAND_OVER);
      console.error(error);
    }
  },
  get(): unknown {
    const text = localStorage.getItem(HAND_OVER);
    if (!text) return null;
    localStorage.removeItem(HAND_OVER);
    return JSON.parse(text);
  },
};
