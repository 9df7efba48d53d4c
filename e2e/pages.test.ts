import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { shellOf } from './roads/client.ts';
import { followTroubles, inspect } from './roads/inspect.ts';
import { type LocalPlatform, startPlatform } from './roads/localPlatform.ts';
import { type Page, person, type Person } from './roads/person.ts';
import { arriveAs, open, readServiceNumber, signIn, startCall } from './roads/roads.ts';
import { lookAround, walkThroughCall, walkThroughDialogs, walkThroughFeatures } from './roads/walk.ts';

let platform: LocalPlatform;

beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

const phone = async (theme: 'light' | 'dark') => {
  const somebody = await person(platform.address, { width: 360, height: 740 });
  onTestFinished(() => somebody.leave());
  await followTroubles(somebody.page);
  await somebody.page.addInitScript((name) => localStorage.setItem('ngStorage-theme', `"${name}"`), theme);
  return somebody;
};

/** Moves as the browser's Back does: the client goes on without a new start. */
async function visit({ page }: Person, path: string, intended?: RegExp) {
  const former = await page.evaluateHandle(() => document.querySelector('main > *'));
  await page.evaluate((target) => {
    history.pushState(null, '', target);
    dispatchEvent(new PopStateEvent('popstate'));
  }, path);
  await page.waitForFunction((element) => !element?.isConnected, former);
  await inspect(page, path, intended);
}

const openMenu = async (page: Page) => {
  await page.getByRole('button', { name: 'Menu' }).click();
  return page.getByRole('dialog', { name: 'Menu' });
};

const DEAF_TO_ESCAPE = ['Files', '3D models'];

/** Opens everything that the menu offers, with all its tabs; dialogs close with Escape. Tells which features it saw. */
async function walkThroughMenu(page: Page) {
  const shell = await shellOf(page);
  const seen: string[] = [];
  const menu = await openMenu(page);
  await menu.getByRole('button', { name: 'Information', exact: true }).waitFor();
  await inspect(page, 'the menu');
  const names = await menu
    .locator('.menu-entry:enabled')
    .evaluateAll((entries) => entries.map((entry) => entry.getAttribute('aria-label') ?? ''));
  expect(names.length).toBeGreaterThan(5);
  await page.keyboard.press('Escape');

  for (const name of names) {
    const { pathname } = new URL(page.url());
    await (await openMenu(page)).getByRole('button', { name, exact: true }).click();
    await page.waitForFunction(
      (former) => location.pathname !== former || document.querySelector('.dialog-paper'),
      pathname,
    );
    await lookAround(page, name);
    seen.push(
      await shell.evaluate(
        ({ dialogs, feature }) => `${dialogs.isOpen() ? 'dialog' : 'page'} ${feature.getCurrent().feature}`,
      ),
    );
    const dialog = page.getByRole('dialog');
    if (!(await dialog.isVisible())) continue;
    for (const tab of (await dialog.getByRole('tab').all()).slice(1)) {
      await tab.click();
      await inspect(page, `${name}, ${await tab.innerText()}`);
    }
    // Escape must not throw a drawing away.
    if (name === 'Whiteboard') {
      await dialog.getByRole('button', { name: 'Close' }).click();
      await page.getByRole('button', { name: 'Yes' }).click();
    } else if (DEAF_TO_ESCAPE.includes(name))
      await dialog.getByRole('button', { name: 'Close' }).first().click();
    else await page.keyboard.press('Escape');
    await page.locator('.dialog-paper').first().waitFor({ state: 'detached' });
  }
  return seen;
}

/** Finds the words that the window still shows or the browser keeps. */
const findTraces = (page: Page, words: string[]) =>
  page.evaluate((words) => {
    const memory = [document.body.innerHTML, JSON.stringify(localStorage), document.cookie].join();
    return words.filter((word) => memory.includes(word));
  }, words);

test('a guest finds every page and dialog in order', async () => {
  const guest = await phone('dark');
  const { page } = guest;
  await page.goto('/');
  await page.getByRole('dialog').waitFor();
  await inspect(page, 'the first dialog');
  await open(guest);
  await inspect(page, 'the start page');
  await walkThroughFeatures(guest, await walkThroughMenu(page));

  await visit(guest, '/login');
  await page.getByRole('button', { name: 'Sign in' }).click();
  await inspect(page, 'an incomplete sign-in');
  await visit(guest, '/reset/old-link', /HTTP 403/);
});

const callItself = (page: Page, name: string) =>
  page.addInitScript((value) => Object.defineProperty(navigator, 'userAgent', { value }), name);

