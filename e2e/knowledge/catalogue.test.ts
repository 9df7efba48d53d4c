import type { Route } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { restOf, signIn as tokenOf } from '../../platform/testing.ts';
import { inAppBrowser } from '../hosts/inAppBrowser.ts';
import { shareSheet } from '../hosts/shareSheet.ts';
import { boardOf } from '../roads/boardRoads.ts';
import { cameraButton } from '../roads/inCall.ts';
import { inspect } from '../roads/inspect.ts';
import { stepTo } from '../roads/keyRoads.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs, hangUpButton, returnFromSignOn, ringAndAccept, startCall } from '../roads/roads.ts';
import { buttonOf, cardOf, press, screenOf, sees } from '../roads/runRoads.ts';
import { isViewerReady } from '../roads/sceneRoads.ts';
import { openFromMenu, sentCamera } from '../roads/settingsRoads.ts';
import { closeViewer, documentOf, hasVideo } from '../roads/viewerRoads.ts';

const POWER_UNIT = 'Power unit HP 180';
const FILTER = 'Change the hydraulic filter';
const PATIENT = { timeout: 30_000 };

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform({ CONVERT_DEMO: 'true' });
});
afterAll(() => platform.close());

async function come(equipment?: Parameters<typeof person>[1], { address } = platform) {
  const somebody = await person(address, equipment);
  onTestFinished(somebody.leave);
  return somebody;
}

const namesIn = ({ widgets }: Person, list: 'Categories' | 'Products') =>
  widgets
    .getByRole('list', { name: list })
    .getByRole('listitem')
    .locator('.products-tile-name')
    .allTextContents();

const pathOf = ({ widgets }: Person) =>
  widgets.getByRole('navigation', { name: 'Category path' }).getByRole('button').allTextContents();

test('a technician finds a machine on a slow line, runs its instruction and is back at it', async () => {
  const technician = await come({ width: 360, height: 740 });
  const { page, widgets } = technician;
  await page.addInitScript(() => localStorage.setItem('ngStorage-theme', '"dark"'));
  await arriveAs(technician, 'technician');
  const requests: string[] = [];
  page.on('request', (request) => requests.push(request.url()));
  await technician.visit('/products');
  await buttonOf(technician, 'Drives').locator('svg').waitFor();
  await inspect(screenOf(technician), 'the catalogue');
  expect(await widgets.getByRole('button', { name: /^Options|Add content/ }).count()).toBe(0);

  // The first answer is held back until a second press on the old tiles has had its own.
  const held: Route[] = [];
  await page.route('**/machine-tools/subtree*', (route) => held.push(route));
  await press(technician, 'Machine tools', 'Drives');
  await buttonOf(technician, 'Hydraulics').waitFor();
  await held[0]!.fulfill({ response: await held[0]!.fetch() });

  await page.route('**/hydraulics/subtree*', (route) => route.abort(), { times: 1 });
  await press(technician, 'Hydraulics');
  await widgets.getByText('An error has occurred.').waitFor();
  expect(await pathOf(technician)).toEqual(['Product Catalog', 'Drives']);
  expect(await namesIn(technician, 'Categories')).toEqual(['Hydraulics', 'Motors and gears']);

  await press(technician, 'All categories (tree selection)', 'Expand all', 'Presses');
  await inspect(screenOf(technician), 'the tree');
  await press(technician, 'OK');
  await expect
    .poll(() => namesIn(technician, 'Products'))
    .toEqual(['Hydraulic press P 400', 'Workshop press P 60']);
  expect(await pathOf(technician)).toEqual(['Product Catalog', 'Machine tools', 'Forming', 'Presses']);
  await press(technician, 'To the top level');
  await widgets.getByRole('searchbox').fill('POWER');
  await expect.poll(() => namesIn(technician, 'Products')).toEqual([POWER_UNIT]);

  await buttonOf(technician, POWER_UNIT).press('Enter');
  await press(technician, '2. Pictures and documents', '1. Maintenance');
  await inspect(screenOf(technician), 'the product');
  expect(await widgets.getByRole('button', { name: /^Share/ }).count()).toBe(0);
  await page.context().route('https://example.com/**', (route) => route.fulfill({ body: 'Oils' }));
  const [outside] = await Promise.all([page.context().waitForEvent('page'), press(technician, 'Oil chart')]);
  await outside.waitForURL('https://example.com/oils');
  expect(await outside.evaluate(() => window.opener)).toBeNull();
  await outside.close();

  const icons = requests.filter((address) => address.includes('/files/get/demo-product'));
  expect(icons.filter((address, place) => icons.indexOf(address) !== place)).toEqual([]);
  expect(requests.filter((address) => /RichText|ProductEditor-/.test(address))).toEqual([]);

  await cardOf(technician, FILTER).getByRole('button', { name: 'Start' }).click();
  await sees(technician, FILTER);
  await press(technician, 'Start');
  await widgets.getByRole('checkbox').check();
  await press(technician, 'Next', 'Next', 'Next', 'Next', 'Finish the instruction', 'Finalize');
  await widgets.getByRole('dialog', { name: POWER_UNIT }).waitFor();
  await page.goBack();
  await expect.poll(() => namesIn(technician, 'Products')).toEqual([POWER_UNIT]);
});

