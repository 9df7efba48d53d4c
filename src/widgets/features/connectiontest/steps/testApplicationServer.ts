import { readBrowser } from '../hostFacts.ts';
import { opensWebSocket } from '../probes/opensWebSocket.ts';
import { verdictOf } from '../probes/verdict.ts';
import type { Run } from '../run.ts';

export async function testApplicationServer({
  isFull,
  host,
  settings,
  signal,
  send,
  tell,
}: Run): Promise<void> {
  if (isFull) {
    send('RUN_APP')();
    tell('heading', 'feature.connectiontest.case.app.status.connection.run');
  }
  tell('running', 'feature.connectiontest.case.app.status.browser.run');
  const { userAgent } = navigator;
  const { name, version } = readBrowser(userAgent);
  send('CONNECTION_INFOS')([
    { kind: 'UserAgent', Value: userAgent },
    { kind: 'BrowserKind', Value: name },
    { kind: 'BrowserVersion', Value: version },
  ]);
  tell('information', 'feature.connectiontest.case.app.status.useragent', userAgent);
  tell('information', 'feature.connectiontest.case.app.status.browser', name);
  tell('information', 'feature.connectiontest.case.app.status.browserversion', version);

  tell('running', 'feature.connectiontest.case.app.status.run');
  if (host.address.startsWith('https:')) {
    send('CHECK_HTTPS')();
    tell('success', 'feature.connectiontest.case.app.status.https.success');
    send('APP_STATUS')(1);
  } else {
    tell('failure', 'feature.connectiontest.case.app.status.https.failure');
  }
  send('APP_PROGRESS')(50);

  const { NOXA_WEBSOCKET = '' } = await settings;
  if (await verdictOf((end) => opensWebSocket(NOXA_WEBSOCKET, end), false, signal)) {
    tell('success', 'feature.connectiontest.case.app.status.wss.success');
    send('NOXA_SERVER_WSS')();
    send('APP_STATUS')(1);
  } else {
    tell('failure', 'feature.connectiontest.case.app.status.wss.failure');
  }
  send('APP_PROGRESS')(50);
  send('APP_DONE')();
}