/** A status page opens by its cause only, not by its address. */
const CAUSES: Record<string, (somebody: Person) => Promise<unknown>> = {
  async '/error'(somebody) {
    await somebody.page.route('**/Login-*.js', (request) => request.abort());
    await open(somebody, '/login');
  },
  async '/browser-not-supported'({ page }) {
    await callItself(page, 'Lynx/2.9');
    await page.goto('/');
  },
  async '/permissions-not-granted'({ page }) {
    await callItself(page, 'Mozilla/5.0 (Linux; Android 13) Version/4.0 Chrome/156.0.0.0 Safari/537.36');
    const body = 'export const phoneFacilities = () => ({ permissions: { areGranted: async () => false } });';
    await page.route('**/phoneFacilities-*.js', (request) =>
      request.fulfill({ contentType: 'text/javascript', body }),
    );
    await page.goto('/');
  },
  async '/update-required'(somebody) {
    await open(somebody);
    await somebody.page.route('**/api/connection?*', (request) =>
      request.fulfill({ status: 400, body: 'UpdateRequired' }),
    );
    await somebody.page.reload();
  },
  async '/other-instance-logged-in'(somebody) {
    await open(somebody);
    await readServiceNumber(somebody);
    await (await somebody.page.context().newPage()).goto('/');
    await somebody.page.bringToFront();
  },
};

test.each(Object.entries(CAUSES))('the status page %s is in order', async (path, cause) => {
  const guest = await phone('dark');
  await cause(guest);
  await guest.page.waitForURL((url) => url.href.endsWith(path));
  await guest.page.locator('.status-page').waitFor();
  await inspect(guest.page, path, /Failed to fetch dynamically imported module/);
});

test('a technician finds every page and dialog in order', async () => {
  const technician = await phone('dark');
  await arriveAs(technician, 'technician');
  await walkThroughFeatures(technician, await walkThroughMenu(technician.page));
});

/** Runs in the page: what the bottom bar would have to break within a word if letters were twice as large. */
function tornInLargeLetters() {
  const { style } = document.documentElement;
  style.fontSize = '200%';
  const titles = [...document.querySelectorAll<HTMLElement>('.bottom-navigation-title')];
  for (const title of titles) title.style.overflowWrap = 'normal';
  const torn = titles.filter(({ scrollWidth, parentElement }) => scrollWidth > parentElement!.clientWidth);
  for (const title of titles) title.style.overflowWrap = '';
  style.fontSize = '';
  return torn.map(({ textContent }) => textContent);
}

test('an expert finds every page and dialog in order, and leaves nothing behind', async () => {
  const expert = await phone('light');
  const { page } = expert;
  await open(expert);
  await page.evaluate(() => {
    localStorage.setItem('ngStorage-previouslyUsedServiceIds', '["123456789"]');
    localStorage.setItem('redux-state:remoteServiceLocal', '{"numbers":["123456789"]}');
  });
  await signIn(expert);
  await page.getByRole('button', { name: 'Provide Service' }).waitFor();
  await inspect(page, 'the start page');
  await page.locator('.bottom-navigation-title', { hasText: 'Contacts' }).waitFor();
  expect(await page.evaluate(tornInLargeLetters)).toEqual([]);
  await walkThroughFeatures(expert, await walkThroughMenu(page));

  await page.getByRole('button', { name: /notifications/i }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete all' }).waitFor();
  await inspect(page, 'the notifications');
  await page.keyboard.press('Escape');

  const traces = ['Erik Expert', '123456789', 'HELP_SYSTEM', 'token='];
  const menu = await openMenu(page);
  await menu.getByText('Erik Expert').waitFor();
  expect(await findTraces(page, traces)).toEqual(traces);
  await menu.getByRole('button', { name: 'Sign out' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Sign out' }).click();
  await page.getByRole('button', { name: 'Sign in' }).waitFor();
  expect(await findTraces(page, traces)).toEqual([]);
  await page.reload();
  await page.getByRole('button', { name: 'Sign in' }).waitFor();
  expect(await findTraces(page, traces)).toEqual([]);
});

test('an administrator finds every page and dialog in order', async () => {
  const administrator = await phone('dark');
  const { page } = administrator;
  await open(administrator);
  await signIn(administrator, 'admin@example.com');
  await page.getByRole('heading', { name: 'Administration' }).waitFor();
  await inspect(page, 'the console');
  await walkThroughDialogs(administrator, "the console's bar", '.console-bar');
  const menu = page.getByRole('navigation', { name: 'Menu' });
  const openMenu = () => page.getByRole('button', { name: 'Menu' }).click();
  await openMenu();
  await inspect(page, "the console's menu");
  const places = await menu.getByRole('button').all();
  expect(places.length).toBeGreaterThan(15);
  for (const place of places) {
    if (!(await menu.isVisible())) await openMenu();
    const name = (await place.innerText()).split('\n').at(-1)!;
    await place.click();
    await page.getByRole('heading', { name, exact: true }).waitFor();
    await lookAround(page, name);
    await walkThroughDialogs(administrator, name);
  }
  await walkThroughFeatures(administrator);
});

test('in a call both members find every dialog and tool in order', async () => {
  const members = await Promise.all([phone('light'), phone('dark')]);
  const [customer, expert] = members;
  await startCall(customer, expert);
  await Promise.all(members.map(walkThroughCall));
});

test("the privacy pages show the server's text in the dialog's style", async () => {
  const reader = await person(platform.address);
  for (const language of ['de', 'en']) {
    await reader.page.goto(`/components/privacy/${language}.html`);
    const paragraph = reader.page.frameLocator('#iframe').locator('.stored-html p').first();
    expect(await paragraph.evaluate((element) => getComputedStyle(element).marginBottom)).toBe('12px');
    expect(await paragraph.evaluate(() => document.documentElement.lang)).toBe(language);
  }
  await reader.leave();
});
