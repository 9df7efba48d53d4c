import { readFileSync } from 'node:fs';

import { build, preview, type PreviewServer } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { type LocalPlatform, startPlatform } from './localPlatform.ts';
import { person, type Person } from './person.ts';

const axe = readFileSync('node_modules/axe-core/axe.min.js', 'utf8');

let platform: LocalPlatform;
let kit: PreviewServer;
let judge: Person;
beforeAll(async () => {
  platform = await startPlatform();
  process.env.PLATFORM = platform.address;
  const config = { configFile: 'kit/vite.config.ts', logLevel: 'error' } as const;
  await build(config);
  kit = await preview(config);
  judge = await person(kit.resolvedUrls!.local[0]!);
});
afterAll(async () => {
  await judge?.leave();
  await kit?.close();
  await platform?.close();
});

async function open(pieces: string, looks = 'theme=light') {
  const { page } = judge;
  await page.goto(`/kit/index.html?piece=${pieces}&${looks}`);
  // Each section shows its name until its piece has been loaded.
  const isDrawn = () => {
    const sections = [...document.querySelectorAll('.stage > section')];
    return sections.length > 0 && sections.every(({ children }) => children.length > 1);
  };
  await page.waitForFunction(isDrawn, undefined, { timeout: 60_000 });
  return page;
}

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
  'texts and buttons stand out from their ground, in the %s theme',
  async (theme) => {
    for (const piece of ['Basics', 'Buttons', 'CardAndStatus']) {
      await open(piece, `theme=${theme}`);
      expect(await findBarriers('.stage', { judgesContrast: true })).toEqual([]);
    }
  },
);

test('a dialog can be used by everybody and returns the focus', async () => {
  const page = await open('Dialogs');
  for (const [name, answer] of [
    ['Info', 'OK'],
    ['Agree or disagree', 'Keep it'],
    ['Confirmation', 'Close'],
  ] as const) {
    const opener = page.getByRole('button', { name, exact: true });
    await opener.press('Enter');
    await page.getByRole('dialog').waitFor();
    expect(await findBarriers('.MuiDialog-root')).toEqual([]);
    await page.getByRole('button', { name: answer, exact: true }).press('Enter');
    await page.getByRole('dialog').waitFor({ state: 'detached' });
    expect(await opener.evaluate((element) => element === document.activeElement)).toBe(true);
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
  await page.keyboard.press('ArrowLeft');
  await page.keyboard.press('Enter');
  await expect.poll(focused).toBe('Assign');
  await page.keyboard.press('ArrowRight');
  expect(await page.locator(':focus').getAttribute('aria-label')).toBe('Close');
  await page.keyboard.press('Enter');
  await expect.poll(focused).toBe('Confirmation');
  await page.keyboard.press('ArrowRight');
  expect(await focused()).toBe('Info');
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

test('stored HTML keeps its looks and loses what could act', async () => {
  const page = await open('StoredHtml');
  const becomes = async (html: string, shown: string) => {
    await page.getByRole('textbox').fill(html);
    await expect.poll(() => page.locator('.stored-html').innerHTML()).toBe(shown);
  };

  for (const html of [
    '<p class="ql-align-center"><span style="color: rgb(230, 0, 0);">hot</span></p>',
    '<table><tbody><tr><td colspan="2">a</td></tr></tbody></table>',
    '<img src="data:image/png;base64,AAAA" alt="valve">',
    '<a href="tel:+49123" rel="noopener noreferrer" target="_blank" vuzix-focus="true">call</a>',
  ]) {
    await becomes(html, html);
  }
  for (const [html, safe] of [
    ['<img src="x" onerror="steal()">', '<img src="x">'],
    ['a<script>steal()</script><style>body { display: none }</style>', 'a'],
    ['<form action="//evil"><input name="password"></form><iframe src="//evil"></iframe>', ''],
    [
      '<a href="javascript:steal()">b</a>',
      '<a rel="noopener noreferrer" target="_blank" vuzix-focus="true">b</a>',
    ],
  ] as const) {
    await becomes(html, safe);
  }
});

test('a text keeps all that it held when somebody edits it', async () => {
  const page = await open('RichTextEditor');
  const shown = page.locator('.stored-html');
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
  const [withPictures, without] = await page.getByRole('textbox').all();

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
