import { readFile } from 'node:fs/promises';

import { afterAll, beforeAll, expect, test } from 'vitest';

import { restOf, signIn as tokenOf } from '../../platform/testing.ts';
import { arrive } from '../roads/arrivals.ts';
import { openFiles, pressInDialog, showView, topDialog } from '../roads/fileRoads.ts';
import { openDrawer } from '../roads/inCall.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { narrowLine } from '../roads/narrowLine.ts';
import type { Person } from '../roads/person.ts';
import { decryptRecording, play, recordingsOf, startRecording } from '../roads/recordings.ts';
import { connect, enterServiceNumber, isInConference, readServiceNumber } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

/** Ends a sign-in from another device of the expert's. */
async function endSession({ page }: Person) {
  const token = await page.evaluate(() => JSON.parse(localStorage.getItem('ngStorage-token')!));
  const rest = restOf(platform, await tokenOf(platform, 'expert'));
  const { _id: id } = await rest('GET /api/users/me');
  await rest('DELETE /api/users/:id/logins/', { id, body: { token } });
}

/** Uses the open tab to sign in, without a new start. */
async function signInHere({ page }: Person, name: string) {
  await page.getByRole('button', { name: 'Sign in' }).first().click();
  await page.getByRole('textbox', { name: 'E-mail' }).fill(`${name}@example.com`);
  await page.getByRole('textbox', { name: 'Password' }).fill('demo');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Scheduling' }).first().waitFor();
}

async function pressSignOut(somebody: Person) {
  await somebody.page.getByRole('button', { name: 'Menu' }).click();
  await topDialog(somebody).getByRole('button', { name: 'Sign out' }).click();
}

/** All photos of the account that aren't there from the start. */
async function photosOf(name: string) {
  const photos = await restOf(platform, await tokenOf(platform, name))('GET /api/files/photos');
  return photos.filter(({ _id }) => !_id.startsWith('demo')).map(({ filename }) => filename);
}

async function addPhotos(somebody: Person, names: string[], size = 0) {
  const picture = await readFile('public/assets/icons/icon-192.png');
  const buffer = Buffer.concat([picture, Buffer.alloc(size)]);
  await openFiles(somebody);
  await pressInDialog(somebody, 'Upload files');
  await topDialog(somebody)
    .locator('input[type=file]')
    .setInputFiles(names.map((name) => ({ name, mimeType: 'image/png', buffer })));
}

async function openRecordings(somebody: Person) {
  await openFiles(somebody);
  await showView(somebody, 'Local recordings');
}

test('a session that ends in a recorded call leaves nothing to the next person, and the recording to its owner', async () => {
  const [customer, expert] = await Promise.all([arrive(platform), arrive(platform, { as: 'expert' })]);
  const { page } = expert;
  await enterServiceNumber(expert, await readServiceNumber(customer));
  await connect(expert);
  await Promise.all([isInConference(customer), isInConference(expert)]);
  await expert.seesMovingPicture();
  await startRecording(expert, customer);
  const drawer = await openDrawer(expert, 'Chat');
  await drawer.getByRole('textbox', { name: 'Chat input' }).fill('The old seal is');
  await expect
    .poll(async () => (await recordingsOf(expert))[0]?.recordingLength, { timeout: 20_000 })
    .toBeGreaterThan(5000);

  await endSession(expert);
  await page.getByText('Your session has ended. Please sign in again.').waitFor();
  const members = await openDrawer(customer, 'Participants');
  await members.getByText('Erik Expert').waitFor({ state: 'detached' });
  const traces = () =>
    page.evaluate(() => {
      const memory = [
        document.body.innerHTML,
        JSON.stringify([localStorage, sessionStorage]),
        document.cookie,
      ];
      return /Erik Expert|expert@example|The old seal|token=/.exec(memory.join())?.[0];
    });
  expect(await traces()).toBeUndefined();

  await signInHere(expert, 'technician');
  expect(await traces()).toMatch('token=');
  await openRecordings(expert);
  await page.getByText('No recording of yours is on this device.').waitFor();

  await page.goto('/');
  await pressSignOut(expert);
  await topDialog(expert).getByRole('button', { name: 'Sign out' }).last().click();
  await signInHere(expert, 'expert');
  await openRecordings(expert);
  await topDialog(expert)
    .getByRole('button', { name: /^\d.*recording_from/ })
    .waitFor();
  const { media, recordingLength } = await decryptRecording(expert);
  const { seconds } = await play(expert, media);
  expect(seconds).toBeGreaterThan(recordingLength / 1000 - 2);
});

test.each([
  ['signs out', true],
  ['is signed out from elsewhere', false],
])('of photos on their way when somebody %s, the next person has and reads nothing', async (_, isOwnWish) => {
  const line = await narrowLine(platform);
  const expert = await arrive(line.end, { as: 'expert' });
  const { page } = expert;
  const names = Array.from({ length: 8 }, (_, number) => `pump-${number}.png`);
  line.narrow(4000, 20);
  await addPhotos(expert, names, 800_000);
  // Two travel side by side: either may be there first.
  await page.getByText(/^pump-\d\.png was uploaded\.$/).waitFor();
  // However slow the machine is, the others are still on their way at the sign-out.
  line.narrow(1000, 20);
  await pressInDialog(expert, 'Close');
  await pressInDialog(expert, 'Close');

  if (isOwnWish) {
    await pressSignOut(expert);
    await topDialog(expert).getByText('You have begun something').waitFor();
    await topDialog(expert).getByRole('button', { name: 'Sign out' }).last().click();
  } else await endSession(expert);
  await page.getByRole('button', { name: 'Sign in' }).first().waitFor();
  await page.getByText('pump-').waitFor({ state: 'detached' });
  const read = await page.evaluateHandle(() => {
    const texts: (string | null)[] = [];
    const observer = new MutationObserver(() => texts.push(document.body.textContent));
    observer.observe(document.body, { childList: true, subtree: true, characterData: true });
    return texts;
  });
  await signInHere(expert, 'technician');
  line.narrow(100_000, 0);
  await addPhotos(expert, ['seal.png']);
  await page.getByText('seal.png was uploaded.').waitFor();
  const isTheirs = (text: string | null) => text?.includes('pump-');
  expect((await photosOf('technician')).filter(isTheirs)).toEqual([]);
  expect((await read.jsonValue()).filter(isTheirs)).toEqual([]);
});
