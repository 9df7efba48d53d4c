import { expect } from 'vitest';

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

/** Runs in a page: whether the call's video has the colour of the viewer's sky in its corner. */
function showsSky(videos: HTMLVideoElement[]) {
  const pen = new OffscreenCanvas(20, 20).getContext('2d')!;
  return videos.some((video) => {
    pen.drawImage(video, 0, 0, 20, 20);
    const { data } = pen.getImageData(1, 1, 1, 1);
    return [0xc0, 0xd0, 0xe0].every((share, channel) => Math.abs(data[channel]! - share) < 25);
  });
}

export const watchesModel = ({ widgets }: Person) =>
  expect.poll(() => widgets.locator('video').evaluateAll(showsSky), { timeout: 60_000 }).toBe(true);
