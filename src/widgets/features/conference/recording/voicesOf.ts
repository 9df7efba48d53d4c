import type { MediaStreamService } from '../../../../media/streams.ts';

/** The streams of this member's own microphone, and of everybody else. */
export const voicesOf = ({ get, watch }: Pick<MediaStreamService, 'get' | 'watch'>) => ({
  get: () => [get('audio', 'local'), get('audio', 'remote')].filter((stream) => stream !== undefined),
  watch,
});
