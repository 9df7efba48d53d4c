import { readFile } from 'node:fs/promises';

import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { inspect } from '../roads/inspect.ts';
import { type LocalPlatform, startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { arriveAs, hangUpButton, startCall } from '../roads/roads.ts';

let platform: LocalPlatform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.close());

async function somebody(equipment?: Parameters<typeof person>[1]) {
  const made = await person(platform.address, equipment);
  onTestFinished(made.leave);
  return made;
}

async function openMonitoring({ page, visit, widgets }: Person) {
  await visit('/admin');
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Monitoring' }).click();
  await widgets.getByRole('tab', { name: 'User Statistics' }).waitFor();
}

const showTab = ({ widgets }: Person, name: string) => widgets.getByRole('tab', { name }).click();

/** The number that stands with a title. */
const figure = ({ widgets }: Person, title: string) =>
  widgets.getByText(title, { exact: true }).locator('xpath=following-sibling::*').innerText();

test('an administrator sees a call while it runs, and afterwards in every figure', async () => {
  const [customer, expert, administrator] = await Promise.all([
    somebody(),
    somebody(),
    somebody({ width: 360, height: 740 }),
  ]);
  const { widgets } = administrator;
  await startCall(customer, expert);

  await arriveAs(administrator, 'admin');
  await openMonitoring(administrator);
  await expect.poll(() => figure(administrator, 'Sessions')).toBe('1');
  const before = Number(await figure(administrator, 'Number of service sessions'));
  expect(before).toBeGreaterThan(2000);
  await inspect(administrator.page.frame('rc-frame')!, 'the dashboard');
  for (const member of [customer, expert]) await hangUpButton(member).click();
  await hangUpButton(expert).waitFor({ state: 'detached' });

  await openMonitoring(administrator);
  await expect.poll(() => figure(administrator, 'Number of service sessions')).toBe(String(before + 1));

  // The demo's calls ended before today.
  await showTab(administrator, 'Call Statistics');
  await widgets.getByRole('button', { name: 'Quick filter' }).click();
  await widgets.getByRole('menuitem', { name: 'Last 1 Days' }).click();
  await expect.poll(() => figure(administrator, 'Number of service sessions')).toBe('1');
  const frame = administrator.page.frame('rc-frame')!;
  await inspect(frame, 'the overview');

  await showTab(administrator, 'Usage');
  await widgets.getByRole('img', { name: /^Hour \d+: 1$/ }).waitFor();
  await inspect(frame, 'the chart');

  await showTab(administrator, 'Session Details');
  await expect.poll(() => widgets.getByRole('listitem').count()).toBe(1);
  const saving = administrator.page.waitForEvent('download');
  await widgets.getByRole('button', { name: 'CSV' }).click();
  await widgets.getByRole('menuitem', { name: 'CSV' }).click();
  const file = await readFile(await (await saving).path(), 'utf8');
  expect(file.trim().split('\r\n')[1]).toMatch(/^\d{4}-.*,2$/);
});

test('a bar opens its days, a chart is saved as it looks, and a failing server leaves the figures', async () => {
  const administrator = await somebody();
  const { page, widgets } = administrator;
  await arriveAs(administrator, 'admin');
  await page.getByRole('button', { name: 'Monitoring' }).click();
  await showTab(administrator, 'Call Statistics');
  await showTab(administrator, 'Usage');
  await widgets.getByRole('button', { name: 'Weeks' }).click();

  const bars = widgets.getByRole('button', { name: /^(Week|Day) .*: \d+,/ });
  const countOf = (name: string | null) => Number(/: (\d+),/.exec(name ?? '')![1]);
  const week = countOf(await bars.nth(1).getAttribute('aria-label'));
  await bars.first().press('ArrowRight');
  await page.keyboard.press('Enter');
  await expect.poll(() => bars.count()).toBe(7);
  const days = await bars.evaluateAll((all) => all.map((bar) => bar.getAttribute('aria-label')));
  expect(days.reduce((sum, name) => sum + countOf(name), 0)).toBe(week);
  // The focus went along.
  await page.keyboard.press('Enter');
  await widgets.getByRole('img', { name: /^Hour 23/ }).waitFor();
  await widgets.getByRole('button', { name: 'Zoom out' }).click();

  const saving = page.waitForEvent('download');
  await widgets.getByRole('button', { name: 'Download' }).click();
  const drawing = await readFile(await (await saving).path(), 'utf8');
  expect(drawing).toContain('Number of calls');
  // Nothing in it needs this page's styles.
  expect(drawing).not.toMatch(/class=|var\(/);

  await page.route('**/api/monitoring/**', (route) => route.fulfill({ status: 503 }));
  await widgets.getByRole('button', { name: 'Last 30 Days' }).click();
  await widgets.getByRole('status').filter({ hasText: 'An error has occurred' }).waitFor();
  expect(await bars.count()).toBe(7);

  await page.unroute('**/api/monitoring/**');
  await widgets.getByRole('button', { name: 'Try again' }).click();
  // The new list begins with the whole period.
  await expect.poll(() => bars.count()).toBeGreaterThan(7);
});
