import { expect } from 'vitest';

import { benchmark, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { recordingsOf, startRecording } from '../roads/recordings.ts';
import { startCall } from '../roads/roads.ts';

benchmark(import.meta.filename, async ({ address }) => {
  const [customer, expert] = await Promise.all([person(address), person(address)]);
  const recorded = (time: number) =>
    expect
      .poll(async () => (await recordingsOf(expert))[0]?.recordingLength, { timeout: 60_000, interval: 1000 })
      .toBeGreaterThan(time);
  try {
    await startCall(customer, expert);
    await startRecording(expert, customer);
    await recorded(1000);
    const frame = expert.page.frame('rc-frame')!;
    // The browser reports no task below 50 ms; the gaps between timers show all of them.
    const gaps = await frame.evaluateHandle(() => {
      document.getElementById('record-canvas-wrapper')!.style.cssText = 'width: 1280px; height: 720px;';
      const seen = { longest: 0, last: performance.now() };
      setInterval(() => {
        seen.longest = Math.max(seen.longest, performance.now() - seen.last);
        seen.last = performance.now();
      });
      return seen;
    });
    await recorded(15_000);
    print(
      'Longest task during an encrypted recording at 1280x720',
      await gaps.evaluate(({ longest }) => longest),
      'ms',
    );
  } finally {
    await Promise.all([customer.leave(), expert.leave()]);
  }
});
