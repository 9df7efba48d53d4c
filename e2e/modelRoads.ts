import type { Person } from './person.ts';

export const library = ({ page }: Person) => page.getByRole('dialog', { name: '3D models' });

export const modelCard = (somebody: Person, name: string) =>
  library(somebody).getByRole('listitem', { name, exact: true });

export async function openLibrary(somebody: Person) {
  const { page } = somebody;
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('dialog', { name: 'Menu' }).getByRole('button', { name: '3D models' }).click();
  await modelCard(somebody, 'Gearbox.stp').waitFor();
}

export async function uploadModels(somebody: Person, files: Record<string, Buffer>) {
  await library(somebody).getByRole('button', { name: 'Upload files' }).click();
  const area = somebody.page.getByRole('dialog', { name: 'Upload files' });
  await area
    .locator('input[type=file]')
    .setInputFiles(
      Object.entries(files).map(([name, buffer]) => ({ name, buffer, mimeType: 'application/octet-stream' })),
    );
  for (const name of Object.keys(files))
    await somebody.page.locator('.cad-model', { hasText: name }).waitFor();
  await area.getByRole('progressbar').first().waitFor({ state: 'detached' });
  await area.getByRole('button', { name: 'Close' }).click();
}
