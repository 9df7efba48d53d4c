/*
 * Tests the handling of files through the real screens, with people in browsers against one
 * platform that both tests share. The first follows files from a drop on the window through
 * upload, refusal, sharing with a colleague and the whiteboard into a call, and checks over the
 * REST interface what was kept. Its steps build on each other, since later ones use files uploaded
 * earlier. The second runs once per app host and covers reading by keys, downloads under free
 * names and messages on failure.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { restOf, signIn } from '../../platform/testing.ts';
import { shareSheet } from '../hosts/shareSheet.ts';
import { drag as draw } from '../roads/boardRoads.ts';
import {
  chooseForFile,
  fileEntry,
  openFiles,
  pressInDialog,
  showView,
  topDialog,
} from '../roads/fileRoads.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs, ringAndAccept } from '../roads/roads.ts';
import { closeViewer, documentOf, hasVideo } from '../roads/viewerRoads.ts';

const PICTURE = 'public/assets/icons/icon-192.png';
/**
 * The order counts: uploaded returns its lists in it, so index 0 is the photos.
 */
const VIEWS = ['photos', 'videos', 'documents'] as const;

let platform: LocalPlatform;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

async function somebodyAs(name: string, equipment?: Parameters<typeof person>[1]) {
  const somebody = await person(platform.address, equipment);
  // Registered before the arrival, so the person leaves even if that fails.
  onTestFinished(somebody.leave);
  await arriveAs(somebody, name);
  return somebody;
}

/** Drags files from the desktop into the window; the answer lets them go. */
async function drag({ page }: Person, contents: Record<string, Buffer>) {
  const folder = join(platform.data, 'desktop');
  // The browser takes paths and not contents, so the files must lie on the disk before the drag
  // begins.
  await mkdir(folder, { recursive: true });
  await Promise.all(
    Object.entries(contents).map(([name, content]) => writeFile(join(folder, name), content)),
  );
  const data = {
    items: [],
    files: Object.keys(contents).map((name) => join(folder, name)),
    dragOperationsMask: 1,
  };
  const browser = await page.context().newCDPSession(page);
  const act = (type: 'dragEnter' | 'dragOver' | 'drop') =>
    browser.send('Input.dispatchDragEvent', { type, data, x: 90, y: 190 });
  await act('dragEnter');
  return async () => {
    await act('dragOver');
    await act('drop');
  };
}

/**
 * naturalWidth is 0 until a picture has loaded and stays 0 if it is broken, so a visible element
 * alone would prove too little.
 */
const isPictureShown = (somebody: Person, name: string) =>
  expect
    .poll(() =>
      topDialog(somebody)
        .getByRole('img', { name })
        .evaluate((picture: HTMLImageElement) => picture.naturalWidth),
    )
    .toBeGreaterThan(0);

