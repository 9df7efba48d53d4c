import type { Platform } from './platform.ts';

const questions = new Set<() => boolean>();

/** Whether something would be lost with the page, or with the sign-in. */
export const isAtWork = (): boolean => [...questions].some((mayLose) => mayLose());

/** Makes the browser ask before the page is reloaded or closed, while `mayLose` says that something would be lost. */
export function askBeforeReload(
  { desktopApp }: Pick<Platform, 'desktopApp'>,
  mayLose: () => boolean,
  signal?: AbortSignal,
): void {
  questions.add(mayLose);
  signal?.addEventListener('abort', () => questions.delete(mayLose));
  // The desktop program shows no such question: its window would just not close.
  if (desktopApp) return;
  addEventListener('beforeunload', (event) => mayLose() && event.preventDefault(), { signal });
}
