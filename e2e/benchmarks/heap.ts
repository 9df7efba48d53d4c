import { setTimeout as pause } from 'node:timers/promises';

import { benchmark, heapOf, print } from '../roads/figures.ts';
import { cameraButton, joinAsGuest } from '../roads/inCall.ts';
import { person } from '../roads/person.ts';
import { startCall } from '../roads/roads.ts';

/** How long the call lasts. Without it this benchmark doesn't run. */
const MINUTES = Number(process.env.MINUTES);
const MINUTE = 60_000;

benchmark(
  import.meta.url,
  async (platform) => {
    const somebody = () => person(platform.address);
    const members = await Promise.all([somebody(), somebody(), somebody(), somebody()]);
    const [customer, expert, ...guests] = members;
    const link = await startCall(customer, expert);
    for (const guest of guests) await joinAsGuest(guest, 'Robin', link, expert);

    for (let minute = 1; minute <= MINUTES; minute++) {
      await cameraButton(members[minute % members.length]!, false).click();
      await pause(MINUTE);
      if (minute > 1 && minute < MINUTES) continue;
      const heaps = await Promise.all(members.map(heapOf));
      print(`The largest heap of four members after ${minute} min`, Math.max(...heaps) / 1024, 'KB');
    }
    await Promise.all(members.map(({ leave }) => leave()));
  },
  { skip: !MINUTES, timeout: ((MINUTES || 0) + 3) * MINUTE },
);
