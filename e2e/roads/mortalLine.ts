import type { WebSocketRoute } from 'playwright-core';

import type { StandIn } from '../hosts/standIn.ts';

/** Somebody's line to the server, which can die without a word: neither end is told, and the next line works again. */
export function mortalLine() {
  let kill = () => {};
  const standIn: StandIn = (context) =>
    context.routeWebSocket(/socket\.io/, (page: WebSocketRoute) => {
      const server = page.connectToServer();
      let isDead = false;
      kill = () => (isDead = true);
      page.onMessage((message) => isDead || server.send(message));
      server.onMessage((message) => isDead || page.send(message));
      page.onClose((code, reason) => isDead || server.close({ code, reason }));
      server.onClose((code, reason) => isDead || page.close({ code, reason }));
    });
  return { standIn, die: () => kill() };
}
