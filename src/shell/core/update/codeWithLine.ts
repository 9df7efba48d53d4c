import type { Shell } from '../shell.ts';

/** In ms. Later the person is elsewhere in their mind. */
const LONGEST_WISH = 60_000;

interface Options {
  patience?: number;
  /** It is missing, and waited for. */
  onRetry?(): void;
}

/** Fetches code that somebody waits for: what is opened in a lift opens on the way out. */
export function codeWithLine<Code>(
  { http, socket }: Pick<Shell, 'http' | 'socket'>,
  load: () => Promise<Code>,
  { patience = LONGEST_WISH, onRetry }: Options = {},
): Promise<Code> {
  const end = Date.now() + patience;
  return http.insist(load, { isFinal: () => socket.connected || Date.now() > end, onRetry });
}
