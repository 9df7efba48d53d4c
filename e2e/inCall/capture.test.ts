import type { Route } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { request, restOf, signIn } from '../../platform/testing.ts';
import { fieldsOf } from '../../src/shared/checks/fieldsOf.ts';
import { noScreenList, noScreenPicker } from '../hosts/desktopProgram.ts';
import { arrive } from '../roads/arrivals.ts';
import { openFiles, pressInDialog, showView, topDialog } from '../roads/fileRoads.ts';
import { openInvitation } from '../roads/inCall.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import {
  button,
  clearRecordings,
  decryptRecording,
  play,
  recordingsOf,
  startRecording,
} from '../roads/recordings.ts';
import { callButton, callDialog, hangUpButton, startCall, switchMicrophone } from '../roads/roads.ts';
import { sentCamera } from '../roads/settingsRoads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

type Equipment = Parameters<typeof person>[1];

async function call(customers?: Equipment, experts?: Equipment) {
  const [customer, expert] = await Promise.all([
    person(platform.address, customers),
    person(platform.address, experts),
  ]);
  onTestFinished(async () => void (await Promise.all([customer.leave(), expert.leave()])));
  await startCall(customer, expert);
  return { customer, expert };
}

const soon = { timeout: 20_000 };
const reads = ({ widgets }: Person, text: string) => widgets.getByText(text).first().waitFor();
const pictureOf = ({ widgets }: Person) => widgets.getByRole('img', { name: 'Snapshot' });
const inspectDialog = ({ page }: Person, what: string) => inspect(page.frame('rc-frame')!, what);
const recordedFor = (somebody: Person, time: number) =>
  expect.poll(async () => (await recordingsOf(somebody))[0]?.recordingLength, soon).toBeGreaterThan(time);

/** A notice takes no press, so only one that is made to can be found at its place. */
function isOnTop(element: HTMLElement) {
  element.style.pointerEvents = 'auto';
  const { x, y, width, height } = element.getBoundingClientRect();
  const found = document.elementFromPoint(x + width / 2, y + height / 2);
  element.style.pointerEvents = '';
  return element.contains(found);
}

async function recordsOn(somebody: Person, time: number) {
  const [recording] = await recordingsOf(somebody);
  await recordedFor(somebody, Date.now() - recording!.created.getTime() + time);
}

test('a refusal prevents a recording; an agreed one is encrypted and plays both voices, across a new sender', async () => {
  const { customer, expert } = await call();
  await button(expert, 'Start recording').click();
  await button(customer, 'Decline').waitFor();
  await inspectDialog(customer, 'the consent');
  await button(customer, 'Decline').press('Enter');
  await reads(expert, 'At least one participant has declined the recording.');
  expect(await recordingsOf(expert)).toEqual([]);

  // It begins with the customer's voice alone, and ends with the expert's.
  await switchMicrophone(expert, false);
  await startRecording(expert, customer);
  await recordedFor(expert, 3000);
  await Promise.all([switchMicrophone(expert, true), switchMicrophone(customer, false)]);
  await button(expert, 'Video').click();
  await customer.seesMovingPicture();
  await recordsOn(expert, 3000);
  await button(expert, 'Stop recording').click();
  await reads(expert, 'Recording was stopped and is saved');

  const { media, ...recording } = await decryptRecording(expert);
  expect(recording).toMatchObject({ owner: 'expert', isEncrypted: true, size: media.length });
  expect(recording.name).toMatch(/^recording_from_\d{4}(-\d\d){5}\.webm$/);
  const { pictures, loudness, seconds } = await play(expert, media);
  expect(pictures).toBeGreaterThan(3);
  expect(Math.min(...loudness)).toBeGreaterThan(0.01);
  expect(seconds).toBeGreaterThan(recording.recordingLength / 1000 - 2);
});

