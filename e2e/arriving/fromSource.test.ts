/*
 * Runs a whole call through pages that Vite serves from their source, in front of a local
 * platform. The set-up starts the platform, then the Vite server that is told its address, then a
 * browser for each of two people. The test compares the libraries that Vite knew after its first
 * scan with those it knows after the call.
 */
import { createServer, type ViteDevServer } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import {
  connect,
  enterServiceNumber,
  isInConference,
  open,
  readServiceNumber,
  signIn,
} from '../roads/roads.ts';

let platform: LocalPlatform;
let source: ViteDevServer;
let customer: Person;
let expert: Person;
beforeAll(async () => {
  platform = await startPlatform();
  // Set before createServer, which loads the configuration; a value set afterwards would come too
  // late for it.
  process.env.PLATFORM = platform.address;
  source = await createServer({
    logLevel: 'error',
    server: { port: 0, watch: null },
    // As after a fresh install, and without disturbing a developer's own server.
    cacheDir: 'node_modules/.vite-e2e',
    optimizeDeps: { force: true },
  });
  await source.listen();
  // Port 0 lets the system choose a free port, so the address is known only after listen.
  const address = source.resolvedUrls!.local[0]!;
  [customer, expert] = await Promise.all([person(address), person(address)]);
});
afterAll(async () => {
  // The optional calls matter when the set-up failed halfway: what was never started is skipped,
  // and the rest is still closed.
  await Promise.all([customer?.leave(), expert?.leave()]);
  await source?.close();
  await platform?.close();
});

test('a developer calls through pages served from their source, and no late library reloads them', async () => {
  // A library moves from discovered to optimized once it is bundled. Both are merged into one set
  // of names, so that this move doesn't count as a change.
  const optimizer = source.environments.client.depsOptimizer!;
  const libraries = () =>
    new Set(Object.keys({ ...optimizer.metadata.discovered, ...optimizer.metadata.optimized }));
  // Before the scan has ended the set is still growing, and the comparison at the end would fail
  // without cause.
  await optimizer.scanProcessing;
  const atStart = libraries();

  await Promise.all([open(customer), open(expert)]);
  await signIn(expert);
  await expert.page.getByText('Provide Service').first().waitFor();
  await enterServiceNumber(expert, await readServiceNumber(customer));
  await connect(expert);
  await Promise.all([isInConference(customer), isInConference(expert)]);
  await Promise.all([expert.seesMovingPicture(), customer.hearsTone()]);

  expect(libraries()).toEqual(atStart);
});
