import { loadCode } from '../../../shared/loadCode.ts';
import type { Plugin } from '../../core/plugin.ts';

const load = () => loadCode(() => import('./nativePictures.ts'));

function offerNativePictures(): void {
  window.parentTakeIosRTCSnapshot = async () => (await load()).takeNativeFrame();
  window.parentTakeNativeSnapshot = async (options) => (await load()).takeNativePhoto(options);
}

export default { atStart: [offerNativePictures] } satisfies Plugin;
