import { hashPassword, isPassword } from './people/secrets.ts';
import type { Records } from './records.ts';

/**
 * The steps that fill the demo, by name. Each runs once a data folder, so what a later version adds is a further step.
 * `password` is the demo accounts', as it is stored.
 */
export type DemoSteps = Record<string, (records: Records, password: string) => void>;

/** Accounts and content to try things with. Accounts that still have the demo password follow the setting. */
export async function prepareDemo(records: Records, demoPassword: string, features: DemoSteps[]) {
  const steps = features.flatMap((own) => Object.entries(own));
  const names = steps.map(([name]) => name);
  const twice = names.find((name, place) => names.indexOf(name) !== place);
  if (twice) throw new Error(`Two demo steps are named "${twice}".`);

  const known = records.facts.get('demoPassword')?.value;
  const password =
    known && (await isPassword(demoPassword, known)) ? known : await hashPassword(demoPassword);
  if (known && known !== password) {
    for (const user of records.users.where('password', known)) records.users.save({ ...user, password });
  }
  if (known !== password) records.facts.save({ _id: 'demoPassword', value: password });

  for (const [name, run] of steps) {
    if (records.facts.get(`demo:${name}`)) continue;
    records.together(() => {
      run(records, password);
      records.facts.save({ _id: `demo:${name}`, value: 'done' });
    });
  }
}
