/*
 * Cuts the platform's network at chosen moments and looks at what people still see, and at what
 * comes by itself once it is restored. The first test relies on the service worker, which answers
 * while the server is away. The other two open something without a connection and expect its
 * content later without another press. All share one platform, so each cut is followed by a
 * restore before the test goes on to its end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';

import { arrive } from '../roads/arrivals.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person } from '../roads/person.ts';
import { open, signIn } from '../roads/roads.ts';
import { press } from '../roads/runRoads.ts';

let platform: LocalPlatform;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

test('an open frame shows its next screen, and has its page and pictures, while the server is away', async () => {
  const expert = await person(platform.address);
  const { page, widgets } = expert;
  await open(expert);
  await signIn(expert);
  await page.getByText('Provide Service').first().waitFor();
  await page.goto('/get-service');
  await widgets.getByRole('textbox', { name: 'Service Number' }).waitFor();
  const frame = page.frame('rc-frame')!;
  // Until a service worker controls the frame, its requests go straight to the network, and the
  // checks after the cut would fail.
  await frame.waitForFunction(() => navigator.serviceWorker.controller);

  await platform.order({ network: 'cut' });
  // This tab is opened for the first time after the cut, so its screen must have been fetched
  // ahead.
  await widgets.getByRole('tab', { name: 'Provide Service' }).click();
  await widgets.getByRole('button', { name: 'Create service session', exact: true }).waitFor();
  const picture = '/widgets/static/assets/images/misc/pdf.png';
  // Fetched from within the frame, so that the request passes through the frame's service worker.
  expect(await frame.evaluate(async (address) => (await fetch(address)).ok, picture)).toBe(true);
  expect((await frame.goto(frame.url()))?.fromServiceWorker()).toBe(true);
  await platform.order({ network: 'restore' });
  await expert.leave();
});

test('what is opened in a lift shows its content on the way out, without a press', async () => {
  const { page, widgets } = await arrive(platform, { as: 'expert' });
  const banner = page.getByText('No connection.');
  const dialog = page.getByRole('dialog');
  // The second is said where the code came ahead, and only the list is missing.
  const inDialog = dialog.getByText(/^No connection\.|could not be loaded\./).first();
  const files = dialog.getByRole('listitem').first();
  const missed = dialog.getByText('Missed call').first();
  const close = dialog.getByRole('button', { name: 'Close' });
  // A dialog gives up its first tries, and says so, before the way out. Code that came ahead opens it at once.
  const seen = [
    ['Instructions', banner, widgets.getByRole('article').first()],
    ['Scheduling', banner, widgets.getByText('Gearbox inspection').first()],
    ['Products', banner, widgets.getByText('Power unit HP 180').first()],
    ['Files', inDialog, files, close],
    ['notifications', inDialog, missed, close],
    ['Whiteboard', banner, dialog.getByRole('application')],
  ] as const;
  // Each row names the entry, the notice expected without a connection, the content, and for some
  // a button that closes the dialog. Rows without that button leave their screen open, and the
  // next one starts from there.
  for (const [name, notice, content, end] of seen) {
    const menu = name === 'notifications' ? page : page.getByRole('dialog', { name: 'Menu' });
    if (menu !== page) await page.getByRole('button', { name: 'Menu' }).click();
    const entry = menu.getByRole('button', { name });
    // The entry must be there before the cut, so that only what it opens is missing, not the menu
    // itself.
    await entry.waitFor();
    await platform.order({ network: 'cut' });
    await entry.click();
    // Either will do: the notice, or content that had come ahead. Promise.any fails only if
    // neither appears.
    await Promise.any([notice.waitFor(), content.waitFor()]);
    await platform.order({ network: 'restore' });
    // Ten seconds, with no second click: the screen has to try again by itself.
    await content.waitFor({ timeout: 10_000 });
    await end?.first().click();
  }
});

test('a document that is opened in a lift shows on the way out, without a press', async () => {
  const expert = await arrive(platform, { as: 'expert' });
  const { visit, widgets } = expert;
  await visit('/products');
  await press(expert, 'Drives', 'Hydraulics', 'Power unit HP 180', '2. Pictures and documents');
  const sheet = widgets.getByRole('button', { name: /^Open document .*data-sheet/ });
  await sheet.waitFor();
  await platform.order({ network: 'cut' });
  await sheet.click();
  // Seeing the notice before the restore makes sure that the document really was asked for in
  // vain.
  await widgets.getByText('No connection.').waitFor();
  await platform.order({ network: 'restore' });
  await widgets.frameLocator('#pdf-viewer-iframe').getByText('Pressure: 180 bar').waitFor();
});
