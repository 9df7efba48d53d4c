import { benchmark, print } from '../roads/figures.ts';
import { chatMessages, drawerButton, openDrawer, tapLine } from '../roads/inCall.ts';
import { person, type Person } from '../roads/person.ts';
import { startCall } from '../roads/roads.ts';

const ROUNDS = 9;

/** Runs in the page: the time of the first frame that shows the text at the end of the chat. */
const shownAt = (text: string) =>
  new Promise<number>((resolve) => {
    const look = () => {
      if (document.querySelector('.chat-entry:last-child .message')?.textContent === text)
        resolve(Date.now());
      else requestAnimationFrame(look);
    };
    look();
  });

async function enterToChat(writer: Person, reader: Person) {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const text = `Sent at ${Date.now()}`;
    await writer.widgets.getByRole('textbox', { name: 'Chat input' }).fill(text);
    const shown = reader.page.frame('rc-frame')!.evaluate(shownAt, text);
    const pressed = Date.now();
    await writer.page.keyboard.press('Enter');
    times.push((await shown) - pressed);
  }
  return times.toSorted((a, b) => a - b)[Math.floor(ROUNDS / 2)]!;
}

benchmark(import.meta.url, async (platform) => {
  const [customer, expert] = await Promise.all([person(platform.address), person(platform.address)]);
  const send = await tapLine(customer);
  await startCall(customer, expert);
  await Promise.all([openDrawer(customer, 'Chat'), openDrawer(expert, 'Chat')]);
  print("From Enter to the other's chat", await enterToChat(customer, expert), 'ms');

  const frame = expert.page.frame('rc-frame')!;
  for (let batch = 0; batch < 10; batch += 1) {
    await send(chatMessages(100));
    await frame.waitForFunction(
      (count) => document.querySelectorAll('.chat-entry').length >= count,
      ROUNDS + 100 * (batch + 1),
    );
  }
  await drawerButton(expert, 'Chat').click();
  const shown = frame.evaluate(shownAt, 'Message 100');
  const opening = Date.now();
  await drawerButton(expert, 'Chat').click();
  print('Opening a chat of 1,000 entries', (await shown) - opening, 'ms');
  print("From Enter to the other's chat, with 1,000 entries", await enterToChat(customer, expert), 'ms');
  await Promise.all([customer.leave(), expert.leave()]);
});
