import { readFileSync } from 'node:fs';

import type { Route } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { makePdf } from '../kit/sampleFiles.ts';
import { startKitPage, type KitPage } from './roads/kitPage.ts';

const axe = readFileSync('node_modules/axe-core/axe.min.js', 'utf8');

let judge: KitPage;
beforeAll(async () => {
  judge = await startKitPage();
});
afterAll(() => judge?.close());

const open: KitPage['open'] = (pieces, looks) => judge.open(pieces, looks);

/** What keeps somebody out. Contrast is judged where the colours are ours to choose. */
async function findBarriers(within: string, { judgesContrast = false } = {}): Promise<string[]> {
  await judge.page.evaluate(axe);
  const { violations } = await judge.page.evaluate(
    ({ within, enabled }) => {
      const { axe } = window as unknown as { axe: typeof import('axe-core') };
      return axe.run(within, { rules: { 'color-contrast': { enabled } } });
    },
    { within, enabled: judgesContrast },
  );
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 200)}`));
}

test.each(['light', 'dark'])('every piece can be used by everybody, in the %s theme', async (theme) => {
  const errors: string[] = [];
  judge.page.on('pageerror', ({ message }) => errors.push(message));
  await open('all', `theme=${theme}`);
  expect(await findBarriers('.stage')).toEqual([]);
  expect(errors).toEqual([]);
});

test.each(['light', 'dark'])(
  'texts, buttons and tags of any colour stand out from their ground, in the %s theme',
  async (theme) => {
    for (const piece of ['Basics', 'Buttons', 'CardAndStatus', 'Tags']) {
      await open(piece, `theme=${theme}`);
      expect(await findBarriers('.stage', { judgesContrast: true })).toEqual([]);
    }
  },
);

test.each(['light', 'dark'])(
  'a muted microphone is clearly struck through, in the %s theme',
  async (theme) => {
    const page = await open('OwnIcons', `theme=${theme}`);
    const icon = page.locator('li', { hasText: 'MicOffIcon' }).locator('svg').last();
    const opacities = await icon.evaluate(async (svg) => {
      const copy = svg.cloneNode(true) as SVGElement;
      copy.style.color = getComputedStyle(svg).color;
      const picture = new Image();
      picture.src = `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(copy))}`;
      await picture.decode();
      const pen = new OffscreenCanvas(96, 96).getContext('2d')!;
      pen.drawImage(picture, 0, 0);
      // The two points lie on the bar, and in the gap beside it.
      return [48, 53].map((x) => pen.getImageData(x, 96 - x, 1, 1).data[3]);
    });
    expect(opacities).toEqual([255, 0]);
  },
);

test('on a phone with letters twice as large a search stays in the window, and the buttons of an editor break no word', async () => {
  const { page } = judge;
  const usual = page.viewportSize()!;
  await page.setViewportSize({ width: 360, height: 740 });
  onTestFinished(() => page.setViewportSize(usual));
  const enlarge = () => page.evaluate(() => void (document.documentElement.style.fontSize = '200%'));

  await open('BarsAndButtons');
  await enlarge();
  const { x, width } = (await page.getByRole('searchbox').first().boundingBox())!;
  expect(x + width).toBeLessThan(360);

  await open('FormInputs');
  await enlarge();
  const linesOf = (button: Element) => {
    const word = document.createRange();
    word.selectNodeContents(button.lastChild!);
    return word.getClientRects().length;
  };
  for (const name of ['Cancel', 'Create'])
    expect(await page.getByRole('button', { name, exact: true }).evaluate(linesOf), name).toBe(1);
});

/** Until the test ends the page is touched by fingers, and may have the size of a phone. */
async function takePhone() {
  const { page } = judge;
  const usual = page.viewportSize()!;
  const device = await page.context().newCDPSession(page);
  await device.send('Emulation.setTouchEmulationEnabled', { enabled: true });
  onTestFinished(async () => {
    await device.detach();
    await page.setViewportSize(usual);
  });
  return device;
}

/** Runs in the page: which of these parts of an open calendar, and of its answers, nobody sees without scrolling. */
function findHidden(parts: string[]) {
  return [...parts, 'PickersLayout-actionBar > button'].flatMap((name) => {
    const all = [...document.querySelectorAll(`.Mui${name}`)];
    const hidden = all.filter((part) => {
      const { x, y, width, height } = part.getBoundingClientRect();
      return !part.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    });
    return all.length ? hidden.map(({ textContent }) => textContent) : [name];
  });
}

test('on a phone a calendar shows its month, weekdays, the chosen day and time and its answers, however the phone is turned', async () => {
  const { page } = judge;
  await takePhone();
  // What the bars and the notice about cookies leave of the window.
  const low = { width: 740, height: 215 };
  const alwaysShows = async (...parts: string[]) => {
    for (const size of [low, { width: 360, height: 359 }, { width: 360, height: 740 }, low]) {
      await page.setViewportSize(size);
      await expect.poll(() => page.evaluate(findHidden, parts)).toEqual([]);
    }
  };
  await open('DateField');
  await page.getByRole('spinbutton', { name: 'Day' }).first().press('3');
  await page.keyboard.press('0');
  await page.setViewportSize(low);
  await page
    .getByRole('button', { name: /^Choose date/ })
    .first()
    .click();
  await page.getByRole('button', { name: 'OK' }).waitFor();
  await alwaysShows('PickersCalendarHeader-label', 'DayCalendar-weekDayLabel', 'PickerDay-root.Mui-selected');
  await page.getByRole('tab').last().click();
  await alwaysShows('MultiSectionDigitalClockSection-item.Mui-selected');
});

test('a dialog can be used by everybody, and returns the focus without moving the page', async () => {
  const page = await open('Dialogs');
  for (const [name, answer] of [
    ['Info', 'OK'],
    ['Agree or disagree', 'Keep it'],
    ['Confirmation', 'Close'],
  ] as const) {
    const opener = page.getByRole('button', { name, exact: true });
    await opener.press('Enter');
    await page.getByRole('dialog').waitFor();
    expect(await findBarriers('.dialog-window')).toEqual([]);
    await page.evaluate(() => {
      document.body.style.minHeight = '300vh';
      scrollTo(0, innerHeight);
    });
    await page.getByRole('button', { name: answer, exact: true }).press('Enter');
    await page.getByRole('dialog').waitFor({ state: 'detached' });
    expect(await opener.evaluate((element) => element === document.activeElement)).toBe(true);
    expect(await page.evaluate(() => scrollY === innerHeight)).toBe(true);
  }
});

test('a snackbar stands at the bottom, unless it is told otherwise', async () => {
  const page = await open('Notices');
  const middle = page.viewportSize()!.height / 2;
  const heightOf = async (hasText: string) =>
    (await page.getByRole('alert').filter({ hasText }).boundingBox())!.y;

  await page.getByRole('button', { name: 'Snackbar', exact: true }).click();
  expect(await heightOf('saved')).toBeGreaterThan(middle);
  await page.getByRole('button', { name: 'Snackbar at the top' }).click();
  expect(await heightOf('viewing')).toBeLessThan(middle);
});

test('the two keys of glasses stay inside a dialog, then go on behind it', async () => {
  const page = await open('Dialogs', 'vuzix');
  const focused = () => page.locator(':focus').textContent();

  await expect.poll(focused).toBe('Info');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await expect.poll(focused).toBe('Assign');
  await page.keyboard.press('ArrowRight');
  expect(await page.locator(':focus').getAttribute('aria-label')).toBe('Close');
  await page.keyboard.press('Enter');
  await expect.poll(focused).toBe('Confirmation');
  await page.keyboard.press('ArrowRight');
  expect(await focused()).toBe('Form');
});

test('a number takes the digits of any script, and the wheel turned above it scrolls on', async () => {
  const page = await open('FormInputs');
  const field = page.getByRole('spinbutton', { name: 'Pressure' });
  await field.click();
  for (const digit of '۲٦0') await page.keyboard.insertText(digit);
  expect(await field.inputValue()).toBe('260');
  await page.mouse.wheel(0, 200);
  await expect.poll(() => page.evaluate(() => window.scrollY)).toBeGreaterThan(0);
  expect(await field.inputValue()).toBe('260');
});

test('on a phone a finger scrolls past a slider without setting it, and past a long list', async () => {
  const { page } = judge;
  const device = await takePhone();
  await page.setViewportSize({ width: 360, height: 740 });
  await open('FormInputs');
  expect((await page.locator('.multi-select-list').boundingBox())!.height).toBeLessThan(0.65 * 740);

  const slider = page.getByRole('slider', { name: 'Pass rate' });
  const { x, y, width, height } = (await page.locator('.MuiSlider-root').boundingBox())!;
  const touch = (...touchPoints: { x: number; y: number }[]) =>
    device.send('Input.dispatchTouchEvent', {
      type: touchPoints.length ? 'touchStart' : 'touchEnd',
      touchPoints,
    });
  await touch({ x: x + 0.3 * width, y: y + height / 2 });
  await touch();
  expect(await slider.inputValue()).toBe('70');
});

test('half a date is a fault once one leaves it, until it is whole or gone', async () => {
  const page = await open('DateField');
  const field = page.getByRole('group', { name: 'Start date' });
  const fault = page.getByText('The date is not complete.');
  const year = field.getByRole('spinbutton').last();
  await field.getByRole('spinbutton').first().click();
  await page.keyboard.type('0430');
  expect(await fault.count()).toBe(0);
  await page.keyboard.press('Tab');
  await fault.waitFor();
  await year.click();
  await page.keyboard.type('2027');
  await fault.waitFor({ state: 'detached' });

  await page.keyboard.press('Delete');
  await page.keyboard.press('Tab');
  await fault.waitFor();
  await year.click();
  await page.keyboard.press('ControlOrMeta+A');
  await page.keyboard.press('Delete');
  await page.keyboard.press('Tab');
  await fault.waitFor({ state: 'detached' });
});

test('the keys of glasses choose a day and a time, and the last choice closes the calendar', async () => {
  const usual = judge.page.viewportSize()!;
  onTestFinished(() => judge.page.setViewportSize(usual));
  await judge.page.setViewportSize({ width: 640, height: 360 });
  const page = await open('DateField', 'vuzix');
  const field = page.getByRole('button', { name: /^Choose date/ }).first();
  await field.press('Enter');
  const isAt = (choice: string) =>
    expect.poll(() => page.locator('.date-field-popup :focus').textContent()).toBe(choice);
  await isAt('5');
  await page.keyboard.press('ArrowRight');
  for (const choice of ['6', '02', '30', 'PM']) {
    await isAt(choice);
    await page.keyboard.press('Enter');
  }
  await page.locator('.date-field-popup').waitFor({ state: 'detached' });
  expect(await field.getAttribute('aria-label')).toContain('Apr 6, 2026');
});

test('the keys of glasses embed a document and choose its pages', async () => {
  const page = await open('FileUploaders', 'vuzix');
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  const buffer = Buffer.from(await makePdf(12).arrayBuffer());
  await page
    .locator('.file-dropzone input')
    .setInputFiles({ name: 'Manual.pdf', mimeType: 'application/pdf', buffer });
  await page.getByRole('button', { name: 'File options' }).press('Enter');
  await page.getByRole('checkbox').press('Enter');
  const dialog = page.getByRole('dialog');
  await dialog.getByText('Pages 1 to 12').waitFor();
  await press('ArrowRight', 'Enter', 'ArrowRight', 'Enter');
  await dialog.getByText('Pages 2 to 12').waitFor();
  await press('ArrowLeft');
  expect(await page.locator(':focus').getAttribute('type')).toBe('checkbox');
});

test('the keys of glasses turn the pages of a document that opens at 65 %', async () => {
  const { page } = judge;
  const usual = page.viewportSize()!;
  await page.setViewportSize({ width: 640, height: 360 });
  onTestFinished(() => page.setViewportSize(usual));
  await open('MediaViewer', 'vuzix');
  await page.getByRole('button', { name: 'Manual.pdf' }).press('Enter');
  const bar = page.locator('.pdf-glasses-bar');
  await expect.poll(() => bar.textContent()).toContain('1 / 100');
  await bar.getByRole('button', { name: 'Next page' }).press('Enter');
  await expect.poll(() => bar.textContent()).toContain('2 / 100');
  expect(await bar.textContent()).toContain('65%');
});

test('a document scrolls sideways once it is zoomed, is saved by its name, and closes by a click beside it', async () => {
  const page = await open('MediaViewer');
  const pdf = page.frameLocator('#pdf-viewer-iframe');
  const area = pdf.locator('#scrollArea');
  await page.getByRole('button', { name: 'Manual.pdf' }).click();
  await pdf.getByText('Page 1', { exact: true }).waitFor();
  await pdf.getByRole('button', { name: 'Zoom in' }).click({ clickCount: 3, delay: 20 });
  const before = await area.evaluate(({ scrollLeft }) => scrollLeft);
  await page.keyboard.press('ArrowRight');
  await expect.poll(() => area.evaluate(({ scrollLeft }) => scrollLeft)).toBeGreaterThan(before);

  const saving = page.waitForEvent('download');
  await pdf.getByRole('button', { name: 'Download' }).click();
  expect((await saving).suggestedFilename()).toBe('Manual.pdf');

  await page.mouse.click(60, 200);
  await page.getByRole('button', { name: 'Locked.pdf' }).click();
  expect(await pdf.getByRole('alert').textContent()).toContain('password');
});

test('a text keeps all that it held when somebody edits it', async () => {
  const page = await open('RichTextEditor');
  const shown = page.locator('.stored-html').last();
  await shown.locator('table').waitFor();
  const before = await shown.innerHTML();
  await page.getByRole('textbox').first().press('Control+End');
  await page.keyboard.type('!');
  await expect.poll(() => shown.innerHTML()).toContain('!');
  await page.keyboard.press('Backspace');
  await expect.poll(() => shown.innerHTML()).toBe(before);
});

test('a large photo is shrunk while somebody types, and refused where no pictures belong', async () => {
  const page = await open('RichTextEditor');
  const [withPictures, without] = await page.getByRole('textbox', { name: /^Description/ }).all();

  const paste = (area: Element) =>
    new Promise<void>((done) => {
      const canvas = document.createElement('canvas');
      canvas.width = 4000;
      canvas.height = 3000;
      canvas.getContext('2d')!.fillRect(0, 0, 2000, 3000);
      canvas.toBlob((photo) => {
        const clipboardData = new DataTransfer();
        clipboardData.items.add(new File([photo!], 'photo.jpg', { type: 'image/jpeg' }));
        area.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
        done();
      }, 'image/jpeg');
    });

  await withPictures!.press('Control+End');
  await withPictures!.evaluate(paste);
  await page.keyboard.type('typed meanwhile');
  const photo = withPictures!.locator('img');
  await photo.waitFor();
  expect(await photo.evaluate(({ naturalWidth }: HTMLImageElement) => naturalWidth)).toBe(480);
  expect(await withPictures!.textContent()).toContain('typed meanwhile');

  await without!.click();
  await without!.evaluate(paste);
  await page.getByText('This file type is not supported').waitFor();
  expect(await without!.locator('img').count()).toBe(0);
});

test('a text from a word processor keeps its lists, and says that its picture is missing', async () => {
  const page = await open('RichTextEditor');
  const area = page.getByRole('textbox', { name: /^Description/ }).first();
  await page.getByRole('textbox', { name: 'HTML' }).fill('');
  await area.evaluate((area) => {
    const item = (words: string, level = 1) =>
      `<p style="mso-list:l0 level${level} lfo1"><span style="mso-list:Ignore">1.</span>${words}</p>`;
    const clipboardData = new DataTransfer();
    clipboardData.setData(
      'text/html',
      `<html xmlns:w="urn:schemas-microsoft-com:office:word">
        <head><style>@list l0:level2 {mso-level-number-format:bullet;}</style></head>
        <body>${item('Drain')}${item('Oil', 2)}<p><img src="file:///C:/image001.png"></p></body>
      </html>`,
    );
    area.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  });
  await page.getByText('A picture is missing.').waitFor();
  const items = await area
    .locator('li')
    .evaluateAll((all) => all.map((one) => [one.textContent, one.dataset.list]));
  expect(items).toEqual([
    ['Drain', 'ordered'],
    ['Oil', 'bullet'],
  ]);
});

test('a pasted text whose picture comes late replaces only what was selected, and leaves the caret to its owner', async () => {
  const page = await open('RichTextEditor');
  const [first, second] = await page.getByRole('textbox', { name: /^Description/ }).all();
  const asked: Route[] = [];
  await page.route('https://pictures.example/', (route) => void asked.push(route));
  const sendPicture = async () => {
    await expect.poll(() => asked.length).toBe(1);
    const headers = { 'access-control-allow-origin': '*' };
    await asked.pop()!.fulfill({ path: 'public/assets/icons/icon-192.png', headers });
  };

  const paste = (area: Element) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData(
      'text/html',
      '<p>(pasted <img src="https://pictures.example/" alt="Gauge" width="9">)</p>',
    );
    area.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  };
  await page.getByRole('textbox', { name: 'HTML' }).fill('<p>Old words</p>');
  await first!.press('Control+Home');
  for (const _ of 'Old') await page.keyboard.press('Shift+ArrowRight');
  await first!.evaluate(paste);
  await page.keyboard.type('New');
  await second!.click();
  await page.keyboard.type('fo');
  await sendPicture();
  const picture = first!.getByRole('img', { name: 'Gauge' });
  await picture.waitFor();
  expect(await picture.getAttribute('width')).toBeNull();
  await page.keyboard.type('ur');
  expect(await first!.textContent()).toBe('(pasted )New words');
  expect(await second!.textContent()).toBe('four');

  await first!.press('Control+End');
  await first!.evaluate(paste);
  await page.keyboard.type('!');
  expect(await first!.textContent()).toBe('(pasted )New words(pasted )!');
  const bold = page.getByRole('button', { name: 'Bold' }).first();
  await bold.focus();
  await sendPicture();
  await first!.locator('img').nth(1).waitFor();
  expect(await bold.evaluate((button) => button === document.activeElement)).toBe(true);
});
