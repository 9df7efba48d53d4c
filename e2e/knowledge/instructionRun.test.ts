import { readFile } from 'node:fs/promises';

import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { restOf, signIn as tokenOf, uploadFile } from '../../platform/testing.ts';
import type { InstructionStep } from '../../src/protocol/instructions.ts';
import { appAddress, ownPages } from '../hosts/ownPages.ts';
import { speech } from '../hosts/speech.ts';
import { inspect } from '../roads/inspect.ts';
import { focusedName, stepTo } from '../roads/keyRoads.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs, hangUpButton, returnFromSignOn, ringAndAccept } from '../roads/roads.ts';
import {
  buttonOf,
  cardOf,
  chooseOnCard,
  downloaded,
  openRun,
  press,
  screenOf,
  sees,
  showsPdfPage,
} from '../roads/runRoads.ts';
import { letGoBelow, sortByFinger, sortByKeys } from '../roads/sortRoads.ts';

const FILTER = 'Change the hydraulic filter';
const GEARBOX = 'Inspect the gearbox';
const CURTAIN = 'Test the light curtain';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

async function come(name: string, equipment: Parameters<typeof person>[1] = {}) {
  const somebody = await person(platform.address, { standIns: speech, ...equipment });
  onTestFinished(somebody.leave);
  if (equipment.model) {
    await returnFromSignOn(somebody, platform.address, await tokenOf(platform, name));
    await somebody.page.getByRole('button', { name: 'Contacts' }).first().waitFor();
  } else await arriveAs(somebody, name);
  return somebody;
}

/** The expert saves other steps. */
async function rewrite(
  server: LocalPlatform,
  name: string,
  change: (steps: InstructionStep[]) => InstructionStep[],
) {
  const rest = restOf(server, await tokenOf(server, 'expert'));
  const { _id: id } = (await rest('GET /api/instructions/')).find(({ title }) => title.en === name)!;
  const instruction = await rest('POST /api/instructions/:id/edit/', { id });
  const steps = change(instruction.steps);
  await rest('POST /api/instructions/:id', {
    id,
    body: { instruction: { finalized: true, ...instruction, steps } },
  });
}

/** Checks the page, and that the end of the view can be scrolled clear of the bar. */
async function looksRight(somebody: Person, what: string) {
  await inspect(screenOf(somebody), what);
  const covered = await screenOf(somebody).evaluate(() => {
    const { scrollY } = window;
    window.scrollTo(0, document.body.scrollHeight);
    const [sheet, bar] = ['.run-sheet', '.floating-action-bar'].map((part) =>
      document.querySelector(part)!.getBoundingClientRect(),
    );
    window.scrollTo(0, scrollY);
    return sheet!.bottom - bar!.top;
  });
  expect(covered, what).toBeLessThan(1);
}

