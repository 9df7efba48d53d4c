import { state, type Readable } from '../../../shared/state.ts';

export interface FrameRouter {
  /** The route with its query: "/join/1/2", "/provide?refdata=…". */
  path: Readable<string>;
  go(path: string): void;
}

const BASE = '/widgets';

/** The frame's route: in the app builds behind the "#" of the start page, in the browser the path below "/widgets". */
export function createFrameRouter({ location, history }: Window = window): FrameRouter {
  const inFragment = location.hash.length > 1;
  const path = state(
    inFragment ? location.hash.slice(1) : location.pathname.replace(BASE, '') + location.search,
  );
  return {
    path,
    go(next) {
      // An entry of its own would make one press of Back do nothing in the shell.
      history.replaceState(null, '', inFragment ? `#${next}` : BASE + next);
      path.set(next);
    },
  };
}
