/*
 * Plays a call that reaches a phone while its app is closed, once as an iPhone and once as an
 * Android phone. wakeForCall makes the phone reachable by push, leaves its page, lets a technician
 * call, and hands the message that the platform wrote to disk to the reopened app. The two people
 * it returns then pass through showsAndPoints and photographs, and the tests part after that: one
 * goes on to sound, the other to the Back button. What the phone's system would do is driven and
 * read through window.standIns in the page.
 */
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { restOf, signIn as tokenOf } from '../../platform/testing.ts';
import { olderStatistics } from '../hosts/iosMedia.ts';
import type { StandIn } from '../hosts/standIn.ts';
import { arrive } from '../roads/arrivals.ts';
import { chatRow, recordVoice } from '../roads/chatRoads.ts';
import { cameraButton, openDrawer } from '../roads/inCall.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import type { Person } from '../roads/person.ts';
import { callButton, isInConference } from '../roads/roads.ts';
import { openFromMenu } from '../roads/settingsRoads.ts';

/**
 * Passed to vi.waitFor and expect.poll, which would otherwise give up after one second.
 */
const SOON = { timeout: 20_000 };

let platform: LocalPlatform;
// Each test gets a platform of its own, because pushMessage takes the first file it finds. A
// message left by an earlier test could be taken for the new one.
beforeEach(async () => {
  platform = await startPlatform();
});
afterEach(() => platform.close());

/** What the push service would show on a phone whose app is closed. */
const pushMessage = () =>
  vi.waitFor(async () => {
    // While the folder is missing or empty, or its file is half written, one of these steps
    // throws, and vi.waitFor starts over until the time is up.
    const folder = join(platform.data, 'pushes');
    const [file = ''] = await readdir(folder);
    return JSON.parse(await readFile(join(folder, file), 'utf8')) as { additionalData: object };
  }, SOON);

/**
 * Asks as the technician, since the push state of a contact is part of what others see of them.
 * The groups are flattened before the search by address. A contact that isn't listed, or has no
 * status yet, gives undefined, so a poll for true goes on waiting.
 */
async function canBeWoken(name: string) {
  const contacts = restOf(platform, await tokenOf(platform, 'technician'));
  const groups = await contacts('GET /api/users/me/contacts?groupBy=:groupBy', { groupBy: 'alphabetical' });
  return Object.values(groups)
    .flat()
    .find(({ email }) => email === `${name}@example.com`)?.onlineStatus?.hasPush;
}

/** Leads from a phone on which the app was never opened to a call that its owner was woken for. */
async function wakeForCall(host: 'android' | 'ios', standIns: StandIn[] = []) {
  const [phone, caller] = await Promise.all([
    arrive(platform, { host, width: 360, height: 740, as: 'expert', standIns }),
    arrive(platform, { as: 'technician' }),
  ]);
  // The phone's page may go only after the platform knows that it can be pushed. Left earlier, the
  // call below could find no phone to wake.
  await expect.poll(() => canBeWoken('expert'), SOON).toBe(true);
  // Closes the app: its page is gone, so the call has to arrive as a push message.
  await phone.page.goto('about:blank');

  await caller.visit('/contacts');
  await callButton(caller, 'Erik Expert').click();
  const { additionalData } = await pushMessage();
  // The app has to be loaded again first, because window.standIns belongs to the page. The data
  // goes in as an argument, since a function that runs in the browser can't see the variables of
  // the test.
  await phone.visit('/');
  await phone.page.evaluate((data) => window.standIns.pressPush('call_accept', data), additionalData);
  await Promise.all([isInConference(phone), isInConference(caller)]);
  await Promise.all([phone.hearsTone(), caller.hearsTone()]);
  return { phone, caller };
}