/** Runs in the page: whether the middle of it is in sight. */
function isUncovered(element: Element) {
  const { x, y, width, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}

const ticksOf = ({ widgets }: Person) =>
  widgets
    .getByRole('checkbox')
    .evaluateAll((boxes: HTMLInputElement[]) => boxes.map(({ checked }) => checked));

test('at each machine an instruction begins with its first step, however the last run was left', async () => {
  const technician = await come('technician', { width: 360, height: 740 });
  const { page, widgets } = technician;
  const hasLocked = () => widgets.getByRole('checkbox').isChecked();
  const startAgain = async () => {
    await cardOf(technician, FILTER).getByRole('button', { name: 'Start' }).click();
    await sees(technician, FILTER);
    await press(technician, 'Start');
    await sees(technician, 'Switch off and lock');
    expect(await hasLocked()).toBe(false);
    await widgets.getByRole('checkbox').check();
    // With gloves, the second tap comes by itself.
    await buttonOf(technician, 'Next').dblclick();
    await sees(technician, 'Release the pressure');
  };
  await technician.visit('/instructions');
  await startAgain();
  // A look elsewhere, and a reload, interrupt it.
  await page.getByRole('button', { name: 'Contacts' }).first().click();
  await page.waitForURL('**/contacts');
  await page.goBack();
  await sees(technician, 'Release the pressure');
  await page.reload();
  await sees(technician, 'Release the pressure');

  await page.goBack();
  await startAgain();
  await page.getByRole('button', { name: 'Start page' }).first().click();
  await page.waitForURL(`${platform.address}/`);
  const chooseFromMenu = async () => {
    await page.getByRole('button', { name: 'Menu' }).click();
    await page.getByRole('dialog', { name: 'Menu' }).getByRole('button', { name: 'Instructions' }).click();
  };
  await chooseFromMenu();
  await startAgain();
  await press(technician, 'Cancel', 'Yes');
  await sees(technician, 'Checklist');
  await chooseFromMenu();
  await startAgain();
  await chooseFromMenu();
  await cardOf(technician, FILTER).getByRole('button', { name: 'Start' }).click();
  await buttonOf(technician, 'Continue (Step 2)').waitFor();
  await looksRight(technician, 'a start page with the run that was left');
  await press(technician, 'Continue (Step 2)');
  await sees(technician, 'Release the pressure');
  await press(technician, 'Back');
  expect(await hasLocked()).toBe(true);
});

test('a warning that the expert adds during a call is read before the next step', async () => {
  const [technician, expert] = await Promise.all([
    come('technician', { width: 360, height: 740 }),
    come('expert'),
  ]);
  const { widgets } = technician;
  const isLocked = () => widgets.getByRole('checkbox').isChecked();
  const news = widgets.getByText('This instruction was changed meanwhile.');
  await openRun(technician, FILTER);
  await press(technician, 'Start');
  await widgets.getByRole('checkbox').check();
  await press(technician, 'Next', 'Next');
  await sees(technician, 'Replace the element');

  // A word in another step is nobody's concern.
  await expert.visit('/instructions');
  await chooseOnCard(expert, FILTER, 'Edit');
  await press(expert, 'Expand: Step 4');
  await expert.widgets.getByRole('textbox', { name: 'Step title' }).fill('Read the torques, twice');
  // It is a lesson, too.
  await press(expert, 'Update', 'Yes');
  await cardOf(expert, FILTER).waitFor();
  await technician.page.reload();
  await sees(technician, 'Replace the element');
  expect(await news.count()).toBe(0);

  await ringAndAccept(technician, expert, ['Tara Technician', 'Erik Expert']);
  await rewrite(platform, FILTER, ([first, ...others]) => {
    const content = { ...first!.content, en: '<p>DANGER: the flywheel runs on for 3 minutes.</p>' };
    return [{ ...first!, content }, ...others];
  });
  await hangUpButton(technician).click();
  await hangUpButton(technician).waitFor({ state: 'detached' });
  await openRun(technician, FILTER);
  await press(technician, 'Continue (Step 1)');
  await widgets.getByText('DANGER: the flywheel runs on for 3 minutes.').waitFor();
  await news.waitFor();
  expect([await isLocked(), await buttonOf(technician, 'Next').isDisabled()]).toEqual([false, true]);
  await looksRight(technician, 'a step that was changed');
  await widgets.getByRole('checkbox').check();
  await press(technician, 'Next');
  await sees(technician, 'Replace the element');
  expect(await news.count()).toBe(0);
});

test('an instruction that was exported, deleted and imported again is run in German by voice alone', async () => {
  const expert = await come('expert');
  const { page, widgets } = expert;
  const scripts: string[] = [];
  page.on('request', (request) => scripts.push(request.url()));
  await expert.visit('/instructions');
  const archive = await downloaded(expert, () => chooseOnCard(expert, FILTER, 'Export'));
  expect(archive.name).toBe(`${FILTER}.zip`);
  await inspect(screenOf(expert), 'the list');
  await chooseOnCard(expert, FILTER, 'Delete');
  await widgets.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await cardOf(expert, FILTER).waitFor({ state: 'detached' });

  await buttonOf(expert, 'Add content: Import instructions').click();
  const upload = (buffer: Buffer) =>
    widgets.locator('input[type=file]').setInputFiles({ ...archive, buffer, mimeType: 'application/zip' });
  await upload(archive.buffer.subarray(0, 100));
  await sees(expert, 'The instruction could not be imported.');
  await press(expert, 'OK');
  await sees(expert, 'Import instructions');
  await inspect(screenOf(expert), 'the import');
  await upload(archive.buffer);
  await widgets.getByText(`The instruction "${FILTER}" is now displayed`).waitFor();
  await press(expert, 'OK', 'Cancel');

  await chooseOnCard(expert, FILTER, 'Reference');
  await widgets.getByRole('button', { name: 'Power unit HP 180' }).click();
  await widgets.getByRole('checkbox').first().check();
  await inspect(screenOf(expert), 'the links to products');
  await press(expert, 'Assign');
  await widgets.getByRole('dialog').waitFor({ state: 'hidden' });
  await cardOf(expert, FILTER).getByRole('button', { name: 'Start' }).click();

  const screen = screenOf(expert);
  const say = async (...phrases: string[]) => {
    for (const words of phrases) {
      await screen.waitForFunction(() => window.hear);
      await screen.evaluate(async (said) => {
        window.hear?.(said);
        await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
      }, words);
    }
  };
  const reading = () => screen.evaluate(() => window.standInSynthesis.state());
  const isLoaded = (image: HTMLImageElement) => image.decode();
  await sees(expert, FILTER);
  await widgets.locator('.run-picture img').evaluate(isLoaded);
  await press(expert, 'Voice commands');
  await inspect(screen, 'the voice help');
  await say('Close', 'Open selection', 'German', 'Start', 'Next');
  await sees(expert, 'Abschalten und sichern');
  await screen.evaluate(() => window.standInSynthesis.listVoices([{ name: 'Anna', lang: 'de-DE' }]));
  await say('Play');
  expect(await screen.evaluate(() => window.standInSynthesis.spoken)).toEqual([
    { text: expect.stringMatching(/^Hauptschalter auf 0 stellen/), lang: 'de-DE', voice: 'Anna' },
  ]);
  await say('Accept', 'Next');
  await sees(expert, 'Druck ablassen');
  expect(await reading()).toBe('silent');
  await looksRight(expert, 'a step with a file that opens by voice');

  await say('Open video 1');
  await screen.waitForFunction(
    () => document.querySelector<HTMLVideoElement>('.media-viewer video')?.currentTime,
  );
  await say('Next', 'Close', 'Play');
  await expect.poll(reading).toBe('speaking');
  await say('Next');
  await sees(expert, 'Element tauschen');
  await widgets.locator('.run-picture img').evaluate(isLoaded);
  expect(scripts.filter((address) => /pdf\.worker|RichText/.test(address))).toEqual([]);

  await page.route('**/api/files/get/*', (route) => route.fulfill({ status: 404 }), { times: 1 });
  await say('Next');
  await widgets.getByText('The file could not be loaded.').waitFor();
  await press(expert, 'Try again');
  await showsPdfPage(expert);
  const pageArea = widgets.locator('.inline-pdf-area');
  const cutOff = () => pageArea.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth);
  await page.setViewportSize({ width: 360, height: 740 });
  await expect.poll(cutOff).toBe(0);
  await page.setViewportSize({ width: 1280, height: 800 });
  await looksRight(expert, 'a step with pages');
  const seenFrom = await screen.evaluate(() => window.scrollY);
  await say('Scroll Down');
  await screen.waitForFunction((top) => window.scrollY === top + 200, seenFrom);
  await say(...Array.from({ length: 8 }, () => 'Scroll Down'));
  await expect.poll(() => pageArea.evaluate((area) => area.scrollTop)).toBeGreaterThan(0);
  await say('Next page', 'Next page');
  await widgets.getByText('2 / 2').waitFor();
  expect(await buttonOf(expert, 'Next page').isDisabled()).toBe(true);
  await press(expert, 'Previous page');
  await widgets.getByText('1 / 2').waitFor();

  await press(expert, 'Fullscreen mode');
  await page.getByRole('banner').waitFor({ state: 'hidden' });
  await screen.waitForFunction(() => document.fullscreenElement);
  await screen.evaluate(() => document.exitFullscreen());
  await page.getByRole('banner').waitFor();

  await say('Next', 'Finish the instruction');
  await sees(expert, 'Checklist');
  expect(await ticksOf(expert)).toEqual([true, true, true, true, true]);
  await say('Finalize');
  await cardOf(expert, FILTER).waitFor();
  expect(await screen.evaluate(() => 'hear' in window)).toBe(false);

  // Somebody who chooses another language on the way is understood in it.
  await cardOf(expert, FILTER).getByRole('button', { name: 'Start' }).click();
  await say('Start');
  const change = restOf(platform, await tokenOf(platform, 'expert'));
  await change('PUT /api/users/me', { body: { name: 'Erik Expert', language: 'de' } });
  await buttonOf(expert, 'Weiter').waitFor();
  await screen.waitForFunction(() => window.hear?.language === 'de-DE');
  await say('Bestätigen', 'Weiter');
  await sees(expert, 'Release the pressure');
});

