import type { MediaStreamService } from '../../../../media/streams.ts';

/** The own microphone, and everybody else. */
export const voicesOf = ({ get, watch }: Pick<MediaStreamService, 'get' | 'watch'>) => ({
  get: () => [get('audio', 'local'), get('audio', 'remote')].filter((stream) => stream !== undefined),
  watch,
});
