import { benchmark, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { startCall } from '../roads/roads.ts';
import {
  closeViewer,
  documentOf,
  hasDocument,
  hasVideo,
  joinAsSharer,
  videoIs,
  videoOf,
} from '../roads/viewerRoads.ts';

const ROUNDS = 7;

async function median(measure: (round: number) => Promise<number>) {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) times.push(await measure(round));
  return times.toSorted((a, b) => a - b)[Math.floor(ROUNDS / 2)]!;
}

/** Runs in the page: the time at which the element next tells of the event. */
const timeOf = (element: Element, event: string) =>
  new Promise<number>((resolve) =>
    element.addEventListener(event, () => resolve(Date.now()), { once: true }),
  );

benchmark(import.meta.url, async (platform) => {
  const [customer, expert] = await Promise.all([person(platform.address), person(platform.address)]);
  const colleague = await joinAsSharer(platform, await startCall(customer, expert));

  await colleague.share('manual.pdf');
  await Promise.all([hasDocument(customer), hasDocument(expert)]);
  const pageTurn = await median(async () => {
    const next = documentOf(expert).getByRole('button', { name: 'Next page' });
    const shown = documentOf(customer).locator('#scrollArea').evaluate(timeOf, 'scroll');
    const pressed = await next.evaluate((button: HTMLElement) => (button.click(), Date.now()));
    return (await shown) - pressed;
  });
  print('From a page turn to the other side', pageTurn, 'ms');
  await closeViewer(expert);

  await colleague.share('clip.webm');
  await Promise.all([hasVideo(customer), hasVideo(expert)]);
  const pause = await median(async () => {
    await videoOf(expert).evaluate((video: HTMLVideoElement) => video.play());
    await videoIs(customer, 'playing');
    const stopped = videoOf(customer).evaluate(timeOf, 'pause');
    const pressed = await videoOf(expert).evaluate((video: HTMLVideoElement) => (video.pause(), Date.now()));
    return (await stopped) - pressed;
  });
  print('From a pause to the other side', pause, 'ms');

  colleague.client.socket.disconnect();
  await Promise.all([customer.leave(), expert.leave()]);
});
