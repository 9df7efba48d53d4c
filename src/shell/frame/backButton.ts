import type { Shell } from '../core/shell.ts';

const SECOND_PRESS_TIME = 3000;

type Needs = Pick<Shell, 'host' | 'logger' | 'toast'>;

/** The phone's own button leaves the app when it is pressed twice; it never moves between pages. */
export function followBackButton({ host, logger, toast }: Needs, signal: AbortSignal): void {
  let firstPress = -Infinity;

  const press = (event?: unknown) => {
    if (event instanceof Event) {
      event.preventDefault();
      event.stopPropagation();
    }
    const now = performance.now();
    if (now - firstPress < SECOND_PRESS_TIME) {
      firstPress = -Infinity;
      quit({ host, logger });
      return;
    }
    firstPress = now;
    toast.show({ text: 'views.shell.label.pressBackbuttonToQuitApp', delay: SECOND_PRESS_TIME });
  };

  host.on('backbutton', press, { signal });
}

export function quit({ host, logger }: Pick<Shell, 'host' | 'logger'>): void {
  try {
    host.quit?.();
  } catch (error) {
    logger.error(new Date(), error);
  }
}