test('on a phone in the dark, questions are answered by finger and by keys', async () => {
  const technician = await come('technician', { width: 360, height: 740, host: 'android' });
  const { page, widgets } = technician;
  await page.addInitScript(() => localStorage.setItem('ngStorage-theme', '"dark"'));
  await page.reload();
  await openRun(technician, GEARBOX);
  await looksRight(technician, 'the start page');
  // Between here and the machine the signal goes.
  await page.context().setOffline(true);
  await press(technician, 'Start');
  await widgets.getByText(/^Stop the drive and wait/).waitFor();
  await page.context().setOffline(false);
  await press(technician, 'Next', 'At the upper edge');
  expect(await buttonOf(technician, 'Next').isDisabled()).toBe(true);
  await press(technician, 'Confirm selection', 'Next');
  await press(technician, 'Milky oil', 'A housing that is warm to the touch');
  await page.setViewportSize({ width: 360, height: 500 });
  await buttonOf(technician, 'Confirm selection').click();
  await buttonOf(technician, 'Milky oil Correct').waitFor();
  expect(await screenOf(technician).evaluate(() => window.scrollY)).toBeGreaterThan(0);
  await page.setViewportSize({ width: 360, height: 740 });
  await buttonOf(technician, 'A housing that is warm to the touch Wrong').waitFor();
  await looksRight(technician, 'a question with its marks');
  await press(technician, 'Next');

  const answers = widgets.locator('.run-answer-words > span');
  await sees(technician, 'Topping up');
  await looksRight(technician, 'answers to put in order');
  const inOrder = await answers.allTextContents();
  await letGoBelow(technician, buttonOf(technician, inOrder[0]!), widgets.locator('.sortable-list'));
  const [first, second, third, fourth] = [...inOrder.slice(1), inOrder[0]];
  await expect.poll(() => answers.allTextContents()).toEqual([first, second, third, fourth]);
  await sortByKeys(technician, buttonOf(technician, first!));
  await expect.poll(() => answers.allTextContents()).toEqual([second, first, third, fourth]);
  await sortByFinger(technician, buttonOf(technician, first!), buttonOf(technician, third!));
  await expect.poll(() => answers.allTextContents()).toEqual([second, third, first, fourth]);

  await press(technician, 'Confirm selection', 'Finish the instruction');
  await looksRight(technician, 'the checklist');
  expect(await buttonOf(technician, 'Export Checklist').count()).toBe(0);
  await press(technician, 'Finalize');
  await cardOf(technician, GEARBOX).waitFor();
  await inspect(screenOf(technician), 'the list');
});

