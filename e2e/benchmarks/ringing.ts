import { setTimeout as pause } from 'node:timers/promises';

import { benchmark, print } from '../roads/figures.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs, callButton, callDialog } from '../roads/roads.ts';

/** When the next press lands in the page. */
const nextPress = ({ page }: Person) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) =>
        addEventListener('click', () => resolve(Date.now()), { capture: true }),
      ),
  );

const ringsAt = ({ page }: Person) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const look = () => document.querySelector('.ringing-answers') && resolve(Date.now());
        new MutationObserver(look).observe(document.body, { childList: true, subtree: true });
      }),
  );

benchmark(import.meta.url, async (platform) => {
  const [expert, technician] = await Promise.all([person(platform.address), person(platform.address)]);
  await Promise.all([arriveAs(expert, 'expert'), arriveAs(technician, 'technician')]);
  await expert.page.goto('/contacts');
  await Promise.all([expert, technician].map(({ page }) => page.waitForLoadState('networkidle')));

  const [called, rang] = await Promise.all([
    nextPress(expert),
    ringsAt(technician),
    callButton(expert, 'Tara Technician').click(),
  ]);
  print("From the click on a contact to the other's ringing", rang - called, 'ms');

  // Nobody answers sooner.
  await pause(1500);
  const [accepted] = await Promise.all([
    nextPress(technician),
    callDialog(technician, 'Erik Expert').getByRole('button', { name: 'Accept' }).click(),
  ]);
  while ((await technician.mediaSoFar()).energy === 0) await pause(10);
  print('From the accept to the first sound', Date.now() - accepted, 'ms');
  await Promise.all([expert.leave(), technician.leave()]);
});
