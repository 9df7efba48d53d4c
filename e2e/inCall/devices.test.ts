import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { plugs } from '../hosts/plugs.ts';
import { openDrawer } from '../roads/inCall.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { hangUpButton, startCall } from '../roads/roads.ts';
import { openFromMenu, sentCamera } from '../roads/settingsRoads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const PATIENT = { timeout: 20_000 };

/** Whether somebody sends a camera's picture. Without a camera, a still picture says so. */
const showsCamera = async (somebody: Person) =>
  Boolean((await sentCamera(somebody)).label?.startsWith('fake_device'));

test('camera, quality and sound are set during a call, by oneself and, with consent, by the expert', async () => {
  const [customer, expert] = await Promise.all([
    person(platform.address, { cameras: 3 }),
    person(platform.address, { width: 360, height: 740 }),
  ]);
  onTestFinished(async () => void (await Promise.all([customer.leave(), expert.leave()])));
  await startCall(customer, expert);
  const sent = () => expect.poll(() => sentCamera(customer), PATIENT);

  const devices = await openFromMenu(customer, 'Camera and microphone');
  await devices.getByLabel('Camera', { exact: true }).selectOption({ label: 'fake_device_2' });
  await devices.getByRole('button', { name: 'Save' }).click();
  await sent().toMatchObject({ label: 'fake_device_2' });

  const quality = await openFromMenu(customer, 'Connection quality');
  await quality.getByLabel('Connection quality').selectOption('UMTS');
  await inspect(customer.page, 'connection settings');
  await quality.getByRole('button', { name: 'Save' }).click();
  await sent().toEqual({ label: 'fake_device_2', frameRate: 10, height: 480 });

  const remote = await openFromMenu(expert, 'Remote settings');
  await expect.poll(() => remote.getByLabel('Connection quality').inputValue(), PATIENT).toBe('UMTS');
  await inspect(expert.page, 'remote quality');
  await remote.getByLabel('Connection quality').selectOption('BEST');
  await remote.getByRole('button', { name: 'Apply' }).click();
  await sent().toMatchObject({ label: 'fake_device_2', height: 720 });
  await remote.getByLabel('Connection quality').selectOption('EDGE');
  await remote.getByRole('button', { name: 'Apply' }).click();
  await sent().toMatchObject({ frameRate: 5, height: 480 });

  await remote.getByRole('tab', { name: 'Devices' }).click();
  await remote.getByRole('button', { name: 'Request permissions' }).click();
  const allow = customer.page.getByRole('button', { name: 'Agree', exact: true });
  await allow.waitFor();
  await inspect(customer.page, 'consent');
  await allow.click();
  await remote.getByLabel('Camera', { exact: true }).selectOption({ label: 'No camera' });
  await remote.getByRole('button', { name: 'Apply' }).click();
  await expect.poll(() => showsCamera(customer), PATIENT).toBe(false);
  await remote.getByLabel('Camera', { exact: true }).selectOption({ label: 'fake_device_0' });
  await inspect(expert.page, 'remote devices');
  await remote.getByRole('button', { name: 'Apply' }).click();
  await sent().toMatchObject({ label: 'fake_device_0' });
  await expert.seesMovingPicture();
  await remote.getByRole('button', { name: 'Close' }).click();

  // The conference screen's own dialog for the same devices needs no second consent.
  const members = await openDrawer(expert, 'Participants');
  await members.getByRole('button', { name: 'More actions' }).last().click();
  await expert.widgets.getByRole('menuitem', { name: 'Connection settings' }).click();
  const granted = expert.widgets.getByRole('dialog', { name: 'Connection settings' });
  await granted.getByRole('combobox', { name: 'Microphone', disabled: false }).waitFor();
  await granted.getByRole('button', { name: 'Close' }).click();
  await members.getByRole('button', { name: 'More actions' }).last().press('Escape');
  await members.waitFor({ state: 'hidden' });

  const audio = await openFromMenu(expert, 'Audio options');
  await audio.getByRole('button', { name: 'Disconnect' }).click();
  await audio.getByText('You are not connected.').waitFor();
  await expect.poll(expert.sendsSound, PATIENT).toBe(false);
  await inspect(expert.page, 'audio options');
  await audio.getByRole('button', { name: 'Connect', exact: true }).click();
  await audio.getByText('You are connected.').waitFor();
  await expert.hearsTone();

  await hangUpButton(customer).click();
  await customer.page.waitForURL(`${platform.address}/`);
  const stored = (name: string) =>
    customer.page.evaluate((key) => localStorage.getItem(`ngStorage-${key}`), name);
  expect(await stored('selectedCamera')).toContain('fake_device_2');
  expect(await stored('tempSelectedCamera')).toBe('""');
}, 180_000);

