import type { Locator } from 'playwright-core';

import { signIn as tokenOf } from '../../platform/testing.ts';
import { benchmark, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';

const USERS = 2000;

async function importUsers(platform: { address: string }) {
  const rows = Array.from(
    { length: USERS },
    (_, place) => `Person ${place},person${place}@example.com,expert,Team ${place % 20},en`,
  );
  const body = new FormData();
  body.append('file', new File([['name,email,role,team,language', ...rows].join('\n')], 'users.csv'));
  const headers = { authorization: `Bearer ${await tokenOf(platform, 'admin')}` };
  const answer = await fetch(`${platform.address}/api/users/import`, { method: 'POST', headers, body });
  if (!answer.ok) throw new Error(`The users were not imported: ${await answer.text()}`);
}

/** Runs in the page: notes the longest time from a key to the last change in the list that follows it. */
function watchKeys(field: HTMLElement | SVGElement) {
  const measured = { time: 0 };
  let pressed = 0;
  field.addEventListener('keydown', ({ timeStamp }) => (pressed = (timeStamp as number) || 0));
  new MutationObserver(() => {
    const key = pressed;
    requestAnimationFrame(() =>
      setTimeout(() => (measured.time = Math.max(measured.time, performance.now() - key))),
    );
  }).observe(document.querySelector('.record-list')!, { childList: true, subtree: true });
  return measured;
}

async function slowestSearch(field: Locator) {
  const slowest = await field.evaluateHandle(watchKeys);
  for (const key of ['p', 'e', '1', 'Backspace', '9', '9']) await field.press(key, { delay: 300 });
  return slowest.evaluate(({ time }) => time);
}

benchmark(import.meta.url, async (platform) => {
  await importUsers(platform);
  const lead = await person(platform.address);
  const { page } = lead;
  await arriveAs(lead, 'lead');
  await page.getByRole('button', { name: 'Menu' }).click();
  const entry = page.getByRole('button', { name: 'Administration' });
  await entry.waitFor();
  const opened = await entry.evaluate(
    (button) =>
      new Promise<number>((resolve) => {
        const start = performance.now();
        const look = () => {
          if (!document.querySelector('.user-row')) requestAnimationFrame(look);
          else requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start)));
        };
        (button as HTMLElement).click();
        look();
      }),
  );
  print('The console with 2,000 users to its first rows', opened, 'ms');

  const search = page.getByRole('searchbox', { name: 'Search', exact: true });
  await search.click();
  // It looks for a free place whenever the page changes.
  await page.locator('.toast').waitFor({ state: 'detached' });
  print('A key in the search over 2,000 users to the list', await slowestSearch(search), 'ms');
  await lead.leave();
});
