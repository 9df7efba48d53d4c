import { readFile } from 'node:fs/promises';

import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { safari } from '../hosts/safari.ts';
import { openFiles, pressInDialog, showView, topDialog } from '../roads/fileRoads.ts';
import {
  callRow,
  closeHistory,
  historyOf,
  openHistory,
  pressInRecord,
  recordOf,
  showsCall,
  showTab,
} from '../roads/historyRoads.ts';
import { openDrawer, tapCallMessages } from '../roads/inCall.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { button, recordingsOf, startRecording } from '../roads/recordings.ts';
import { arriveAs, hangUpButton, startCall } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const soon = { timeout: 20_000 };
const reads = ({ page }: Person, text: string | RegExp) => page.getByText(text).first().waitFor();

async function somebody(equipment?: Parameters<typeof person>[1]) {
  const made = await person(platform.address, equipment);
  onTestFinished(made.leave);
  return made;
}

async function inHistory(name: string, equipment?: Parameters<typeof person>[1]) {
  const made = await somebody(equipment);
  await arriveAs(made, name);
  await openHistory(made);
  return made;
}

/** Jumps into the middle of a video and plays on from there; the answer is its length in seconds. */
const seekAndPlay = (video: Locator) =>
  video.evaluate(async (player: HTMLVideoElement) => {
    const next = (event: string) => new Promise((resolve) => player.addEventListener(event, resolve));
    if (player.readyState === 0) await next('loadedmetadata');
    const middle = player.duration / 2;
    player.currentTime = middle;
    await next('seeked');
    await player.play();
    while (player.currentTime <= middle) await next('timeupdate');
    return player.duration;
  });

test('a call leaves its record, and its recording reaches that across a failure of the server', async () => {
  const [customer, expert] = await Promise.all([somebody(), somebody()]);
  const sendAsCustomer = await tapCallMessages(customer);
  const began = Date.now();
  await startCall(customer, expert);

  await sendAsCustomer('recordingOptIn', { action: 'REQUEST' });
  await pressInDialog(expert, 'Decline');
  await reads(customer, 'The recording was declined by Erik Expert');

  const input = (await openDrawer(customer, 'Chat')).getByRole('textbox', { name: 'Chat input' });
  await input.fill('Größe <b>4</b>?');
  await input.press('Enter');
  await button(customer, 'Chat').click();
  await button(expert, 'Snapshot').click();
  await expert.widgets.getByRole('combobox', { name: 'Quality' }).selectOption('Medium');
  await button(expert, 'Save snapshot').click();
  await expert.widgets.getByText('Snapshot saved.').first().waitFor();
  await startRecording(expert, customer);
  await expect.poll(async () => (await recordingsOf(expert))[0]?.chunkLength, soon).toBeGreaterThan(2);
  await hangUpButton(expert).click();
  await hangUpButton(expert).waitFor({ state: 'detached' });
  await hangUpButton(customer).click();
  await hangUpButton(customer).waitFor({ state: 'detached' });

  await openHistory(expert);
  const facts = await recordOf(expert).getByRole('definition').allTextContents();
  const [start, end] = facts.map((text) => Date.parse(text.replace(/(\d+)\.(\d+)\.(\d+) /, '$3-$2-$1T')));
  const times = [began - 1000, start!, end!, Date.now()];
  expect(times).toEqual(times.toSorted((a, b) => a - b));
  expect(end! - start!).toBeGreaterThan(2000);
  await showTab(expert, 'Chat');
  await reads(expert, 'Größe <b>4</b>?');
  await showTab(expert, 'Participants');
  await recordOf(expert)
    .getByRole('listitem')
    .filter({ hasText: /Erik Expert.*Started the call/ })
    .waitFor();
  await recordOf(expert)
    .getByRole('listitem')
    .filter({ hasText: /\d{9}Participant/ })
    .waitFor();
  await closeHistory(expert);

  await openFiles(expert);
  await showView(expert, 'Local recordings');
  const tile = topDialog(expert).getByRole('button', { name: /^\d.*recording_from/ });
  await tile.click();
  const seconds = (await recordingsOf(expert))[0]!.recordingLength / 1000;
  expect(await seekAndPlay(topDialog(expert).locator('video'))).toBeCloseTo(seconds, 1);
  const [download] = await Promise.all([
    expert.page.waitForEvent('download'),
    pressInDialog(expert, 'Download'),
  ]);
  expect((await readFile(await download.path())).length).toBeGreaterThan(
    (await recordingsOf(expert))[0]!.size,
  );
  await inspect(expert.page, 'the preview of a recording');
  await pressInDialog(expert, 'Close');
  await tile.waitFor();
  await inspect(expert.page, 'the local recordings');

  const sent: string[] = [];
  await expert.page.route('**/api/recording/', async (route) => {
    if (sent.push(route.request().headers()['x-start-chunk']!) === 3) await platform.kill();
    await route.continue();
  });
  await pressInDialog(expert, 'Upload the recording');
  await reads(expert, /^No connection/);
  expect(await recordingsOf(expert)).toHaveLength(1);
  await platform.restart();
  // It goes on by itself.
  await reads(expert, 'No recording of yours is on this device.');
  expect(sent.slice(0, 5)).toEqual(['0', '1', '2', '2', '3']);
  await pressInDialog(expert, 'Close');

  await openHistory(expert);
  await showTab(expert, 'Media');
  await recordOf(expert).getByRole('button', { name: 'snapshot.jpg, Original, Mine' }).waitFor();
  await recordOf(expert)
    .getByRole('button', { name: /^recording_from/ })
    .click();
  expect(await seekAndPlay(topDialog(expert).locator('video'))).toBeCloseTo(seconds, 1);
});

