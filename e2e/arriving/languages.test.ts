/*
 * Follows a change of language through the page and the frame inside it, during a call and after
 * it. The expected words come from the app's own text tables, read from disk, so the test knows
 * the German labels without repeating them. Three people share the call, which shows that one
 * person's choice leaves the others' language alone.
 */
import { readFileSync } from 'node:fs';

import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { joinAsGuest } from '../roads/inCall.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { startCall } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

/**
 * The path is relative, so the tests have to run from the project's root folder.
 */
const tableOf = (app: 'shell' | 'widgets', code: string): Record<string, string> =>
  JSON.parse(readFileSync(`src/${app}/texts/${code}.json`, 'utf8'));

const [shell, widgets] = [tableOf('shell', 'de'), tableOf('widgets', 'de')];

const menuOf = ({ page }: Person) => page.locator('.side-panel');

/**
 * Expects the menu to be open already. The entry is named in the language shown at that moment,
 * the language by its own name.
 */
async function choose(somebody: Person, entry: string, language: string) {
  await menuOf(somebody).getByRole('button', { name: entry, exact: true }).click();
  await somebody.page.getByRole('dialog').getByRole('button', { name: language, exact: true }).click();
}

/**
 * One code for each frame, the page itself included. Two times de means that the page and its one
 * frame have both changed.
 */
const languagesOf = ({ page }: Person) =>
  Promise.all(page.frames().map((frame) => frame.evaluate(() => document.documentElement.lang)));

/** The codes of the tables that were fetched since. */
function followTables({ page }: Person) {
  const codes: string[] = [];
  page.on('request', (request) => {
    // Takes /assets/de-Ab3_x.js as de, but passes over /assets/index-Ab3_x.js, as exactly two
    // letters must stand before the hyphen.
    const code = /\/assets\/([a-z]{2})-[\w-]+\.js$/.exec(request.url())?.[1];
    if (code) codes.push(code);
  });
  return codes;
}

test('a guest changes the language of all that they see, in a call too, and each member reads a notice in their own', async () => {
  const people = await Promise.all([1, 2, 3].map(() => person(platform.address)));
  onTestFinished(async () => void (await Promise.all(people.map(({ leave }) => leave()))));
  const [customer, expert, colleague] = people as [Person, Person, Person];
  const link = await startCall(customer, expert);
  await joinAsGuest(colleague, 'Kim', link, expert);

  await expert.widgets.getByRole('button', { name: 'Main menu' }).click();
  // Waiting for another entry first proves that the menu is drawn. Otherwise the count below could
  // be 0 merely because nothing was there yet.
  await menuOf(expert).getByRole('button', { name: 'Audio options' }).waitFor();
  expect(await menuOf(expert).getByRole('button', { name: 'Language' }).count()).toBe(0);
  await expert.page.keyboard.press('Escape');

  // Listening starts before the choice, as requests made earlier aren't reported.
  const tables = followTables(customer);
  await customer.widgets.getByRole('button', { name: 'Main menu' }).click();
  await choose(customer, 'Language', 'Deutsch');
  const hangUp = customer.widgets.getByRole('button', {
    name: widgets['conference.additional-buttons.ariaLabel.hangup'],
  });
  await hangUp.waitFor();
  expect(await languagesOf(customer)).toEqual(['de', 'de']);
  // Compared as sets, since page and frame may each fetch the table. A second language among them
  // would fail.
  expect(new Set(tables)).toEqual(new Set(['de']));

  await expert.widgets.getByRole('button', { name: 'Snapshot', exact: true }).click();
  // The table holds a pattern in which ${0} stands for the name, filled in here by hand.
  const notice = widgets['conference.notification.snapshot.remoteTriggered']!;
  await Promise.all([
    customer.widgets.getByText(notice.replace('${0}', 'Erik Expert')).waitFor(),
    colleague.widgets.getByText('Erik Expert took a snapshot.').waitFor(),
  ]);

  await hangUp.click();
  await customer.visit('/get-service');
  await customer.widgets.getByRole('textbox', { name: widgets['provide.servicenumber'] }).waitFor();
  // Outside the call the menu belongs to the page around the frame, so its labels come from the
  // other table.
  await customer.page.getByRole('button', { name: shell['views.shell.label.menu'], exact: true }).click();
  await choose(customer, shell['feature.title.language_selection']!, 'English');
  await customer.widgets.getByRole('textbox', { name: 'Service Number' }).waitFor();
  await customer.page.getByRole('button', { name: 'Menu', exact: true }).waitFor();
});