test('on glasses with two keys, an instruction with questions has no dead end', async () => {
  const glasses = await come('technician', { width: 640, height: 360, model: 'M400' });
  const { page } = glasses;
  const choose = async (...names: string[]) => {
    for (const name of names) {
      await buttonOf(glasses, name).waitFor();
      await stepTo(glasses, name);
      await hasSettled();
      await page.keyboard.press('Enter');
    }
  };
  const hasSettled = () => glasses.widgets.locator('.is-settling').waitFor({ state: 'detached' });
  await glasses.visit('/instructions');
  await cardOf(glasses, GEARBOX).waitFor();
  // What is written "Start2" is said "Start 2".
  await inspect(screenOf(glasses), 'the list', /^label-content-name-mismatch: .*"Start \d"/);
  await choose('Start 2');
  await sees(glasses, GEARBOX);
  await expect.poll(() => page.evaluate(focusedName)).toBe('Start');
  await hasSettled();
  // The second press is none for the button that has the focus next.
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await expect.poll(() => page.evaluate(focusedName)).toBe('Back');
  await choose(
    'Next',
    'In the middle',
    'Confirm selection',
    'Next',
    'Milky oil',
    'Confirm selection',
    'Next',
  );
  await choose('Move up 2');
  await looksRight(glasses, 'answers to put in order');
  await choose('Confirm selection', 'Finish the instruction');
  await sees(glasses, 'Checklist');
  expect(await ticksOf(glasses)).toEqual([true, true, true, true]);
  await choose('Finalize');
  // A second press doesn't start what comes first in the list.
  await page.keyboard.press('Enter');

  // Without a pointer she can't scroll back to a reason that has left the screen.
  await choose('Start 1', 'Start', 'Next');
  await sees(glasses, 'Move the test rod');
  const askToConfirmFirst = (confirmation: boolean) =>
    rewrite(platform, CURTAIN, ([first, ...others]) => [{ ...first!, confirmation }, ...others]);
  await askToConfirmFirst(true);
  await page.reload();
  const news = glasses.widgets.getByText('This instruction was changed meanwhile.');
  await news.waitFor();
  await hasSettled();
  expect(await news.evaluate(isUncovered)).toBe(true);
  await askToConfirmFirst(false);
});

