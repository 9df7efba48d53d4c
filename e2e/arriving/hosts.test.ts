/*
 * Tries the app inside its hosts: the iOS shell with its own media and sockets, glasses that run
 * Android, the AR view, and the AR host's audio page. All tests share one platform, while somebody
 * gives each test its own people and sends them away at its end. The AR tests begin with startAr,
 * which brings a technician and an expert into a call and presses the AR button; arViewOf then
 * stands for the view that takes over. What the native side did is read from window.standIns,
 * mostly by polling with soon.
 */
import sharp from 'sharp';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import type { ArConnection } from '../../src/protocol/ar.ts';
import { arHost } from '../hosts/arHost.ts';
import { arViewOf } from '../hosts/arView.ts';
import { inShell } from '../hosts/standIn.ts';
import { callerPage } from '../roads/callerPage.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import {
  connect,
  enterServiceNumber,
  hangUpButton,
  isInConference,
  open,
  readServiceNumber,
  signIn,
  startCall,
  switchMicrophone,
} from '../roads/roads.ts';

/**
 * Held sideways. The area that showsCamera cuts out reaches to x 440 and y 180, so it fits into
 * 740 by 360.
 */
const PHONE = { host: 'ios', width: 740, height: 360 } as const;

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

async function somebody(equipment?: Parameters<typeof person>[1]) {
  const one = await person(platform.address, equipment);
  // Registered at once, so the person leaves even when the test fails later on.
  onTestFinished(one.leave);
  return one;
}

/**
 * Has to be awaited with its matcher; the look is repeated until it fits or 20 seconds are over.
 */
const soon = <Value>(look: () => Promise<Value> | Value) => expect.poll(look, { timeout: 20_000 });

async function pressInToolbar({ widgets }: Person, name: string) {
  // Matches only an enabled button, so the click waits while the toolbar still has it disabled.
  const button = widgets.getByRole('button', { name, exact: true, disabled: false });
  await button.click();
}

/**
 * Lists one kind for each live track and leaves out stopped ones. An empty list therefore means
 * that microphone and camera are both released.
 */
const openTracks = ({ page }: Person) =>
  page.evaluate(() =>
    window.standIns.iosMedia.captured
      .filter(({ readyState }) => readyState === 'live')
      .map(({ kind }) => kind),
  );

/** Whether the camera shows through the frame and the page above it. The tests' camera is green. */
async function showsCamera({ page }: Person) {
  // Only a piece from the middle is judged, by its dominant colour. Green has to lead by more than
  // 40: red 20, green 200, blue 30 passes, while white fails, as 255 isn't above 295.
  const middle = await page.screenshot({ clip: { x: 300, y: 120, width: 140, height: 60 } });
  const { r, g, b } = (await sharp(middle).stats()).dominant;
  return g > r + 40 && g > b + 40;
}

test('a call from the iOS app is seen and heard both ways, outlives a dropped socket, and ends with its frame', async () => {
  const [phone, expert] = await Promise.all([somebody(PHONE), somebody()]);
  const { page } = phone;
  await startCall(phone, expert);
  // The call holds two native sockets. The same number is expected again after the drop, and none
  // after hanging up.
  await soon(() => page.evaluate(() => window.standIns.nativeSockets.count())).toBe(2);

  await switchMicrophone(phone, false);
  await soon(phone.sendsSound).toBe(false);
  await switchMicrophone(phone, true);
  await expert.hearsTone();

  await pressInToolbar(expert, 'Video');
  await phone.seesMovingPicture();
  await soon(() => showsCamera(phone)).toBe(true);
  // The phone shows the expert's picture here without having opened its own camera.
  await soon(() => openTracks(phone)).toEqual(['audio']);

  await page.evaluate(() => window.standIns.nativeSockets.drop());
  await soon(() => page.evaluate(() => window.standIns.nativeSockets.count())).toBe(2);
  // New sockets alone prove little, so picture and sound are checked again after the drop.
  await Promise.all([phone.seesMovingPicture(), phone.hearsTone(), expert.hearsTone()]);

  await pressInToolbar(phone, 'Video');
  await expert.seesMovingPicture();

  await hangUpButton(phone).click();
  await soon(() => page.evaluate(() => window.standIns.nativeSockets.count())).toBe(0);
  expect(await openTracks(phone)).toEqual([]);
  // Runs in the page and counts the repaints during three animation frames. The first value shows
  // that the counter ever moved; without it, a zero difference would also come from painting that
  // never began. A count that stays at 90 gives true and 0, one that goes on to 93 gives true and
  // 3.
  const repaintsInThreeFrames = async () => {
    const before = window.standIns.iosMedia.repaints;
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    return [before > 0, window.standIns.iosMedia.repaints - before];
  };
  expect(await page.evaluate(repaintsInThreeFrames)).toEqual([true, 0]);
});