test('who is rung into a recorded call is heard only after a yes, and after the hang-up its maker reads where it is', async () => {
  const { customer, expert } = await call();
  const tara = await arrive(platform, { as: 'technician' });
  await startRecording(expert, customer);
  await openInvitation(expert);
  await callButton(expert, 'Tara Technician').click();
  await callDialog(tara, 'Erik Expert').getByRole('button', { name: 'Accept' }).click();
  await tara.widgets.getByRole('dialog', { name: 'Confirm recording' }).waitFor();
  await inspectDialog(tara, 'the question about the recording');
  expect(await tara.sendsSound()).toBe(false);
  await button(tara, 'agree').click();
  await Promise.all([tara.hearsTone(), expect.poll(tara.sendsSound, soon).toBe(true)]);
  await hangUpButton(expert).click();
  await expert.page.getByText('Recording was stopped and is saved').waitFor();
});

test('what was recorded before a crash plays', async () => {
  const { customer, expert } = await call();
  await startRecording(expert, customer);
  await recordedFor(expert, 6000);
  const context = expert.page.context();
  const crash = expert.page.waitForEvent('crash');
  (await context.newCDPSession(expert.page)).send('Page.crash').catch(() => {});
  await crash;

  const returned = { ...expert, page: await context.newPage() };
  await returned.page.goto('/manifest.json');
  const { media, size } = await decryptRecording(returned);
  expect(media.length).toBe(size);
  // On a busy machine the browser's recorder is some seconds behind.
  expect((await play(returned, media)).seconds).toBeGreaterThan(2);
});

test('a running recording can only be watched, and is not called saved when the device loses it', async () => {
  const { customer, expert } = await call();
  await startRecording(expert, customer);
  await recordedFor(expert, 1000);
  await openFiles(expert);
  await showView(expert, 'Local recordings');
  const tile = topDialog(expert).getByRole('listitem').getByRole('button');
  expect(await tile.getAttribute('aria-label')).toContain('The call is being recorded.');
  await tile.click();
  await topDialog(expert).locator('video').waitFor();
  await topDialog(expert).getByRole('button', { name: 'Download' }).waitFor();
  expect(await topDialog(expert).getByRole('button', { name: 'Delete' }).count()).toBe(0);
  await pressInDialog(expert, 'Close');

  await clearRecordings(expert);
  await expert.page.getByText('No recording of yours is on this device.').waitFor();
  await reads(expert, 'Recording canceled');
  expect(await recordingsOf(expert)).toEqual([]);
});

test('what was recorded before the disk is full stays, and is called saved', async () => {
  const { customer, expert } = await call();
  await startRecording(expert, customer);
  await recordedFor(expert, 1000);
  await expert.page.frame('rc-frame')!.evaluate(() => {
    IDBObjectStore.prototype.put = () => {
      throw new DOMException('', 'QuotaExceededError');
    };
  });
  await reads(expert, 'Recording was stopped and is saved');
  expect(await recordingsOf(expert)).toHaveLength(1);
});

test.each<[string, (expert: Person) => Promise<unknown>]>([
  ['its maker hangs up', (expert) => hangUpButton(expert).click()],
  [
    'the server ends the call',
    async () => {
      const token = await signIn(platform, 'admin');
      const calls = await request(platform, '/api/callControl/activeCalls', { token });
      for (const callID of Object.keys(fieldsOf(calls.data)))
        await request(platform, `/api/callControl/${callID}`, { token, method: 'DELETE' });
    },
  ],
])('a recording of the screen keeps its last seconds when %s', async (_, leave) => {
  const { customer, expert } = await call();
  await startRecording(expert, customer, 'Screen/Browser');
  await recordedFor(expert, 1000);
  const end = Date.now();
  await leave(expert);
  const recordedUntil = async () => {
    const [recording] = await recordingsOf(expert);
    return recording!.created.getTime() + recording!.recordingLength;
  };
  await expect.poll(recordedUntil, soon).toBeGreaterThanOrEqual(end);
});

