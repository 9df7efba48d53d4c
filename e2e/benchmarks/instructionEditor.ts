import { restOf, signIn as tokenOf } from '../../platform/testing.ts';
import { benchmark, print, slowestKey } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';
import { chooseOnCard, press } from '../roads/runRoads.ts';

const FIELDS = ['Title of the instruction', 'Step title', 'Description of the step', 'Title'];

benchmark(import.meta.url, async (platform) => {
  const rest = restOf(platform, await tokenOf(platform, 'expert'));
  const listed = await rest('GET /api/instructions/');
  const whole = await Promise.all(listed.map(({ _id }) => rest('GET /api/instructions/:id', { id: _id })));
  const demo = whole.flatMap(({ steps }) => steps);
  const steps = Array.from({ length: 50 }, (_, place) => demo[place % demo.length]!);
  const stored = await rest('GET /api/instructions/:id', { id: 'filter-change' });

  const expert = await person(platform.address);
  const { page, widgets } = expert;
  const long = {
    ...stored,
    creator: 'expert',
    steps: steps.map((step, place) => ({ ...step, id: `${place}` })),
  };
  await page.route('**/filter-change/edit/', (route) => route.fulfill({ json: long }));
  await arriveAs(expert, 'expert');
  await expert.visit('/instructions');
  await chooseOnCard(expert, stored.title.en!, 'Edit');
  await press(expert, ...Array.from({ length: 10 }, (_, place) => `Expand: Step ${place + 1}`));

  for (const name of FIELDS) {
    const field = widgets.getByRole('textbox', { name, exact: true }).first();
    await field.click();
    print(`A key in "${name}", with 50 steps and ten cards open`, await slowestKey(field), 'ms');
  }
  await expert.leave();
});
