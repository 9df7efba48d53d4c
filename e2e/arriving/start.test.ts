import type { Route } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from 'vitest';

import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { open, signIn } from '../roads/roads.ts';

let platform: LocalPlatform;
let expert: Person;

beforeAll(async () => {
  platform = await startPlatform();
  expert = await person(platform.address);
  await open(expert);
  await signIn(expert);
  await arrives('/');
});
afterAll(async () => {
  await expert.leave();
  await platform.close();
});

const REST = /^https?:\/\/[^/]+\/(api|auth)\//;
const PATIENTLY = { timeout: 30_000 };
const notice = () => expert.page.getByText('No connection');
const stored = (name: string) =>
  expert.page.evaluate((key) => localStorage.getItem(key), `ngStorage-${name}`);

/** Waits until the page at `path` shows what only a signed-in expert sees. */
async function arrives(path: string) {
  const { page, widgets } = expert;
  if (path === '/') await page.locator('.feature-tile', { hasText: 'Provide Service' }).waitFor();
  else await widgets.getByRole('button', { name: 'Create service session', exact: true }).waitFor();
  expect(new URL(page.url()).pathname).toBe(path);
}

/** Names a request with its sender, since the shell and the widgets app send some of the same ones. */
function nameOf(route: Route) {
  const asker = route.request().frame().parentFrame() ? 'widgets' : 'shell';
  return `${asker} ${new URL(route.request().url()).pathname.replace(/enabled\/.+/, 'enabled/:team')}`;
}

/** Starts with a server that treats requests as told, until the returned function is called. */
async function startBadly(path: string, treat: (route: Route) => unknown) {
  const { page } = expert;
  await page.goto('about:blank');
  await page.route(REST, treat);
  await page.goto(path);
  return () => page.unrouteAll({ behavior: 'ignoreErrors' });
}

/** Only the 3D viewer needs it, and does without a tree until it has come. */
const CAD_INFO = 'shell /api/cadModels/additionalInfo';
const SHELL = [
  'shell /api/announcements/active',
  CAD_INFO,
  'shell /api/chats',
  'shell /api/connection',
  'shell /api/features/enabled/:team',
  'shell /api/files/config',
  'shell /api/users/me',
  'shell /api/users/me/notifications',
  'shell /auth/local/checkLogin',
];
/** No screen waits for it, and those that show it ask by themselves. */
const PROGRESS = 'widgets /api/training/me/progress';
const WIDGETS = ['widgets /api/users/me', 'widgets /api/users/me/teams'];

describe.each([
  ['/', SHELL],
  ['/provide-service', [...SHELL, PROGRESS, ...WIDGETS]],
])('a start on %s', (path, requests) => {
  test('asks for nothing but what is tried below', async () => {
    const asked = new Set<string>();
    const mend = await startBadly(path, (route) => {
      asked.add(nameOf(route));
      return route.continue();
    });
    await arrives(path);
    await expect.poll(() => [...asked].toSorted(), PATIENTLY).toEqual(requests);
    expect(await notice().isVisible()).toBe(false);
    await mend();
  });

  test.each(requests.filter((request) => request !== PROGRESS && request !== CAD_INFO))(
    'asks again when %s fails, and arrives',
    async (request) => {
      // Pages of the widgets app open meanwhile, with what the shell knows.
      const isTold = request.startsWith('shell');
      let goOn!: () => void;
      const seen = new Promise<void>((resolve) => {
        goOn = resolve;
      });
      let failures = 0;
      let isAnswered = false;
      const mend = await startBadly(path, async (route) => {
        if (nameOf(route) !== request) return route.continue();
        if (failures++ < 2) return route.fulfill({ status: 500 });
        // Some are given up after the third try, which a slow machine would miss.
        await seen;
        isAnswered = true;
        return route.continue();
      });
      if (isTold) await notice().waitFor();
      goOn();
      await expect.poll(() => isAnswered, PATIENTLY).toBe(true);
      await arrives(path);
      if (isTold) await notice().waitFor({ state: 'hidden' });
      await mend();
    },
  );
});

test('a failing training progress holds nothing up', async () => {
  const mend = await startBadly('/provide-service', (route) =>
    nameOf(route) === PROGRESS ? route.fulfill({ status: 500 }) : route.continue(),
  );
  await arrives('/provide-service');
  await mend();
});

test.each<[string, (route: Route) => unknown]>([
  ['cannot be reached', (route) => route.abort('internetdisconnected')],
  ['stays silent', () => {}],
])('a server that %s costs neither the page nor the features', async (_what, treat) => {
  const features = await stored('features');
  let isBroken = true;
  const mend = await startBadly('/provide-service', (route) => (isBroken ? treat(route) : route.continue()));
  await notice().waitFor();
  expect(await stored('features')).toBe(features);
  isBroken = false;
  await arrives('/provide-service');
  await notice().waitFor({ state: 'hidden' });
  await mend();
});

