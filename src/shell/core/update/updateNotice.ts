import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Dialogs } from '../overlays/dialogs.ts';

const PrepareApplication = lazyPart(() => import('./PrepareApplication.tsx'));

/** In ms. What ends sooner needs no notice. */
const DELAY = 1500;

/** Tells that the app is being prepared, while that takes time. */
export function createUpdateNotice(dialogs: Pick<Dialogs, 'show'>) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let finish: (() => void) | null = null;

  function open() {
    clearTimeout(timer);
    if (finish) return;
    const isOver = new Promise<void>((resolve) => {
      finish = resolve;
    });
    // The notice stands above open dialogs, so that nobody loses what they were typing.
    const options = { fullscreen: true, escapeToClose: false, multiple: true, outlastsSignOut: true };
    dialogs.show(PrepareApplication, { isOver }, options).catch(() => {});
  }

  return {
    open,
    schedule() {
      clearTimeout(timer);
      timer = setTimeout(open, DELAY);
    },
    close() {
      clearTimeout(timer);
      finish?.();
      finish = null;
    },
  };
}
