import { benchmark, heapOf, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';
import { isViewerReady, openModels, startButton, tool, viewerOf } from '../roads/sceneRoads.ts';

const OPENINGS = 10;
const TURNING = 3000;

/** Runs in a page: from the next click until the viewer is ready. */
function watchLoading() {
  const seen = { clicked: 0, ready: 0, longestTask: 0 };
  addEventListener('click', () => (seen.clicked = performance.now()), { once: true, capture: true });
  new PerformanceObserver((tasks) => {
    if (seen.ready) return;
    for (const { duration } of tasks.getEntries()) seen.longestTask = Math.max(seen.longestTask, duration);
  }).observe({ type: 'longtask' });
  new MutationObserver((_, observer) => {
    if (!document.querySelector('#dddW-white[aria-busy="false"]')) return;
    seen.ready = performance.now();
    observer.disconnect();
  }).observe(document.body, { subtree: true, attributeFilter: ['aria-busy'] });
  return seen;
}

/** Runs in a page. Returns how long each pointer step took, with the tree's answer. */
async function hoverAcross(canvas: HTMLCanvasElement) {
  const times: number[] = [];
  for (let step = 0; step < 40; step++) {
    const place = { clientX: innerWidth * (0.35 + step / 130), clientY: innerHeight * (0.4 + step / 200) };
    const start = performance.now();
    canvas.dispatchEvent(new PointerEvent('pointermove', { ...place, pointerType: 'mouse', bubbles: true }));
    await Promise.resolve();
    times.push(performance.now() - start);
    await new Promise(requestAnimationFrame);
  }
  return times.toSorted((one, other) => one - other);
}

/** Runs in a page, while the mouse button is down. */
async function framesWhileTurning(canvas: HTMLCanvasElement, duration: number) {
  const end = performance.now() + duration;
  let frames = 0;
  while (performance.now() < end) {
    const place = { clientX: 100 + 5 * ++frames, clientY: innerHeight - 100 };
    canvas.dispatchEvent(new PointerEvent('pointermove', { ...place, pointerId: 1, bubbles: true }));
    await new Promise(requestAnimationFrame);
  }
  return frames;
}

benchmark(import.meta.url, async (platform) => {
  const expert = await person(platform.address);
  const { page } = expert;
  const canvas = page.locator('#dddW-webglContainer canvas');
  await arriveAs(expert, 'expert');

  async function close() {
    await tool(expert, 'Close').click();
    await viewerOf(expert).waitFor({ state: 'detached' });
  }

  await openModels(expert);
  await startButton(expert, 'Gearbox').click({ trial: true });
  const loading = await page.evaluateHandle(watchLoading);
  await startButton(expert, 'Gearbox').click();
  await isViewerReady(expert);
  const { clicked, ready, longestTask } = await loading.jsonValue();
  print('From Start to the ready gearbox', ready - clicked, 'ms');
  print('The longest task while it loads', longestTask, 'ms');

  await tool(expert, 'Assembly tree').click();
  const hoverTimes = await canvas.evaluate(hoverAcross);
  print('A hover step, in the middle', hoverTimes[hoverTimes.length / 2]!, 'ms');
  print('A hover step, at worst', hoverTimes.at(-1)!, 'ms');

  await page.mouse.move(500, 700);
  await page.mouse.down();
  const frames = await canvas.evaluate(framesWhileTurning, TURNING);
  await page.mouse.up();
  print('Frames while turning', frames / (TURNING / 1000), 'a second');

  await close();
  print('The heap after opening the viewer once', (await heapOf(expert)) / 1024, 'KB');
  for (let opening = 1; opening < OPENINGS; opening++) {
    await startButton(expert, 'Gearbox').click();
    await isViewerReady(expert);
    await close();
  }
  print(`The heap after opening it ${OPENINGS} times`, (await heapOf(expert)) / 1024, 'KB');
  await expert.leave();
});
