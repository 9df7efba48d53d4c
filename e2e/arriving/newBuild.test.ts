import { expect, onTestFinished, test } from 'vitest';

import { copyOfPages } from '../roads/builds.ts';
import { leaveChat, messageField, openChat } from '../roads/chatRoads.ts';
import { startPlatform } from '../roads/localPlatform.ts';
import { person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';

test('a tab that is open during a new build says so, and goes on within a press with what was begun', async () => {
  const pages = await copyOfPages();
  onTestFinished(pages.remove);
  const platform = await startPlatform({ PAGES: pages.folder });
  onTestFinished(platform.close);
  const expert = await person(platform.address);
  onTestFinished(expert.leave);
  const { page } = expert;
  await arriveAs(expert, 'expert');
  await openChat(expert, 'Press line 4');
  await messageField(expert).fill('The seal is worn');
  await leaveChat(expert);
  await page.waitForLoadState('networkidle');
  await pages.replace();

  const offer = page.getByRole('dialog', { name: 'Please update' });
  await page.getByRole('button', { name: 'Menu' }).click();
  await offer.getByRole('button', { name: 'Not now' }).click();
  await page.getByRole('button', { name: 'Contacts' }).click();
  await offer.getByRole('button', { name: 'Reload' }).click();
  await page.getByRole('region', { name: 'Contacts' }).waitFor();
  await openChat(expert, 'Press line 4');
  expect(await messageField(expert).inputValue()).toBe('The seal is worn');
});
