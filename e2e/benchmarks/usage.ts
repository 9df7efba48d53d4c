import { setTimeout as pause } from 'node:timers/promises';

import { connectClient } from '../../platform/testing.ts';
import { benchmark, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';

const SAMPLES = 20_000;
const MONTH = 30 * 24 * 3_600_000;

/** Runs in the page: presses, and waits for the picture after the line has changed. */
function timeToRedraw(control: HTMLElement) {
  return new Promise<number>((resolve) => {
    const shape = () => document.querySelector('.usage-chart .chart-line')?.getAttribute('d');
    const before = shape();
    const start = performance.now();
    const look = () => {
      if (shape() === before) requestAnimationFrame(look);
      else requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start)));
    };
    control.click();
    look();
  });
}

/** Runs in the page: the longest time between two pictures. */
function longestFrame(milliseconds: number) {
  return new Promise<number>((resolve) => {
    const start = performance.now();
    let [last, longest] = [start, 0];
    const look = (now: number) => {
      longest = Math.max(longest, now - last);
      last = now;
      if (now - start < milliseconds) requestAnimationFrame(look);
      else resolve(longest);
    };
    requestAnimationFrame(look);
  });
}

benchmark(import.meta.url, async (platform) => {
  const administrator = await person(platform.address);
  const { page } = administrator;
  const end = Date.now();
  const data = Array.from({ length: SAMPLES }, (_, place) => ({
    date: new Date(end - MONTH + (place * MONTH) / SAMPLES).toISOString(),
    amountOfUsers: 2 * (place % 9),
    active: place % 9,
    missed: place % 50 === 0,
    amountOfMissed: place % 50 === 0 ? 1 : 0,
  }));
  await page.route('**/api/usage/', (route) => route.fulfill({ json: { data } }));
  await arriveAs(administrator, 'admin');
  const open = (name: string) => page.getByRole('button', { name, exact: true }).first().click();

  await open('Usage history');
  await page.locator('.usage-chart .chart-line').first().waitFor();
  const redrawn = await page.getByRole('button', { name: 'Last 30 days' }).evaluate(timeToRedraw);
  print('The usage chart redrawn with 20,000 samples', redrawn, 'ms');

  await open('Developer log');
  const client = await connectClient(platform);
  const write = (line: number) =>
    client.emit('development:log', { body: { time: new Date(), type: 'info', lines: [`Line ${line}`] } });
  // The view hears only what comes after it has registered.
  const sender = page.getByRole('button', { name: client.serviceId });
  while (!(await sender.isVisible())) {
    write(0);
    await pause(100);
  }
  await sender.click();
  for (let line = 1; line < 5000; line++) {
    write(line);
    if (line % 50 === 0) await pause(100);
  }
  await page.getByText(/Line 4999$/).waitFor();
  const measured = page.evaluate(longestFrame, 5000);
  for (let line = 0; line < 500; line++) {
    write(line);
    await pause(10);
  }
  print('The longest frame with 100 log lines a second above 5,000', await measured, 'ms');
  client.socket.disconnect();
  await administrator.leave();
});
