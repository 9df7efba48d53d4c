/*
 * Runs two tests of the administrator's console against one local platform, which starts before
 * the first test and closes after the last. The first follows a single call from its end in the
 * console to the web hook, the usage export and the stored chat; the second reads and deletes a
 * problem report. The people and the listener that the helpers here create are released when the
 * test that asked for them finishes.
 */
import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';

import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { restOf, signIn } from '../../platform/testing.ts';
import { arrive } from '../roads/arrivals.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { startCall } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const openView = ({ page }: Person, name: string) =>
  page.getByRole('button', { name, exact: true }).first().click();

/**
 * The wait for the download starts before the click, because an event that fires earlier would be
 * missed. The content stays a buffer, so a caller can check it as text or as bytes.
 */
async function saved({ page }: Person, button: string) {
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('button', { name: button }).click(),
  ]);
  return { name: download.suggestedFilename(), content: await readFile(await download.path()) };
}

/** Resolves with the address of a listener on this machine, and with the first request that comes. */
async function listener() {
  const server = createServer((_, answer) => answer.end());
  // Port 0 lets the system choose a free port, so the address can be read only once the server is
  // listening.
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  onTestFinished(() => void server.close());
  // Set up before the address is handed out, so that no request can come too early to be noticed.
  // Later requests are answered too, but not recorded.
  const request = once(server, 'request').then(([asked]) => (asked as IncomingMessage).url);
  return { address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, request };
}

test('an administrator ends a running call for both, a program hears of it, and it counts in the usage', async () => {
  const somebody = async () => {
    const made = await person(platform.address);
    // Registered as soon as the person exists, so the page is released even if a later step fails.
    onTestFinished(made.leave);
    return made;
  };
  const hook = await listener();
  // The hook has to be stored before the call ends, or nothing would be sent to the listener.
  await restOf(platform, await signIn(platform, 'admin'))('POST /api/hooks/', {
    body: {
      _id: 0,
      hookComponent: 'call',
      hookType: 'ended',
      description: 'Tells that a call has ended',
      active: true,
      url: `${hook.address}/ended`,
      method: 'GET',
      parameters: { header: [], path: [], body: [] },
    },
  });
  const [customer, expert, administrator] = await Promise.all([
    somebody(),
    somebody(),
    arrive(platform, { as: 'admin' }),
  ]);
  await startCall(customer, expert);

  const { page } = administrator;
  await openView(administrator, 'Running calls');
  await page.getByText('expert@example.com').waitFor();
  await inspect(page, 'the running calls');
  await page.getByRole('button', { name: 'End call' }).click();
  // The first press opens a dialog whose button has the same name, so the confirming press is
  // looked up inside the dialog.
  await page.getByRole('dialog').getByRole('button', { name: 'End call' }).click();
  await Promise.all(
    [customer, expert].map((member) => member.page.waitForURL((url) => !/conference/.test(url.href))),
  );
  await page.getByText('No call is running.').waitFor();
  expect(await hook.request).toMatch(/^\/ended/);

  await openView(administrator, 'Usage history');
  const csv = await saved(administrator, 'Export as CSV');
  expect(csv.name).toBe('usage_export.csv');
  // toISOString gives the day in UTC, and the exported times are expected to begin with that same
  // day.
  const today = new Date().toISOString().slice(0, 10);
  // The m flag lets ^ and $ match at each line, so one row anywhere in the export is enough. The
  // row must end in a carriage return before its line feed.
  expect(csv.content.toString()).toMatch(new RegExp(`^${today}T.*,2,1,0,0\\r$`, 'm'));
  const picture = await saved(administrator, 'Save picture');
  expect(picture.name).toBe('chart_download.jpeg');
  expect(picture.content.subarray(0, 3).toString('hex')).toBe('ffd8ff');

  await openView(administrator, 'Usage');
  await page.getByRole('combobox', { name: 'Teams' }).click();
  await page.getByRole('option', { name: 'Service center' }).click();
  await page.keyboard.press('Escape');
  await page.getByRole('combobox', { name: 'Show' }).click();
  await page.getByRole('option', { name: 'Calls' }).click();
  await page.getByRole('button', { name: 'Click to show' }).first().click();
  await page.getByRole('tab', { name: 'Chat' }).click();
  await page.getByText('Nothing was written in this call.').waitFor();
});

test('a press on a problem report opens it, and the button in its row deletes it', async () => {
  const administrator = await arrive(platform, { as: 'admin' });
  const { page } = administrator;
  await openView(administrator, 'Problem reports');
  const report = page.getByRole('listitem').getByRole('button');
  await report.first().click();
  await page.getByText('The picture froze twice').waitFor();
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  // Keeps the buttons that are both in a list row and named Delete, where the plain locator above
  // also matches the one that opens the report.
  await report.and(page.getByRole('button', { name: 'Delete' })).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('No problem has been reported.').waitFor();
});