test('dropped files are kept once, one is shared with a colleague, and others into their call', async () => {
  const [erik, tara] = await Promise.all([
    somebodyAs('expert'),
    somebodyAs('technician', { width: 360, height: 740 }),
  ]);
  const picture = await readFile(PICTURE);
  await erik.page.getByText('Provide Service').first().waitFor();

  // One file is a megabyte over the limit of 20, and the other three belong to one view each. The
  // Japanese name with quotes shows that names survive the upload unchanged.
  const letGo = await drag(erik, {
    'huge.png': Buffer.alloc(21 * 1024 * 1024),
    'ポンプ "2".png': picture,
    'clip.webm': await readFile('e2e/files/clip.webm'),
    'manual.pdf': await readFile('e2e/files/manual.pdf'),
  });
  await erik.page.getByText('Drop files here to keep them').waitFor();
  const asked: string[] = [];
  // Listening starts before the drop, so no request that follows it is missed.
  erik.page.on('request', (request) => asked.push(new URL(request.url()).pathname));
  await letGo();
  await erik.page.getByText('huge.png is too large. Allowed are 20 MB.').waitFor();

  const asErik = restOf(platform, await signIn(platform, 'expert'));
  // Asks the platform itself for what is kept and leaves out the demo files, giving one list of
  // names per view.
  const uploaded = async () => {
    const lists = VIEWS.map((view) => asErik(`GET /api/files/${view}`));
    return (await Promise.all(lists)).map((files) =>
      files.filter(({ _id }) => !_id.startsWith('demo')).map(({ filename }) => filename),
    );
  };
  // Equality of the whole lists also proves that huge.png was not kept and nothing was stored
  // twice.
  await expect.poll(uploaded).toEqual([['ポンプ "2".png'], ['clip.webm'], ['manual.pdf']]);
  // The list is asked for once before the upload, and once by the file manager that opens on it.
  const isListed = (view: string) => asked.filter((path) => path === `/api/files/${view}`).length > 1;
  await expect.poll(() => VIEWS.filter(isListed)).toEqual(VIEWS);
  await expect.poll(() => erik.page.locator('.file-manager').count()).toBe(1);

  await showView(erik, 'Videos');
  await fileEntry(erik, 'clip.webm').click();
  await erik.page.waitForFunction(
    () => document.querySelector<HTMLVideoElement>('video[controls]')?.videoWidth,
  );
  await pressInDialog(erik, 'Close');

  // Beside the open upload area is as good as on it.
  await showView(erik, 'Photos');
  await pressInDialog(erik, 'Upload files');
  await erik.page.getByText('Drop files here, or choose some').waitFor();
  let release = () => {};
  // The function given to Promise runs at once, so release is already the real one when it is
  // called below.
  const closed = new Promise<void>((resolve) => (release = resolve));
  // Holds back each upload until release is called. Without it the small files could be through
  // before the progress is inspected and one of them stopped.
  await erik.page.route('**/api/files', async (route) => {
    await closed;
    await route.continue();
  });
  await (
    await drag(erik, { 'wrong.png': picture, 'infected.png': picture, 'seal.png': picture })
  )();
  await erik.page.getByRole('progressbar', { name: 'seal.png' }).waitFor();
  await inspect(erik.page, 'the upload area');
  // wrong.png is stopped while its request is still held, so it must not turn up in the list
  // later.
  await pressInDialog(erik, 'Stop the upload: wrong.png');
  // Closing the dialog does not stop the other two: both report their result after the release.
  await pressInDialog(erik, 'Close');
  release();
  await erik.page.getByText('infected.png was refused because it holds a virus.').waitFor();
  await erik.page.getByText('seal.png was uploaded.').waitFor();
  // Only seal.png has joined: wrong.png was stopped and infected.png refused.
  expect((await uploaded())[0]).toEqual(['ポンプ "2".png', 'seal.png']);

  await chooseForFile(erik, 'seal.png', 'Share', 'With contacts');
  await erik.page.getByRole('searchbox').fill('tara tech');
  await erik.page.getByRole('checkbox', { name: 'Tara Technician' }).check();
  await inspect(erik.page, 'the share dialog');
  await pressInDialog(erik, 'Share');

  await tara.page.getByRole('button', { name: 'New notifications' }).click();
  await topDialog(tara).getByText('Erik Expert shared a file with you.').click();
  await tara.page
    .getByRole('article')
    .filter({ hasText: 'shared a file' })
    .getByRole('button', { name: 'Open', exact: true })
    .last()
    .click();
  // Tara opened the file from the notification, so this proves that she can load a picture that
  // Erik uploaded.
  await isPictureShown(tara, 'seal.png');
  await inspect(tara.page, 'the preview');

  await chooseForFile(erik, 'seal.png', 'Open in whiteboard');
  await draw(erik, [30, 30], [60, 60]);
  // The file manager below leaves the keys to the board.
  await topDialog(erik)
    .getByRole('button', { name: /^Close/ })
    .press('Enter');
  await pressInDialog(erik, 'Yes');
  await pressInDialog(erik, 'Save');
  // The drawing comes back to the file manager as an entry of its own, beside the picture it was
  // made from.
  await fileEntry(erik, 'whiteboard').waitFor();

  await tara.visit('/');
  await ringAndAccept(erik, tara, ['Erik Expert', 'Tara Technician']);
  await openFiles(erik);
  await showView(erik, 'Documents');
  await chooseForFile(erik, 'manual.pdf', 'Share', 'In the call');
  // A span in the text layer means that the PDF has been rendered on Tara's side, not just that a
  // dialog opened.
  await documentOf(tara).locator('.textLayer span').first().waitFor();
  await closeViewer(erik);
  // Erik closed the viewer, and it has to vanish for Tara too. This also clears her screen for the
  // next thing shared.
  await tara.page.getByRole('dialog').waitFor({ state: 'hidden' });

  await openFiles(erik);
  await showView(erik, 'Videos');
  await chooseForFile(erik, 'clip.webm', 'Share', 'In the call');
  await Promise.all([hasVideo(erik), hasVideo(tara)]);
  await closeViewer(erik);
  await tara.page.getByRole('dialog').waitFor({ state: 'hidden' });

  // The call's screen is a page of its own.
  await (
    await drag(erik, { 'valve.png': picture })
  )();
  await chooseForFile(erik, 'valve.png', 'Share', 'In the call');
  await tara.page.getByRole('dialog', { name: 'Whiteboard' }).waitFor();
  // Dropping the file during the call and then sharing it must leave a single copy.
  expect((await uploaded())[0]?.filter((name) => name === 'valve.png')).toHaveLength(1);
});

