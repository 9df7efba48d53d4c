import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { arrive } from '../roads/arrivals.ts';
import { boardOf, colorAt, drag, openSnapshotOnBoard, press, type Spot } from '../roads/boardRoads.ts';
import { openDrawer, openInvitation } from '../roads/inCall.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { makesPageSmall } from '../roads/magnify.ts';
import { mortalLine } from '../roads/mortalLine.ts';
import type { Person } from '../roads/person.ts';
import {
  callButton,
  connect,
  enterServiceNumber,
  hangUpButton,
  isInConference,
  readServiceNumber,
  ringAndAccept,
} from '../roads/roads.ts';
import { isViewerReady, library, startButton, viewerOf } from '../roads/sceneRoads.ts';
import { openFromMenu } from '../roads/settingsRoads.ts';
import { documentOf, hasDocument, joinAsSharer } from '../roads/viewerRoads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

test('whatever covers the call, the microphone takes one press, and shows when another has muted it', async () => {
  const [tara, erik] = await Promise.all([
    arrive(platform, { as: 'technician', width: 360, height: 740, host: 'android' }),
    arrive(platform, { as: 'expert' }),
  ]);
  await ringAndAccept(erik, tara, ['Erik Expert', 'Tara Technician']);

  await openFromMenu(tara, '3D models');
  await startButton(tara, 'Pump').click();
  await isViewerReady(tara);
  const [stick, strip] = await Promise.all(
    ['#dddW-gamepad .back', '.call-strip'].map((part) => tara.page.locator(part).last().boundingBox()),
  );
  expect(stick!.y + stick!.height).toBeLessThanOrEqual(strip!.y);
  for (const opened of [viewerOf(tara), library(tara)]) {
    await opened.getByRole('button', { name: 'Close', exact: true }).click();
    await opened.waitFor({ state: 'detached' });
  }

  const worksIn = async (cover: Locator) => {
    const microphone = (isOn: boolean) =>
      cover.getByRole('button', { name: 'Mute', exact: true, pressed: !isOn, disabled: false });
    await microphone(true).click();
    await microphone(false).click();
    await microphone(true).waitFor();
    await cover.getByRole('timer').waitFor();
  };
  for (const panel of ['Notifications', 'Main menu']) {
    await erik.widgets.getByRole('button', { name: panel }).click();
    await worksIn(erik.page.locator('.side-panel'));
    await erik.page.keyboard.press('Escape');
  }

  for (const [somebody, entry, title = entry] of [
    [tara, 'Chat', 'Chats'],
    [tara, 'Products'],
    [erik, '3D models'],
    [erik, 'Call history'],
    [erik, 'Remote settings'],
    [tara, 'Files'],
  ] as const) {
    const tool = await openFromMenu(somebody, entry, title);
    await worksIn(tool);
    if (entry !== 'Files') await tool.getByRole('button', { name: 'Close', exact: true }).first().click();
  }

  // A list, also one that grew, and a calendar end where the strip begins: the press that closes them reaches it.
  const pressBeside = async ({ page }: Person, pressed: boolean) => {
    const strip = page.getByRole('dialog', { includeHidden: true }).locator('.call-strip');
    await strip.getByRole('button', { name: 'Mute', includeHidden: true }).click({ force: true });
    await page.getByRole('button', { name: 'Mute', exact: true, pressed, disabled: false }).waitFor();
  };
  for (const [width, height, isMuted] of [
    [740, 360, true],
    [360, 740, false],
  ] as const) {
    await tara.page.setViewportSize({ width, height });
    await tara.page
      .getByRole('button', { name: /^More for/ })
      .last()
      .click();
    await tara.page.getByRole('menuitem', { name: 'Share' }).click();
    await pressBeside(tara, isMuted);
  }
  for (const isMuted of [true, false]) {
    await tara.page.getByRole('button', { name: 'Kinds of file' }).click();
    await pressBeside(tara, isMuted);
  }
  const usual = erik.page.viewportSize()!;
  const history = await openFromMenu(erik, 'Call history');
  await history.getByRole('button', { name: 'Edit', exact: true }).click();
  for (const isMuted of [true, false]) {
    await history.getByRole('button', { name: /^Choose date/ }).click();
    await erik.page.getByRole('button', { name: 'OK' }).waitFor();
    await erik.page.setViewportSize(isMuted ? { width: 900, height: 600 } : { width: 740, height: 480 });
    // The calendar follows when the window is drawn anew, and nobody presses sooner.
    await erik.page.evaluate(() => new Promise(requestAnimationFrame));
    await pressBeside(erik, isMuted);
  }
  await erik.page.setViewportSize(usual);
  await history.getByRole('button', { name: 'Close', exact: true }).click();

  const members = await openDrawer(erik, 'Participants');
  await members
    .getByRole('listitem')
    .filter({ hasText: 'Tara' })
    .getByRole('button', { name: 'More actions' })
    .click();
  await erik.widgets.getByRole('menu').waitFor();
  const ownMicrophone = { name: 'Mute', exact: true, includeHidden: true };
  await erik.widgets.getByRole('button', { ...ownMicrophone, pressed: false }).click({ force: true });
  await erik.widgets.getByRole('button', { ...ownMicrophone, pressed: true }).waitFor();
  await members.getByRole('button', { name: 'Mute all others' }).click();
  const lent = (pressed: boolean) =>
    tara.page.getByRole('dialog').getByRole('button', { name: 'Mute', pressed });
  await lent(true).click();
  await lent(false).waitFor();
  await erik.hearsTone();

  // What the strip has to tell moves no button under a finger.
  await tara.page.setViewportSize({ width: 740, height: 360 });
  const hangUp = tara.page.getByRole('dialog').getByRole('button', { name: 'Hang up' });
  const place = await hangUp.boundingBox();
  await hangUpButton(erik).click();
  await tara.page.getByRole('dialog').getByText('You are the only participant').waitFor();
  expect(await hangUp.boundingBox()).toEqual(place);
  await hangUp.click();
  await tara.page.getByRole('dialog').waitFor({ state: 'hidden' });
});

