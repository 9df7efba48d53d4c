import type { JSHandle, Page, Request } from 'playwright-core';
import { expect } from 'vitest';

import type { Shell } from '../../src/shell/core/shell.ts';
import { screensOf, shellOf, widgetsOf } from './client.ts';
import { DIALOGS, inspect } from './inspect.ts';
import type { Person } from './person.ts';

/** What a page or a screen opens with, where it needs something. */
const PARAMS: Record<string, Record<string, string>> = {
  JOIN: { joinID: 'nobody' },
  SCHEDULING_JOIN: { joinID: 'nobody' },
};
const RECORDS: Record<string, string> = {
  '/instructions/edit/:id': 'filter-change',
  '/instructions/run/:id': 'gearbox-check',
  '/training/edit/:id': 'press-safety',
  '/training/run/:id': 'press-safety',
  '/products/edit/product/:id': 'press-400',
  '/products/edit/category/:id': 'presses',
};

/** The id of a planned call of the demo, which differs from run to run. */
const scheduledCall = (widgets: Awaited<ReturnType<typeof widgetsOf>>) =>
  widgets.evaluate(async ({ restClient }) => {
    const [call] = await restClient.call('GET /api/callControl-scheduling');
    return call!._id;
  });

/** The page, and if it holds a screen of the embedded app, that one with all that belong to it. */
export async function lookAround(page: Page, what: string) {
  await inspect(page, what);
  const holder = page.locator('.rc-wrapper').last();
  if (!(await holder.isVisible())) return;
  await holder.and(page.locator('[data-phase="shown"]')).waitFor();
  const frame = page.frame('rc-frame')!;
  await inspect(frame, `the screen of ${what}`);

  const widgets = await widgetsOf(frame);
  const shown = await widgets.evaluate(({ router }) => router.path.get());
  const paths = await (await screensOf(frame)).evaluate((routes) => routes.map(({ path }) => path));
  for (const path of paths.filter((path) => path.startsWith(`${shown}/`) && !path.endsWith('?'))) {
    const record = path.startsWith('/scheduling/edit') ? await scheduledCall(widgets) : RECORDS[path];
    if (path.includes(':') && !record) throw new Error(`Name a record that ${path} opens with.`);
    const address = path.replace(/:\w+$/, record ?? '');
    await widgets.evaluate(({ router }, address) => router.go(address), address);
    await inspect(frame, `the screen ${address}`);
  }
}

/** False where the feature has no page, or one that refuses itself. */
async function openPage({ pages, router }: Shell, [id, params]: readonly [string, Record<string, string>]) {
  const route = pages.routeOf(id) ?? pages.routeOf(id.toLowerCase());
  return route !== undefined && !route.isDeadEnd && router.go(route.name, params);
}

function openDialog({ dialogs, feature }: Shell, id: string) {
  feature.open(id, undefined, true);
  return dialogs.isOpen();
}

async function lookAtDialog(page: Page, shell: JSHandle<Shell>, id: string) {
  if (!(await shell.evaluate(openDialog, id))) return;
  await page.locator(DIALOGS).last().waitFor();
  await lookAround(page, `the dialog ${id}`);
  await shell.evaluate(({ dialogs }) => dialogs.cancelAll());
}

/** Ids of all that the client says is open to this person now. */
const openFeatures = async ({ feature }: Shell) => {
  const lists = Object.values((await feature.get()) as Record<string, object>);
  return lists.flatMap(Object.keys).filter((id) => feature.getFeature(id).isAccessable());
};

/** Opens every page and every dialog that is open to this person, but those that they have `seen`: "page CHAT". */
export async function walkThroughFeatures({ page }: Person, seen: string[] = []) {
  const shell = await shellOf(page);
  for (const id of await shell.evaluate(openFeatures)) {
    // It signs out.
    if (id === 'LOGOUT') continue;
    if (!seen.includes(`page ${id}`) && (await shell.evaluate(openPage, [id, PARAMS[id] ?? {}] as const))) {
      await lookAround(page, `the page ${id}`);
    }
    if (!seen.includes(`dialog ${id}`)) await lookAtDialog(page, shell, id);
  }
}

