import type { Frame, Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';

import { arrive } from '../roads/arrivals.ts';
import { openSnapshotOnBoard } from '../roads/boardRoads.ts';
import { copyOfPages } from '../roads/builds.ts';
import { leaveChat, messageField, openChat } from '../roads/chatRoads.ts';
import { startPlatform } from '../roads/localPlatform.ts';
import { connect, enterServiceNumber, isInConference, readServiceNumber } from '../roads/roads.ts';
import { cardOf, press, screenOf, sees } from '../roads/runRoads.ts';

/** A platform whose pages can be replaced. */
async function start() {
  const pages = await copyOfPages();
  onTestFinished(pages.remove);
  const platform = await startPlatform({ PAGES: pages.folder });
  onTestFinished(platform.close);
  return { pages, platform };
}

test('a tab that is open during a new build says so, and goes on within a press with what was begun', async () => {
  const { pages, platform } = await start();
  const expert = await arrive(platform, { as: 'expert' });
  const { page } = expert;
  await openChat(expert, 'Press line 4');
  await messageField(expert).fill('The seal is worn');
  await leaveChat(expert);
  await page.waitForLoadState('networkidle');
  await pages.replace();

  const offer = page.getByRole('dialog', { name: 'Please update' });
  await page.getByRole('button', { name: 'Contacts' }).click();
  await offer.getByRole('button', { name: 'Not now' }).click();
  await page.getByRole('button', { name: 'Contacts' }).click();
  await offer.getByRole('button', { name: 'Reload' }).click();
  await page.getByRole('region', { name: 'Contacts' }).waitFor();
  await openChat(expert, 'Press line 4');
  expect(await messageField(expert).inputValue()).toBe('The seal is worn');

  // Embedded screens come by themselves, in a fresh frame.
  const title = 'Change the hydraulic filter';
  await expert.visit('/instructions');
  await cardOf(expert, title).waitFor();
  await page.waitForLoadState('networkidle');
  await pages.replace();
  await cardOf(expert, title)
    .getByRole('button', { name: /^Start/ })
    .click();
  await sees(expert, title);

  // An editor that is open can save, though the code that it hasn't needed yet is gone.
  await press(expert, 'Cancel', 'Add content: Create instruction');
  await expert.widgets.getByRole('textbox', { name: 'Title of the instruction' }).fill('Worn seal');
  await pages.replace();
  await press(expert, 'Add a step at the top', 'Create');
  await cardOf(expert, 'Worn seal').waitFor();
});

/** Resolves when this code has come. What is fetched ahead for later comes in a fixed order. */
const has = (place: Page | Frame, name: string) =>
  place.waitForFunction(
    (pattern) => performance.getEntriesByType('resource').some((entry) => entry.name.match(pattern)),
    `[/-]${name}-`,
    { timeout: 120_000 },
  );

test('a guest and an expert find each other after a new build, and draw in their call after the next', async () => {
  const { pages, platform } = await start();
  const [guest, expert] = await Promise.all([arrive(platform), arrive(platform, { as: 'expert' })]);
  await enterServiceNumber(expert, await readServiceNumber(guest));
  await Promise.all([has(guest.page, 'newBuild'), has(expert.page, 'SnapshotDialog')]);
  await pages.replace();
  const menu = guest.page.getByRole('button', { name: 'Menu' });
  await menu.press('Enter');
  await guest.page
    .getByRole('dialog', { name: 'Please update' })
    .getByRole('button', { name: 'Not now' })
    .press('Enter');
  await menu.and(guest.page.locator(':focus')).waitFor();

  // They are let in before their page has heard whether there is a newer build. It waits for that as long as it takes:
  // on a slow machine its own patience ends before the expert has arrived.
  await guest.page.evaluate(() => {
    AbortSignal.timeout = () => new AbortController().signal;
  });
  await guest.page.route(
    (url) => url.pathname.startsWith('/join/'),
    async (route) => {
      if (route.request().resourceType() === 'fetch') await isInConference(expert);
      await route.continue();
    },
  );
  await connect(expert);
  await Promise.all([isInConference(guest), isInConference(expert)]);
  await Promise.all([expert.seesMovingPicture(), expert.hearsTone(), guest.hearsTone()]);

  await Promise.all([has(guest.page, 'SnapshotDialog'), has(screenOf(expert), 'ConfirmInCall')]);
  await pages.replace();
  await openSnapshotOnBoard(expert, guest);
});
