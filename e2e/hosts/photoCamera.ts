import { inShell } from './standIn.ts';

export const photoCamera = inShell(() => {
  const FILE_ADDRESS = 1;
  const CAMERA = 1;

  async function getPicture(
    done: (address: string) => void,
    failed: (reason: string) => void,
    { destinationType, sourceType }: Record<string, unknown>,
  ) {
    if (destinationType !== FILE_ADDRESS || sourceType !== CAMERA) return failed('Unsupported options');
    const canvas = new OffscreenCanvas(640, 480);
    Object.assign(canvas.getContext('2d')!, { fillStyle: 'teal' }).fillRect(0, 0, 640, 480);
    const address = `file:///cache/${Date.now()}.jpg`;
    window.standIns.files.set(address, await canvas.convertToBlob({ type: 'image/jpeg' }));
    done(address);
  }

  Object.assign(navigator, { camera: { getPicture } });
});
