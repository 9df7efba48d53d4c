import type { ArConfig } from '../../../src/protocol/ar.ts';
import type { ApiFamily } from '../../core/api.ts';

/** The local media server relays no H264. */
const CONFIG: ArConfig = {
  ios: { default: { BITRATE: 2048, RESOLUTION: '1280x720', FRAMERATE: 30, EXCLUDED_CODECS: ['H264'] } },
};

export const arConfig: ApiFamily = (route) => {
  // Every conference screen asks, a guest's too.
  route('GET /api/ar/config', () => CONFIG);
};
