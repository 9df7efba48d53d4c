import type { MediaType } from '../../protocol/conference.ts';

/** The codecs by the names that session descriptions give them, the best first. */
export const CODECS: Record<MediaType, string[]> = { audio: ['OPUS'], video: ['VP8', 'VP9', 'H264'] };

/** What the members' pictures are sent with, unless a device can't. */
export const OPEN_VIDEO_CODECS = ['VP8', 'VP9'];