/** Presses the next button that is unlike all before; a list has many alike. Null when none is left. */
async function pressNext({ area, pressed }: { area: string; pressed: string[] }) {
  const buttons = [...document.querySelectorAll<HTMLButtonElement>(`${area} button:enabled`)].filter(
    (button) => button.checkVisibility(),
  );
  const wordsOf = (button: HTMLButtonElement) => button.ariaLabel ?? button.innerText;
  const lookOf = (button: HTMLButtonElement) => {
    const icons = [...button.querySelectorAll('.material-icons')];
    return [button.className, ...icons.map(({ textContent }) => textContent)].join(' ');
  };
  const kindOf = (button: HTMLButtonElement) => {
    const look = lookOf(button);
    const isRare = buttons.filter((other) => lookOf(other) === look).length < 5;
    return isRare ? `${look} ${wordsOf(button)}` : look;
  };
  const next = buttons.find((button) => !pressed.includes(kindOf(button)));
  if (!next) return null;
  const press = { kind: kindOf(next), name: wordsOf(next) };
  next.click();
  await new Promise(requestAnimationFrame);
  return press;
}

/** Opens and closes every dialog that a button of this page, or of its `area`, leads to. */
export async function walkThroughDialogs({ page }: Person, what: string, area = 'main') {
  const shell = await shellOf(page);
  const dialogs = page.locator(DIALOGS);
  const pressed: string[] = [];
  // Some ask the server first, or fetch their code.
  const pending = new Set<Request>();
  const add = (request: Request) => void pending.add(request);
  const remove = (request: Request) => void pending.delete(request);
  page.on('request', add).on('requestfinished', remove).on('requestfailed', remove);
  for (;;) {
    const press = await page.evaluate(pressNext, { area, pressed });
    if (!press) break;
    pressed.push(press.kind);
    // A sign-out looks on the device for what was begun, and only then asks.
    await shell.evaluate(({ keptWork }) => keptWork.isEmpty());
    do {
      await expect.poll(() => pending.size, { interval: 20, timeout: 30_000 }).toBe(0);
      // Code that has just arrived runs before the page is idle, and may ask for more.
      await page.evaluate(() => new Promise((resolve) => requestIdleCallback(resolve)));
    } while (pending.size > 0);
    if (await shell.evaluate(({ dialogs }) => dialogs.isOpen())) await dialogs.first().waitFor();
    if ((await dialogs.count()) === 0) continue;
    await inspect(page, `${what}, ${press.name}`);
    await shell.evaluate(({ dialogs }) => dialogs.cancelAll());
    // One of the kit's, a calendar for instance, is none of the shell's.
    if ((await dialogs.count()) > 0) await page.keyboard.press('Escape');
    await dialogs.first().waitFor({ state: 'detached' });
  }
  page.off('request', add).off('requestfinished', remove).off('requestfailed', remove);
}

/** Visits during a call every dialog that is open to this member, and every panel beside the picture. */
export async function walkThroughCall({ page }: Person) {
  const shell = await shellOf(page);
  const conference = page.frame('rc-frame')!;
  await inspect(conference, 'the conference');
  for (const id of await shell.evaluate(openFeatures)) {
    // It opens for both, and its own story looks at it there.
    if (id !== 'WHITEBOARD' && id !== 'LOGOUT') await lookAtDialog(page, shell, id);
  }
  for (const button of await conference.locator('.top-left-menu button').all()) {
    await button.click();
    await conference.locator('.conference-panel').waitFor();
    await inspect(conference, 'a drawer');
    await page.keyboard.press('Escape');
    await conference.locator('.conference-panel').waitFor({ state: 'detached' });
  }
  for (const button of await conference.locator('.top-right-menu button').all()) {
    await button.click();
    await page.locator('.side-panel').waitFor();
    await inspect(page, 'a panel');
    await shell.evaluate(({ panels }) => panels.close());
    await page.locator('.side-panel').waitFor({ state: 'detached' });
  }
}