test('Back leads up through the levels of the catalogue, and to the same one after a look at the chat', async () => {
  const technician = await come();
  const { page } = technician;
  await arriveAs(technician, 'technician');
  const choose = async (name: string) => {
    await page.getByRole('button', { name: 'Menu' }).click();
    await page.getByRole('dialog', { name: 'Menu' }).getByRole('button', { name }).click();
  };
  await choose('Products');
  await press(technician, 'Drives', 'Hydraulics');
  await expect.poll(() => pathOf(technician)).toEqual(['Product Catalog', 'Drives', 'Hydraulics']);
  // Two levels up at once, and into another one.
  await press(technician, 'Product Catalog', 'Machine tools');
  await expect.poll(() => pathOf(technician)).toEqual(['Product Catalog', 'Machine tools']);
  await choose('Chat');
  await page.getByText('Press line 4').first().waitFor();
  for (const path of [['Machine tools'], [], ['Drives'], []]) {
    await page.goBack();
    await expect.poll(() => pathOf(technician), PATIENT).toEqual(['Product Catalog', ...path]);
  }
  await buttonOf(technician, 'Drives').waitFor();
});

test("the glasses' keys reach a product and its sections; what is stored in it runs nowhere", async () => {
  const expert = await tokenOf(platform, 'expert');
  const trap = 'onerror="top.document.title = \'trapped\'"';
  const svg = `<svg viewBox="0 0 9 9"><style>body, rect { fill: rgb(1, 2, 3) }</style><rect id="root" width="9" height="9"/><image href="/trap" ${trap}/></svg>`;
  const picture = new File([svg], 'trap.svg', { type: 'image/svg+xml' });
  const form = new FormData();
  form.append('file', picture);
  // The editor uploads it like this: everybody who sees the product sees its picture.
  form.append('sendFile', 'true');
  form.append('additionalMetadata', '{"productId":null}');
  const headers = { Authorization: `Bearer ${expert}` };
  const answer = await fetch(`${platform.address}/api/files`, { method: 'POST', headers, body: form });
  const { _id: id } = (await answer.json()) as { _id: string };
  const description = { en: `<img src="data:," ${trap}><p>Harmless</p>` };
  const section = {
    id: 's',
    name: { en: 'Notes' },
    description,
    files: [],
    instructions: [],
    models: [],
    linkButtons: [],
  };
  const product = {
    avatar: { id, fileType: 'image', name: 'trap.svg' },
    name: { en: 'Trap' },
    description,
    detailedDescription: description,
    sections: [section],
    categories: ['automation'],
  };
  await restOf(platform, expert)('POST /api/product', { body: { product } });

  const glasses = await come({ model: 'M400', width: 640, height: 360 });
  const { page, widgets } = glasses;
  const requests: string[] = [];
  page.on('request', (request) => requests.push(request.url()));
  await returnFromSignOn(glasses, platform.address, await tokenOf(platform, 'technician'));
  await page.getByRole('button', { name: 'Contacts' }).first().waitFor();
  await glasses.visit('/products');
  await buttonOf(glasses, 'Automation').waitFor();
  // The text of a section's button ends with the name of its symbol.
  for (const name of ['Automation', 'Trap', '1. Notesexpand_more']) {
    await stepTo(glasses, name);
    await page.keyboard.press('Enter');
  }
  await widgets.locator('.products-section').getByText('Harmless').waitFor();
  const shape = widgets.getByRole('dialog').locator('rect');
  const fills = await shape.evaluate((rect) =>
    [rect, document.body].map((part) => getComputedStyle(part).fill),
  );
  expect(fills).toEqual(['rgb(1, 2, 3)', 'rgb(0, 0, 0)']);
  await stepTo(glasses, 'Close');
  await page.keyboard.press('Enter');
  await widgets.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await page.title()).not.toBe('trapped');
  expect(requests.filter((address) => address.endsWith('/trap'))).toEqual([]);
});

