import type { Line } from '../../../shared/line.ts';
import type { Socket } from '../server/socket.ts';

/** Acts when this client is back in its call, and once more when it was away for so long that it had to join anew. */
export function onBackInCall(
  { line, socket }: { line: Pick<Line, 'onBack'>; socket: Pick<Socket, 'on'> },
  act: () => void,
  options?: { signal: AbortSignal },
): void {
  line.onBack(act, options);
  socket.on('callControl:callJoined', act, options);
}
