import type { RouteParams } from '../router/router.ts';

export interface Visit {
  feature: string | null;
  params: RouteParams;
  url: string | null;
}

const nowhere = (): Visit => ({ feature: null, params: {}, url: null });

/** Where the person is and was. A dialog never becomes the place to go back to. */
export function createHistory(isPage: (feature: string) => boolean) {
  let previous = nowhere();
  let current = nowhere();

  return {
    previous: () => previous,
    current: () => current,
    /** Back leads there from now on, or nowhere. */
    leadBackTo(visit = nowhere()) {
      previous = visit;
    },
    record(feature: string, params: RouteParams): Visit {
      if (current.feature && isPage(current.feature)) previous = current;
      current = { feature: feature.toUpperCase(), params, url: location.pathname };
      return current;
    },
  };
}
