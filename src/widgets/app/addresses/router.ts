import { state, type Readable } from '../../../shared/state.ts';
import type { ShellBridge } from '../bridge.ts';

export interface FrameRouter {
  /** The route with its query: "/join/1/2", "/provide?refdata=…". */
  path: Readable<string>;
  /** Somebody has just chosen the screen that shows. Back, a reload or the end of a call only lead back to one. */
  isChosen(): boolean;
  go(path: string): void;
}

const BASE = '/widgets';

/** The frame's route: in the app builds behind the "#" of the start page, in the browser the path below "/widgets". */
export function createFrameRouter({ location, history }: Window, shellBridge: ShellBridge): FrameRouter {
  const inFragment = location.hash.length > 1;
  const path = state(
    inFragment ? location.hash.slice(1) : location.pathname.replace(BASE, '') + location.search,
  );
  let isChosen = false;
  function show(next: string, isWanted = false) {
    isChosen = isWanted;
    // An entry of the frame's own would stay behind when the frame goes, and one press of Back would do nothing.
    history.replaceState(null, '', inFragment ? `#${next}` : BASE + next);
    path.set(next);
  }
  // Back and Forward lead here too.
  shellBridge.on('route', (next) => show(next));
  return {
    path,
    isChosen: () => isChosen,
    go(to) {
      const from = path.get();
      show(to, true);
      // The shell gives each screen an entry in the window's history.
      if (to !== from) shellBridge.send('route:changed', { from, to });
    },
  };
}
