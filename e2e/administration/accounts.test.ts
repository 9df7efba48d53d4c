import { afterAll, beforeAll, onTestFinished, test } from 'vitest';

import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs, open, signIn } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

async function somebody(equipment = {}) {
  const made = await person(platform.address, equipment);
  onTestFinished(made.leave);
  return made;
}

async function openView({ page }: Person, name: string) {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
}

async function save({ page }: Person) {
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
}

async function choose({ page }: Person, field: string, option: string) {
  await page.getByRole('combobox', { name: field }).click();
  await page.getByRole('option', { name: option, exact: true }).click();
}

test('somebody new works with what their team has, until the account is switched off', async () => {
  const admin = await somebody({ width: 360, height: 740 });
  const { page } = admin;
  await arriveAs(admin, 'admin');

  await openView(admin, 'Teams');
  await page.getByRole('button', { name: 'Add team' }).click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Night shift');
  await page.getByRole('switch', { name: /^Add Aiko Adler/ }).waitFor();
  await inspect(page, 'a new team');
  await save(admin);

  await openView(admin, 'Users');
  await page.getByRole('button', { name: 'Add user' }).click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Nina New');
  await page.getByRole('textbox', { name: 'E-mail' }).fill('nina@example.com');
  await choose(admin, 'Role', 'Technician');
  await choose(admin, 'Language', 'English');
  await choose(admin, 'Main team', 'Night shift');
  await inspect(page, 'a new user');
  await save(admin);

  const [, password = ''] = /\n(\S+)\n<\/p>/.exec(await platform.mailTo('nina@example.com')) ?? [];
  const nina = await somebody();
  await open(nina);
  await signIn(nina, 'nina@example.com', password);
  await nina.page.getByRole('button', { name: 'Get Service' }).first().waitFor();
  const scheduling = nina.page.getByRole('main').getByRole('button', { name: 'Scheduling' });
  await scheduling.waitFor();

  await openView(admin, 'Teams');
  await page.getByRole('button', { name: /^Night shift/ }).click();
  await page.getByRole('tab', { name: 'Features' }).click();
  await page.getByRole('switch', { name: 'Scheduling' }).click();
  await inspect(page, "a team's features");
  await save(admin);
  await scheduling.waitFor({ state: 'hidden' });

  await openView(admin, 'Users');
  await page.getByRole('searchbox', { name: 'Search', exact: true }).fill('nina');
  await page.getByRole('button', { name: /^Nina New/ }).click();
  await page.getByRole('switch', { name: 'Active' }).click();
  await inspect(page, 'a user');
  await page.getByRole('textbox', { name: 'Name' }).press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  await nina.page.getByRole('main').getByRole('button', { name: 'Sign in' }).waitFor();
  await page.getByText(/Inactive since/).waitFor();
});
