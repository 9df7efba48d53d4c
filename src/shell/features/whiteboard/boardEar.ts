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

/** Outside a call the whiteboard's code comes with the first board that somebody opens; in a call it is there before. */
export function createBoardEar(shell: Shell) {
  const { broadcasts, callControl, dialogs, logger, router, service, toast } = shell;
  const life = new AbortController();
  let isLoading = false;

  const listen = <Name extends Start>(name: Name) =>
    broadcasts.on(
      name,
      async (content) => {
        if (isLoading) return;
        isLoading = true;
        const page = router.current.get();
        let isLate = false;
        try {
          service(await codeWithLine(shell, loadBoard, { onRetry: () => (isLate = true) }));
          life.abort();
          const isElsewhere = router.current.get() !== page || dialogs.isOpen();
          if (!isLate || !isElsewhere || callControl.getCallID()) broadcasts.send(name, content);
        } catch (error) {
          logger.error(error);
          toast.show({ text: 'general.label.error', type: 'error' });
        }
        isLoading = false;
      },
      life,
    );
  STARTS.forEach(listen);

  /** The whiteboard is there, and hears by itself. */
  return { stop: () => life.abort() };
}
