import type { Person } from './person.ts';

export const topDialog = ({ page }: Person) => page.getByRole('dialog').last();

export const pressInDialog = (somebody: Person, name: string) =>
  topDialog(somebody).getByRole('button', { name, exact: true }).click();

/** A tile or a row of the file manager. */
export const fileEntry = (somebody: Person, filename: string) =>
  topDialog(somebody).getByRole('button', { name: new RegExp(`^${filename}`) });

export async function openFiles(somebody: Person) {
  await somebody.page.getByRole('button', { name: 'Menu' }).click();
  await pressInDialog(somebody, 'Files');
  await somebody.page.getByRole('heading', { name: 'Photos (all)' }).waitFor();
}

export async function showView(somebody: Person, view: string) {
  await pressInDialog(somebody, 'Kinds of file');
  await somebody.page.locator('#filemanagersidenav').getByRole('button', { name: view, exact: true }).click();
}

export async function chooseForFile(somebody: Person, filename: string, ...entries: string[]) {
  await pressInDialog(somebody, `More for ${filename}`);
  for (const name of entries) await somebody.page.getByRole('menuitem', { name, exact: true }).click();
}
