import { benchmark, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { startCall } from '../roads/roads.ts';

const CLICKS = 11;

/** Runs in a frame: the time of the next such event. Both browsers read the same machine's clock. */
const nextTime = (type: string) => ({
  time: new Promise<number>((resolve) => {
    addEventListener(type, function note({ target }) {
      if (!(target instanceof Element && target.matches('.pointer-area, .pointer'))) return;
      removeEventListener(type, note);
      resolve(Date.now());
    });
  }),
});

benchmark(import.meta.url, async (platform) => {
  const [customer, expert] = await Promise.all([person(platform.address), person(platform.address)]);
  await startCall(customer, expert);
  const delays: number[] = [];
  while (delays.length < CLICKS) {
    const click = await expert.page.frame('rc-frame')!.evaluateHandle(nextTime, 'click');
    const ripple = await customer.page.frame('rc-frame')!.evaluateHandle(nextTime, 'animationstart');
    await expert.page.mouse.click(640, 400);
    delays.push((await ripple.evaluate(({ time }) => time)) - (await click.evaluate(({ time }) => time)));
  }
  delays.sort((one, other) => one - other);
  print("From a click to the other's ripple", delays[Math.floor(CLICKS / 2)]!, 'ms');
  await Promise.all([customer.leave(), expert.leave()]);
});