/** Some browsers' recordings tell no length to seek in. */
const plays = (video: Locator) =>
  video.evaluate(async (player: HTMLVideoElement) => {
    await player.play();
    while (player.currentTime < 0.5)
      await new Promise((resolve) => player.addEventListener('timeupdate', resolve, { once: true }));
  });

test('where the browser records MP4 only, a shared screen is recorded, played, saved and found in the history', async () => {
  const [customer, expert] = await Promise.all([somebody(), somebody({ standIns: [safari] })]);
  await startCall(customer, expert);
  await startRecording(expert, customer, 'Screen/Browser');
  await expect.poll(async () => (await recordingsOf(expert))[0]?.chunkLength, soon).toBeGreaterThan(0);
  await hangUpButton(expert).click();
  await hangUpButton(expert).waitFor({ state: 'detached' });

  await openFiles(expert);
  await showView(expert, 'Local recordings');
  await topDialog(expert)
    .getByRole('button', { name: /^\d.*recording_from/ })
    .click();
  await plays(topDialog(expert).locator('video'));
  const [download] = await Promise.all([
    expert.page.waitForEvent('download'),
    pressInDialog(expert, 'Download'),
  ]);
  expect(download.suggestedFilename()).toMatch(/^recording_from_.*\.mp4$/);
  expect((await readFile(await download.path())).toString('latin1', 4, 8)).toBe('ftyp');
  await pressInDialog(expert, 'Close');
  await pressInDialog(expert, 'Upload the recording');
  await reads(expert, 'No recording of yours is on this device.');
  await pressInDialog(expert, 'Close');

  await openHistory(expert);
  await showTab(expert, 'Media');
  await recordOf(expert)
    .getByRole('button', { name: /^recording_from.*mp4/ })
    .click();
  await plays(topDialog(expert).locator('video'));
});

test('on a slow server details, pictures and uploads belong to the row that was picked last', async () => {
  const expert = await inHistory('expert');
  const { page } = expert;
  const held: (() => Promise<void>)[] = [];
  const slow = /\/api\/(callControl|files\/call\w+)\/demo-call-[0346]$/;
  await page.route(slow, (route) => void held.push(() => route.continue()));
  for (const title of [
    'ポンプの異音',
    'Conveyor belt',
    'Press 4',
    'Gearbox runs hot',
    'Größe der Dichtung',
  ]) {
    await callRow(expert, title).click();
  }
  await showsCall(expert, 'Größe der Dichtung');
  await Promise.allSettled(held.map((release) => release()));
  await page.unroute(slow);

  await showTab(expert, 'Media');
  await pressInRecord(expert, 'Add pictures or videos');
  await topDialog(expert).locator('input[type=file]').setInputFiles('e2e/files/clip.webm');
  await reads(expert, /clip\.webm.*uploaded/);
  await pressInDialog(expert, 'Close');
  const tiles = recordOf(expert).getByRole('listitem').getByRole('button');
  await expect
    .poll(() => tiles.evaluateAll((all) => all.map((tile) => tile.getAttribute('title'))), soon)
    .toEqual(['plate.jpg', 'clip.webm']);
  expect(await page.locator('.call-row[aria-current=true]').textContent()).toContain('Größe der Dichtung');

  await page.getByRole('searchbox').fill('handbuch');
  await expect.poll(() => callRow(expert, 'Press 4').count(), soon).toBe(0);
  await historyOf(expert).getByRole('button', { name: 'Export' }).click();
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('menuitem', { name: /CSV/ }).click(),
  ]);
  const lines = (await readFile(await download.path(), 'utf8')).trim().split('\r\n');
  expect(lines).toHaveLength(1 + (await page.locator('.call-row').count()));
});

