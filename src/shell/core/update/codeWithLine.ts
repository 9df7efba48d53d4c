import type { Shell } from '../shell.ts';

/** In ms. Later the person no longer expects it to open. */
const LONGEST_WISH = 60_000;

/** Fetches code that somebody waits for. Without a line it tries again until there is one, or `patience` is over. */
export function codeWithLine<Code>(
  { http, socket }: Pick<Shell, 'http' | 'socket'>,
  load: () => Promise<Code>,
  patience = LONGEST_WISH,
): Promise<Code> {
  const end = Date.now() + patience;
  return http.insist(load, { isFinal: () => socket.connected || Date.now() > end });
}
