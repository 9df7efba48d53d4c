import { restOf, signIn as tokenOf } from '../../platform/testing.ts';
import { benchmark, print, slowestKey } from '../figures.ts';
import { person } from '../person.ts';
import { arriveAs } from '../roads.ts';

benchmark(import.meta.url, async (platform) => {
  const list = await restOf(platform, await tokenOf(platform, 'expert'))('GET /api/training/');
  const courses = Array.from({ length: 200 }, (_, place) => ({
    ...list.courses[place % list.courses.length]!,
    _id: `course-${place}`,
    title: { en: `Course ${place}` },
  }));

  const expert = await person(platform.address);
  await expert.page.route('**/api/training/', (route) => route.fulfill({ json: { ...list, courses } }));
  await arriveAs(expert, 'expert');
  await expert.visit('/training');
  await expert.widgets.getByRole('tab', { name: 'Management' }).click();
  await expert.widgets.getByRole('article').first().waitFor();
  const search = expert.widgets.getByRole('searchbox');
  await search.click();
  print('A key in the search over 200 courses', await slowestKey(search), 'ms');
  await expert.leave();
});