test('in a call the catalogue opens over the conference, and what is shared from it shows for both', async () => {
  const [guest, expert] = await Promise.all([come({ width: 900, height: 740 }), come()]);
  const { page } = expert;
  await startCall(guest, expert);
  const dialog = page.getByRole('dialog', { name: 'Products' });
  const catalogue = dialog.frameLocator('iframe');

  async function choose(...names: (string | RegExp)[]) {
    await press(expert, 'Main menu');
    await page.getByRole('dialog', { name: 'Menu' }).getByRole('button', { name: 'Products' }).click();
    for (const name of names) await catalogue.getByRole('button', { name, exact: true }).click();
  }
  const share = (file: string, ...way: string[]) => choose(...way, new RegExp(`^Share.* ${file}`));
  const isInConferenceAgain = () =>
    Promise.all([guest, expert].map((one) => hangUpButton(one).click({ trial: true })));

  await choose(POWER_UNIT);
  await Promise.all([expert.hearsTone(), guest.hearsTone()]);
  await dialog.getByRole('button', { name: 'Close' }).click();
  await Promise.all([expert.seesMovingPicture(), guest.hearsTone()]);

  await share('data-sheet.pdf', POWER_UNIT, '2. Pictures and documents');
  await documentOf(guest).getByText('Pressure: 180 bar').waitFor();
  await closeViewer(expert);
  await guest.page.getByRole('dialog').waitFor({ state: 'detached' });
  await isInConferenceAgain();

  // The catalogue opens where the last file was shared.
  await share('pressure-release.webm');
  await Promise.all([hasVideo(guest), hasVideo(expert)]);
  await closeViewer(expert);
  await guest.page.getByRole('dialog').waitFor({ state: 'detached' });
  await isInConferenceAgain();

  await share('power-unit.svg');
  await Promise.all([boardOf(guest).waitFor(), boardOf(expert).waitFor()]);
  await closeViewer(expert);
  await isInConferenceAgain();

  // No picture came to the guest so far: this is the model's, sent by the conference below the dialog.
  const rest = restOf(platform, await tokenOf(platform, 'technician'));
  await expect.poll(() => rest('GET /api/cadModels/productModels/'), PATIENT).not.toEqual([]);
  await choose('1. Maintenance');
  await catalogue
    .getByRole('article', { name: 'Gearbox.stp' })
    .getByRole('button', { name: 'Start' })
    .click();
  await isViewerReady(expert);
  await guest.seesMovingPicture();
});

test('below a restricted catalogue on a phone the conference still takes another quality, and ends', async () => {
  const restricted = await startPlatform({ SHOW_ALL_PRODUCTS: 'false' });
  onTestFinished(restricted.close);
  const [technician, expert] = await Promise.all([
    come({ host: 'android', width: 360, height: 740, standIns: [inAppBrowser, shareSheet] }, restricted),
    come({}, restricted),
  ]);
  await Promise.all([arriveAs(technician, 'technician'), arriveAs(expert, 'expert')]);
  await ringAndAccept(technician, expert, ['Tara Technician', 'Erik Expert']);
  await cameraButton(technician, false).click();
  await expert.seesMovingPicture();

  const dialog = await openFromMenu(technician, 'Products');
  const reader = { ...technician, widgets: dialog.frameLocator('iframe') };
  await press(reader, 'Drives');
  await buttonOf(reader, 'Hydraulics').waitFor();
  await reader.widgets.getByText('No products available').waitFor();
  await press(reader, 'Hydraulics', POWER_UNIT, '2. Pictures and documents', 'Oil chart');
  expect(await technician.page.evaluate(() => window.standIns.browsed)).toEqual([
    ['https://example.com/oils', '_system'],
  ]);

  // No phone app has a browser's downloads.
  await reader.widgets.getByRole('button', { name: /^Open document .*data-sheet/ }).click();
  const sheet = reader.widgets.frameLocator('#pdf-viewer-iframe');
  await sheet.getByRole('button', { name: 'Download' }).click();
  await technician.page.getByText('“data-sheet.pdf” was saved.').waitFor();
  expect(await sheet.getByRole('button', { name: 'Print' }).count()).toBe(0);
  await technician.page.keyboard.press('Escape');
  await sheet.getByRole('toolbar').waitFor({ state: 'detached' });

  await press(reader, '1. Maintenance');
  await cardOf(reader, FILTER).getByRole('button', { name: 'Start' }).click();
  await press(reader, 'Cancel');
  await reader.widgets.getByRole('dialog', { name: POWER_UNIT }).waitFor();

  const remote = await openFromMenu(expert, 'Remote settings');
  await expect.poll(() => remote.getByLabel('Connection quality').inputValue(), PATIENT).not.toBe('');
  await remote.getByLabel('Connection quality').selectOption('UMTS');
  await remote.getByRole('button', { name: 'Apply' }).click();
  await expect.poll(() => sentCamera(technician), PATIENT).toMatchObject({ frameRate: 10 });
  await Promise.all([expert.seesMovingPicture(), expert.hearsTone(), technician.hearsTone()]);

  // A platform tells of the end as it stops: the text has gone before another one has started.
  await Promise.all([technician.page.getByText('The call has ended.').waitFor(), restricted.stop()]);
  await dialog.waitFor({ state: 'detached' });
  await technician.page.waitForURL((url) => !url.href.endsWith('/conference'));
});
