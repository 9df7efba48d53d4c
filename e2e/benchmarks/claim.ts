import { setTimeout as pause } from 'node:timers/promises';

import { benchmark, print } from '../roads/figures.ts';
import { cameraButton } from '../roads/inCall.ts';
import { person } from '../roads/person.ts';
import { startCall } from '../roads/roads.ts';

const CLAIMS = 7;

/** Runs in a frame: the time of the next press. */
const nextClick = () => ({
  time: new Promise<number>((resolve) =>
    addEventListener('click', () => resolve(Date.now()), { once: true }),
  ),
});

/**
 * Runs in the frame of the member who sends now: the time of the first frame on its stage that came from somebody else.
 */
const firstFrameOfAnother = () => ({
  time: new Promise<number>((resolve) => {
    const video = document.querySelector('video')!;
    const look: VideoFrameRequestCallback = (_, { rtpTimestamp }) => {
      if (rtpTimestamp) resolve(Date.now());
      else video.requestVideoFrameCallback(look);
    };
    video.requestVideoFrameCallback(look);
  }),
});

benchmark(import.meta.url, async (platform) => {
  let [sender, viewer] = await Promise.all([person(platform.address), person(platform.address)]);
  await startCall(sender, viewer);
  const delays: number[] = [];
  while (delays.length < CLAIMS) {
    const click = await viewer.page.frame('rc-frame')!.evaluateHandle(nextClick);
    const frame = await sender.page.frame('rc-frame')!.evaluateHandle(firstFrameOfAnother);
    await cameraButton(viewer, false).click();
    delays.push((await frame.evaluate(({ time }) => time)) - (await click.evaluate(({ time }) => time)));
    [sender, viewer] = [viewer, sender];
    await pause(2000);
  }
  delays.sort((one, other) => one - other);
  print("From a claim to the other's first frame", delays[Math.floor(CLAIMS / 2)]!, 'ms');
  await Promise.all([sender.leave(), viewer.leave()]);
});
