import { inShell } from './standIn.ts';

declare global {
  interface StandIns {
    /** The person leaves the camera application without a photo. */
    cancelsPhoto?: boolean;
  }
}

/** Documented behaviour of the camera plugin: from version 8 on its Base64 is a data address, which it wasn't before. */
export const photoCamera = inShell(() => {
  const BASE64 = 0;
  const FILE_ADDRESS = 1;
  const CAMERA = 1;
  // The Android app has version 8 of the plugin, the iOS app an earlier one.
  const isAndroid = navigator.userAgent.includes('Android');

  async function getPicture(
    done: (address: string) => void,
    failed: (reason: string) => void,
    { destinationType, sourceType }: Record<string, unknown>,
  ) {
    const isKnown = destinationType === BASE64 || destinationType === FILE_ADDRESS;
    if (!isKnown || sourceType !== CAMERA) return failed('Unsupported options');
    // An iPhone lends it, and gives it back by itself.
    if (isAndroid) window.standIns.takeCamera();
    if (window.standIns.cancelsPhoto) return failed('No Image Selected');
    const canvas = new OffscreenCanvas(640, 480);
    Object.assign(canvas.getContext('2d')!, { fillStyle: 'teal' }).fillRect(0, 0, 640, 480);
    const photo = await canvas.convertToBlob({ type: 'image/jpeg' });
    if (destinationType === BASE64) {
      const base64 = btoa(String.fromCharCode(...new Uint8Array(await photo.arrayBuffer())));
      return done(isAndroid ? `data:image/jpeg;base64,${base64}` : base64);
    }
    const address = `file:///cache/${Date.now()}.jpg`;
    window.standIns.files.set(address, photo);
    done(address);
  }

  Object.assign(navigator, { camera: { getPicture } });
});