test('a question of the call can be answered beside a 3D model', async () => {
  const [tara, erik] = await Promise.all([
    arrive(platform, { as: 'technician' }),
    arrive(platform, { as: 'expert' }),
  ]);
  await ringAndAccept(erik, tara, ['Erik Expert', 'Tara Technician']);
  await openFromMenu(tara, '3D models');
  await startButton(tara, 'Pump').click();
  await isViewerReady(tara);
  await erik.widgets.getByRole('button', { name: 'Start recording' }).click();
  await tara.widgets.getByRole('button', { name: 'Decline' }).click();
  await viewerOf(tara).getByRole('button', { name: 'Close', exact: true }).click();
});

test('on a phone a shared document makes room for a screen, then for a question, and Back closes only what is in front', async () => {
  const [phone, expert] = await Promise.all([
    arrive(platform, { width: 360, height: 740, host: 'android' }),
    arrive(platform, { as: 'expert' }),
  ]);
  await enterServiceNumber(expert, await readServiceNumber(phone));
  const link = await connect(expert);
  await Promise.all([isInConference(phone), isInConference(expert)]);
  const { client, share } = await joinAsSharer(platform, link);
  onTestFinished(() => void client.socket.disconnect());
  await makesPageSmall(phone);
  await share('manual.pdf');
  await hasDocument(phone);
  const widthOfSheet = async () => (await documentOf(phone).locator('.page').first().boundingBox())!.width;
  const width = await widthOfSheet();
  await makesPageSmall(phone);
  expect(await widthOfSheet()).toBe(width);

  const document = phone.page.locator('#pdf-iframe');
  const [words, toCall] = await Promise.all(
    [document, phone.page.getByRole('button', { name: 'Switch view' })].map((part) => part.boundingBox()),
  );
  expect(toCall!.y).toBeGreaterThanOrEqual(words!.y + words!.height);
  await expert.widgets.getByRole('button', { name: 'Share screen', exact: true }).click();
  await document.waitFor({ state: 'hidden' });
  await phone.seesMovingPicture();
  await expert.widgets.getByRole('button', { name: 'Start recording' }).click();
  const question = phone.widgets.getByRole('button', { name: 'Decline' });
  await question.waitFor();
  const pressBack = () => phone.page.evaluate(() => window.standIns.tell('backbutton'));
  await pressBack();
  await pressBack();
  await question.waitFor({ state: 'detached' });
  await pressBack();
  await phone.page.getByText('Press Back again to end the call.').waitFor();
  await phone.page.getByRole('button', { name: 'Switch view' }).click();
  await document.waitFor();
  await hasDocument(expert);
});

test('by keys alone an expert takes a call, writes, shares a document and a snapshot, and hangs up', async () => {
  const [tara, erik] = await Promise.all([
    arrive(platform, { as: 'technician', width: 360, height: 740 }),
    arrive(platform, { as: 'expert' }),
  ]);
  const { page, widgets } = erik;
  const { keyboard } = page;
  const inCall = (name: string) => widgets.getByRole('button', { name, exact: true });
  const outside = (name: string) => page.getByRole('button', { name, exact: true });
  const press = async (control: Locator) => {
    const hasKeys = async () =>
      (await control.evaluate((element) => element.matches(':focus'))) || keyboard.press('Tab');
    await expect.poll(hasKeys, { interval: 1 }).toBe(true);
    await keyboard.press('Enter');
  };
  await tara.visit('/contacts');
  await callButton(tara, 'Erik Expert').click();
  await press(outside('Accept'));
  await isInConference(erik);
  await tara.widgets.getByRole('button', { name: 'Video', exact: true, disabled: false }).click();
  await erik.seesMovingPicture();

  await press(inCall('Mute'));
  await keyboard.press('Enter');
  await widgets.getByRole('button', { name: 'Mute', exact: true, pressed: false }).waitFor();
  await press(inCall('Chat'));
  await widgets.getByRole('textbox', { name: 'Chat input' }).and(widgets.locator(':focus')).waitFor();
  await keyboard.type('Look at the plan');
  await keyboard.press('Enter');
  await tara.widgets.getByRole('button', { name: 'Chat' }).locator('..').getByText('1').waitFor();
  await keyboard.press('Escape');
  await inCall('Chat').and(widgets.locator(':focus')).waitFor();

  await press(inCall('Main menu'));
  for (const name of ['Files', 'Kinds of file', 'Documents', 'More for hydraulic-plan.pdf'])
    await press(outside(name));
  for (const entry of ['Share', 'In the call']) {
    await page.getByRole('menuitem', { name: entry }).waitFor();
    await keyboard.press(entry === 'Share' ? 'Enter' : 'ArrowDown');
  }
  await keyboard.press('Enter');
  await documentOf(tara).locator('.textLayer span').first().waitFor();
  // The keys scroll it at once. Escape leads back to the call, and the next press to the document.
  await documentOf(erik).locator('#scrollArea:focus').waitFor();
  const document = page.locator('#pdf-iframe');
  await keyboard.press('Escape');
  await document.waitFor({ state: 'hidden' });
  await keyboard.press('Enter');
  await document.waitFor();
  await press(outside('Close'));
  await press(outside('Yes'));
  await tara.page.locator('#pdf-iframe').waitFor({ state: 'detached' });

  await press(inCall('Snapshot'));
  await press(inCall('Open in whiteboard'));
  await boardOf(tara).waitFor();
  await press(outside('Close'));
  await press(outside('Yes'));
  await boardOf(tara).waitFor({ state: 'detached' });
  await press(inCall('Hang up'));
  await page.waitForURL(`${platform.address}/`);
});

