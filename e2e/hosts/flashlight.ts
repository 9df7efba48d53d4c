import { inEveryFrame, inShell, type PhoneWindow } from './standIn.ts';

declare const window: PhoneWindow;

declare global {
  interface StandIns {
    isLightOn?: boolean;
  }
}

/** Documented behaviour of the plugin: it answers late, and only by the functions that it was given. */
export const flashlightPlugin = inShell(() => {
  const turn = (isOn: boolean) => (onDone: () => void) => {
    window.standIns.isLightOn = isOn;
    setTimeout(onDone);
  };
  window.plugins.flashlight = {
    available: (onAnswer: (isAvailable: boolean) => void) => setTimeout(onAnswer, 0, true),
    switchOn: turn(true),
    switchOff: turn(false),
  };
});

/** Web standard: a track that can light has a constraint `torch`. Every camera has one, which goes out with its track. */
export const trackWithTorch = inEveryFrame(() => {
  const track = MediaStreamTrack.prototype;
  const { applyConstraints, getCapabilities, getSettings, stop } = track;
  // Android asks a camera with a torch for its largest picture, and the browser's own would be 4K.
  const largest = { width: { min: 1, max: 1280 }, height: { min: 1, max: 720 } };
  let lit: MediaStreamTrack | undefined;
  const light = (camera?: MediaStreamTrack) => {
    lit = camera;
    top!.standIns.isLightOn = Boolean(camera);
  };
  const isCamera = (which: MediaStreamTrack) =>
    which.kind === 'video' && which.label.startsWith('fake_device');

  track.getCapabilities = function () {
    return { ...getCapabilities.call(this), ...(isCamera(this) && { torch: true, ...largest }) };
  };
  track.getSettings = function () {
    return { ...getSettings.call(this), ...(isCamera(this) && { torch: lit === this }) };
  };
  track.applyConstraints = async function (wanted) {
    const [first] = wanted?.advanced ?? [];
    if (!first || !('torch' in first) || !isCamera(this)) return applyConstraints.call(this, wanted);
    light(first.torch ? this : undefined);
  };
  track.stop = function () {
    if (lit === this) light();
    stop.call(this);
  };
});
