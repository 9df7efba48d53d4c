import type { Person } from './person.ts';
import { arriveAs } from './roads.ts';

/** A button of the test's screen. */
export const testButton = ({ widgets }: Person, name: string) =>
  widgets.getByRole('button', { name, exact: true, disabled: false });

/** Leads from a fresh browser through the settings of the connection to its test, with all its lines in sight. */
export async function openConnectionTest(expert: Person) {
  const { page } = expert;
  await arriveAs(expert, 'expert');
  await page.getByRole('button', { name: /menu/i }).first().click();
  await page.getByText('Connection quality').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Connection test' }).click();
  await testButton(expert, 'show more').click();
}

/** Runs all tests until the results can be sent. */
export async function testAll(expert: Person) {
  await testButton(expert, 'Start tests').click();
  await testButton(expert, 'Send test results').waitFor({ timeout: 200_000 });
}