/** A call of somebody whose devices come and go, or are blocked. */
async function callWithPlugs() {
  const [customer, expert] = await Promise.all([
    person(platform.address, { cameras: 3, standIns: [plugs] }),
    person(platform.address),
  ]);
  onTestFinished(async () => void (await Promise.all([customer.leave(), expert.leave()])));
  await startCall(customer, expert);
  return { customer, expert };
}

async function choose(somebody: Person, camera: string, microphone: string) {
  const devices = await openFromMenu(somebody, 'Camera and microphone');
  await devices.getByLabel('Camera', { exact: true }).selectOption({ label: camera });
  await devices.getByLabel('Microphone', { exact: true }).selectOption({ label: microphone });
  await devices.getByRole('button', { name: 'Save' }).click();
  await devices.waitFor({ state: 'hidden' });
}

const pressed = ({ widgets }: Person, name: 'Mute' | 'Video') =>
  widgets.getByRole('button', { name, exact: true, pressed: true });

test('a camera and a headset that come loose are missed, not replaced, and come back by themselves', async () => {
  const { customer, expert } = await callWithPlugs();
  const { page, widgets } = customer;
  await choose(customer, 'fake_device_2', 'Fake Audio Input 1');
  await expect.poll(() => sentCamera(customer), PATIENT).toMatchObject({ label: 'fake_device_2' });

  await page.evaluate(() => window.plugs.unplug('fake_device_2'));
  await page.getByText('“fake_device_2” is not connected: you take part without it.').waitFor();
  await expert.widgets.getByText('The video is paused.').waitFor();
  expect(await showsCamera(customer)).toBe(false);
  await page.evaluate(() => window.plugs.plugIn('fake_device_2'));
  await expert.seesMovingPicture();
  expect(await sentCamera(customer)).toMatchObject({ label: 'fake_device_2' });

  await page.evaluate(() => window.plugs.unplug('Fake Audio Input 1'));
  await page.getByText('“Fake Audio Input 1” is not connected: you take part without it.').waitFor();
  await pressed(customer, 'Mute').waitFor();
  // They choose another microphone, as the notice says.
  await choose(customer, 'fake_device_2', 'Fake Audio Input 2');
  await Promise.all([expert.hearsTone(), expert.seesMovingPicture()]);
  expect(await pressed(customer, 'Mute').count()).toBe(0);
  expect(await widgets.getByText('An error occurred').count()).toBe(0);
}, 180_000);

test('who has no camera reads why, and what helps: none chosen, or blocked by the browser', async () => {
  const { customer, expert } = await callWithPlugs();
  const { page, widgets } = customer;
  await choose(customer, 'No camera', 'No microphone');
  await pressed(customer, 'Video').waitFor({ state: 'detached' });
  await widgets.getByRole('button', { name: 'Video', exact: true }).click();
  await page.getByText('No camera is chosen. Choose one under “Camera and microphone”.').waitFor();
  await choose(customer, 'fake_device_0', 'Fake Audio Input 1');
  await Promise.all([expert.hearsTone(), expert.seesMovingPicture()]);

  await page.evaluate(() => window.plugs.block('camera', 'microphone'));
  await page
    .getByText(/^Camera and microphone are blocked\..* then press the camera and microphone/)
    .waitFor();
  await expert.widgets.getByText('The camera is blocked.').waitFor();
  await inspect(page, 'blocked devices');
  await page.evaluate(() => window.plugs.block());
  await widgets.getByRole('button', { name: 'Mute', exact: true }).click();
  await widgets.getByRole('button', { name: 'Video', exact: true }).click();
  await Promise.all([expert.hearsTone(), expert.seesMovingPicture()]);
  await pressed(customer, 'Video').waitFor();
}, 180_000);

test('whoever blocks camera and microphone at the first visit can read what helps, and gets in', async () => {
  const phone = { width: 320, height: 568 };
  const { page, visit, leave } = await person(platform.address, { ...phone, standIns: [plugs] });
  onTestFinished(leave);
  await page.addInitScript(() => localStorage.setItem('blocked', '["camera","microphone"]'));
  await visit('/');
  const advice = page.getByText(/^Camera and microphone are blocked/);
  const [words, ground] = await advice.evaluate((element) => {
    const { color, backgroundColor } = getComputedStyle(element);
    return [color, backgroundColor];
  });
  const [text, picture] = await Promise.all([advice.boundingBox(), advice.locator('..').boundingBox()]);
  expect(text!.y + text!.height).toBeLessThanOrEqual(picture!.y + picture!.height);
  expect(picture!.x + picture!.width).toBeLessThan(phone.width);
  expect(words).not.toBe(ground);
  await page.getByRole('button', { name: 'Go on without' }).click();
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
});

