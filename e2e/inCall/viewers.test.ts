import type { Locator } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { fieldsOf } from '../../src/shared/checks/fieldsOf.ts';
import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { mortalLine } from '../roads/mortalLine.ts';
import { person, type Person } from '../roads/person.ts';
import { hangUpButton, startCall, switchMicrophone } from '../roads/roads.ts';
import {
  closeViewer,
  documentOf,
  hasDocument,
  hasVideo,
  joinAsSharer,
  showsPage,
  startOtherServer,
  turnTo,
  videoIs,
  videoOf,
} from '../roads/viewerRoads.ts';

let platform: LocalPlatform;
let guest: Person;
let expert: Person;
let line: ReturnType<typeof mortalLine>;
let colleague: Awaited<ReturnType<typeof joinAsSharer>>;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

beforeEach(async ({ task }) => {
  const glasses = task.name.includes('voice')
    ? { model: 'T21G', width: 854, height: 480 }
    : { model: 'M400', width: 640, height: 360 };
  line = mortalLine();
  [guest, expert] = await Promise.all([
    person(platform.address, task.name.includes('glasses') ? glasses : { width: 900, height: 740 }),
    person(platform.address, { standIns: task.name.includes('dead line') ? [line.standIn] : [] }),
  ]);
  colleague = await joinAsSharer(platform, await startCall(guest, expert));
  return () => void colleague.client.socket.disconnect();
});
afterEach(() => Promise.all([guest.leave(), expert.leave()]));

/** The members who reported a move to the others, in order. */
const movers = () =>
  colleague.client.heard.flatMap(({ payload }) => {
    const { method, from } = fieldsOf(payload);
    return method === 'SYNC' ? [fieldsOf(from).id === 'expert@example.com' ? 'expert' : 'guest'] : [];
  });

const button = ({ page }: Person, name: string) => page.getByRole('button', { name });

test('a guest and an expert read one manual, beside a conference that goes on', async () => {
  await colleague.share('manual.pdf');
  await Promise.all([hasDocument(guest), hasDocument(expert)]);
  await Promise.all([inspect(guest.page, 'at the guest’s'), inspect(expert.page, 'at the expert’s')]);

  await turnTo(expert, 5);
  await showsPage(guest, 5);
  await documentOf(expert).getByText('Close valve 5').click({ clickCount: 3 });
  const words = await documentOf(guest).getByText('Close valve 5').boundingBox();
  const mark = await documentOf(guest).locator('.pdfSelection').first().boundingBox();
  for (const side of ['x', 'y', 'width'] as const)
    expect(Math.abs(mark![side] - words![side])).toBeLessThan(6);

  // A narrowed window shows one side, the page still fits, and the others hear nothing of it.
  await guest.page.setViewportSize({ width: 360, height: 740 });
  const pageWidth = async () => (await documentOf(guest).locator('.page').first().boundingBox())!.width;
  await button(guest, 'Side by side').waitFor({ state: 'detached' });
  await expect.poll(pageWidth, { timeout: 30_000 }).toSatisfy((width: number) => width > 300 && width <= 360);
  await switchMicrophone(expert, false);
  await expert.seesMovingPicture();
  await guest.page.setViewportSize({ width: 900, height: 740 });
  await expert.seesMovingPicture();
  expect(movers()).not.toContain('guest');
  await turnTo(guest, 9);
  await showsPage(expert, 9);

  await button(expert, 'Turn off synchronisation').click();
  await turnTo(expert, 2);
  await button(guest, 'Switch view').last().click();
  await guest.page.locator('#pdf-iframe').waitFor({ state: 'hidden' });
  await hangUpButton(guest).click({ trial: true });
  await button(guest, 'Side by side').press('Enter');
  await showsPage(guest, 9);
  await button(expert, 'Turn on synchronisation').click();
  await showsPage(expert, 9);
  expect(movers().at(-1)).toBe('guest');

  // Phones and tablets draw the sheets only after `print` has returned.
  for (const _ of ['once', 'again']) {
    await documentOf(expert).getByRole('button', { name: 'Print' }).click();
    await expect.poll(() => documentOf(expert).locator('#sheets img').count(), { timeout: 20_000 }).toBe(12);
  }

  await closeViewer(guest);
  await expert.page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await expert.page.locator('.rc-wrapper').boundingBox()).toMatchObject({ x: 0, width: 1280 });

  await colleague.share('manual.pdf', 'no document');
  await documentOf(guest).getByText('This document could not be opened.').waitFor();
});

