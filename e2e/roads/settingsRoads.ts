import type { Person } from './person.ts';

/** Opens the dialog of this entry during a call, through the side menu. */
export async function openFromMenu({ page, widgets }: Person, entry: string, title = entry) {
  await widgets.getByRole('button', { name: 'Main menu' }).click();
  await page.locator('.side-panel').getByRole('button', { name: entry }).click();
  const dialog = page.getByRole('dialog', { name: title });
  await dialog.waitFor();
  return dialog;
}

/** The camera whose picture leaves, and how many frames of what height it gives. */
export const sentCamera = ({ page }: Person) =>
  page.frame('rc-frame')!.evaluate(() => {
    const track = (window.mediaConnections ?? [])
      .flatMap((connection) => connection.getSenders())
      .find(({ track: one }) => one?.kind === 'video' && one.readyState === 'live')?.track;
    const { frameRate, height } = track?.getSettings() ?? {};
    return { label: track?.label, frameRate, height };
  });
