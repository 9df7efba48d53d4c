import { benchmark, print } from '../roads/figures.ts';
import { person, type Person } from '../roads/person.ts';
import { open } from '../roads/roads.ts';

const RUNS = 3;
const SAVE = 'dialog .is-primary:enabled';
const TILE = '.feature-tile';

/** A cheap phone on a weak line, with nothing in its cache. */
async function slowDown({ page }: Person) {
  const browser = await page.context().newCDPSession(page);
  const bytesPerSecond = 1_600_000 / 8;
  await browser.send('Network.enable');
  await browser.send('Network.clearBrowserCache');
  await browser.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 150,
    downloadThroughput: bytesPerSecond,
    uploadThroughput: bytesPerSecond,
  });
  await browser.send('Emulation.setCPUThrottlingRate', { rate: 4 });
}

/** By the page's own clock, at every frame: a locator looks too seldom, and costs the slowed processor too much. */
async function timeUntilShown({ page }: Person, selector: string) {
  await page.goto('/', { waitUntil: 'commit' });
  const time = await page.waitForFunction(
    (shown) => document.querySelector(shown) && performance.now(),
    selector,
  );
  return Number(await time.jsonValue());
}

async function middleTime(address: string, selector: string, before?: (visitor: Person) => Promise<void>) {
  const times: number[] = [];
  while (times.length < RUNS) {
    const visitor = await person(address);
    await before?.(visitor);
    await visitor.page.goto('about:blank');
    await slowDown(visitor);
    times.push(await timeUntilShown(visitor, selector));
    await visitor.leave();
  }
  return times.toSorted((a, b) => a - b)[Math.floor(RUNS / 2)]!;
}

benchmark(import.meta.url, async ({ address }) => {
  console.log(`Processor slowed 4 times, 1.6 Mbit/s, 150 ms, cache empty; the middle of ${RUNS} runs`);
  print('First visit, until the dialog offers Save (goal 1700)', await middleTime(address, SAVE), 'ms');
  print('Later visit, until the tiles stand (goal 1500)', await middleTime(address, TILE, open), 'ms');
});
