import { readFile } from 'node:fs/promises';

import type { Person } from './person.ts';

export const screenOf = ({ page }: Person) => page.frame('rc-frame')!;

export const buttonOf = ({ widgets }: Person, name: string) =>
  widgets.getByRole('button', { name, exact: true });

export async function press(somebody: Person, ...names: string[]) {
  for (const name of names) await buttonOf(somebody, name).click();
}

export const sees = ({ widgets }: Person, heading: string) =>
  widgets.getByRole('heading', { name: heading, exact: true }).waitFor();

export const cardOf = ({ widgets }: Person, title: string) =>
  widgets.getByRole('article').filter({ hasText: title });

/** Leads from any page to the start page of an instruction. */
export async function openRun(somebody: Person, title: string) {
  await somebody.visit('/instructions');
  await cardOf(somebody, title)
    .getByRole('button', { name: /^Start/ })
    .click();
  await sees(somebody, title);
}

/** Presses one of the round buttons of a wide card. */
export async function chooseOnCard(somebody: Person, title: string, action: string) {
  const card = cardOf(somebody, title);
  const toggle = card.locator('[aria-expanded]');
  if ((await toggle.getAttribute('aria-expanded')) === 'false') await toggle.click();
  await card.getByRole('button', { name: action }).last().click();
}

/** The file that `act` brings. */
export async function downloaded({ page }: Person, act: () => Promise<unknown>) {
  const [download] = await Promise.all([page.waitForEvent('download'), act()]);
  return { name: download.suggestedFilename(), buffer: await readFile(await download.path()) };
}

/** Waits until the embedded document shows a page with something on it. */
export const showsPdfPage = (somebody: Person) =>
  screenOf(somebody).waitForFunction(() => {
    const canvas = document.querySelector<HTMLCanvasElement>('.inline-pdf canvas');
    return canvas
      ?.getContext('2d')
      ?.getImageData(0, 0, canvas.width, canvas.height)
      .data.some((value) => value < 128);
  });