test('glasses that nothing but their own device record names get the screens for glasses', async () => {
  const record = inShell(() => {
    Object.assign(window.standIns.device, { manufacturer: 'vuzix', model: 'Blade 2' });
  });
  const { page, visit } = await somebody({ host: 'android', width: 640, height: 360, standIns: [record] });
  await visit('/');
  await page.locator('.is-smartglasses').waitFor();
});

/** A technician on an iPhone has pressed AR in a call with an expert. */
async function startAr() {
  const [phone, expert] = await Promise.all([somebody(PHONE), somebody()]);
  await open(phone);
  await signIn(phone, 'technician@example.com');
  // Signing in is over when the hash no longer names the login. Only then can the phone be asked
  // for its service number below.
  await phone.page.waitForURL((address) => !address.hash.includes('login'));
  await open(expert);
  await signIn(expert);
  await expert.page.getByText('Provide Service').first().waitFor();
  await enterServiceNumber(expert, await readServiceNumber(phone));
  await connect(expert);
  await Promise.all([isInConference(phone), isInConference(expert), expert.hearsTone()]);
  await pressInToolbar(phone, 'Start AR-Mode');
  return { phone, expert };
}

/** The technician's camera was on before. */
async function getsCallBack(phone: Person, expert: Person) {
  // Sorted, because microphone and camera may be opened in either order.
  await soon(async () => (await openTracks(phone)).toSorted()).toEqual(['audio', 'video']);
  await Promise.all([expert.hearsTone(), phone.hearsTone(), expert.seesMovingPicture()]);
}

const lockOf = ({ page }: Person) => page.evaluate(() => window.standIns.lockedTo);

test('a technician hands the call to the AR view, the expert renames its flag, and the call comes back', async () => {
  const { phone, expert } = await startAr();
  const view = await arViewOf(phone);
  // The call has to let go of microphone and camera while the AR view has them.
  expect(await openTracks(phone)).toEqual([]);
  expect(await lockOf(phone)).toBe('landscape-primary');
  await view.showPicture();
  await expert.widgets.locator('.ar-sender-wrapper').getByText('iOS').waitFor();
  await expert.seesMovingPicture();

  // The label holds markup on purpose. The text search below finds the tags only if they are shown
  // as plain characters.
  view.request({ name: 'create_flag', params: { flag: { id: 1, label: '<b>Valve</b>' } } });
  await expert.widgets.getByRole('button', { name: 'Flags' }).click();
  await expert.widgets.getByText('1 - <b>Valve</b>').waitFor();
  await expert.widgets.getByRole('button', { name: 'Rename flag 1' }).click();
  await expert.widgets.getByRole('textbox', { name: 'Flag title' }).fill('Main valve');
  // Looked at while the title field is still open, before Enter closes it.
  await inspect(expert.page.frame('rc-frame')!, 'the flags');
  await expert.page.keyboard.press('Enter');
  await expert.widgets.getByText('1 - Main valve').waitFor();
  // Only the last message to the view is compared. toMatchObject allows further properties in the
  // objects, but the array must have exactly these two entries.
  await soon(() => view.heard.at(-1)).toMatchObject([
    'cordova-unity:state-complete',
    { params: { state: { flags: [{ id: 1, label: 'Main valve' }] } } },
  ]);
  // Searches everything the view was sent so far, in capitals or small letters, names as well as
  // values.
  expect(JSON.stringify(view.heard)).not.toMatch(/token/i);

  view.request({ name: 'stop_ar', isAudioMuted: false });
  await expert.widgets.getByRole('button', { name: 'Flags' }).waitFor({ state: 'hidden' });
  await soon(() => lockOf(phone)).toBeNull();
  await getsCallBack(phone, expert);
});

