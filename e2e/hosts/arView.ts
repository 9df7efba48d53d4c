import { io } from 'socket.io-client';

import type { ArConnection, ArViewRequest } from '../../src/protocol/ar.ts';
import { SOCKET_PATH } from '../../src/protocol/connection.ts';
import { callerPage } from '../roads/callerPage.ts';
import type { Person } from '../roads/person.ts';

/** Plays the native view that a phone has launched: it knows its configuration, and nothing else of the page. */
export async function arViewOf({ page }: Person) {
  const launch = await page.waitForFunction(() => window.standIns.arLaunch?.connection);
  const connection: ArConnection = JSON.parse(String(await launch.jsonValue()));
  const { secret, hostname, Freeswitch, VideoRoomNumber } = connection;
  const socket = io(hostname, { path: SOCKET_PATH, transports: ['websocket'], forceNew: true });
  const heard: [event: string, payload: unknown][] = [];
  socket.onAny((event, payload) => heard.push([event, payload]));
  socket.emit('cordova-unity:register', { secret });
  const camera = await callerPage({ page });

  async function close() {
    socket.disconnect();
    await camera.close();
    await page.evaluate(() => window.standIns.arLaunch?.close());
  }
  socket.once('cordova-unity:stop', () => close().catch(() => {}));
  page.once('close', () => socket.disconnect());

  return {
    connection,
    heard,
    async showPicture() {
      await camera.evaluate(([account, room]) => window.caller.showPicture(account, room), [
        Freeswitch,
        VideoRoomNumber,
      ] as const);
      socket.emit('cordova-unity:start-complete', {
        secret,
        isConnected: true,
        isErrored: false,
        isTimedOut: false,
      });
    },
    request: (request: ArViewRequest) => socket.emit('cordova-unity:action-request', { secret, ...request }),
  };
}
