import { pdfOfPages } from '../../platform/features/files/demoPdf.ts';
import { restOf, signIn as tokenOf } from '../../platform/testing.ts';
import { benchmark, print, slowestKey } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';
import { buttonOf, openRun, press, showsPdfPage } from '../roads/runRoads.ts';

const MANUAL = pdfOfPages(
  Array.from({ length: 100 }, (_, page) => [
    `Page ${page + 1}`,
    Array(24).fill('Tighten crosswise with 25 Nm.'),
  ]),
);

/** Runs in the page: the time from a press to the picture after it. */
async function timeOfPress(button: HTMLElement) {
  const pressed = performance.now();
  button.click();
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  return performance.now() - pressed;
}

benchmark(import.meta.url, async (platform) => {
  const rest = restOf(platform, await tokenOf(platform, 'expert'));
  const stored = await rest('GET /api/instructions/:id', { id: 'filter-change' });
  const others = Array.from({ length: 499 }, (_, place) => ({
    ...stored,
    _id: `copy-${place}`,
    title: { en: `Procedure ${place}` },
  }));
  const manual = stored.steps.find(({ inlineFilePageRange }) => inlineFilePageRange.length > 0)!.inlineFile;

  const expert = await person(platform.address);
  const { page, widgets } = expert;
  await page.route('**/api/instructions/', (route) => route.fulfill({ json: [stored, ...others] }));
  await page.route(`**/api/files/get/${manual}`, (route) =>
    route.fulfill({ body: MANUAL, contentType: 'application/pdf' }),
  );
  await arriveAs(expert, 'expert');

  await expert.visit('/instructions');
  await widgets.getByRole('article').first().waitFor();
  print('A key in the search over 500 instructions', await slowestKey(widgets.getByRole('searchbox')), 'ms');

  await openRun(expert, stored.title.en!);
  await press(expert, 'Start');
  await widgets.getByRole('checkbox').check();
  const next = buttonOf(expert, 'Next');
  const times = [await next.evaluate(timeOfPress), await next.evaluate(timeOfPress)];
  print('From Next to the next step', Math.max(...times), 'ms');

  const opening = Date.now();
  await next.evaluate(timeOfPress);
  await showsPdfPage(expert);
  print('From Next to the first page of a PDF of 100', Date.now() - opening, 'ms');
  await expert.leave();
});
