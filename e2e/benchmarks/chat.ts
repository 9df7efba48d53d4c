import {
  chatEntry,
  chatRow,
  fillGroup,
  leaveChat,
  message,
  messageField,
  openChat,
} from '../roads/chatRoads.ts';
import { benchmark, print } from '../roads/figures.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';

/** By the machine's clock, when a page first shows a message with this text. */
const shownAt = async ({ page }: Person, text: string) => {
  const isShown = (wanted: string) =>
    [...document.querySelectorAll('.chat-bubble > p')].some((line) => line.textContent === wanted) &&
    Date.now();
  return Number(await (await page.waitForFunction(isShown, text)).jsonValue());
};

benchmark(import.meta.url, async (platform) => {
  await fillGroup(platform, 'Long story', 5000);
  const [erik, tara] = await Promise.all([person(platform.address), person(platform.address)]);
  await Promise.all([arriveAs(erik, 'expert'), arriveAs(tara, 'technician')]);

  await Promise.all([openChat(erik, 'Tara Technician'), openChat(tara, 'Erik Expert')]);
  await messageField(erik).fill('Are you there?');
  const arrival = shownAt(tara, 'Are you there?');
  const entered = Date.now();
  await erik.page.keyboard.press('Enter');
  print("From Enter to the message in the other's view", (await arrival) - entered, 'ms');

  for (const state of ['all unread', 'all read']) {
    await leaveChat(erik);
    await chatEntry(erik).click();
    const row = chatRow(erik, 'Long story').getByRole('button');
    await row.focus();
    const opening = shownAt(erik, 'Line 5000');
    const pressed = Date.now();
    await erik.page.keyboard.press('Enter');
    print(`Opening a chat of 5,000 messages, ${state}`, (await opening) - pressed, 'ms');
    await message(erik, 'Line 5000').waitFor();
  }
  await Promise.all([erik.leave(), tara.leave()]);
});
