import { afterAll, beforeAll, expect, test } from 'vitest';

import { arrive } from '../roads/arrivals.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { mortalLine } from '../roads/mortalLine.ts';
import { hangUpButton, ringAndAccept } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

test('who hangs up on a line that has died unnoticed is called again, without loading anything anew', async () => {
  const line = mortalLine();
  const [tara, erik] = await Promise.all([
    arrive(platform, { as: 'technician', standIns: [line.standIn] }),
    arrive(platform, { as: 'expert' }),
  ]);
  await ringAndAccept(erik, tara, ['Erik Expert', 'Tara Technician']);
  const isAlone = erik.widgets.getByText('You are the only participant in this conference.');

  line.die();
  await hangUpButton(tara).click();
  await tara.page.waitForURL((url) => !url.href.includes('/conference'));
  expect(await isAlone.count()).toBe(0);
  await isAlone.waitFor({ timeout: 40_000 });
  // To him she was first out of reach.
  await erik.widgets.getByRole('button', { name: 'End Call' }).click();
  await erik.page.waitForURL((url) => !url.href.includes('/conference'));
  await ringAndAccept(erik, tara, ['Erik Expert', 'Tara Technician']);
});
