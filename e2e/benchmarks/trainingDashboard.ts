import { restOf, signIn as tokenOf } from '../../platform/testing.ts';
import { benchmark, print, slowestKey } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';
import { press } from '../roads/runRoads.ts';

const PEOPLE = 1000;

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

  const people = Array.from({ length: PEOPLE }, (_, place) => ({
    id: `${place}`,
    name: `Person ${place}`,
    email: `person.${place}@example.com`,
    training: place % 3 ? { progressDate: '2025-05-06T12:00:00.000Z', progressState: 'Finished' } : undefined,
  }));
  await expert.page.route('**/training/courseProtocol/*', (route) => route.fulfill({ json: people }));
  await expert.widgets.getByRole('tab', { name: 'Protocols' }).click();
  await press(expert, 'User information: Course 0', 'PDF, CSV');
  const asked = Date.now();
  await Promise.all([
    expert.page.waitForEvent('download'),
    expert.widgets.getByRole('menuitem', { name: 'PDF' }).click(),
  ]);
  print(`The PDF of a protocol with ${PEOPLE} rows`, Date.now() - asked, 'ms');
  await expert.leave();
});
