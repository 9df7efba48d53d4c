/*
 * Takes colleagues through chats in real browsers, against one platform that is started once for
 * all the tests. Erik on a wide page and Tara on a phone's width stay for the whole run, so the
 * tests depend on their order: the second one writes into the chat that the first leaves open. Lea
 * joins only where a test needs another browser, host or line, and leaves in a finally block so
 * that a failure doesn't keep her browser open. What one person does is mostly checked on the
 * other's page, by waiting for the text, tick or picture to appear.
 */
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { request, signIn as tokenOf } from '../../platform/testing.ts';
import { appAddress, ownPages } from '../hosts/ownPages.ts';
import { safari } from '../hosts/safari.ts';
import { shareSheet } from '../hosts/shareSheet.ts';
import {
  chatEntry,
  chatRow,
  fillGroup,
  leaveChat,
  message,
  messageField,
  messages,
  openChat,
  recordVoice,
  write,
} from '../roads/chatRoads.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { mortalLine } from '../roads/mortalLine.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';

const PICTURE = 'public/assets/icons/icon-192.png';
/**
 * For polls that wait for the network, a download or a decoder, which can take longer than the
 * short default of expect.poll.
 */
const PATIENT = { timeout: 20_000 };

let platform: LocalPlatform;
let erik: Person;
let tara: Person;

/**
 * Where several buttons bear the same name, the last one in the document is clicked.
 */
const press = ({ page }: Person, name: string) =>
  page.getByRole('button', { name, exact: true }).last().click();
/**
 * The state of a message is the accessible name of an image in it, such as Delivered or Read.
 * Waiting for that name fails the test if the state never comes.
 */
const ticks = (one: Person, text: string, name: string) =>
  message(one, text).getByRole('img', { name, exact: true }).waitFor();
/**
 * Without a badge this gives an empty string, and two badges would give "1,1", so comparing with
 * "1" also proves that there is just one.
 */
const badgeOf = async (one: Person) => (await chatEntry(one).locator('.badge').allTextContents()).join();
/**
 * Reads the list once, without waiting, so wait for the expected message before calling it.
 */
const lastTexts = async (one: Person, count: number) =>
  (await messages(one).locator('li p').allTextContents()).slice(-count);

async function choose(one: Person, action: string) {
  await press(one, 'More');
  await one.page.getByRole('menuitem', { name: action }).click();
}

beforeAll(async () => {
  platform = await startPlatform();
  [erik, tara] = await Promise.all([
    person(platform.address),
    person(platform.address, { width: 360, height: 740 }),
  ]);
  await Promise.all([arriveAs(erik, 'expert'), arriveAs(tara, 'technician')]);
});
afterAll(async () => {
  await Promise.all([erik.leave(), tara.leave()]);
  await platform.close();
});

