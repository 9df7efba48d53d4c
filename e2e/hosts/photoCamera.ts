import { inShell } from './standIn.ts';

declare global {
  interface StandIns {
    /** The person leaves the camera application without a photo. */
    cancelsPhoto?: boolean;
  }
}

export const photoCamera = inShell(() => {
  const BASE64 = 0;
  const FILE_ADDRESS = 1;
  const CAMERA = 1;

  async function getPicture(
    done: (address: string) => void,
    failed: (reason: string) => void,
    { destinationType, sourceType }: Record<string, unknown>,
  ) {
    const isKnown = destinationType === BASE64 || destinationType === FILE_ADDRESS;
    if (!isKnown || sourceType !== CAMERA) return failed('Unsupported options');
    if (window.standIns.cancelsPhoto) return failed('No Image Selected');
    const canvas = new OffscreenCanvas(640, 480);
    Object.assign(canvas.getContext('2d')!, { fillStyle: 'teal' }).fillRect(0, 0, 640, 480);
    const photo = await canvas.convertToBlob({ type: 'image/jpeg' });
    if (destinationType === BASE64)
      return done(btoa(String.fromCharCode(...new Uint8Array(await photo.arrayBuffer()))));
    const address = `file:///cache/${Date.now()}.jpg`;
    window.standIns.files.set(address, photo);
    done(address);
  }

  Object.assign(navigator, { camera: { getPicture } });
});