test("a viewer's snapshot in high quality is the sender's photo, and a failed upload claims nothing", async () => {
  const { customer, expert } = await call();
  await button(expert, 'Snapshot').click();
  await reads(customer, 'Erik Expert took a snapshot.');
  await expert.page.route('**/api/snapshots', (route) => route.fulfill({ status: 500 }));
  await expert.widgets.getByRole('combobox', { name: 'Quality' }).selectOption('Medium');
  await button(expert, 'Save snapshot').click();
  const failure = 'The snapshot could not be saved.';
  await Promise.all([
    expert.widgets.getByRole('status').getByText(failure).waitFor(),
    expect(
      expert.widgets.locator('.conference-notice', { hasText: failure }).evaluate(isOnTop),
    ).resolves.toBe(true),
  ]);
  expect(await pictureOf(expert).isVisible()).toBe(true);
  await inspectDialog(expert, 'the snapshot');

  const upload = customer.page.waitForResponse('**/api/snapshots');
  await expert.widgets.getByRole('combobox', { name: 'Quality' }).selectOption('High');
  await button(expert, 'Save snapshot').click();
  await Promise.all([reads(expert, 'Snapshot saved.'), reads(customer, 'Erik Expert has saved a snapshot.')]);
  expect((await upload).status()).toBe(200);
  await pictureOf(expert).waitFor({ state: 'detached' });
});

test.each([
  ['has arrived but for its answer', true],
  ['has got lost', false],
])(
  'a snapshot that %s as its person hangs up is among the pictures of the call, once',
  async (_, hasArrived) => {
    const { expert } = await call();
    const { page } = expert;
    const rest = restOf(platform, await signIn(platform, 'expert'));
    const photos = async () => (await rest('GET /api/files/photos')).map(({ filename }) => filename);
    const before = await photos();
    await button(expert, 'Snapshot').click();
    await expert.widgets.getByRole('combobox', { name: 'Quality' }).selectOption('Medium');
    const upload = new Promise<void>((resolve) => {
      const hold = async (route: Route) => {
        if (hasArrived) await route.fetch();
        resolve();
      };
      void page.route('**/api/snapshots', hold, { times: 1 });
    });
    await button(expert, 'Save snapshot').click();
    await upload;
    await hangUpButton(expert).click();
    await page.getByText('Snapshot saved.').waitFor(soon);
    expect((await photos()).toSorted()).toEqual([...before, 'snapshot.jpg'].toSorted());
  },
);

test.each(['ios', 'android'] as const)("on %s the camera's photo replaces the snapshot", async (host) => {
  const { customer, expert } = await call({ host });
  // The sender may see their picture later than the other side.
  await customer.widgets.locator('.pointer-area').waitFor();
  await button(customer, 'Snapshot').click();
  const frame = await pictureOf(customer).getAttribute('src');
  expect(frame).toMatch(/^data:image\/jpeg;base64,/);
  expect(await button(customer, 'Save snapshot').count()).toBe(0);
  const takePhoto = async (cancelsPhoto: boolean) => {
    await customer.page.evaluate((choice) => void Object.assign(window.standIns, choice), { cancelsPhoto });
    await button(customer, 'Take snapshot with camera instead').click();
  };

  await takePhoto(true);
  await reads(customer, 'Camera access is blocked.');
  expect(await pictureOf(customer).getAttribute('src')).toBe(frame);
  await expert.seesMovingPicture();

  // The notice goes again, on a slow machine before the photo is there.
  await Promise.all([reads(expert, 'takes a snapshot with the camera'), takePhoto(false)]);
  await expect.poll(() => pictureOf(customer).getAttribute('src'), soon).not.toBe(frame);
  await expert.seesMovingPicture();

  // Held sideways, the dialog has the call's buttons beside it. What others do hides none that closes it.
  await customer.page.setViewportSize({ width: 640, height: 360 });
  await button(expert, 'Snapshot').click();
  const notice = customer.widgets.locator('.conference-notice', { hasText: 'Erik Expert took a snapshot.' });
  const [told, close] = [await notice.boundingBox(), await button(customer, 'Close').boundingBox()];
  expect(told!.x + told!.width).toBeLessThanOrEqual(close!.x);

  // The dialog fills a phone's screen, and so covers the toolbar.
  await customer.widgets.getByRole('dialog').getByRole('button', { name: 'Hang up' }).click();
  await customer.page.waitForURL((url) => !url.href.includes('/conference'));
});