test('from a contact into a chat: a text, a picture and a voice message, with ticks and badge', async () => {
  // The text looks like markup. The exact matches below hold only if it is shown character by
  // character, in the notice, in the list and in the chat.
  const text = 'a < b <img src=x onerror=alert(1)>';
  await press(erik, 'Contacts');
  await erik.page.getByRole('button', { name: /Tara Technician technician@/ }).click();
  await write(erik, text);
  await ticks(erik, text, 'Delivered');

  await tara.page.getByText(text, { exact: true }).waitFor();
  await expect.poll(() => badgeOf(tara), PATIENT).toBe('1');
  // The count has to outlast a reload, so it can't live in the page's memory alone.
  await tara.page.reload();
  await expect.poll(() => badgeOf(tara), PATIENT).toBe('1');
  await chatEntry(tara).click();
  await chatRow(tara, 'Erik Expert').getByText(`Erik Expert: ${text}`).waitFor();
  await inspect(tara.page, 'the list of chats');
  await openChat(tara, 'Erik Expert');
  expect(await lastTexts(tara, 1)).toEqual([text]);
  // The tick moves on from Delivered only now that Tara has opened the chat.
  await ticks(erik, text, 'Read');

  await press(tara, 'Attach files');
  await tara.page.locator('input[type=file]').setInputFiles(PICTURE);
  // Typed without a click into the field, so the caption arrives only if the focus is there once a
  // file is attached.
  await tara.page.keyboard.type('The seal');
  await erik.page.getByText('Tara Technician is typing').waitFor();
  await inspect(tara.page, 'a chat with its drop zone');
  await tara.page.keyboard.press('Enter');
  const picture = message(erik, 'The seal').getByRole('button', { name: 'icon-192.png' });
  // The natural width is 0 until a picture is loaded and decoded, so 192 shows that Erik received
  // a real image and not just its button.
  await expect
    .poll(() => picture.locator('img').evaluate((img: HTMLImageElement) => img.naturalWidth), PATIENT)
    .toBe(192);
  await picture.click();
  // The wait for the download starts before the click; the other way round the event could be
  // missed.
  const [download] = await Promise.all([erik.page.waitForEvent('download'), press(erik, 'Download')]);
  // The file is saved under 36 hexadecimal digits and hyphens, not under the name icon-192.png
  // that the button shows.
  expect(download.suggestedFilename()).toMatch(/^[\da-f-]{36}\.png$/);
  // The browser's own notice of the download may take the first Escape.
  const isBack = async () => {
    await erik.page.keyboard.press('Escape');
    return messageField(erik).isVisible();
  };
  await expect.poll(isBack).toBe(true);

  await recordVoice(tara);
  // The length must be known before anything is played. After Play it is the position, left of the
  // slash, that has to leave 00:00.
  await messages(erik)
    .getByText(/00:00 \/ 00:0[1-9]/)
    .waitFor();
  await press(erik, 'Play');
  await messages(erik)
    .getByText(/00:0[1-9] \//)
    .waitFor();

  // Whoever leaves while they speak finds the message there.
  await press(tara, 'Record a voice message');
  await tara.page.getByRole('timer').getByText('00:01').waitFor();
  await leaveChat(tara);
  await openChat(tara, 'Erik Expert');
  await press(tara, 'Send');
  // Two Play buttons: the first voice message and the one that was finished after coming back to
  // the chat.
  await expect.poll(() => messages(erik).getByRole('button', { name: 'Play' }).count(), PATIENT).toBe(2);
});

test('what was written without a line arrives once and in order, and what was missed appears', async () => {
  // The stories after this one need the line, too, if it fails.
  onTestFinished(() => platform.order({ network: 'restore' }));
  await platform.order({ network: 'cut' });
  // Nobody opens a chat here, because both still have theirs open from the test before.
  for (const text of ['one', 'two', 'three']) await write(erik, `Offline ${text}`);
  await write(tara, 'Meanwhile');
  await ticks(erik, 'Offline three', 'Not sent yet');
  await platform.order({ network: 'restore' });

  for (const one of [erik, tara]) {
    await message(one, 'Offline three').waitFor();
    await message(one, 'Meanwhile').waitFor();
    // Three offline texts and Meanwhile fill four of the five places. The fifth leaves room for a
    // double, which would then break the comparison. Where Meanwhile stands among them is left
    // open.
    const texts = await lastTexts(one, 5);
    expect(texts.filter((text) => text.startsWith('Offline'))).toEqual([
      'Offline one',
      'Offline two',
      'Offline three',
    ]);
  }
  await ticks(erik, 'Offline three', 'Read');
  await Promise.all([leaveChat(erik), leaveChat(tara)]);
  await expect.poll(() => badgeOf(tara), PATIENT).toBe('');
});

/** What the device keeps of unfinished work. */
const countKeptWork = () =>
  new Promise<number>((resolve) => {
    // Opened without a version, the database is taken as the app made it.
    const opening = indexedDB.open('kept-work');
    opening.addEventListener('success', () => {
      const counting = opening.result.transaction('work').objectStore('work').count();
      counting.addEventListener('success', () => resolve(counting.result));
    });
  });

test('a half text and a picture that could not leave outlast the chat and a reload; a dead line swallows nothing', async () => {
  const line = mortalLine();
  const lea = await person(platform.address, { standIns: [line.standIn] });
  try {
    await arriveAs(lea, 'lead');
    await openChat(lea, 'Press line 4');
    await openChat(tara, 'Press line 4');
    // Only uploads of attachments are refused. Texts still get through, so it is the picture that
    // holds back its message.
    await lea.page.route('**/messages/attachment', (route) => route.fulfill({ status: 503 }));
    await press(lea, 'Attach files');
    await lea.page.locator('input[type=file]').setInputFiles(PICTURE);
    await write(lea, 'Late seal');
    await message(lea, 'Late seal').getByText('Not sent yet').waitFor();
    await messageField(lea).fill('Half a');
    await leaveChat(lea);
    // The picture and the half text.
    await expect.poll(() => lea.page.evaluate(countKeptWork), PATIENT).toBe(2);
    await lea.page.reload();
    await openChat(lea, 'Press line 4');
    await message(lea, 'Late seal').getByText('Not sent yet').waitFor();
    expect(await messageField(lea).inputValue()).toBe('Half a');

    // Nobody presses anything after this: the app has to try the upload again by itself for the
    // picture to reach Tara.
    await lea.page.unroute('**/messages/attachment');
    await message(tara, 'Late seal').getByRole('button', { name: 'icon-192.png' }).waitFor();
    // The line dies without a reload or a notice to the page, and the next text must still arrive.
    line.die();
    await write(lea, 'Into the dark');
    await message(tara, 'Into the dark').waitFor();
    await ticks(lea, 'Into the dark', 'Delivered');
    // One match for each of the two texts, on both sides: a message that was sent again on a new
    // try would make it three.
    for (const one of [lea, tara]) expect(await message(one, /Late seal|Into the dark/).count()).toBe(2);
    await leaveChat(tara);
  } finally {
    await lea.leave();
  }
});

test('a group is made, renamed, muted, left and deleted; its files are for members only', async () => {
  const { page } = erik;
  await chatEntry(erik).click();
  await press(erik, 'New chat');
  for (const name of ['Tara Technician', 'Lea Lead']) await page.getByRole('checkbox', { name }).check();
  await press(erik, 'Start chat');
  await page.locator('input[type=file]').setInputFiles(PICTURE);
  // The first attempt has no name and must be refused, with the dialog and the chosen picture kept
  // for the second.
  await press(erik, 'Create');
  await page.getByText('Please give the group a name.').waitFor();
  await page.getByRole('textbox', { name: 'Name' }).fill('Night');
  await press(erik, 'Create');

  await choose(erik, 'Settings');
  await page.getByRole('textbox', { name: 'Name' }).fill('Night shift');
  await inspect(page, "a group's settings");
  await press(erik, 'Update');
  await page.getByRole('heading', { name: 'Night shift' }).waitFor();
  await page.locator('.chat-toolbar img[src^="blob:"]').waitFor();
  await press(erik, 'Attach files');
  await page.locator('input[type=file]').setInputFiles(PICTURE);
  await press(erik, 'Send');
  const address = new URL((await messages(erik).locator('img[src*="/api/"]').getAttribute('src'))!).pathname;
  const token = await tokenOf(platform, 'technician');
  // Asks for the same file in two ways: by the address in the message, and by the general file
  // route with the last part of that address as its id. Both have to follow the membership.
  const statuses = () =>
    Promise.all(
      [address, `/api/files/get/${address.split('/').at(-1)}`].map(
        async (path) => (await request(platform, path, { token })).status,
      ),
    );
  expect(await statuses()).toEqual([200, 200]);

  await openChat(tara, 'Night shift');
  await choose(tara, 'Mute');
  await tara.page.locator('.chat-toolbar').getByRole('img', { name: 'Muted' }).waitFor();
  await choose(tara, 'Leave group');
  await press(tara, 'Leave');
  await message(erik, 'Tara Technician left the group.').waitFor();
  await messages(tara).waitFor({ state: 'hidden' });
  await chatRow(tara, 'Night shift').waitFor({ state: 'hidden' });
  // Asked once, without polling. That works because the notice of Tara's leaving has already
  // reached Erik, so the server knows of it.
  expect(await statuses()).toEqual([403, 403]);

  await choose(erik, 'Settings');
  await press(erik, 'Delete');
  await press(erik, 'OK');
  await messages(erik).waitFor({ state: 'hidden' });
  await chatRow(erik, 'Night shift').waitFor({ state: 'hidden' });
});

test('a message is forwarded and taken back by keyboard', async () => {
  const { keyboard } = erik.page;
  // Tara waits in the chat that the message will be forwarded to, and changes to Erik's chat only
  // for the deletion.
  await openChat(tara, 'Press line 4');
  await openChat(erik, 'Tara Technician');
  await keyboard.type('Valve 7');
  await keyboard.press('Enter');
  await ticks(erik, 'Valve 7', 'Delivered');
  // A locator is looked up anew at each use, so the same one opens the menu again for the deletion
  // further down.
  const options = message(erik, 'Valve 7').getByRole('button');
  await options.press('Enter');
  await erik.page.getByRole('menuitem', { name: 'Forward' }).press('Enter');
  await erik.page.getByRole('checkbox', { name: 'Press line 4' }).press('Space');
  await inspect(erik.page, 'the choice of chats');
  await erik.page.getByRole('button', { name: 'Save' }).press('Enter');
  await message(tara, 'Valve 7').getByRole('img', { name: 'This message was forwarded' }).waitFor();

  await leaveChat(tara);
  await openChat(tara, 'Erik Expert');
  await options.press('Enter');
  await erik.page.getByRole('menuitem', { name: 'Delete' }).press('Enter');
  await message(tara, 'This message has been deleted by the author.').waitFor();
  // On a phone the notice takes more lines than the message did.
  const hidden = ({ scrollHeight, scrollTop, clientHeight }: Element) =>
    scrollHeight - scrollTop - clientHeight;
  // The distance to the end of the list: a scroll height of 1000, scrolled by 400 in a window of
  // 600, gives 0. Less than 2 allows for rounding, while a list that stayed put as the notice grew
  // by a line would exceed it.
  expect(await messages(tara).evaluate(hidden)).toBeLessThan(2);
  expect(await message(tara, 'Valve 7').count()).toBe(0);
  await Promise.all([leaveChat(erik), leaveChat(tara)]);
});

test('a thousand messages scroll back to the first without a jump, a double or a gap', async () => {
  await fillGroup(platform, 'Long story', 1000);
  await openChat(erik, 'Long story');
  await message(erik, 'Line 1000').waitFor();

  // Runs inside the page, so that positions are read in the same frame in which older rows appear.
  // Each round scrolls near the top, remembers the first row and its place, and waits until other
  // rows stand before it.
  const faults = await messages(erik).evaluate(async (area) => {
    const found: string[] = [];
    const rows = () => [...area.querySelectorAll('li')];
    const numberOf = (row: Element) => parseInt(row.querySelector('p')!.textContent.slice('Line '.length));
    while (numberOf(rows()[0]!) > 1) {
      area.scrollTop = 20;
      const first = rows()[0]!;
      const { top } = first.getBoundingClientRect();
      while (rows()[0] === first) {
        await new Promise(requestAnimationFrame);
        // Keeps turning the wheel upwards, once a frame, until older rows have arrived.
        area.dispatchEvent(new WheelEvent('wheel', { deltaY: -1 }));
      }
      const numbers = rows().map(numberOf);
      // The row that was first must still be where it was on the screen, to within a pixel,
      // although rows were put above it.
      if (Math.abs(first.getBoundingClientRect().top - top) > 1) found.push(`a jump at ${numberOf(first)}`);
      // At most 50 rows may be in the document at once, and they must count up without a break:
      // 951, 952, 954 fails because the third should be 953.
      if (numbers.length > 50 || numbers.some((number, place) => number !== numbers[0]! + place))
        found.push(String(numbers));
    }
    return found;
  });
  expect(faults).toEqual([]);

  await press(erik, 'Go to the latest message');
  await message(erik, 'Line 1000').waitFor();
  await leaveChat(erik);
});

test('a voice message of a browser that records MP4 only is played by the others', async () => {
  const lea = await person(platform.address, { standIns: [safari] });
  try {
    await arriveAs(lea, 'lead');
    await openChat(lea, 'Press line 4');
    await openChat(erik, 'Press line 4');
    // In a shorter message the first second would show only for a moment.
    await recordVoice(lea, 2);
    const sent = messages(erik).locator('li:last-child');
    await sent.getByText(/00:00 \/ 00:0[1-9]/).waitFor();
    await press(erik, 'Play');
    await sent.getByText(/00:0[1-9] \//).waitFor();
    await leaveChat(erik);
  } finally {
    await lea.leave();
  }
});

test('the iOS app sends a photo and a voice message with its own camera and recorder, and plays it', async () => {
  const lea = await person(platform.address, { host: 'ios', width: 360, height: 740 });
  try {
    await arriveAs(lea, 'lead');
    await openChat(lea, 'Press line 4');
    await openChat(erik, 'Press line 4');
    // The text is written but not sent; it has to go along with the photo as its caption.
    await messageField(lea).fill('From the hall');
    await press(lea, 'Take a photo');
    await message(erik, 'From the hall')
      .getByRole('button', { name: /^image-\d+-lead\.jpeg$/ })
      .waitFor();

    await recordVoice(lea);
    const sent = messages(lea).locator('li:last-child');
    await sent.getByRole('button', { name: 'Play' }).click();
    await sent.getByText(/\/ 00:0[1-9]/).waitFor();

    // Browsers record what the iPhone's own player doesn't know.
    const received = messages(lea)
      .locator('li')
      .nth(await messages(lea).locator('li').count());
    await recordVoice(erik, 2);
    await received.getByRole('button', { name: 'Play' }).click();
    await received.getByText(/00:0[1-9] \//).waitFor();
    await Promise.all([leaveChat(lea), leaveChat(erik)]);
    // Once the chat is left, none of the sounds that were played may still be open in the host.
    expect(await lea.page.evaluate(() => window.standIns.openSounds)).toBe(0);
  } finally {
    await lea.leave();
  }
});

test('the Android app, whose pages lie elsewhere, sends by its button only, photographs, records, and plays and saves files', async () => {
  const lea = await person(appAddress(platform.address), {
    host: 'android',
    width: 360,
    height: 740,
    standIns: [shareSheet, ownPages(platform.address)],
  });
  try {
    await arriveAs(lea, 'lead');
    await openChat(lea, 'Press line 4');
    await write(lea, 'At the press');
    // The same helper sends a text at once in the other tests. Here its Enter has to end up as a
    // line break, and the text waits for a button.
    expect(await messageField(lea).inputValue()).toBe('At the press\n');
    await press(lea, 'Take a photo');
    await message(lea, 'At the press')
      .getByRole('button', { name: /\.jpeg$/ })
      .click();
    await press(lea, 'Download');
    await expect
      .poll(() => lea.page.evaluate(() => [...window.standIns.files.keys()].at(-1)), PATIENT)
      .toMatch(/^file:\/\/\/storage\/Download\/[\da-f-]{36}\.jpeg$/);
    await press(lea, 'Close');

    await recordVoice(lea);
    await messages(lea)
      .locator('li:last-child')
      .getByText(/00:00 \/ 00:0[1-9]/)
      .waitFor();

    await openChat(erik, 'Press line 4');
    await press(erik, 'Attach files');
    await erik.page.locator('input[type=file]').setInputFiles([PICTURE, 'e2e/files/clip.webm']);
    await write(erik, 'How it looks here');
    const sent = message(lea, 'How it looks here');
    await expect
      .poll(() => sent.locator('img').evaluate((img: HTMLImageElement) => img.naturalWidth), PATIENT)
      .toBe(192);
    const film = lea.page.getByRole('dialog').locator('video');
    const saysHowFar = async () => /MB/.test((await film.getAttribute('poster')) ?? '');
    // Set up before the film is opened. The request that carries an authorization header is held
    // until the poster speaks of MB, which proves that progress is shown while the film is still
    // on its way.
    await lea.page.route('**/attachment/*', async (route) => {
      // The whole film, which the player can't ask for by itself.
      if (route.request().headers().authorization) await expect.poll(saysHowFar, PATIENT).toBe(true);
      await route.continue();
    });
    await sent.getByRole('button', { name: 'clip.webm' }).click();
    // A ready state of 4 means that the video has enough data to play through.
    await expect.poll(() => film.evaluate((video: HTMLVideoElement) => video.readyState), PATIENT).toBe(4);
    await lea.page.unroute('**/attachment/*');
    await press(lea, 'Close');
    await recordVoice(erik, 2);
    const voice = messages(lea).locator('li:last-child');
    // Erik's recording is the longer one, so a length from 00:02 upwards is expected here.
    await voice.getByText(/00:00 \/ 00:0[2-9]/).waitFor();
    await press(lea, 'Play');
    await voice.getByText(/00:0[1-9] \//).waitFor();
    await leaveChat(erik);
  } finally {
    await lea.leave();
  }
});
