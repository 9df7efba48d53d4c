/*
 * Gives the page a `CordovaWebsocketPlugin` that opens real browser WebSockets and reports on them
 * through callbacks. A connection enters the shared `open` map once the browser says it is open,
 * sending looks it up there by id, and `end` takes it out again, whether the app, the other side
 * or `drop` brought that about.
 */
import { inShell } from './standIn.ts';

declare global {
  interface StandIns {
    nativeSockets: { count(): number; drop(): void };
  }
}

/**
 * The phone's own WebSocket, played over the browser's. Documented behaviour of the plugin: on an iPhone the mere
 * presence of `acceptAllCerts` counts as yes.
 */
export const nativeSocket = inShell(() => {
  type Tell = (event: object) => void;
  const open = new Map<string, { socket: WebSocket; tell: Tell }>();
  let made = 0;

  function end(webSocketId: string, callbackMethod: string, code: number) {
    const line = open.get(webSocketId);
    // Removing the entry first makes the end count once: after `wsClose` the browser's own close
    // event calls `end` again, finds no entry, and the app hears nothing more.
    open.delete(webSocketId);
    line?.socket.close();
    setTimeout(() => line?.tell({ webSocketId, callbackMethod, code }));
  }

  window.standIns.nativeSockets = {
    count: () => open.size,
    drop: () => [...open.keys()].forEach((id) => end(id, 'onFail', 1006)),
  };
  Object.assign(window, {
    CordovaWebsocketPlugin: {
      wsConnect(options: { url: string }, tell: Tell, done: Tell, failed: Tell) {
        if ('acceptAllCerts' in options) return failed({ exception: 'Anybody could listen here.' });
        const webSocketId = `socket-${++made}`;
        const socket = new WebSocket(options.url, 'sip');
        let wasOpen = false;
        socket.addEventListener('open', () => {
          wasOpen = true;
          open.set(webSocketId, { socket, tell });
          done({ webSocketId });
        });
        socket.addEventListener('message', ({ data }) => {
          tell({ webSocketId, callbackMethod: 'onMessage', message: data });
        });
        socket.addEventListener('close', ({ code, reason }) => {
          // A socket that never opened has no entry in `open`, so `end` could tell nobody;
          // `failed` hears of it instead.
          if (wasOpen) end(webSocketId, 'onClose', code);
          else failed({ code, reason, exception: 'Not reached' });
        });
      },
      wsSend(webSocketId: string, data: unknown) {
        if (typeof data !== 'string') throw new TypeError('Only text is sent.');
        open.get(webSocketId)?.socket.send(data);
      },
      wsClose: (webSocketId: string, code: number) => end(webSocketId, 'onClose', code),
    },
  });
});