async function showsAndPoints(phone: Person, caller: Person) {
  await cameraButton(phone, false).click();
  await caller.seesMovingPicture();
  // The wait begins before the click, so that a pointer which soon vanishes again isn't missed. It
  // asks for attached, not visible.
  const ripple = caller.widgets.locator('.pointer').waitFor({ state: 'attached' });
  await phone.widgets.locator('.pointer-area').click();
  await ripple;
}

async function photographs({ widgets }: Person) {
  const press = (name: string) => widgets.getByRole('button', { name, exact: true }).click();
  const picture = widgets.getByRole('img', { name: 'Snapshot' });
  const item = widgets.getByRole('menuitem', { name: 'Snapshot' });
  // An iPhone offers one thing more, for which a narrow bar has no room.
  await widgets
    .getByRole('button', { name: /^(Snapshot|additional options)$/ })
    .first()
    .click();
  // The first button either takes the picture at once or opens a menu with the entry Snapshot.
  // Whichever shows up first decides whether one more click is needed.
  await item.or(picture).first().waitFor();
  if (await item.isVisible()) await item.click();
  // Kept to tell the two pictures apart: the camera's has arrived when the image has another
  // source than this one.
  const frame = await picture.getAttribute('src');
  await press('Take snapshot with camera instead');
  await expect.poll(() => picture.getAttribute('src'), SOON).not.toBe(frame);
  await press('Save snapshot');
  await widgets.getByText('Snapshot saved.').first().waitFor();
}

/** Recorder, telephone and call share the phone's one way to microphone and loudspeaker. */
async function isHeardAgain({ page }: Person) {
  // Only the latest route counts, so earlier switches between outputs don't matter. It is polled
  // because the sound may come back a moment after the recording or the telephone call.
  const sound = () => page.evaluate(() => [window.standIns.isCallSilent, window.standIns.audioRoutes.at(-1)]);
  await expect.poll(sound, SOON).toEqual([false, 'speaker']);
}

async function isHeardAfterVoiceMessage(phone: Person) {
  await openFromMenu(phone, 'Chat');
  await chatRow(phone, 'Press line 4').getByRole('button').click();
  await recordVoice(phone);
  await isHeardAgain(phone);
}

test('a fresh iPhone is woken for a call, shows its picture, points, photographs, and sends a voice message', async () => {
  const { phone, caller } = await wakeForCall('ios', [olderStatistics]);
  const { widgets } = phone;
  await openDrawer(phone, 'Participants');
  // Its microphone beeps.
  await widgets.locator('.is-me .pulsating').waitFor();
  await widgets.getByRole('button', { name: 'Close' }).first().click();
  await showsAndPoints(phone, caller);
  await photographs(phone);
  await isHeardAfterVoiceMessage(phone);
  await phone.page.evaluate(() => window.standIns.answerTelephone());
  await isHeardAgain(phone);
});

test('a fresh Android phone does the same, and Back leads out of the call, but not out of the app', async () => {
  const { phone, caller } = await wakeForCall('android');
  await showsAndPoints(phone, caller);
  await photographs(phone);

  const { page } = phone;
  // Five presses follow. The first closes the chat, the second only warns, the third ends the
  // call, the fourth warns again, and the fifth leaves the app.
  const pressBack = () => page.evaluate(() => window.standIns.tell('backbutton'));
  // The comparison turns a flag that was never set into false, which the checks below expect
  // exactly.
  const hasLeftApp = () => page.evaluate(() => window.standIns.hasLeftApp === true);
  const chat = await openDrawer(phone, 'Chat');
  await pressBack();
  await chat.waitFor({ state: 'detached' });
  await pressBack();
  await page.getByText('Press Back again to end the call.').waitFor();
  await pressBack();
  await page.waitForURL((url) => !url.href.includes('/conference'));
  expect(await hasLeftApp()).toBe(false);

  await pressBack();
  await page.getByText('Press Back again to leave the app.').waitFor();
  expect(await hasLeftApp()).toBe(false);
  await pressBack();
  expect(await hasLeftApp()).toBe(true);
});
