import type { WebSocketRoute } from 'playwright-core';

import { pause } from '../../src/shared/pause.ts';
import type { StandIn } from '../hosts/standIn.ts';

type Message = string | Buffer;

/** The driver's own sockets ask for `URL.parse`, which older Safari lacks: they have it while they are made. */
function lendParse() {
  window.WebSocket = new Proxy(window.WebSocket, {
    construct(original, args) {
      const isLent = !('parse' in URL);
      if (isLent) Object.assign(URL, { parse: (address: string) => new URL(address) });
      try {
        return Reflect.construct(original, args);
      } finally {
        if (isLent) Reflect.deleteProperty(URL, 'parse');
      }
    },
  });
}

/**
 * One person's own line to the server, for any story: give its `standIn` to `arrive`. It can be slow, be cut while
 * messages are under way, and go dead without a word, when both ends still believe in it.
 */
export function mortalLine() {
  let delay = 0;
  let hasSignal = true;
  let kill = () => {};
  let close = () => {};

  /** One way: messages arrive late, in order, and only while the line lives. */
  function way(isAlive: () => boolean, deliver: (message: Message) => void) {
    let last: Promise<void> = Promise.resolve();
    return (message: Message) => {
      const arrival = delay > 0 ? pause(delay) : undefined;
      last = last.then(() => arrival).then(() => (isAlive() ? deliver(message) : undefined));
    };
  }

  const standIn: StandIn = async (context) => {
    await context.routeWebSocket(/socket\.io/, (page: WebSocketRoute) => {
      const hangUp = () => void page.close({ code: 1001 }).catch(() => {});
      // Without a signal nobody answers. The browser tries anew once there is one.
      if (!hasSignal) return void (close = hangUp);
      const server = page.connectToServer();
      let isAlive = true;
      kill = () => (isAlive = false);
      close = () => {
        kill();
        hangUp();
        void server.close().catch(() => {});
      };
      page.onMessage(
        way(
          () => isAlive,
          (message) => server.send(message),
        ),
      );
      server.onMessage(
        way(
          () => isAlive,
          (message) => page.send(message),
        ),
      );
      page.onClose((code, reason) => isAlive && server.close({ code, reason }));
      server.onClose((code, reason) => isAlive && page.close({ code, reason }));
    });
    await context.addInitScript(lendParse);
  };

  return {
    standIn,
    /** In ms, each way. */
    slowDown: (ms: number) => (delay = ms),
    /** Both ends are told, and what is under way is lost. The next line works. */
    cut: () => close(),
    /** Ends the line without telling either end. The next line works. */
    die: () => kill(),
    /** Ends the line as in a lift: neither end is told, and there is no next line until the way out. */
    enterLift() {
      hasSignal = false;
      kill();
    },
    leaveLift() {
      hasSignal = true;
      close();
    },
  };
}
