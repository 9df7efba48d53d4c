/*
 * Lets cameras and microphones be unplugged, plugged in or blocked while a page runs. Both lists
 * live in localStorage, so frames of one origin share them, while each frame keeps its own set of
 * the tracks it captured. A change is stored, `look` ends the tracks it hits, and the storage
 * event makes the other frames do the same. The wrapped `getUserMedia`, `enumerateDevices` and
 * `query` read the lists anew at each call.
 */
import { inEveryFrame } from './standIn.ts';

type Kind = 'camera' | 'microphone';

declare global {
  interface Window {
    plugs: {
      /** Unplugs the device with this label. */
      unplug(label: string): void;
      plugIn(label: string): void;
      /** Blocks devices as people do with the sign beside the address. */
      block(...kinds: Kind[]): void;
    };
  }
}

/**
 * Cameras and microphones that come and go, and the browser's lock. Documented behaviour: tracks end with their device or
 * permission, a page that names a device that is gone is refused, and every page hears `devicechange`.
 */
export const plugs = inEveryFrame(() => {
  const devices = navigator.mediaDevices;
  if (!devices) return;
  const kept = (name: string): string[] => JSON.parse(localStorage.getItem(name) ?? '[]');
  const isGone = (label: string) => kept('unplugged').includes(label);
  const isBlocked = (kind: string) => kept('blocked').includes(kind);
  const live = new Set<MediaStreamTrack>();

  function look() {
    for (const track of live) {
      const kind = track.kind === 'video' ? 'camera' : 'microphone';
      if (track.readyState === 'ended' || !(isGone(track.label) || isBlocked(kind))) continue;
      // `stop` fires no `ended` event by itself, so that is dispatched by hand.
      track.stop();
      track.dispatchEvent(new Event('ended'));
    }
  }
  const keep = (name: string, entries: string[]) => {
    localStorage.setItem(name, JSON.stringify(entries));
    // The storage event doesn't reach the window that wrote, so this frame looks for itself.
    look();
  };
  window.plugs = {
    unplug(label) {
      keep('unplugged', [...kept('unplugged'), label]);
      devices.dispatchEvent(new Event('devicechange'));
    },
    plugIn(label) {
      keep(
        'unplugged',
        kept('unplugged').filter((one) => one !== label),
      );
      devices.dispatchEvent(new Event('devicechange'));
    },
    // The given kinds replace the former list: `block('camera')` and then `block()` leaves nothing
    // blocked.
    block: (...kinds) => keep('blocked', kinds),
  };
  // The other frames of the page hear it so.
  addEventListener('storage', ({ key }) => {
    look();
    if (key === 'unplugged') devices.dispatchEvent(new Event('devicechange'));
  });

  const list = devices.enumerateDevices.bind(devices);
  devices.enumerateDevices = async () => (await list()).filter(({ label }) => !isGone(label));

  const capture = devices.getUserMedia.bind(devices);
  devices.getUserMedia = async (wanted = {}) => {
    if ((wanted.video && isBlocked('camera')) || (wanted.audio && isBlocked('microphone')))
      throw new DOMException('Permission denied', 'NotAllowedError');
    // The unfiltered list is needed below, to tell whether a device of the wanted kind is gone.
    const all = await list();
    for (const [kind, constraint] of [
      ['videoinput', wanted.video],
      ['audioinput', wanted.audio],
    ] as const) {
      if (!constraint) continue;
      // Without a `deviceId`, as with `video: true`, `Object` turns undefined into an empty
      // object, so `exact` is undefined and the destructuring doesn't throw.
      const { exact } = Object((constraint as MediaTrackConstraints).deviceId) as { exact?: string };
      const present = all.filter((device) => device.kind === kind && !isGone(device.label));
      if (present.length === 0) throw new DOMException('Requested device not found', 'NotFoundError');
      if (exact && !present.some(({ deviceId }) => deviceId === exact))
        throw new DOMException('', 'OverconstrainedError');
      // If the page names no device, the browser could pick the unplugged one. With two cameras
      // and one gone, 1 < 2, so `video: true` becomes a constraint with the `exact` id of the one
      // left.
      if (!exact && present.length < all.filter((device) => device.kind === kind).length)
        Object.assign(wanted, {
          [kind === 'videoinput' ? 'video' : 'audio']: {
            ...Object(constraint),
            deviceId: { exact: present[0]!.deviceId },
          },
        });
    }
    const stream = await capture(wanted);
    for (const track of stream.getTracks()) live.add(track);
    return stream;
  };
  const query = navigator.permissions.query.bind(navigator.permissions);
  navigator.permissions.query = async (wanted) =>
    isBlocked(wanted.name) ? ({ state: 'denied' } as PermissionStatus) : query(wanted);
});
