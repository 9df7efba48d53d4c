import { openRecords } from '../../platform/core/records.ts';
import { openCallRecords } from '../../platform/features/records/table.ts';
import type { TeamNode } from '../../src/protocol/monitoring.ts';
import { benchmark, print, slowestKey } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';

const CALLS = 20_000;
const DAY = 86_400_000;
/** Less than the last 90, which are asked for. */
const DAYS = 88;

function prepare(folder: string) {
  const records = openRecords(folder);
  const calls = openCallRecords(records);
  const known = calls.all().filter(({ endedAt }) => endedAt !== undefined);
  records.together(() => {
    for (let place = 0; place < CALLS; place++) {
      const startedAt = Date.now() - ((place + 1) * DAYS * DAY) / CALLS;
      const call = known[place % known.length]!;
      calls.save({ ...call, _id: `call-${place}`, startedAt, endedAt: startedAt + 1_200_000 });
    }
  });
  records.close();
}

/** So many teams, each with two more below it. */
const teamTree = (count: number, place = 1): TeamNode => ({
  id: `team-${place}`,
  name: `Team ${place}`,
  children: [2 * place, 2 * place + 1]
    .filter((below) => below <= count)
    .map((below) => teamTree(count, below)),
});

/** Runs in the page: presses, and waits for the picture after what `selector` finds has changed. */
function timeToRedraw(control: Element, selector: string) {
  return new Promise<number>((resolve) => {
    const drawn = () => document.querySelector(selector)?.innerHTML;
    const before = drawn();
    const start = performance.now();
    const look = () => {
      if (drawn() === before) requestAnimationFrame(look);
      else requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start)));
    };
    control.dispatchEvent(new MouseEvent('click', { bubbles: true }));
    look();
  });
}

benchmark(import.meta.url, async (platform) => {
  prepare(platform.data);
  const administrator = await person(platform.address);
  const { page, widgets } = administrator;
  await page.route('**/api/monitoring/teams*', (route) => route.fulfill({ json: [teamTree(5000)] }));
  await arriveAs(administrator, 'admin');
  await page.getByRole('button', { name: 'Monitoring' }).click();
  for (const name of ['Call Statistics', 'Usage']) await widgets.getByRole('tab', { name }).click();
  const chart = '.monitoring-chart svg';
  const bars = widgets.locator(`${chart} [role="button"]`);
  await bars.first().waitFor();

  await widgets.getByRole('button', { name: 'Quick filter' }).click();
  const period = widgets.getByRole('menuitem', { name: 'Last 90 Days' });
  print('Another period of 20,000 calls', await period.evaluate(timeToRedraw, chart), 'ms');
  const months = widgets.getByRole('button', { name: 'Months' });
  print('Another interval', await months.evaluate(timeToRedraw, chart), 'ms');
  print('A click on a bar', await bars.nth(1).evaluate(timeToRedraw, chart), 'ms');

  await widgets.getByRole('button', { name: 'Add filter' }).click();
  const team = widgets.getByRole('treeitem').first();
  print('A tick above 5,000 teams', await team.evaluate(timeToRedraw, '.tree-view-rows'), 'ms');
  const search = widgets.getByRole('searchbox');
  await search.click();
  print('A key in the search over 5,000 teams', await slowestKey(search), 'ms');
  await administrator.leave();
});
