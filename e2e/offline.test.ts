import { afterAll, beforeAll, test } from 'vitest';

import { type LocalPlatform, startPlatform } from './localPlatform.ts';
import { person } from './person.ts';
import { open, signIn } from './roads.ts';

let platform: LocalPlatform;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

test('an open frame shows its next screen while the server is away', async () => {
  const expert = await person(platform.address);
  const { page, widgets } = expert;
  await open(expert);
  await signIn(expert);
  await page.getByText('Provide Service').first().waitFor();
  await page.goto('/get-service');
  await widgets.getByRole('textbox', { name: 'Service Number' }).waitFor();
  await page.frame('rc-frame')?.evaluate(() => navigator.serviceWorker.ready);

  await platform.order({ network: 'cut' });
  await widgets.getByRole('tab', { name: 'Provide Service' }).click();
  await widgets
    .getByRole('button', { name: 'Create service session', exact: true })
    .waitFor({ timeout: 5_000 });
  await platform.order({ network: 'restore' });
  await expert.leave();
});
