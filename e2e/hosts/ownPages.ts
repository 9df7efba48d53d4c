/*
 * Puts a proxy before the server and points the app at it. `ownPages` starts the proxy on a free
 * local port, has an init script write its address to the storage of each page, and closes it with
 * the browser context. Plain requests are passed on through `request`, WebSocket upgrades through
 * a raw TCP connection, both without cookies.
 */
import { createServer, request } from 'node:http';
import { connect, type AddressInfo } from 'node:net';

import type { StandIn } from './standIn.ts';

/** Where the phone apps keep the pages that they ship: anywhere but on the server. */
export const appAddress = (server: string) => server.replace('127.0.0.1', 'app.localhost');

/** The server as pages of another origin meet it: they may read its answers and load its files, and it gets no cookies. */
async function openToApps(server: string) {
  const { hostname, port } = new URL(server);
  const gate = createServer((asked, answered) => {
    const { cookie: _, ...headers } = asked.headers;
    const allowed = {
      'access-control-allow-origin': '*',
      'cross-origin-resource-policy': 'cross-origin',
      'access-control-allow-methods': asked.headers['access-control-request-method'] ?? '',
      'access-control-allow-headers': asked.headers['access-control-request-headers'] ?? '',
    };
    // A preflight is answered here and doesn't reach the server; `allowed` grants whatever method
    // and headers it asked for.
    if (asked.method === 'OPTIONS') return void answered.writeHead(204, allowed).end();
    const passedOn = request(server + asked.url, { method: asked.method, headers }, (answer) => {
      // `allowed` comes last so that it wins over the server's headers of the same name.
      answer.pipe(answered.writeHead(answer.statusCode!, { ...answer.headers, ...allowed }));
    });
    passedOn.on('error', () => answered.destroy());
    answered.on('close', () => passedOn.destroy());
    asked.pipe(passedOn);
  });
  gate.on('upgrade', (asked, socket, head) => {
    const { cookie: _, ...headers } = asked.headers;
    const line = connect(Number(port), hostname);
    const lines = Object.entries(headers).map(([name, value]) => `${name}: ${String(value)}`);
    // The two empty strings end the joined text in a blank line, which closes the header block.
    line.write([`${asked.method} ${asked.url} HTTP/1.1`, ...lines, '', ''].join('\r\n'));
    // `head` holds what the client sent right behind its headers, so it must go out before the
    // pipe adds later bytes.
    line.write(head);
    line.on('error', () => socket.destroy()).on('close', () => socket.destroy());
    socket.on('error', () => line.destroy()).on('close', () => line.destroy());
    socket.pipe(line).pipe(socket);
  });
  await new Promise<void>((resolve) => gate.listen(0, '127.0.0.1', resolve));
  return gate;
}

export const ownPages =
  (server: string): StandIn =>
  async (context) => {
    const gate = await openToApps(server);
    context.on('close', () => {
      gate.close();
      gate.closeAllConnections();
    });
    await context.addInitScript(
      (hostname) => localStorage.setItem('ngStorage-credentials', JSON.stringify({ hostname })),
      `http://127.0.0.1:${(gate.address() as AddressInfo).port}`,
    );
  };