test.each([
  ['android', 'file:///storage/Download/'],
  ['ios', 'file:///tmp/'],
] as const)('in the %s app files are read by keys, and saved without replacing one', async (host, folder) => {
  const tara = await somebodyAs('technician', { host, width: 360, height: 740, standIns: [shareSheet] });
  const { page } = tara;
  await openFiles(tara);
  await fileEntry(tara, 'worn-tooth.svg').waitFor();
  await inspect(page, 'the photos');
  await showView(tara, 'Documents');
  await fileEntry(tara, 'hydraulic-plan.pdf').waitFor();
  await inspect(page, 'the documents');

  await fileEntry(tara, 'hydraulic-plan.pdf').focus();
  await page.keyboard.press('Enter');
  await documentOf(tara).getByText('Hydraulic plan of press line 4').waitFor();
  await inspect(page, 'the preview of a PDF');
  // The names expected in order: the plain one first, then (1) and (2), so a later download never
  // replaces an earlier one.
  const expected = ['', ' (1)', ' (2)'].map((count) => `${folder}hydraulic-plan${count}.pdf`);
  // Files still empty are left out, so a name counts only once something has been written under
  // it.
  const saved = () =>
    page.evaluate(() => [...window.standIns.files].flatMap(([name, { size }]) => (size ? [name] : [])));
  // The first download starts in the preview and the next two from the menu of the list, so both
  // ways must choose free names alike.
  await documentOf(tara).getByRole('button', { name: 'Download' }).click();
  await expect.poll(saved).toEqual(expected.slice(0, 1));
  await page.keyboard.press('Escape');

  // count is the number of files expected so far: at 2 the list ends with (1), at 3 with (2).
  for (const count of [2, 3]) {
    await chooseForFile(tara, 'hydraulic-plan.pdf', 'Download');
    await expect.poll(saved).toEqual(expected.slice(0, count));
  }

  for (const trouble of [{ isShareSheetBroken: true }, { isStorageFull: true }]) {
    // void keeps the result of the assignment from being sent back out of the page. The flags add
    // up, so the share sheet is still broken in the second round.
    await page.evaluate((broken) => void Object.assign(window.standIns, broken), trouble);
    await chooseForFile(tara, 'hydraulic-plan.pdf', 'Share', 'With an app');
    const complaint = page.getByText('That did not work.');
    await complaint.click();
    // The message must be gone before the next round, or the old one would pass for the new.
    await complaint.waitFor({ state: 'detached' });
  }
});
