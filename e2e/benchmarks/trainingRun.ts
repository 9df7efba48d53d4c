import { benchmark, print } from '../roads/figures.ts';
import { person } from '../roads/person.ts';
import { arriveAs } from '../roads/roads.ts';
import { buttonOf, cardOf, press, sees } from '../roads/runRoads.ts';

/** Runs in the page: the time from a press until the next step is there with its text. */
async function timeToNextStep(button: HTMLElement) {
  const badge = () => document.querySelector('.run-badge')?.textContent;
  const before = badge();
  const pressed = performance.now();
  button.click();
  do await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  while (badge() === before || !document.querySelector('.run-text'));
  return performance.now() - pressed;
}

benchmark(import.meta.url, async (platform) => {
  const technician = await person(platform.address);
  const { widgets } = technician;
  await arriveAs(technician, 'technician');
  await technician.visit('/training');
  await widgets.getByRole('tab', { name: 'My trainings' }).click();
  await cardOf(technician, 'Hydraulics service').getByRole('button', { name: 'Start' }).click();
  await sees(technician, 'Hydraulics service');
  await press(technician, 'Start');
  await widgets.getByRole('checkbox').check();

  const times: number[] = [];
  for (let step = 0; step < 4; step++)
    times.push(await buttonOf(technician, 'Next').evaluate(timeToNextStep));
  print('From Next to the next step of a course, saved', Math.max(...times), 'ms');
  await technician.leave();
});
