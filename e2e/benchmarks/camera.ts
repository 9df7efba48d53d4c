import { setTimeout as pause } from 'node:timers/promises';

import { benchmark, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { startCall } from '../roads/roads.ts';
import { openFromMenu, sentCamera } from '../roads/settingsRoads.ts';

benchmark(import.meta.url, async ({ address }) => {
  const [customer, expert] = await Promise.all([person(address, { cameras: 3 }), person(address)]);
  await startCall(customer, expert);
  const dialog = await openFromMenu(customer, 'Camera and microphone');
  await dialog.getByLabel('Camera', { exact: true }).selectOption({ label: 'fake_device_2' });

  const saving = Date.now();
  await dialog.getByRole('button', { name: 'Save' }).click();
  while ((await sentCamera(customer)).label !== 'fake_device_2') await pause(10);
  const { frames } = await expert.mediaSoFar();
  // One frame of the old camera may still be under way.
  while ((await expert.mediaSoFar()).frames < frames + 2) await pause(10);
  print("From a change of camera to the other's first new frame", Date.now() - saving, 'ms');
  await Promise.all([customer.leave(), expert.leave()]);
});
