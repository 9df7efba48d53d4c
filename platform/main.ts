/*
 * Starts the platform with settings from the environment, prints where and how to sign in, and
 * looks after the process until it ends. A bad port or a failed start ends it with code 1. The
 * handlers for errors, signals and a parent's messages are attached once the platform runs. The
 * `ready` message comes last, so a parent that waits for it can be sure that its orders are heard.
 */
import { fileURLToPath } from 'node:url';

import { isNoSpace, tellNoSpace } from './core/space.ts';
import { ACCOUNTS_TO_TRY } from './features/account/demo.ts';
import { createIceServers } from './features/connectiontest/iceServers.ts';
import { createPlatform, isThisMachine } from './server.ts';

const { PORT = '8080', HOST = '127.0.0.1', DATA = 'data', PAGES } = process.env;
/**
 * Unlike the defaults above, `||` also replaces an empty value.
 */
const DEMO_PASSWORD = process.env.DEMO_PASSWORD || 'demo';
/** How often somebody of the demo comes or goes, in ms. */
const { PACE = '15000' } = process.env;

// 99999 has five digits too, so the pattern alone isn't enough.
if (!/^\d{1,5}$/.test(PORT) || Number(PORT) > 65_535) {
  console.error(`PORT must be a number up to 65535, not "${PORT}".`);
  process.exit(1);
}

const platform = await createPlatform({
  data: DATA,
  pages: PAGES ?? fileURLToPath(new URL('../pages', import.meta.url)),
  host: HOST,
  port: Number(PORT),
  demoPassword: DEMO_PASSWORD,
  proxy: process.env.PROXY,
  pace: Number(PACE),
  showAllProducts: process.env.SHOW_ALL_PRODUCTS !== 'false',
  convertsDemoAtStart: process.env.CONVERT_DEMO !== 'false',
}).catch((error: NodeJS.ErrnoException) => {
  const isTaken = error.code === 'EADDRINUSE';
  console.error(isTaken ? `Port ${PORT} is in use. Set PORT to a free one.` : error.message);
  process.exit(1);
});

console.log(`\nOpen ${platform.address}\n`);
console.log(`Sign in as ${ACCOUNTS_TO_TRY.join(', ')}`);
console.log(`with the password ${DEMO_PASSWORD === 'demo' ? '"demo"' : 'from DEMO_PASSWORD'}.`);
console.log('A customer who only gets service needs no account.\n');
if (!isThisMachine(HOST)) {
  console.log(
    'For other machines put this behind an https proxy, or browsers give no camera and microphone.\n',
  );
}

/** On a full disk the platform goes on when something can't be written. Any other error ends it, as usual. */
function surviveFullDisk(error: unknown) {
  if (isNoSpace(error)) return tellNoSpace();
  console.error(error);
  process.exit(1);
}
process.on('uncaughtException', surviveFullDisk);
process.on('unhandledRejection', surviveFullDisk);

async function stop() {
  await platform.close();
  process.exit();
}
// With `once`, a second Ctrl+C while `close` is still running ends the process at once.
process.once('SIGINT', stop);
process.once('SIGTERM', stop);
// Comes when the channel to the parent process closes, so this one doesn't outlive it.
process.once('disconnect', stop);

const { media } = platform;
const { turn, stun } = platform.service(createIceServers);
/** A process that started this one may break things on purpose, to try how clients recover. */
const CONTROLS: Record<string, Record<string, () => void>> = {
  media: { stop: media.stop, start: media.start, cut: media.cut, pause: media.pause, restore: media.restore },
  renewals: {
    accept: () => media.answerRenewals(200),
    refuse: () => media.answerRenewals(403),
    overload: () => media.answerRenewals(503),
  },
  network: { cut: platform.network.cut, restore: platform.network.restore },
  turn: { stop: turn.stop, start: () => void turn.start() },
  stun: { stop: stun.stop, start: () => void stun.start() },
};
// `{ media: 'cut' }` calls `media.cut`. Unknown names are passed over, and `done` is sent without
// waiting for a server to start.
process.on('message', (message: Record<string, string>) => {
  for (const [part, order] of Object.entries(message)) CONTROLS[part]?.[order]?.();
  process.send?.({ done: message });
});
process.send?.({ ready: platform.address });
