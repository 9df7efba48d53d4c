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

export async function joinViewer(member: Person, owner: Person) {
  await joinButton(member).click({ timeout: 60_000 });
  const request = owner.page.getByRole('dialog', { name: 'Request to join' });
  await request.getByRole('button', { name: 'Accept' }).click({ timeout: 60_000 });
  await isViewerReady(member);
}
