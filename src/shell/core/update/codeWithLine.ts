import type { Shell } from '../shell.ts';

/** In ms. Later the person is elsewhere in their mind. */
const LONGEST_WISH = 60_000;

/** Fetches code that somebody waits for: what is opened in a lift opens on the way out. */
export function codeWithLine<Code>(
  { http, socket }: Pick<Shell, 'http' | 'socket'>,
  load: () => Promise<Code>,
  patience = LONGEST_WISH,
): Promise<Code> {
  const end = Date.now() + patience;
  return http.insist(load, { isFinal: () => socket.connected || Date.now() > end });
}
