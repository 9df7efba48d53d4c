// @vitest-environment happy-dom
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';

import type { PlatformService } from '../../../app/platform.ts';
import { createIsLit } from '../bridge/liveMedia.ts';
import { createConference } from '../conference.ts';
import { connected, member, showPart } from '../controls/testing.tsx';
import { followFlashlight } from './flashlight.ts';

afterEach(() => vi.useRealTimers());

function eve(send: boolean, flashlight: boolean) {
  const { live } = member('Eve');
  const metadata = { ...live.metadata, flashlight };
  return connected(member('Eve', { live: { ...live, video: { ...live.video, send }, metadata } }));
}

interface Device {
  host?: 'iOS' | 'voice glasses';
  hasLight?: boolean;
  isBroken?: boolean;
}

/** `switched` lists what the real light was told. */
async function film({ host, hasLight = true, isBroken = false }: Device) {
  const { widgets, update, sent, shell } = await showPart(null, eve(false, false));
  vi.useFakeTimers();
  const switched: boolean[] = [];
  const track = Object.assign(new EventTarget(), {
    stop() {},
    getCapabilities: () => ({ torch: hasLight && host !== 'iOS' }),
    getSettings: () => ({ torch: host === 'voice glasses' ? false : switched.at(-1) }),
    applyConstraints: async ({ advanced }: { advanced: [{ torch: boolean }] }) =>
      isBroken ? Promise.reject(new Error('Too hot')) : switched.push(advanced[0].torch),
  });
  const platformService: PlatformService = {
    ...widgets.platformService,
    isIOSApp: () => host === 'iOS',
    isHmt1: () => host === 'voice glasses',
    getFlashlight: () => ({
      available: (answer) => answer(hasLight),
      switchOn(done, failed) {
        if (isBroken) return failed('Too hot');
        switched.push(true);
        done();
      },
      switchOff: () => switched.push(false),
    }),
  };
  const life = new AbortController();
  onTestFinished(() => life.abort());
  followFlashlight({ ...widgets, platformService }, life.signal);
  const camera = Object.assign(new MediaStream(), { getTracks: () => [track] });
  widgets.service(createConference).mediaStreams.registerStream('video', 'local', camera);

  const settle = () => vi.advanceTimersByTimeAsync(0);
  return {
    switched,
    life,
    sent,
    isLit: widgets.service(createIsLit).get,
    /** The reports that the conference got since the last look. */
    reports: () => sent().flatMap(([name, , params]) => (name === 'change_capabilities' ? [params] : [])),
    async conferenceSays(send: boolean, flashlight: boolean) {
      update(eve(send, flashlight));
      await settle();
    },
    async turnToFront() {
      const availableDevices = { isUsingFacingMode: true, selectedFacingMode: 'user' };
      shell.send('settings:media-constraints', { availableDevices });
      await settle();
    },
  };
}

const can = (canUseFlashlight: boolean) => [{ capabilities: { canUseFlashlight } }];

it.each<Device>([{}, { host: 'iOS' }, { host: 'voice glasses' }])(
  'follows the conference while the rear camera sends: %o',
  async (device) => {
    const { conferenceSays, turnToFront, reports, switched } = await film(device);
    await conferenceSays(false, true);
    expect([switched, reports()]).toEqual([[], []]);
    for (const isOn of [true, true, false, true]) await conferenceSays(true, isOn);
    expect([switched, reports()]).toEqual([[true, false, true], can(true)]);
    await turnToFront();
    expect([switched.at(-1), reports()]).toEqual([false, can(false)]);
  },
);

it.each<Device>([{}, { host: 'iOS' }])('offers nothing on a device without a light: %o', async (device) => {
  const { conferenceSays, reports, switched } = await film({ ...device, hasLight: false });
  await conferenceSays(true, true);
  expect([switched, reports()]).toEqual([[], []]);
});

it.each<Device>([{}, { host: 'iOS' }, { isBroken: true }, { host: 'iOS', isBroken: true }])(
  'counts as lit only when it was switched, and else takes the wish back: %o',
  async (device) => {
    const { conferenceSays, isLit, sent } = await film(device);
    await conferenceSays(true, true);
    const isTakenBack = sent().some(([name]) => name === 'flashlight');
    expect([isLit(), isTakenBack]).toEqual([!device.isBroken, Boolean(device.isBroken)]);
  },
);

it("puts the phone's light out with the screen", async () => {
  const { conferenceSays, life, switched } = await film({ host: 'iOS' });
  await conferenceSays(true, true);
  life.abort();
  expect(switched).toEqual([true, false]);
});
