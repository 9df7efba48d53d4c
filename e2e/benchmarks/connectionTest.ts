import { openConnectionTest, testButton } from '../roads/connectionTestRoads.ts';
import { benchmark, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';

benchmark(import.meta.filename, async ({ address }) => {
  const expert = await person(address);
  try {
    await openConnectionTest(expert);
    const firstLine = await expert.page.frame('rc-frame')!.evaluate(
      () =>
        new Promise<number>((resolve) => {
          const lines = document.querySelector('[role="log"]')!;
          const start = [...document.querySelectorAll('button')].find(
            ({ textContent }) => textContent === 'Start tests',
          )!;
          const pressed = performance.now();
          new MutationObserver(() => resolve(performance.now() - pressed)).observe(lines, {
            childList: true,
          });
          start.click();
        }),
    );
    print('connection test: from the press to the first line', firstLine, 'ms');
    const started = performance.now();
    await testButton(expert, 'Send test results').waitFor({ timeout: 200_000 });
    print('connection test: all tests', (performance.now() - started) / 1000, 's');
  } finally {
    await expert.leave();
  }
});