test('the desktop program shares a chosen window, and records its own into the home folder', async () => {
  const { customer, expert } = await call({}, { host: 'desktop' });
  await button(expert, 'Share screen').click();
  await button(expert, 'Screen 2').waitFor();
  expect(await button(expert, 'Confirm').isDisabled()).toBe(true);
  await expert.widgets.getByRole('tab', { name: 'Windows' }).click();
  await button(expert, 'Wiring diagram of the press in hall 3').click();
  expect(await button(expert, 'StatusIndicator').count()).toBe(0);
  await inspectDialog(expert, 'the choice of a window');
  await button(expert, 'Confirm').click();
  await customer.seesMovingPicture();
  const smallWindow = () =>
    expert.page.evaluate(() =>
      window.standIns.toMainProcess.filter(({ name }) => name.startsWith('screenshare')),
    );
  const sharingTranslation = 'You are sharing "Wiring diagram of the press in hall 3"';
  await expect
    .poll(smallWindow, soon)
    .toMatchObject([{ name: 'screenshare:show', content: { sharingTranslation } }]);

  await button(expert, 'Record this window').click();
  await button(expert, 'Stop recording').waitFor();
  await customer.seesMovingPicture();
  // If the window closes now, the part that is written is kept.
  const written = () =>
    expert.page.evaluate(() => [...window.standIns.disk.files.values()].map(({ length }) => length > 0));
  await expect.poll(written, soon).toEqual([true]);
  await button(expert, 'Stop recording').click();
  await button(expert, 'Open').click();
  const { files, opened } = await expert.page.evaluate(() => {
    const { disk } = window.standIns;
    disk.isFull = true;
    return {
      files: [...disk.files].map(([path, content]) => ({ path, content: [...content] })),
      opened: disk.opened,
    };
  });
  expect(opened).toEqual(['/home/eve/recorded_sessions/']);
  expect(files.map(({ path }) => path)).toEqual([
    expect.stringMatching(/recorded_sessions\/recording_from_.*\.webm$/),
  ]);
  await button(expert, 'Close').last().click();

  await button(expert, 'Record this window').click();
  await reads(expert, 'The recording failed.');
  expect((await play(expert, Buffer.from(files[0]!.content))).seconds).toBeGreaterThan(0);

  await expert.page.evaluate(() => window.standIns.fromMainProcess('screenshare:stop'));
  await expect.poll(smallWindow, soon).toMatchObject([{}, { name: 'screenshare:hide' }]);
  await expect.poll(() => sentCamera(expert), soon).toEqual({});

  // What the hang-up ends is still being written when the page of the call has gone.
  const wakeDisk = await expert.page.evaluateHandle(() => {
    const { disk } = window.standIns;
    disk.isFull = false;
    let wake = () => {};
    disk.awake = new Promise((resolve) => (wake = resolve));
    return wake;
  });
  await button(expert, 'Record this window').click();
  await button(expert, 'Stop recording').waitFor();
  await hangUpButton(expert).click();
  await expert.page.locator('[name="rc-frame"]').waitFor({ state: 'detached' });
  await wakeDisk.evaluate((wake) => wake());
  await expert.page.getByRole('button', { name: 'Open folder' }).click();
  const sizes = await expert.page.evaluate(() =>
    [...window.standIns.disk.files.values()].map(({ length }) => length),
  );
  expect(sizes).toEqual([files[0]!.content.length, expect.any(Number)]);
  expect(sizes[1]).toBeGreaterThan(0);
});

test('a desktop program that lists no screens leaves the choice to the browser, and offers none that it refuses', async () => {
  const { customer, expert } = await call(
    { host: 'desktop', standIns: [noScreenList, noScreenPicker] },
    { host: 'desktop', standIns: [noScreenList] },
  );
  await button(customer, 'Share screen').click();
  await button(customer, 'Share screen').waitFor({ state: 'detached' });

  await button(expert, 'Share screen').click();
  await expert.widgets.getByRole('button', { name: 'Share screen', pressed: true }).waitFor();
  await customer.seesMovingPicture();
});
