import type { Server } from 'node:http';
import type { Socket } from 'node:net';

/** Can cut all clients off as a broken line would, so that their return can be tried. */
export function watchNetwork(server: Server) {
  const lines = new Set<Socket>();
  let isCut = false;
  server.on('connection', (line: Socket) => {
    if (isCut) return line.destroy();
    lines.add(line);
    line.on('close', () => lines.delete(line));
  });
  return {
    cut() {
      isCut = true;
      for (const line of lines) line.destroy();
    },
    restore() {
      isCut = false;
    },
  };
}
