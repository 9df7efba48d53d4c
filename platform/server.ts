import type { Server as HttpServer } from 'node:http';
import type { AddressInfo } from 'node:net';

import { createAdaptorServer } from '@hono/node-server';
import { Hono } from 'hono';
import { secureHeaders } from 'hono/secure-headers';
import { Server } from 'socket.io';

import { SOCKET_PATH } from '../src/protocol/connection.ts';
import { createApi } from './core/api.ts';
import { createAttempts } from './core/attempts.ts';
import { BLOCKED_ACCOUNT, prepareDemo } from './core/demo.ts';
import { listen } from './core/live.ts';
import { createMails } from './core/mails.ts';
import { watchNetwork } from './core/network.ts';
import { createNotifications } from './core/notifications.ts';
import { createPages } from './core/pages.ts';
import type { Platform } from './core/platform.ts';
import { createPresence } from './core/presence.ts';
import { openRecords } from './core/records.ts';
import { createServices } from './core/services.ts';
import { createSignIns } from './core/signIns.ts';
import { createOneTimeCodes } from './features/account/oneTimeCodes.ts';
import { createCalls } from './features/calls/calls.ts';
import { createConferences } from './features/calls/conference/conferences.ts';
import { createColleagues } from './features/contacts/colleagues.ts';
import { createContacts } from './features/contacts/contacts.ts';
import { createFileStore } from './features/files/fileStore.ts';
import { createClientLog } from './features/reports/clientLog.ts';
import { createMediaServer } from './media/mediaServer.ts';

export interface Settings {
  /** Folder of the records. */
  data: string;
  /** Folder of the built pages. */
  pages: string;
  host?: string;
  /** 0 takes a free one. */
  port?: number;
  demoPassword?: string;
  /** Milliseconds that a member may be out of reach without leaving a call. */
  patience?: number;
  /** Milliseconds until the next of the demo's colleagues comes or goes; 0 for never. */
  pace?: number;
}

const MEDIA_PATH = '/sip';
const MINUTE = 60 * 1000;
const HOUR = 60 * MINUTE;

export const isThisMachine = (host: string) =>
  host === 'localhost' || host === '::1' || host.startsWith('127.');

/** Sends what is left and ends the lines. After a goodbye of the server clients would not return by themselves. */
async function hangUp(io: Server) {
  const clients = [...io.sockets.sockets.values()];
  const gone = clients.map((client) => new Promise((resolve) => client.once('disconnect', resolve)));
  for (const client of clients) client.conn.close();
  await Promise.all(gone);
}

/** Pages, REST, sockets and media of the product on one port. */
export async function createPlatform(settings: Settings) {
  const { data, pages, host = '127.0.0.1', port = 0, demoPassword = 'demo', patience, pace = 0 } = settings;
  if (!isThisMachine(host) && demoPassword === 'demo') {
    throw new Error(
      `Other machines could sign in with the password "demo". Set DEMO_PASSWORD to listen on ${host}.`,
    );
  }

  const records = openRecords(data);
  await prepareDemo(records, demoPassword);

  // Clients write some paths with a slash at the end.
  const app = new Hono({ strict: false });
  const server = createAdaptorServer({ fetch: app.fetch }) as HttpServer;
  // An idle line that ends just as the next request comes would lose it: whoever asks should close first.
  server.keepAliveTimeout = MINUTE;
  const network = watchNetwork(server);
  const media = createMediaServer();
  const io = new Server(server, {
    path: SOCKET_PATH,
    transports: ['websocket'],
    serveClient: false,
    destroyUpgrade: false,
    pingInterval: 5000,
    pingTimeout: 8000,
  });
  server.on('upgrade', (request, socket, head) => {
    // Nobody else listens yet, and a caller who hangs up here would end the whole platform.
    socket.on('error', () => socket.destroy());
    const path = request.url?.split('?')[0];
    if (path === MEDIA_PATH) media.upgrade(request, socket, head);
    else if (!path?.startsWith(SOCKET_PATH)) socket.end('HTTP/1.1 404 Not Found\r\n\r\n');
  });

  const address = () => {
    const { port } = server.address() as AddressInfo;
    return `http://${host.includes(':') ? `[${host}]` : host}:${port}`;
  };

  const presence = createPresence(io, records);
  const colleagues = createColleagues(records, presence, pace);
  const calls = createCalls(records);
  const platform: Platform = {
    records,
    signIns: createSignIns(records, presence),
    qrCodes: createOneTimeCodes(5 * MINUTE),
    passwordResets: createOneTimeCodes(HOUR),
    mails: createMails(data),
    address,
    services: createServices(records),
    signInAttempts: createAttempts(),
    serviceAttempts: createAttempts(),
    io,
    presence,
    calls,
    conferences: createConferences({ calls, media, presence, patience }),
    media,
    notifications: createNotifications(records, presence),
    contacts: createContacts(records, presence, colleagues),
    clientLog: createClientLog(data),
    fileStore: createFileStore(data, records),
  };
  platform.signInAttempts.block(BLOCKED_ACCOUNT, HOUR);

  app.use(secureHeaders({ strictTransportSecurity: false, referrerPolicy: 'same-origin' }));
  app.route('/', createApi(platform));
  app.route('/', createPages(pages));
  listen(io, platform);

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, host, resolve);
  });
  return {
    address: address(),
    media,
    network,
    async close() {
      colleagues.stop();
      platform.conferences.close();
      await hangUp(io);
      const closed = io.close();
      server.closeAllConnections();
      await closed;
      await media.close();
      await platform.clientLog.settled();
      records.close();
    },
  };
}