test('tools open over each other and outlast a lost line, and the camera comes back', async () => {
  const line = mortalLine();
  const [tara, erik] = await Promise.all([
    arrive(platform, { as: 'technician', width: 360, height: 740, standIns: [line.standIn] }),
    arrive(platform, { as: 'expert' }),
  ]);
  await ringAndAccept(tara, erik, ['Tara Technician', 'Erik Expert']);
  await tara.widgets.getByRole('button', { name: 'Claim video' }).click();
  await erik.seesMovingPicture();

  // The keys are back in the drawer from which the dialog was opened.
  await openInvitation(erik);
  await erik.page.keyboard.press('Escape');
  await erik.page.getByRole('dialog').waitFor({ state: 'detached' });
  await erik.page.keyboard.press('Escape');
  await erik.widgets.getByRole('dialog').waitFor({ state: 'detached' });

  // Whether the question or the board is first: on the phone the question stays on top.
  const answerOnPhone = () => tara.widgets.getByRole('button', { name: 'Decline' }).click();
  await erik.widgets.getByRole('button', { name: 'Start recording' }).click();
  await tara.widgets.getByRole('button', { name: 'Decline' }).waitFor();
  await openSnapshotOnBoard(erik);
  await answerOnPhone();
  await boardOf(tara).waitFor();
  await makesPageSmall(tara);
  await press(erik, 'Colour', 'Blue', 'Line width', 'Pen size 5');
  await drag(erik, [10, 80], [40, 80]);
  const bothSeeLine = (spot: Spot = [25, 80]) =>
    expect
      .poll(() => Promise.all([tara, erik].map((one) => colorAt(one, spot).catch(() => ''))), {
        timeout: 30_000,
      })
      .toEqual(['#2020df', '#2020df']);
  await bothSeeLine();
  await platform.order({ network: 'cut' });
  const notices = [tara, erik].map(({ page }) => page.getByText('No connection').first());
  for (const notice of notices) await notice.waitFor();
  await platform.order({ network: 'restore' });
  for (const notice of notices) await notice.waitFor({ state: 'hidden' });
  await bothSeeLine();

  // One draws on, and nobody knows that the other cannot see it.
  line.die();
  await drag(erik, [10, 60], [40, 60]);
  await bothSeeLine([25, 60]);

  await openDrawer(erik, 'Chat');
  await erik.page.keyboard.press('Escape');
  const products = await openFromMenu(erik, 'Products');
  await products.getByRole('button', { name: 'Close' }).click();
  await bothSeeLine();

  await erik.widgets.getByRole('button', { name: 'Start recording' }).click();
  await answerOnPhone();
  await press(erik, 'Close', 'Yes', 'Do not save');
  await press(tara, 'Do not save');
  await Promise.all([erik.seesMovingPicture(), erik.hearsTone(), tara.hearsTone()]);

  // A member whose shared screen gave way to a board is asked whether to show it again, and can stop it.
  const sharesScreen = (pressed: boolean) =>
    erik.widgets.getByRole('button', { name: 'Share screen', exact: true, pressed, disabled: false });
  await sharesScreen(false).click();
  await sharesScreen(true).waitFor();
  await openFromMenu(erik, 'Whiteboard');
  await boardOf(tara).waitFor();
  await press(tara, 'Draw');
  await press(erik, 'Close', 'Yes');
  // Browsers let nobody share a screen without a press.
  await erik.page.getByRole('dialog').getByRole('button', { name: 'Share', exact: true }).click();
  await sharesScreen(true).click();
  await sharesScreen(false).waitFor();
  for (const one of [tara, erik]) await hangUpButton(one).click({ trial: true });
});
