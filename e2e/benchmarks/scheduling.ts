import { benchmark, print, slowestKey } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { open, signIn } from '../roads/roads.ts';

const HOUR = 3_600_000;

const many = <Entry>(length: number, make: (place: number) => Entry) =>
  Array.from({ length }, (_, place) => make(place));

const CALLS = many(500, (place) => {
  const inHours = (hours: number) => new Date(Date.now() + (place * 17 - 4000 + hours) * HOUR).toISOString();
  const user = { _id: 'expert', name: 'Erik Expert', email: 'expert@example.com' };
  const dates = { startDate: inHours(0), unlockDate: inHours(0), targetEndDate: inHours(1) };
  return {
    _id: `${place}`,
    callID: `${place}`,
    title: `Call ${place}`,
    owner: user,
    invitations: [{ inviteID: 'i', user }],
    ...dates,
  };
});

const CONTACTS = many(5000, (place) => ({
  _id: `${place}`,
  name: `Person ${place}`,
  email: `${place}@example.com`,
}));

benchmark(import.meta.url, async (platform) => {
  const expert = await person(platform.address);
  const { page, widgets } = expert;
  await page.route('**/api/callControl-scheduling', (route) => route.fulfill({ json: CALLS }));
  await page.route(/contacts\?sortBy=alphabet/, (route) => route.fulfill({ json: CONTACTS }));
  await open(expert);
  await signIn(expert);

  await page.getByRole('main').getByRole('button', { name: 'Scheduling' }).click();
  const opening = Date.now();
  await widgets.locator('article').first().waitFor();
  print('From the click to an agenda of 500 calls', Date.now() - opening, 'ms');
  print('A key in its search', await slowestKey(widgets.locator('input[type=search]')), 'ms');

  await widgets.getByRole('button', { name: 'Add content' }).click();
  await widgets.getByText('Person 0').waitFor();
  print(
    'A key in the search among 5,000 contacts',
    await slowestKey(widgets.locator('input[type=search]')),
    'ms',
  );
  await expert.leave();
});
