import type { Visit } from './history.ts';

type TurnedAway = Visit & { until: number };

const NAME = 'turned-away';

/** How long a page that a guest left to sign in waits for them. */
export const RETURN_TIME = 180_000;

/**
 * The page that a guest was turned away from. It opens with their sign-in, unless they go elsewhere first.
 * It outlasts a reload of this tab: the address of the sign-in doesn't tell it.
 */
export function createTurnedAway() {
  let page = JSON.parse(sessionStorage.getItem(NAME) ?? 'null') as TurnedAway | null;

  const forget = () => {
    page = null;
    sessionStorage.removeItem(NAME);
  };

  return {
    get() {
      if (page && Date.now() >= page.until) forget();
      return page;
    },
    keep(visit: Visit) {
      page = { ...visit, until: Date.now() + RETURN_TIME };
      sessionStorage.setItem(NAME, JSON.stringify(page));
    },
    forget,
  };
}