test('with two keys, glasses show every line of a long text before they go on', async () => {
  const lines = Array.from({ length: 30 }, (_, line) => `The flywheel runs on, part ${line + 1}.`);
  const text = { en: lines.map((line) => `<p>${line}</p>`).join('') };
  const warning = {
    id: 'flywheel',
    title: { en: 'Flywheel' },
    type: 'Warning' as const,
    confirmation: true,
    content: text,
    multiplechoice: null,
    files: [],
    inlineFile: '',
    inlineFilePageRange: [],
  };
  const rest = restOf(platform, await tokenOf(platform, 'expert'));
  const description = { en: lines.join('\n') };
  const common = { avatar: [], title: { en: 'Press' }, description, sharedWithUsers: ['technician'] };
  const published = { voiceControl: false, locales: ['en'], localesInEdit: [], finalized: true };
  const instruction = { ...common, ...published, steps: [warning], sharedWithTeams: [] };
  await rest('POST /api/instructions/', { body: { instruction } });
  const links = { files: [], instructions: [], models: [], linkButtons: [] };
  const sections = [{ id: 'safety', name: { en: 'Safety' }, description: text, ...links }];
  const texts = { name: { en: 'Old press' }, description: {}, detailedDescription: text };
  await rest('POST /api/product', {
    body: { product: { avatar: null, ...texts, sections, categories: ['automation'] } },
  });

  const glasses = await come('technician', { width: 640, height: 360, model: 'M400' });
  const { page } = glasses;
  /** The lines that are in sight, from here to the next control with that name. */
  async function readTo(name: string) {
    const seen = new Set<string>();
    const look = (sought: string[]) => {
      const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
      const found: string[] = [];
      for (let node = texts.nextNode() as Text | null; node; node = texts.nextNode() as Text | null) {
        const { data, parentElement } = node;
        for (const line of sought.filter((one) => data.includes(one))) {
          const range = new Range();
          range.setStart(node, data.indexOf(line));
          range.setEnd(node, data.indexOf(line) + line.length);
          const { x, y, height } = range.getBoundingClientRect();
          const isSeen = (at: number) => parentElement!.contains(document.elementFromPoint(x + 9, at));
          if (isSeen(y + 3) && isSeen(y + height - 3)) found.push(line);
        }
      }
      return found;
    };
    do {
      await page.keyboard.press('ArrowRight');
      for (const line of await screenOf(glasses).evaluate(look, lines)) seen.add(line);
    } while ((await page.evaluate(focusedName)) !== name);
    return lines.filter((line) => !seen.has(line));
  }
  await openRun(glasses, 'Press');
  await glasses.widgets.locator('.is-settling').waitFor({ state: 'detached' });
  expect(await readTo('Open selection')).toEqual([]);
  await press(glasses, 'Start');
  await sees(glasses, 'Flywheel');
  await stepTo(glasses, 'Back');
  expect(await readTo('input')).toEqual([]);

  await glasses.visit('/products');
  await press(glasses, 'Automation', 'Old press');
  await glasses.widgets.getByText(lines[0]!).first().waitFor();
  await stepTo(glasses, 'Close');
  expect(await readTo('1. Safetyexpand_more')).toEqual([]);
  await page.keyboard.press('Enter');
  await glasses.widgets.getByText(lines[0]!).nth(1).waitFor();
  expect(await readTo('Close')).toEqual([]);
});

