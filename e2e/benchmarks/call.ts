import { setTimeout as pause } from 'node:timers/promises';

import { benchmark, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import {
  connect,
  enterServiceNumber,
  isInConference,
  open,
  readServiceNumber,
  signIn,
} from '../roads/roads.ts';

benchmark(import.meta.url, async (platform) => {
  const [customer, expert] = await Promise.all([person(platform.address), person(platform.address)]);
  await Promise.all([open(customer), open(expert)]);
  await signIn(expert);
  await expert.page.getByText('Provide Service').first().waitFor();
  await enterServiceNumber(expert, await readServiceNumber(customer));

  const connecting = Date.now();
  await connect(expert);
  while ((await expert.mediaSoFar()).frames === 0) await pause(10);
  print('From the click on connect to the first picture', Date.now() - connecting, 'ms');

  await isInConference(expert);
  const busyBefore = platform.processorTime();
  const since = Date.now();
  await pause(10_000);
  const busy = platform.processorTime() - busyBefore;
  print("The server's share of one processor during the call", (busy / (Date.now() - since)) * 100, '%');

  const { frames } = await expert.mediaSoFar();
  const lost = Date.now();
  await platform.order({ media: 'cut' });
  await platform.order({ media: 'restore' });
  // The lost connection takes its count of frames with it.
  while ((await expert.mediaSoFar()).frames >= frames) await pause(10);
  while ((await expert.mediaSoFar()).frames === 0) await pause(10);
  print('From the loss of the media path until the picture is back', Date.now() - lost, 'ms');
  await Promise.all([customer.leave(), expert.leave()]);
});
