import { afterAll, afterEach, beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest';

import { chatMessages, drawerButton, openDrawer, tapLine } from '../roads/inCall.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { isInConference, open, startCall, switchMicrophone } from '../roads/roads.ts';

const EXPERT = 'expert@example.com';
const HTML = '<img src=x onerror=alert(1)>';

let platform: LocalPlatform;
let customer: Person;
let expert: Person;
let link: string;
let sendAsCustomer: Awaited<ReturnType<typeof tapLine>>;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

beforeEach(async () => {
  [customer, expert] = await Promise.all([
    person(platform.address, { width: 360, height: 740 }),
    person(platform.address),
  ]);
  sendAsCustomer = await tapLine(customer);
  link = await startCall(customer, expert);
});
afterEach(() => Promise.all([customer.leave(), expert.leave()]));

const screenOf = ({ page }: Person) => page.frame('rc-frame')!;
const badgeOf = (somebody: Person, name: 'Chat' | 'Participants', number: string) =>
  drawerButton(somebody, name).locator('..').getByText(number, { exact: true });

const rowOf = ({ widgets }: Person, name: string) => widgets.getByRole('listitem').filter({ hasText: name });

async function chooseFor(name: string, entry: string) {
  await rowOf(expert, name).getByRole('button', { name: 'More actions' }).press('Enter');
  await expert.widgets.getByRole('menuitem', { name: entry }).press('Enter');
}

test('the chat counts beyond 200 messages, stays put for who reads further up, and shows markup as text', async () => {
  const chat = await openDrawer(expert, 'Chat');
  await sendAsCustomer(chatMessages(210));
  await expect.poll(() => chat.getByRole('article').count(), { timeout: 30_000 }).toBe(210);
  await drawerButton(expert, 'Chat').click();

  const input = (await openDrawer(customer, 'Chat')).getByRole('textbox', { name: 'Chat input' });
  const write = async (text: string) => {
    await input.fill(text);
    await input.press('Enter');
  };
  await write('Are you there?');
  await badgeOf(expert, 'Chat', '1').waitFor();

  await openDrawer(expert, 'Chat');
  const list = chat.getByRole('log');
  await list.evaluate((element) => element.scrollBy(0, -600));
  const down = chat.getByRole('button', { name: 'arrow_down' });
  await down.waitFor();
  const place = await list.evaluate(({ scrollTop }) => scrollTop);
  await write(HTML);
  await down.locator('..').getByText('1').waitFor();
  expect(await list.evaluate(({ scrollTop }) => scrollTop)).toBe(place);
  await down.click();
  await down.waitFor({ state: 'hidden' });
  await chat.getByText(HTML, { exact: true }).waitFor();

  // Keys alone lead into the list, to the newest message and into its menu.
  await customer.widgets.getByRole('log').press('ArrowUp');
  await customer.page.keyboard.press('Enter');
  await customer.widgets.getByRole('menuitem', { name: 'Delete' }).press('Enter');
  await chat.getByText('This message has been deleted.').waitFor();
  await customer.widgets.getByRole('button', { name: 'Emoji' }).press('Enter');
  await inspect(screenOf(customer), 'the chat on a phone');
});

test('beside an open drawer the whole bar is in reach, in windows of every shape, and the message goes on', async () => {
  const { page, widgets } = expert;
  for (const [width, height] of [
    [740, 360],
    [640, 800],
    [900, 600],
    [1280, 800],
    [360, 740],
  ] as const) {
    await page.setViewportSize({ width, height });
    const chat = await openDrawer(expert, 'Chat');
    const input = chat.getByRole('textbox', { name: 'Chat input' });
    await input.fill('The valve');
    await switchMicrophone(expert, false);
    await switchMicrophone(expert, true);
    for (const button of await widgets.locator('.position-bottom-center button:enabled').all())
      await button.click({ trial: true });
    await input.and(widgets.locator(':focus')).waitFor();
    // Where there is room beside the chat, a press there is meant for the picture.
    if (width < 900) await page.mouse.click(width - 20, height / 2);
    else await drawerButton(expert, 'Chat').click();
    await chat.waitFor({ state: 'hidden' });
  }
});

test('a moderator admits by a swipe, mutes, promotes, restricts and removes; a guest forges in vain', async () => {
  const guest = await person(platform.address);
  onTestFinished(guest.leave);
  await expert.page.setViewportSize({ width: 360, height: 740 });
  const drawer = await openDrawer(expert, 'Participants');
  await open(guest, link);
  await guest.widgets.getByRole('textbox').fill('Robin');
  await guest.widgets.getByRole('button', { name: 'Agree' }).click();
  await badgeOf(expert, 'Participants', '1').waitFor();
  await inspect(screenOf(expert), 'the participants on a phone');

  const { x, y, width, height } = (await rowOf(expert, 'Robin').boundingBox())!;
  await expert.page.mouse.move(x + 70, y + height / 2);
  await expert.page.mouse.down();
  await expert.page.mouse.move(x + width - 20, y + height / 2, { steps: 5 });
  await expert.page.mouse.up();
  await isInConference(guest);
  await switchMicrophone(guest, true);

  await sendAsCustomer([
    { name: 'kick', params: { ids: [EXPERT] }, destination: [EXPERT] },
    { name: 'mute_session', params: { type: 'audio' }, destination: 'others' },
    { name: 'hand', params: { raise: true }, destination: 'me' },
  ]);
  await drawer.getByRole('button', { name: 'Hand raised' }).waitFor();
  expect(await drawer.getByRole('button', { name: 'Microphone on' }).count()).toBe(3);
  await drawer.getByRole('button', { name: 'Lower all hands' }).click();
  await drawer.getByRole('button', { name: 'Hand raised' }).waitFor({ state: 'hidden' });

  await chooseFor('Robin', 'Mute participant');
  await expect.poll(guest.sendsSound, { timeout: 30_000 }).toBe(false);

  const muteAll = (await openDrawer(guest, 'Participants')).getByRole('button', { name: 'Mute all others' });
  await chooseFor('Robin', 'Assign role Moderator');
  await muteAll.waitFor();
  await chooseFor('Robin', 'Assign role Restricted user');
  await muteAll.waitFor({ state: 'hidden' });

  await chooseFor('Robin', 'Remove participant');
  await expert.widgets.getByText('Are you sure you want to remove Robin').waitFor();
  await inspect(screenOf(expert), 'the warning');
  await expert.widgets.getByRole('button', { name: 'Yes' }).press('Enter');
  await guest.page.waitForURL(`${platform.address}/`);
  await drawer.getByText('Disconnected participants (1)').waitFor();
  await expert.page.keyboard.press('Escape');
  await drawer.waitFor({ state: 'hidden' });
});

test("after consent, the expert changes the customer's microphone and quality", async () => {
  const sentTracks = () =>
    screenOf(customer).evaluate(() =>
      window
        .mediaConnections!.filter(({ connectionState }) => connectionState === 'connected')
        .flatMap((connection) => connection.getSenders())
        .flatMap(({ track }) =>
          track ? [track.kind === 'audio' ? track.label : track.getSettings().frameRate] : [],
        ),
    );

  await openDrawer(expert, 'Participants');
  await chooseFor('Unregistered user', 'Connection settings');
  const dialog = expert.widgets.getByRole('dialog', { name: 'Connection settings' });
  await dialog.getByRole('button', { name: 'Request permissions' }).press('Enter');
  await customer.widgets.getByRole('button', { name: 'Agree' }).click();
  await dialog.getByRole('combobox', { name: 'Microphone' }).selectOption({ label: 'Fake Audio Input 2' });
  await dialog.getByRole('combobox', { name: 'Connection quality' }).selectOption('GPRS');
  await inspect(screenOf(expert), 'the connection settings');
  await dialog.getByRole('button', { name: 'Apply' }).press('Enter');

  // The lowest quality has five frames a second.
  await expect
    .poll(sentTracks, { timeout: 30_000 })
    .toEqual(expect.arrayContaining(['Fake Audio Input 2', 5]));
  await Promise.all([expert.seesMovingPicture(), expert.hearsTone()]);
});

test('the expert writes notes, and the customer reads them', async () => {
  const [written, read] = await Promise.all([openDrawer(expert, 'Notes'), openDrawer(customer, 'Notes')]);
  const editor = read.getByText('Currently being edited by');
  await written.getByRole('button', { name: 'Edit' }).press('Enter');
  await editor.waitFor();
  await expert.page.keyboard.press('Escape');
  await editor.waitFor({ state: 'hidden' });

  await openDrawer(expert, 'Notes');
  await written.getByRole('button', { name: 'Edit' }).press('Enter');
  await written.getByRole('textbox', { name: 'Title' }).fill('Pump 4');
  await written.getByRole('textbox', { name: 'Description' }).fill(HTML);
  await written.getByRole('combobox').pressSequentially('seal\n');
  await inspect(screenOf(expert), 'the form of the notes');
  await written.getByRole('button', { name: 'Update' }).press('Enter');
  for (const text of ['Pump 4', HTML, 'seal']) await read.getByText(text, { exact: true }).waitFor();
  expect([await editor.count(), await read.getByRole('button', { name: 'Edit' }).count()]).toEqual([0, 0]);
  await inspect(screenOf(customer), 'the notes on a phone');
});

test('the expert reports a problem, and asks the customer for a report too', async () => {
  await expert.widgets.getByRole('button', { name: 'Main menu' }).click();
  await expert.page.getByRole('button', { name: 'Information', exact: true }).click();
  await expert.page.getByRole('button', { name: 'More' }).click();
  await expert.page.getByRole('menuitem', { name: 'Report a problem' }).click();
  const dialog = expert.widgets.getByRole('dialog', { name: 'Send diagnostic report' });
  await dialog.getByRole('textbox', { name: 'Comments' }).fill('An echo');
  for (const box of await dialog.getByRole('checkbox').all()) await box.press('Space');
  await inspect(screenOf(expert), 'the problem report');

  const reports = [expert, customer].map(({ page }) =>
    page.waitForResponse((response) => response.ok() && /An echo/.test(response.request().postData() ?? '')),
  );
  await dialog.getByRole('button', { name: 'Send' }).press('Enter');
  await customer.widgets.getByRole('button', { name: 'Yes' }).click();
  await Promise.all(reports);
});