test('glasses that are told what to press find the words on screen', async () => {
  const glasses = await come('technician', { width: 854, height: 480, model: 'T21G' });
  const { widgets } = glasses;
  await openRun(glasses, CURTAIN);
  await widgets.getByText('Open selection').waitFor();
  await looksRight(glasses, 'the start page');
  await widgets.getByText('Open image').click();
  await press(glasses, 'Close');
  await buttonOf(glasses, 'Scroll Down').dispatchEvent('click');
  await screenOf(glasses).waitForFunction(() => window.scrollY > 0);
  await press(glasses, 'Start');
  await widgets.getByText('Play', { exact: true }).click();
  await widgets.getByText('Pause', { exact: true }).waitFor();
  await looksRight(glasses, 'a step');
  await widgets.getByText('Next', { exact: true }).click();
  await press(glasses, 'Cancel');
  await inspect(screenOf(glasses), 'the exit warning');
  await press(glasses, 'Yes');
  await sees(glasses, 'Checklist');
  expect(await ticksOf(glasses)).toEqual([true, true, false]);
  await press(glasses, 'Finalize');
  await cardOf(glasses, GEARBOX).waitFor();

  await openRun(glasses, GEARBOX);
  await widgets.getByText('Fullscreen mode').waitFor();
  await press(glasses, 'Start', 'Next');
  await sees(glasses, 'Oil level');
  /** Presses a button as a voice does. Unlike a press of this browser's, that doesn't scroll the button into view. */
  const say = async (name: string) => {
    await expect.poll(() => buttonOf(glasses, name).evaluate(isUncovered)).toBe(true);
    await buttonOf(glasses, name).dispatchEvent('click');
  };
  await buttonOf(glasses, 'In the middle').dispatchEvent('click');
  await say('Confirm selection');
  await say('Next');
  await sees(glasses, 'Signs of wear');
});

test('in a phone app with pages of its own a manual opens, turns its pages, and is not handed out', async () => {
  // The first story has replaced the instruction.
  const server = await startPlatform();
  onTestFinished(() => server.close());
  await rewrite(server, FILTER, ([first, ...others]) => [
    { ...first!, files: others.flatMap(({ files }) => files) },
    ...others,
  ]);

  const technician = await person(appAddress(server.address), {
    host: 'android',
    width: 360,
    height: 740,
    standIns: [ownPages(server.address)],
  });
  onTestFinished(technician.leave);
  await arriveAs(technician, 'technician');
  await openRun(technician, FILTER);
  await press(technician, 'Start');
  await press(technician, 'Open document 1 service-manual.pdf');
  const manual = technician.widgets.frameLocator('#pdf-viewer-iframe');
  await manual.getByText('Return filter: page 2').waitFor();
  const page = manual.getByRole('textbox', { name: 'Go to page' });
  await page.fill('3');
  await page.press('Enter');
  await manual.getByText('Filter bowl: 40 Nm').waitFor();
  await manual.getByRole('button', { name: 'Download' }).click();
  await technician.widgets.getByText('Unfortunately, this function is not available to you.').waitFor();
  expect(await technician.page.evaluate(() => window.standIns.files.size)).toBe(0);
});

test('by keys alone somebody reads one manual, the next, the first again, and closes it', async () => {
  const token = await tokenOf(platform, 'expert');
  const manual = new File([await readFile('e2e/files/manual.pdf')], 'manual.pdf', {
    type: 'application/pdf',
  });
  const ids = await Promise.all([1, 2].map(() => uploadFile(platform, token, manual, 'instructionId')));
  const files = ids.map((id) => ({ id, fileType: 'application', name: 'manual.pdf' }));
  await rewrite(platform, GEARBOX, ([first, ...others]) => [{ ...first!, files }, ...others]);

  const technician = await come('technician');
  const { page, widgets } = technician;
  const reads = async (place: string) => {
    await widgets.getByRole('dialog', { name: `manual.pdf ${place}` }).waitFor();
    await widgets.frameLocator('#pdf-viewer-iframe').getByText('Step 1', { exact: true }).waitFor();
  };
  await openRun(technician, GEARBOX);
  await press(technician, 'Start', 'Open document 1 manual.pdf');
  await reads('1 / 2');
  await page.keyboard.press('ArrowRight');
  await reads('2 / 2');
  await page.keyboard.press('ArrowLeft');
  await reads('1 / 2');
  await page.keyboard.press('Escape');
  await widgets.getByRole('dialog').waitFor({ state: 'detached' });
});
