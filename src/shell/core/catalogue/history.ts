import type { RouteParams, Visit } from '../shell.ts';

const nowhere = (): Visit => ({ feature: null, params: {}, url: null });

/** Where the person is and was. A dialog never becomes the place to go back to. */
export function createHistory(isPage: (feature: string) => boolean) {
  let previous = nowhere();
  let current = nowhere();

  return {
    previous: () => previous,
    current: () => current,
    record(feature: string, params: RouteParams): Visit {
      if (current.feature && isPage(current.feature)) previous = current;
      current = { feature: feature.toUpperCase(), params, url: location.pathname };
      return current;
    },
  };
}
