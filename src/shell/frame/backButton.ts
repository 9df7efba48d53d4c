import { answerBack } from '../core/router/back.ts';
import type { Shell } from '../core/shell.ts';

const SECOND_PRESS_TIME = 3000;

type Needs = Pick<Shell, 'callControl' | 'dialogs' | 'host' | 'logger' | 'rcMessenger' | 'router' | 'toast'>;

/**
 * The phone's own button closes what lies above the page, and goes back inside an embedded screen. It never moves
 * between pages: pressed twice, it leaves the app.
 */
export function followBackButton(shell: Needs, signal: AbortSignal): void {
  const { host, logger, router, toast } = shell;
  let firstPress = -Infinity;

  const press = (event?: unknown) => {
    if (event instanceof Event) {
      event.preventDefault();
      event.stopPropagation();
    }
    if (answerBack(shell) || router.screens.back()) return;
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
