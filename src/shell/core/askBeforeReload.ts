import type { Platform } from './platform.ts';

/** While something would be lost with the page, whoever loads it anew or closes it is asked. */
export function askBeforeReload(
  { desktopApp }: Pick<Platform, 'desktopApp'>,
  mayLose: () => boolean,
  signal?: AbortSignal,
): void {
  // The desktop program shows no such question: its window would stay without a word.
  if (desktopApp) return;
  addEventListener('beforeunload', (event) => mayLose() && event.preventDefault(), { signal });
}
