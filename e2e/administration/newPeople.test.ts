import { afterAll, beforeAll, expect, test } from 'vitest';

import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs, open } from '../roads/roads.ts';

let platform: LocalPlatform;
let ada: Person;
let paula: Person;

beforeAll(async () => {
  platform = await startPlatform();
  [ada, paula] = await Promise.all([person(platform.address), person(platform.address)]);
});
afterAll(async () => {
  await Promise.all([ada.leave(), paula.leave()]);
  await platform.close();
});

const choose = ({ page }: Person, view: string) =>
  page.getByRole('navigation').getByRole('button', { name: view, exact: true }).click();

test('an import names each row, and who came with it signs in at a provider that was just added', async () => {
  const { page } = ada;
  await arriveAs(ada, 'admin');
  await page.getByRole('button', { name: 'Import users' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.locator('input[type=file]').setInputFiles('platform/features/userImport/example.csv');
  await inspect(page, 'the import');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await dialog.getByText('Paula Pump (paula.pump@example.com) was added.').waitFor();
  await dialog.getByText('Erik Expert (expert@example.com)').waitFor();
  await dialog.getByText('Somebody has this e-mail address already.').waitFor();
  await inspect(page, 'its results');
  await dialog.getByRole('button', { name: 'Close', exact: true }).last().click();
  await page.getByRole('main').getByRole('searchbox').fill('paula');
  await page.getByText('Paula Pump', { exact: true }).waitFor();

  await choose(ada, 'Single sign-on');
  await page.getByRole('button', { name: 'Add a provider' }).click();
  const entries = {
    'Loginname: *': 'Partner portal',
    'API-Name: *': 'portal',
    'EntryPoint (URL): *': 'https://portal.example.com/authorize',
    'Client ID: *': 'remote',
    'Secret ID: *': 'hidden',
  };
  for (const [label, text] of Object.entries(entries))
    await page.getByLabel(label, { exact: true }).fill(text);
  await inspect(page, 'the new provider');
  await page.getByRole('button', { name: 'Create' }).click();
  await page.getByText('SSO: portal').waitFor();

  await open(paula);
  await paula.visit('/login');
  await paula.page.getByRole('button', { name: 'Partner portal' }).click();
  const [password = ''] = /\S+-aA1!/.exec(await platform.mailTo('paula.pump@example.com')) ?? [];
  await paula.page.getByLabel('E-mail').fill('paula.pump@example.com');
  await paula.page.getByLabel('Password').fill(password);
  await paula.page.keyboard.press('Enter');
  await paula.page.getByRole('button', { name: 'Provide Service' }).first().waitFor();
  expect(new URL(paula.page.url()).search).toBe('');
});