test('while the server stays away, the menu leads to its address', async () => {
  const { page } = expert;
  const mend = await startBadly('/', (route) => route.abort('namenotresolved'));
  await notice().waitFor();
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Information', exact: true }).click();
  expect(await page.getByRole('dialog').getByRole('textbox').first().inputValue()).toBe(platform.address);
  await mend();
});

test('a network that goes as the first scripts have arrived is waited for', async () => {
  const { page } = expert;
  await page.goto('about:blank');
  let isCut = false;
  const mend = await startBadly('/provide-service', async (route) => {
    if (!isCut && nameOf(route).includes('features')) {
      isCut = true;
      await page.context().setOffline(true);
      return route.abort('internetdisconnected');
    }
    return route.fallback();
  });
  await notice().waitFor();
  await page.context().setOffline(false);
  await arrives('/provide-service');
  await mend();
});

test('the dark theme holds also while the scripts are under way, and when they get lost', async () => {
  const guest = await person(platform.address);
  onTestFinished(guest.leave);
  const { page } = guest;
  await page.addInitScript(() => localStorage.setItem('ngStorage-theme', '"dark"'));
  await page.route('**/assets/*.js', (route) => route.abort());
  await page.goto('/');
  await page.getByText('The app could not be loaded.').waitFor();
  expect(await page.evaluate(() => getComputedStyle(document.body).backgroundColor)).toBe('rgb(21, 21, 21)');
});

test('texts that get lost are asked for until they come', async () => {
  const { page } = expert;
  await page.goto('about:blank');
  await page.route(/\/assets\/en-[^/]*\.js/, (route) => route.abort());
  await page.goto('/');
  await page.getByRole('button', { name: 'Try again' }).waitFor();
  await page.unrouteAll({ behavior: 'ignoreErrors' });
  await page.locator('.feature-tile').first().waitFor();
});

test('a screen that the network kept away comes with it', async () => {
  const { page } = expert;
  await page.goto('/');
  await arrives('/');
  // Otherwise the page that an earlier visit has kept would stand in.
  await page.evaluate(async () => {
    for (const worker of await navigator.serviceWorker.getRegistrations()) await worker.unregister();
  });
  await page.context().route('**/widgets/**', (route) => route.abort('internetdisconnected'));
  await page.locator('.feature-tile', { hasText: 'Provide Service' }).click();
  await page.getByRole('button', { name: 'Try again' }).waitFor();
  await platform.order({ network: 'cut' });
  await page.context().unrouteAll();
  await platform.order({ network: 'restore' });
  await arrives('/provide-service');
});

test.each(['junk', '%E2%82%AC'])('the token "%s" in a link signs nobody out', async (token) => {
  await expert.page.goto(`/provide-service?access_token=${token}`);
  await arrives('/provide-service');
});

test.each(['/error', '/update-required', '/browser-not-supported', '/other-instance-logged-in'])(
  'a reload on %s starts afresh',
  async (path) => {
    await expert.page.goto(path);
    await arrives('/');
  },
);

test('an address that leads nowhere opens the start page, and says so', async () => {
  await expert.page.goto('/nowhere');
  await expert.page.getByText('this function is not available to you').waitFor();
  await arrives('/');
});

test.each([{ status: 500 }, { status: 200, body: '<html>' }])(
  'a link to a call that is answered with %j says so and asks again',
  async (answer) => {
    let isBroken = true;
    const mend = await startBadly('/join/call/invite', (route) =>
      isBroken && nameOf(route).includes('/invitation/') ? route.fulfill(answer) : route.continue(),
    );
    await expert.widgets.getByText('trying again').waitFor();
    isBroken = false;
    await expect.poll(() => expert.widgets.getByText('could not be found').isVisible(), PATIENTLY).toBe(true);
    await mend();
  },
);

test.each([401, 500])(
  'a link opens after the next sign-in when the last one ended with %i',
  async (status) => {
    const { page } = expert;
    await page.route('**/auth/local/checkLogin', (route) =>
      route.request().headers().authorization === 'Bearer ended'
        ? route.fulfill({ status })
        : route.continue(),
    );
    await page.addInitScript(() => {
      if (location.pathname.startsWith('/join/')) localStorage.setItem('ngStorage-token', '"ended"');
    });
    await page.goto('/join/call/invite');
    await page.getByRole('textbox', { name: 'E-mail' }).fill('expert@example.com');
    await page.getByRole('textbox', { name: 'Password' }).fill('demo');
    await page.keyboard.press('Enter');
    await expect.poll(() => new URL(page.url()).pathname, PATIENTLY).toMatch(/join\/call\/invite$/);
  },
);
