import type { Person } from './person.ts';

export const historyOf = ({ page }: Person) => page.getByRole('dialog', { name: 'Call history' });

/** The call that the history shows. */
export const recordOf = (somebody: Person) => historyOf(somebody).getByRole('article');

export const pressInRecord = (somebody: Person, name: string) =>
  recordOf(somebody).getByRole('button', { name, exact: true }).click();

export const showTab = (somebody: Person, name: string) =>
  recordOf(somebody).getByRole('tab', { name }).click();

/** The newest row that has this title. */
export const callRow = ({ page }: Person, title: string) =>
  page.locator('.call-row', { hasText: title }).first();

export const showsCall = (somebody: Person, title: string) =>
  recordOf(somebody).getByRole('heading', { name: title }).waitFor();

export async function openHistory(somebody: Person) {
  await somebody.page.getByRole('button', { name: 'Menu' }).click();
  await somebody.page.getByRole('dialog').getByRole('button', { name: 'Call history' }).click();
  await recordOf(somebody).waitFor();
}

export async function closeHistory(somebody: Person) {
  await historyOf(somebody).getByRole('button', { name: 'Close' }).click();
  await historyOf(somebody).waitFor({ state: 'detached' });
}
