import type { App } from '../app.ts';
import type { Socket } from '../server/socket.ts';

/** Runs `repeat` when this client is back over a new line, and once more when it was away for so long that it had to join anew. */
export function onReturn(
  { app, socket }: { app: Pick<App, 'onEvent'>; socket: Pick<Socket, 'on'> },
  repeat: () => void,
  options?: { signal: AbortSignal },
): void {
  app.onEvent('register', repeat, options);
  socket.on('callControl:callJoined', repeat, options);
}
