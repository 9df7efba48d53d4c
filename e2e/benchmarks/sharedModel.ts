import { benchmark, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { startCall } from '../roads/roads.ts';
import { startButton, viewerOf } from '../roads/sceneRoads.ts';
import { joinViewer, openLibraryInCall } from '../roads/sharedModelRoads.ts';

const COMMANDS = 11;

/** Runs in a page. Both browsers read the same machine's clock. */
const nextClick = () => ({
  time: new Promise<number>((resolve) =>
    addEventListener('click', () => resolve(Date.now()), { once: true, capture: true }),
  ),
});

/** Runs in a page: when the slider has another value. */
const nextValue = (slider: HTMLInputElement) => ({
  time: new Promise<number>((resolve) => {
    new MutationObserver((_, observer) => {
      observer.disconnect();
      resolve(Date.now());
    }).observe(slider, { attributeFilter: ['value'] });
  }),
});

benchmark(import.meta.url, async (platform) => {
  const [customer, expert] = await Promise.all([person(platform.address), person(platform.address)]);
  await startCall(customer, expert);
  await openLibraryInCall(expert);
  await startButton(expert, 'Gearbox').click();
  await joinViewer(customer, expert);

  const delays: number[] = [];
  while (delays.length < COMMANDS) {
    const click = await expert.page.evaluateHandle(nextClick);
    const arrival = await customer.page.locator('#dddW-opacity').evaluateHandle(nextValue);
    await viewerOf(expert).getByRole('button', { name: /^Fade/ }).click();
    delays.push((await arrival.evaluate(({ time }) => time)) - (await click.evaluate(({ time }) => time)));
  }
  delays.sort((one, other) => one - other);
  print("From a command to the other's 3D viewer", delays[Math.floor(COMMANDS / 2)]!, 'ms');
  await Promise.all([customer.leave(), expert.leave()]);
});
