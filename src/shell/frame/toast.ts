import { state } from '../../shared/state.ts';
import type { State } from '../../shared/state.ts';
import type { Logger, Toast, ToastRequest } from '../core/services.ts';

export interface ShownToast extends ToastRequest {
  id: number;
  isFading: boolean;
}

/** The toast service as its own component sees it. */
export interface ToastModel extends Toast {
  current: Pick<State<ShownToast | null>, 'get' | 'watch'>;
  /** Ends the current message now; the next one comes after its fade. */
  fadeOut(): void;
}

const TRANSITION_TIME = 420;
const DEFAULT_DELAY = 3000;

export function createToast({ logger }: { logger: Pick<Logger, 'error'> }): ToastModel {
  const current = state<ShownToast | null>(null);
  let waiting: ShownToast | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let latest = 0;

  const after = (time: number, act: () => void) => {
    clearTimeout(timer);
    timer = setTimeout(act, time);
  };

  const open = (toast: ShownToast | null) => {
    waiting = null;
    clearTimeout(timer);
    current.set(toast);
    const delay = toast?.delay ?? DEFAULT_DELAY;
    if (toast && delay > 0) after(delay + TRANSITION_TIME, fadeOut);
  };

  function fadeOut() {
    const shown = current.get();
    if (!shown || shown.isFading) return;
    current.set({ ...shown, isFading: true });
    after(TRANSITION_TIME, () => open(waiting));
  }

  const hide = (id: number) => {
    if (waiting?.id === id) waiting = null;
    const shown = current.get();
    if (shown?.id === id && !shown.isFading) after(TRANSITION_TIME, fadeOut);
  };

  return {
    current,
    fadeOut,
    show(request) {
      if (!request.text) {
        logger.error(new Date(), 'Toast: No Text Provided.');
        return () => {};
      }
      const toast = { ...request, id: ++latest, isFading: false };
      const shown = current.get();
      if (shown && (shown.isFading || shown.delay !== 0)) {
        waiting = toast;
        fadeOut();
      } else {
        open(toast);
      }
      return () => hide(toast.id);
    },
    hide: () => hide(latest),
  };
}
