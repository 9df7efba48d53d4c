/** What the product weighs and how fast it is. These print; they judge nothing. */
import { setTimeout as pause } from 'node:timers/promises';
import { gzipSync } from 'node:zlib';

import { afterAll, beforeAll, test } from 'vitest';

import { type LocalPlatform, startPlatform } from './localPlatform.ts';
import { person, type Person } from './person.ts';
import { connect, enterServiceNumber, isInConference, open, readServiceNumber, signIn } from './roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const print = (what: string, value: number, unit: string) =>
  console.log(`${what.padEnd(60)} ${Math.round(value).toString().padStart(6)} ${unit}`);

/** Adds up the scripts that a page fetches and didn't have, as gzip sends them. */
function weighScripts({ page }: Person) {
  const known = new Set<string>();
  let weights: Promise<number>[] = [];
  page.on('response', (answer) => {
    if (known.has(answer.url()) || !answer.url().endsWith('.js')) return;
    known.add(answer.url());
    weights.push(
      answer.body().then(
        (body) => gzipSync(body).length,
        () => 0,
      ),
    );
  });
  return async () => {
    const fetched = await Promise.all(weights);
    weights = [];
    return fetched.reduce((sum, weight) => sum + weight, 0) / 1024;
  };
}

test('size', async () => {
  const visitor = await person(platform.address);
  const weigh = weighScripts(visitor);
  await visitor.page.goto('/');
  await visitor.page.getByRole('dialog').getByRole('button', { name: 'Save' }).waitFor();
  print('First page at the very first start, with the device dialog', await weigh(), 'KB');
  await visitor.leave();

  const regular = await person(platform.address);
  await open(regular);
  const weighAgain = weighScripts(regular);
  await regular.page.goto('/');
  await regular.page.getByText('Get Service').first().waitFor();
  await regular.page.waitForLoadState('networkidle');
  print('First page with the devices chosen before', await weighAgain(), 'KB');
  await regular.page.getByText('Get Service').first().click();
  await regular.widgets.getByRole('textbox', { name: 'Service Number' }).waitFor();
  await regular.page.waitForLoadState('networkidle');
  print('More for the embedded page', await weighAgain(), 'KB');
  await regular.leave();
});

test('bench', async () => {
  const [customer, expert] = await Promise.all([person(platform.address), person(platform.address)]);
  await Promise.all([open(customer), open(expert)]);

  const loading = Date.now();
  await customer.page.goto('/');
  await customer.page.getByText('Get Service').first().waitFor();
  print('Until the first page is usable', Date.now() - loading, 'ms');

  await signIn(expert);
  await expert.page.getByText('Provide Service').first().waitFor();
  await enterServiceNumber(expert, await readServiceNumber(customer));
  const connecting = Date.now();
  await connect(expert);
  while ((await expert.mediaSoFar()).frames === 0) await pause(10);
  print('From the click on connect to the first picture', Date.now() - connecting, 'ms');

  await isInConference(expert);
  const busyBefore = platform.processorTime();
  const since = Date.now();
  await pause(10_000);
  const busy = platform.processorTime() - busyBefore;
  print("The server's share of one processor during the call", (busy / (Date.now() - since)) * 100, '%');
  await Promise.all([customer.leave(), expert.leave()]);
});
