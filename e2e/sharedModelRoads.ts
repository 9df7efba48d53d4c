import type { Person } from './person.ts';
import { isViewerReady, library } from './sceneRoads.ts';

export async function openLibraryInCall(somebody: Person) {
  await somebody.widgets.getByRole('button', { name: 'Main menu' }).click();
  await somebody.page
    .getByRole('dialog', { name: 'Menu' })
    .getByRole('button', { name: '3D models' })
    .click();
  await library(somebody).waitFor();
}

export const joinButton = ({ widgets }: Person) => widgets.getByRole('button', { name: 'join cad-viewer' });

/** A press counts only once the owner's model has loaded, which the button doesn't show. */
export async function joinViewer(member: Person, owner: Person) {
  const request = owner.page.getByRole('dialog', { name: 'Request to join' });
  await isViewerReady(owner);
  const deadline = Date.now() + 30_000;
  while (!(await request.isVisible()) && Date.now() < deadline) await joinButton(member).click();
  await request.getByRole('button', { name: 'Accept' }).click();
  await isViewerReady(member);
}
