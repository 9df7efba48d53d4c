import { expect, onTestFinished, test } from 'vitest';

import { cameraButton, joinAsGuest } from '../roads/inCall.ts';
import { startPlatform } from '../roads/localPlatform.ts';
import { person, type Person } from '../roads/person.ts';
import { startCall } from '../roads/roads.ts';

declare global {
  interface Window {
    capturedPictures?: MediaStreamTrack[];
    /** While it is a list, what goes to the server waits in it. */
    heldBack?: (() => void)[];
  }
}

/** Runs in every frame: notes each camera and screen that is opened, and lets the line to the server stall. */
function watchDevicesAndLine() {
  const captured: MediaStreamTrack[] = (window.capturedPictures = []);
  const devices = navigator.mediaDevices;
  for (const way of devices ? (['getUserMedia', 'getDisplayMedia'] as const) : []) {
    const capture = devices[way].bind(devices);
    devices[way] = async (constraints?: MediaStreamConstraints) => {
      const stream = await capture(constraints);
      captured.push(...stream.getVideoTracks());
      return stream;
    };
  }
  const { send } = WebSocket.prototype;
  WebSocket.prototype.send = function (message) {
    if (window.heldBack && this.url.includes('socket.io'))
      window.heldBack.push(() => send.call(this, message));
    else send.call(this, message);
  };
}

async function lightsOf({ page }: Person) {
  const lit = () =>
    (window.capturedPictures ?? [])
      .filter(({ readyState }) => readyState === 'live')
      .map((track) => (track.getSettings().displaySurface ? 'screen' : 'camera'));
  return (await Promise.all(page.frames().map((frame) => frame.evaluate(lit)))).flat();
}

test('camera and screen go from hand to hand among three, also when two press at once', async () => {
  const platform = await startPlatform();
  const all = await Promise.all([
    person(platform.address),
    person(platform.address),
    person(platform.address),
  ]);
  onTestFinished(async () => {
    await Promise.all(all.map(({ leave }) => leave()));
    await platform.close();
  });
  await Promise.all(all.map(({ page }) => page.addInitScript(watchDevicesAndLine)));
  const [customer, expert, guest] = all;
  await joinAsGuest(guest, 'Robin', await startCall(customer, expert), expert);

  async function onlyShows(sender: Person | undefined, what?: 'camera' | 'screen') {
    const lights = all.map((somebody) => (somebody === sender ? [what] : []));
    await expect.poll(() => Promise.all(all.map(lightsOf)), { timeout: 20_000 }).toEqual(lights);
    const viewers = all.filter((somebody) => somebody !== sender);
    await Promise.all(viewers.map((viewer) => cameraButton(viewer, false).waitFor()));
    if (sender) await Promise.all(viewers.map((viewer) => viewer.seesMovingPicture()));
  }

  await onlyShows(customer, 'camera');
  await guest.widgets.getByRole('button', { name: 'Share screen', exact: true }).click();
  await expert.widgets.getByText('Camera has been claimed by Robin.').waitFor();
  await onlyShows(guest, 'screen');

  // Both have pressed before the server hears of either.
  for (const claimant of [customer, expert]) {
    await claimant.page.evaluate(() => void (window.heldBack = []));
    await cameraButton(claimant, false).click();
    await expect.poll(() => lightsOf(claimant), { timeout: 20_000 }).toEqual(['camera']);
  }
  const release = ({ page }: Person) =>
    page.evaluate(() => {
      for (const send of window.heldBack!) send();
      window.heldBack = undefined;
    });
  await release(customer);
  await cameraButton(customer, true).waitFor();
  await release(expert);
  await onlyShows(expert, 'camera');

  await cameraButton(expert, true).click();
  await onlyShows(undefined);
  await Promise.all(all.map(({ widgets }) => widgets.getByRole('button', { name: 'Claim video' }).waitFor()));
});