test('an AR view that fails to launch says so, and gives back the screen, the sound and the camera', async () => {
  const { phone, expert } = await startAr();
  // The launch has to be pending before it can be made to fail.
  await phone.page.waitForFunction(() => window.standIns.arLaunch);
  await phone.page.evaluate(() => window.standIns.arLaunch?.fail());
  await phone.widgets.getByText('AR mode could not be started.').waitFor();
  expect(await lockOf(phone)).toBeNull();
  await getsCallBack(phone, expert);
});

test("the AR host's audio page is heard in the call, from a muted start on only when told", async () => {
  const { phone, expert } = await startAr();
  const { connection } = await arViewOf(phone);
  const { page } = await somebody({ standIns: [arHost] });
  // The message is an argument of evaluate, as the page can't see the test's variables. Orders
  // such as unmute carry no payload.
  const say = (type: string, payload?: ArConnection) =>
    page.evaluate((message) => window.standIns.arHost.say(message), { type, payload });
  const heard = () => page.evaluate(() => window.standIns.arHost.heard);
  // Gives the enabled state of each live microphone track. Senders without a track, or with an
  // ended one, add nothing, so false in the list is a muted microphone and an empty list means
  // none is open.
  const microphones = () =>
    page.evaluate(() =>
      window
        .mediaConnections!.flatMap((one) => one.getSenders())
        .flatMap(({ track }) => (track?.readyState === 'live' ? track.enabled : [])),
    );

  await page.goto('/assets/araudio/index.html');
  await soon(heard).toEqual([{ type: 'ready' }]);
  await say('startCall', { ...connection, isAudioMuted: true });
  await soon(heard).toContainEqual({ type: 'audioConnected' });
  await page.getByRole('button', { name: 'Unmute' }).waitFor();
  expect(await microphones()).toEqual([false]);
  await page.waitForFunction(() => window.standIns.arHost.isSounding());
  await say('unmute');
  await expert.hearsTone();

  await platform.order({ media: 'cut' });
  await platform.order({ media: 'restore' });
  // The page had reported twice, ready and audioConnected. The third report comes after the media
  // were cut and restored, the fourth after the second startCall.
  await soon(async () => (await heard()).length).toBe(3);
  await expert.hearsTone();

  await say('startCall', connection);
  await soon(async () => (await heard()).length).toBe(4);
  // One entry, not two: the second call has ended the microphone of the first, and it starts
  // unmuted.
  expect(await microphones()).toEqual([true]);
  await expert.hearsTone();
  await page.getByRole('button', { name: 'Hangup' }).click();
  await soon(microphones).toEqual([]);
});

test("a session with the connection test's profile dials a room, hears it, and lists its candidates", async () => {
  const { phone } = await startAr();
  const { Freeswitch, AudioRoomNumber } = (await arViewOf(phone)).connection;
  // The const assertion keeps the two arguments a pair with a type for each; a plain array would
  // mix them.
  const page = await callerPage(phone);
  const result = await page.evaluate(([account, room]) => window.caller.testConnection(account, room), [
    Freeswitch,
    AudioRoomNumber,
  ] as const);
  expect(result).toEqual({
    type: 'inbound-rtp',
    candidates: expect.arrayContaining(['host']),
    state: 'disconnected-intentional',
  });
});
