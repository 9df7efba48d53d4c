import { createServer } from 'node:http';
import { isIP, type AddressInfo } from 'node:net';

import { getRequestListener } from '@hono/node-server';
import { Hono } from 'hono';
import { secureHeaders } from 'hono/secure-headers';
import { Server, type Socket } from 'socket.io';

import { SOCKET_PATH } from '../src/protocol/connection.ts';
import { services } from '../src/shared/services.ts';
import { createApi } from './core/api.ts';
import { prepareDemo } from './core/demo.ts';
import { createGate, limitUnanswered, shareConnections } from './core/limits/connectionLimits.ts';
import { limitRoute } from './core/limits/requestLimits.ts';
import { socketOptions } from './core/limits/socketLimits.ts';
import { listen } from './core/live.ts';
import { createMails } from './core/mails.ts';
import { watchNetwork } from './core/network.ts';
import { createNotifications } from './core/notifications.ts';
import { occupy } from './core/occupy.ts';
import { createPages } from './core/pages.ts';
import { createPresence } from './core/people/presence.ts';
import { createServiceNumbers } from './core/people/serviceNumbers.ts';
import { createSignIns } from './core/people/signIns.ts';
import type { Platform, Settings } from './core/platform.ts';
import { openRecords } from './core/records.ts';
import type { Sockets } from './core/sockets.ts';
import { MINUTE } from './core/time.ts';
import { createMediaServer } from './media/mediaServer.ts';
import { PLUGINS } from './plugins.ts';

/** The page that carries an AR view's sound connects without a path. */
const MEDIA_PATHS = ['/sip', '/'];
type Line = Socket['conn'];
/** Each person who enters a call opens two connections to the media server. */
const MEDIA_LINES_A_SECOND = 25;
const MOST_CONNECTIONS = 10_000;
/** Two hundred people in one building, with all that their browsers open. */
const MOST_OF_ONE_ADDRESS = 2000;
/** Longer than anybody waits at a gate. */
const LONGEST_UPGRADE = 30_000;
/** In ms, for the head of a request. Who needs longer only holds a connection. */
const HEAD_TIMES = { headersTimeout: 20_000, connectionsCheckingInterval: 5000 };

export const isThisMachine = (host: string) =>
  host === 'localhost' || host === '::1' || host.startsWith('127.');

/** Sends what is left and ends the lines. After a goodbye of the server clients would not return by themselves. */
async function hangUp(io: Sockets) {
  const clients = [...io.sockets.sockets.values()];
  const gone = clients.map((client) => new Promise((resolve) => client.once('disconnect', resolve)));
  for (const client of clients) client.conn.close();
  await Promise.all(gone);
}

/** Pages, REST, sockets and media of the product on one port. */
export async function createPlatform(settings: Settings, plugins = PLUGINS) {
  const { data, pages, host = '127.0.0.1', port = 0, demoPassword = 'demo', proxy } = settings;
  if (proxy && !isIP(proxy)) throw new Error(`PROXY must be an IP address, not "${proxy}".`);
  if ((proxy || !isThisMachine(host)) && demoPassword === 'demo') {
    throw new Error('Others could sign in with the password "demo". Set DEMO_PASSWORD to one of your own.');
  }

  const release = occupy(data);
  const records = openRecords(data);
  const demos = plugins.map(({ demo }) => demo ?? {});
  await prepareDemo(records, demoPassword, demos);

  // Clients write some paths with a slash at the end.
  const app = new Hono({ strict: false });
  const server = createServer(HEAD_TIMES, limitUnanswered(getRequestListener(app.fetch)));
  // An idle line that ends just as the next request comes would lose it, so the client should close first.
  server.keepAliveTimeout = MINUTE;
  server.maxConnections = MOST_CONNECTIONS;
  shareConnections(server, MOST_OF_ONE_ADDRESS, settings);
  const network = watchNetwork(server);
  const media = createMediaServer();
  const io: Sockets = new Server(server, {
    ...socketOptions(settings),
    path: SOCKET_PATH,
    transports: ['websocket'],
    serveClient: false,
    destroyUpgrade: false,
    pingInterval: 5000,
    pingTimeout: 8000,
  });
  // A client on a slow line answers a ping only after all that it has sent before. Each of that shows that it lives.
  io.engine.on('connection', (line: Line) =>
    line.on('packet', () => (line['hasRefreshedPingTimeout'] = false)),
  );
  const mediaGate = createGate(MEDIA_LINES_A_SECOND, settings);
  server.on('upgrade', (request, socket, head) => {
    // Without a listener, a connection that breaks here would end the whole process.
    socket.on('error', () => socket.destroy());
    // A connection that no server below takes over is never read, and so would never end. Each of them lifts this limit.
    request.socket.setTimeout(LONGEST_UPGRADE, () => socket.destroy());
    const [path = ''] = (request.url ?? '').split('?');
    const refuse = (status: string) => socket.end(`HTTP/1.1 ${status}\r\n\r\n`, () => socket.destroy());
    if (MEDIA_PATHS.includes(path)) {
      mediaGate(request, (mayEnter) =>
        mayEnter ? media.upgrade(request, socket, head) : refuse('429 Too Many Requests'),
      );
    } else if (!path.startsWith(`${SOCKET_PATH}/`)) refuse('404 Not Found');
  });

  const address = () => {
    const { port } = server.address() as AddressInfo;
    // Pages from these two addresses get no camera.
    const name = ['0.0.0.0', '::'].includes(host) ? '127.0.0.1' : host;
    return `http://${name.includes(':') ? `[${name}]` : name}:${port}`;
  };

  const ownNumber = () => ((server.address() as AddressInfo).address === '::1' ? '[::1]' : '127.0.0.1');

  const presence = createPresence(io, records);
  const mails = createMails(data);
  const platform: Platform = {
    settings,
    address,
    records,
    signIns: createSignIns(records, presence),
    serviceNumbers: createServiceNumbers(records),
    io,
    presence,
    notifications: createNotifications(records, presence, mails),
    mails,
    media,
    service: services(() => platform),
  };

  const routes = plugins.flatMap(({ api }) => api ?? []);
  const events = plugins.flatMap(({ live }) => live ?? []);
  app.use(
    secureHeaders({
      strictTransportSecurity: false,
      referrerPolicy: 'same-origin',
      // Browsers that run the client ignore these headers, and each answer would carry them along.
      xDownloadOptions: false,
      xPermittedCrossDomainPolicies: false,
      xXssProtection: false,
    }),
  );
  app.route('/', createApi(platform, routes));
  app.use(limitRoute('/', {}, platform));
  app.route('/', createPages(pages, ownNumber));
  listen(platform, events);

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, host, resolve);
  });
  return {
    address: address(),
    media,
    network,
    service: platform.service,
    async close() {
      const stopping = plugins.map((plugin) => plugin.stop?.(platform));
      await Promise.all([...stopping, hangUp(io)]);
      const closed = io.close();
      // This also ends connections that still wait at a gate.
      network.cut();
      await closed;
      await media.close();
      platform.signIns.stop();
      records.close();
      release();
    },
  };
}
