import type { Person } from './person.ts';

export const topDialog = ({ page }: Person) => page.getByRole('dialog').last();

export const pressInDialog = (somebody: Person, name: string) =>
  topDialog(somebody).getByRole('button', { name, exact: true }).click();

/** A tile or a row of the file manager. */
export const fileEntry = (somebody: Person, filename: string) =>
  topDialog(somebody).getByRole('button', { name: new RegExp(`^${filename}`) });

/** The menu's entry, from the start page or from a call. */
export async function filesEntry({ page, widgets }: Person) {
  if (page.url().endsWith('/conference')) await widgets.getByRole('button', { name: 'Main menu' }).click();
  else {
    // A page that arrives closes the menu.
    await page.locator('.feature-tile').first().waitFor();
    await page.getByRole('button', { name: 'Menu' }).click();
  }
  return page.getByRole('dialog', { name: 'Menu' }).getByRole('button', { name: 'Files', exact: true });
}

export async function openFiles(somebody: Person) {
  await (await filesEntry(somebody)).click();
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
