import { benchmark, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';
import { chooseOnCard, screenOf } from '../roads/runRoads.ts';

const COUNT = 50;

/** Runs in the page: from the click to the next picture that has the drawing. */
async function timeToDraw() {
  const button = [...document.querySelectorAll('button')].find((one) =>
    one.textContent?.endsWith('Show Graph'),
  );
  const start = performance.now();
  button?.click();
  while (!document.querySelector('.dependency-graph svg')) {
    await new Promise((resolve) => requestAnimationFrame(resolve));
  }
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  return performance.now() - start;
}

benchmark(import.meta.url, async (platform) => {
  const expert = await person(platform.address);
  await expert.page.route('**/api/training/', async (route) => {
    const list = await (await route.fetch()).json();
    const first = list.courses.find(({ _id }: { _id: string }) => _id === 'press-safety');
    const courses = Array.from({ length: COUNT }, (_, place) => ({
      ...first,
      _id: place ? `${place}` : first._id,
      title: { en: `Course ${place}` },
      dependencies: place
        ? [...new Set([place >> 1, Math.max(0, place - 3)])].map((id) => (id ? `${id}` : first._id))
        : [],
    }));
    await route.fulfill({ json: { ...list, courses } });
  });
  await arriveAs(expert, 'expert');
  await expert.visit('/training');
  await expert.widgets.getByRole('tab', { name: 'Management' }).click();
  await chooseOnCard(expert, 'Course 0', 'Edit');
  await expert.widgets.getByRole('button', { name: 'Show Graph' }).waitFor();
  print(
    `The graph of ${COUNT} courses, its code included`,
    await screenOf(expert).evaluate(timeToDraw),
    'ms',
  );
  await expert.leave();
});
