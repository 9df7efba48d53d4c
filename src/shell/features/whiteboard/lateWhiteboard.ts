import { loadCode } from '../../../shared/loadCode.ts';
import type { Shell } from '../../core/shell.ts';
import { codeWithLine } from '../../core/update/codeWithLine.ts';

const STARTS = [
  'callControl:START:whiteboard',
  'callControl:START:whiteboard:empty',
  'callControl:START:whiteboard:url',
] as const;

type Start = (typeof STARTS)[number];

const loadBoard = async () => {
  const [{ createWhiteboard }] = await Promise.all([
    loadCode(() => import('./whiteboard.ts')),
    loadCode(() => import('./dialog/showBoard.ts')),
  ]);
  return createWhiteboard;
};

/**
 * Loads the whiteboard's code with the first board that somebody opens outside a call. In a call the code is there
 * before.
 */
export function createLateWhiteboard(shell: Shell) {
  const { broadcasts, callControl, dialogs, logger, router, service, toast } = shell;
  const life = new AbortController();
  /** Starts the latest board that somebody wants, while the code is on its way. */
  let start: (() => void) | undefined;

  const listen = <Name extends Start>(name: Name) =>
    broadcasts.on(
      name,
      async (content) => {
        const isLoading = start !== undefined;
        const page = router.current.get();
        const below = dialogs.open.get();
        start = () => {
          const hasNewDialog = dialogs.open.get().some((dialog) => !below.includes(dialog));
          const isElsewhere = hasNewDialog || router.current.get() !== page || callControl.isCallUnderWay();
          if (!isElsewhere) broadcasts.send(name, content);
        };
        if (isLoading) return;
        try {
          service(await codeWithLine(shell, loadBoard));
          life.abort();
          start();
        } catch (error) {
          logger.error(error);
          toast.show({ text: 'general.label.error', type: 'error' });
        }
        start = undefined;
      },
      life,
    );
  STARTS.forEach(listen);

  /** Has to be called when the whiteboard itself is loaded, and follows these events. */
  return { stop: () => life.abort() };
}
