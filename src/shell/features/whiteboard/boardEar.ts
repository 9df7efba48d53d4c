import { loadCode } from '../../../shared/loadCode.ts';
import type { Shell } from '../../core/shell.ts';

const STARTS = [
  'callControl:START:whiteboard',
  'callControl:START:whiteboard:empty',
  'callControl:START:whiteboard:url',
] as const;

type Start = (typeof STARTS)[number];

/** Outside a call the whiteboard's code comes with the first board that somebody opens; in a call it is there before. */
export function createBoardEar({ broadcasts, logger, service, toast }: Shell) {
  const life = new AbortController();
  let isLoading = false;

  const listen = <Name extends Start>(name: Name) =>
    broadcasts.on(
      name,
      async (content) => {
        if (isLoading) return;
        isLoading = true;
        try {
          const { createWhiteboard } = await loadCode(() => import('./whiteboard.ts'));
          service(createWhiteboard);
          life.abort();
          broadcasts.send(name, content);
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