test('the Android app waits for its permissions, and then tries its cameras', async () => {
  const worker = await person(platform.address, { host: 'android', width: 360, height: 740 });
  onTestFinished(worker.leave);
  const { page } = worker;
  await page.addInitScript(() => {
    if (!sessionStorage.getItem('wasAsked'))
      localStorage.setItem('refusedPermission', 'android.permission.CAMERA');
    sessionStorage.setItem('wasAsked', 'true');
  });
  await worker.visit('/');
  await page.getByRole('button', { name: /settings/i }).click();
  expect(await page.evaluate(() => window.standIns.settingsPage)).toBe('application_details');

  await page.evaluate(() => localStorage.removeItem('refusedPermission'));
  await page.getByRole('dialog', { name: 'Testing your cameras' }).waitFor();
  await page.getByRole('dialog', { name: 'Camera and microphone' }).waitFor({ timeout: 90_000 });
  const table = await page.evaluate(() => localStorage.getItem('ngStorage-qualitySettings'));
  expect(JSON.parse(table!).GPRS.environment).toEqual({ width: 160, height: 120 });
}, 150_000);

test('on Android the dialogs borrow camera and microphone from the call, and give them back', async () => {
  const [worker, expert] = await Promise.all([
    person(platform.address, { host: 'android', width: 360, height: 740 }),
    person(platform.address),
  ]);
  onTestFinished(async () => void (await Promise.all([worker.leave(), expert.leave()])));
  await startCall(worker, expert);
  async function goesOnWith(camera: object) {
    await expect.poll(() => sentCamera(worker), PATIENT).toMatchObject(camera);
    await Promise.all([expert.seesMovingPicture(), expert.hearsTone()]);
  }

  const devices = await openFromMenu(worker, 'Camera and microphone');
  await devices.locator('#preview-video').waitFor();
  expect([(await sentCamera(worker)).label, await worker.sendsSound()]).toEqual([undefined, false]);
  await expert.widgets.getByText('Currently there is no active video transmission.').waitFor();
  await inspect(worker.page, 'the devices in a call');
  await devices.getByRole('button', { name: 'Close' }).click();
  await goesOnWith({ label: 'fake_device_2' });

  await openFromMenu(worker, 'Camera and microphone');
  await devices.getByLabel('Camera', { exact: true }).selectOption('front');
  await devices.getByRole('button', { name: 'Save' }).click();
  await goesOnWith({ label: 'fake_device_0' });

  const quality = await openFromMenu(worker, 'Connection quality');
  await quality.getByLabel('Connection quality').selectOption('EDGE');
  await quality.getByRole('button', { name: 'Save' }).click();
  await goesOnWith({ label: 'fake_device_0', frameRate: 5 });
});

test.each(['ios', 'android'] as const)(
  'a phone shows the camera that is chosen after none (%s)',
  async (host) => {
    const [worker, expert] = await Promise.all([
      person(platform.address, { host, width: 360, height: 740 }),
      person(platform.address),
    ]);
    onTestFinished(async () => void (await Promise.all([worker.leave(), expert.leave()])));
    await startCall(worker, expert);
    async function chooseCamera(side: string) {
      const devices = await openFromMenu(worker, 'Camera and microphone');
      await devices.getByLabel('Camera', { exact: true }).selectOption(side);
      await devices.getByRole('button', { name: 'Save' }).click();
    }
    await chooseCamera('NOCAMERA');
    await expert.widgets.getByText('The video is paused.').waitFor();
    await Promise.all([expert.hearsTone(), worker.hearsTone()]);
    await chooseCamera('front');
    await Promise.all([expert.seesMovingPicture(), expert.hearsTone()]);
  },
  180_000,
);

test('on glasses a quality is chosen by keys', async () => {
  const glasses = await person(platform.address, { width: 640, height: 360, model: 'M400' });
  onTestFinished(glasses.leave);
  const { page } = glasses;
  const focused = (name: string) => page.getByRole('button', { name }).and(page.locator(':focus')).waitFor();
  await glasses.visit('/');
  await page.getByRole('button', { name: 'Connection quality' }).click();
  await focused('Medium (UMTS)');
  await inspect(page, 'the qualities on glasses');
  await page.keyboard.press('ArrowRight');
  await focused('Good (HSDPA)');
  await page.keyboard.press('Enter');
  await page.locator('.smart-glasses-button.connection-HSDPA').waitFor();
});
