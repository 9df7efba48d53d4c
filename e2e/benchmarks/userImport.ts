import { Buffer } from 'node:buffer';

import { benchmark, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';

const USERS = 200;

benchmark(import.meta.url, async (platform) => {
  const rows = Array.from({ length: USERS }, (_, number) => {
    const team = `Team ${number % 10}`;
    return `User ${number},user${number}@example.com,technician,${team},en`;
  });
  const table = ['name,email,role,team,language', ...rows].join('\n');

  const ada = await person(platform.address);
  await arriveAs(ada, 'admin');
  await ada.page.getByRole('button', { name: 'Import users' }).click();
  const dialog = ada.page.getByRole('dialog');
  await dialog
    .locator('input[type=file]')
    .setInputFiles({ name: 'users.csv', mimeType: 'text/csv', buffer: Buffer.from(table) });
  const pressed = Date.now();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await dialog.getByText(`(user${USERS - 1}@example.com) was added.`).waitFor();
  print(`An import of ${USERS} users, each with a mail`, Date.now() - pressed, 'ms');
  await ada.leave();
});
