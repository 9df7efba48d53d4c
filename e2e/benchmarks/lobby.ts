import { startSession } from '../../platform/testing.ts';
import { benchmark, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { open } from '../roads/roads.ts';

benchmark(import.meta.url, async (platform) => {
  const { callID, inviteID, expert, customer } = await startSession(platform);
  const guest = await person(platform.address);
  await open(guest);
  await guest.page.goto('about:blank');

  const opening = Date.now();
  await guest.page.goto(`/join/${callID}/${inviteID}`);
  await guest.widgets.getByRole('button', { name: 'Agree' }).click({ trial: true });
  print('From opening an invitation link to a usable lobby', Date.now() - opening, 'ms');

  for (const { socket } of [expert, customer]) socket.disconnect();
  await guest.leave();
});
