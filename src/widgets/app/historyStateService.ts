const KEY = 'history-state-service';

/**
 * Hands a screen's state over to the next one, once. The address of the next screen announces it with
 * `?state=history-state-service`, so that nobody finds what was left for somebody else.
 */
export const historyStateService = {
  store(state: unknown, storage: Pick<Storage, 'setItem' | 'removeItem'> = localStorage): void {
    if (typeof state !== 'object' || state === null) return;
    try {
      storage.setItem(KEY, JSON.stringify(state));
    } catch (error) {
      // The next screen opens all the same. What an earlier one left must not reach it.
      storage.removeItem(KEY);
      console.error(error);
    }
  },
  get(): unknown {
    const text = localStorage.getItem(KEY);
    if (!text) return null;
    localStorage.removeItem(KEY);
    return JSON.parse(text);
  },
};