test('a manual on another server is asked for only after a press that names it, and then opens', async () => {
  const other = await startOtherServer();
  onTestFinished(() => void other.close());
  colleague.shareFrom(other.host);
  const question = expert.page.getByRole('dialog').getByText(`another server: ${other.host}`);
  await Promise.all([question.waitFor(), guest.page.getByText(other.host).waitFor()]);
  await inspect(expert.page, 'the question');
  expect(other.heard).toEqual([]);
  await button(expert, 'Yes').click();
  await hasDocument(expert);
  await turnTo(expert, 5);
  expect(new Set(other.heard)).toEqual(new Set(['/manual.pdf']));
  await button(guest, 'Yes').click();
  await showsPage(guest, 5);
});

test('a page turned, a manual closed and the picture taken over on a dead line reach the others over the next', async () => {
  await colleague.share('manual.pdf');
  await Promise.all([hasDocument(guest), hasDocument(expert)]);
  await turnTo(guest, 3);
  await showsPage(expert, 3);
  line.die();
  await turnTo(expert, 5);
  await showsPage(guest, 5);
  await showsPage(expert, 5);
  line.die();
  await closeViewer(expert);
  await guest.page.getByRole('dialog').waitFor({ state: 'detached' });
  line.die();
  await expert.widgets.getByRole('button', { name: 'Video', exact: true }).click();
  await guest.seesMovingPicture();
});

test('a video plays, jumps and pauses for both, and closes with the call', async () => {
  const positionOf = (somebody: Person) =>
    videoOf(somebody).evaluate((video: HTMLVideoElement) => video.currentTime);
  await colleague.share('clip.webm');
  await Promise.all([hasVideo(guest), hasVideo(expert)]);
  await inspect(guest.page, 'the video');

  await videoOf(expert).evaluate((video: HTMLVideoElement) => (video.currentTime = 40));
  await videoOf(expert).press('Space');
  await videoIs(guest, 'playing');
  await expect.poll(() => positionOf(guest), { timeout: 30_000 }).toBeGreaterThan(42);
  await expert.seesMovingPicture();
  expect(movers()).not.toContain('guest');

  await videoOf(guest).press('Space');
  await videoIs(expert, 'paused');
  expect(await positionOf(expert)).toBeCloseTo(await positionOf(guest), 1);

  await hangUpButton(expert).click();
  await videoOf(expert).waitFor({ state: 'detached' });
  await videoOf(guest).waitFor();
});

test("on glasses the keys lead through a manual's controls, down its page and out again", async () => {
  await colleague.share('manual.pdf');
  await hasDocument(guest);
  const stepsTo = (control: Locator) =>
    expect
      .poll(
        async () => {
          await guest.page.keyboard.press('ArrowRight');
          return control.evaluate((element) => element.ownerDocument.activeElement === element);
        },
        { timeout: 30_000 },
      )
      .toBe(true);

  const heightOf = async (words: string) => (await documentOf(guest).getByText(words).boundingBox())!.y;
  // A page that gets another size is drawn anew.
  const before = await vi.waitFor(() => heightOf('Step 1'));
  await stepsTo(button(guest, 'Scroll down'));
  await guest.page.keyboard.press('Enter');
  await expect.poll(() => heightOf('Step 1')).toBeLessThan(before - 40);

  await stepsTo(documentOf(guest).getByRole('button', { name: 'Next page' }));
  await guest.page.keyboard.press('Enter');
  await showsPage(expert, 2);
  await stepsTo(button(guest, 'Close'));
});

test('on voice glasses the words shown turn the pages of a manual, and play a video', async () => {
  await colleague.share('manual.pdf');
  await hasDocument(guest);
  await button(guest, 'Next page').click();
  await showsPage(expert, 2);
  await closeViewer(guest);

  await colleague.share('clip.webm');
  await Promise.all([hasVideo(guest), hasVideo(expert)]);
  await button(guest, 'Play').click();
  await videoIs(expert, 'playing');
  await button(guest, 'Pause').click();
  await videoIs(expert, 'paused');
});
