import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { arrive } from '../roads/arrivals.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import type { Person } from '../roads/person.ts';
import { callButton, callDialog } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const press = ({ page }: Person, name: string) => page.getByRole('button', { name, exact: true }).click();

async function openView(administrator: Person, name: string) {
  await press(administrator, 'Menu');
  await press(administrator, name);
  await administrator.page.getByRole('heading', { name, level: 2 }).waitFor();
  await inspect(administrator.page, name);
}

/** Opens the editor of a new record, fills it in and saves it. */
async function add(administrator: Person, title: string, fillIn: (editor: Editor) => Promise<void>) {
  const { page } = administrator;
  await press(administrator, 'Add');
  const dialog = page.getByRole('dialog', { name: title });
  await fillIn({
    write: (label, text) => dialog.getByLabel(label).fill(text),
    async choose(label, option) {
      await dialog.getByRole('combobox', { name: label }).click();
      await page.getByRole('option', { name: option }).click();
      // A list of several stays open.
      if (await page.locator('[aria-multiselectable]').isVisible()) await page.keyboard.press('Escape');
    },
    press: (name) => dialog.getByRole('button', { name }).click(),
  });
  await inspect(page, title);
  await dialog.getByRole('button', { name: 'Save' }).click();
  await dialog.waitFor({ state: 'hidden' });
}

interface Editor {
  write(label: string, text: string): Promise<void>;
  choose(label: string, option: string): Promise<void>;
  press(name: string): Promise<void>;
}

test("a machine of the expert's team is made on a phone; he calls about it, and the callee reads its values", async () => {
  const [administrator, expert, technician] = await Promise.all([
    arrive(platform, { as: 'admin', width: 360, height: 740 }),
    arrive(platform, { as: 'expert' }),
    arrive(platform, { as: 'technician' }),
  ]);

  await openView(administrator, 'Machine fields');
  await add(administrator, 'Machine field', async ({ choose, write }) => {
    await choose('New field', 'Number');
    await write('Name (English)', 'Power (kW)');
    await choose('Belongs to', 'Machines');
  });
  await openView(administrator, 'Machine types');
  await add(administrator, 'Machine type', async ({ write, choose, press }) => {
    await write('Name', 'Welding robot');
    await write('Description', 'Six axes');
    await choose('New field', 'Power (kW)');
    await press('Add field');
  });
  await openView(administrator, 'Machines');
  await add(administrator, 'Machines', async ({ write, choose, press }) => {
    await write('Name', 'Robot 3');
    await write('Description', 'Beside the paint shop');
    await choose('Machine type', 'Welding robot');
    await write('Power (kW)', '0');
    await press('Select teams');
    await administrator.page.getByText('Service center').click();
    await inspect(administrator.page, 'the picker');
    await administrator.page.getByRole('button', { name: 'Select', exact: true }).click();
  });

  await expert.visit('/contacts');
  await callButton(expert, 'Tara Technician').click();
  await expert.page.getByRole('dialog', { name: 'Which machine is it about?' }).waitFor();
  await inspect(expert.page, 'the choice of a machine');
  await press(expert, 'Go back');
  expect(await callDialog(technician, 'Erik Expert').isVisible()).toBe(false);

  await callButton(expert, 'Tara Technician').click();
  await expert.page.getByRole('button', { name: /^Robot 3/ }).click();
  const ringing = callDialog(technician, 'Erik Expert');
  await ringing.getByRole('button', { name: 'About this call' }).click();
  await ringing.getByText('Robot 3 (Welding robot)').waitFor();
  await ringing.getByText('Power (kW): 0').waitFor();
  // What is told of a machine may be longer than a low window, which still begins with who calls.
  await technician.page.setViewportSize({ width: 740, height: 240 });
  const topOf = async (element: Locator) => (await element.boundingBox())!.y;
  await expect
    .poll(async () => (await topOf(ringing.getByRole('heading'))) - (await topOf(ringing)))
    .toBeGreaterThan(0);
});