test('two experts take turns at a record, which a colleague sees once it is shared', async () => {
  const [expert, colleague] = await Promise.all([inHistory('expert'), inHistory('aiko.adler')]);
  const field = (who: Person, name: string) => recordOf(who).getByRole('textbox', { name, exact: true });
  await callRow(expert, 'Gearbox runs hot').click();
  await pressInRecord(expert, 'Edit');
  await field(expert, 'Title').fill('Gearbox for all');
  await recordOf(expert).getByRole('checkbox', { name: 'Service center' }).check();
  await inspect(expert.page, 'the form');
  for (const place of ['h3', '.call-tag']) {
    await recordOf(expert).locator(place).first().click();
    await expert.page.keyboard.press('Escape');
    await expert.page.getByRole('button', { name: 'Discard' }).waitFor();
    await pressInDialog(expert, 'Cancel');
  }
  await recordOf(expert).getByRole('button', { name: 'Choose date' }).click();
  await expert.page.getByRole('option', { name: '59', exact: true }).waitFor();
  await expert.page.keyboard.press('Escape');

  await expert.page.route('**/api/callControl/demo-call-6', (route) =>
    route.request().method() === 'POST' ? route.fulfill({ status: 500 }) : route.continue(),
  );
  await pressInRecord(expert, 'Save');
  await reads(expert, 'Saving did not work.');
  expect(await field(expert, 'Title').inputValue()).toBe('Gearbox for all');
  await colleague.page.getByRole('searchbox').fill('gearbox for all');
  await reads(colleague, 'No call fits your search.');

  await expert.page.unrouteAll();
  await pressInRecord(expert, 'Save');
  await showsCall(expert, 'Gearbox for all');
  await colleague.page.getByRole('searchbox').fill('all carrara');
  await showsCall(colleague, 'Gearbox for all');

  await pressInRecord(colleague, 'Edit');
  await field(colleague, 'Location').fill('Carrara, crusher 2');
  await pressInRecord(expert, 'Edit');
  await reads(expert, 'aiko.adler@example.com is editing this call');
  await pressInDialog(expert, 'OK');
  await pressInRecord(expert, 'Solved');
  await reads(expert, 'Being edited by: aiko.adler@example.com');
  await pressInRecord(colleague, 'Save');
  await reads(colleague, 'Last edited by: aiko.adler@example.com');
  await recordOf(colleague).getByRole('button', { name: 'Solved', pressed: false }).waitFor();
  await recordOf(colleague).getByText('Carrara, crusher 2').waitFor();
});

test('at 360 px the history works by keyboard', async () => {
  const technician = await inHistory('technician', { width: 360, height: 740 });
  const { page } = technician;
  await historyOf(technician).getByRole('button', { name: 'Calls' }).press('Enter');
  const list = page.getByRole('dialog', { name: 'Calls' });
  await list.getByRole('button', { name: 'Filter' }).press('Enter');
  await list.getByRole('button', { name: 'Choose date' }).first().waitFor();
  await inspect(page, 'the list with its filters');
  await list.getByRole('button', { name: 'Filter' }).press('Enter');
  for (const key of ['Tab', 'Tab', 'ArrowDown', 'ArrowDown', 'ArrowUp', 'Enter'])
    await page.keyboard.press(key);
  await showsCall(technician, 'Größe der Dichtung');

  const tab = recordOf(technician).getByRole('tab', { selected: true });
  for (const name of ['Information', 'Media', 'Chat', 'Participants']) {
    expect(await tab.textContent()).toBe(name);
    await inspect(page, name);
    await tab.press('ArrowRight');
  }
  await page.keyboard.press('Escape');
  await historyOf(technician).waitFor({ state: 'detached' });
});
