import type { RecordingType } from '../../../../protocol/conference.ts';
import type { RecordingConfig } from '../../../../protocol/recordings.ts';
import { dateToTimestamp } from '../../../app/utilities.ts';

export const RECORDING_CHUNK_LENGTH = 2000;

const EXTENSIONS: Record<string, string> = { 'x-matroska': 'mkv', quicktime: 'mov', ogg: 'ogv' };

/** The file types that are tried in this order, after the server's own wish. Safari writes only the last one. */
const TYPES = ['video/webm;codecs=h264', 'video/webm', 'video/mp4'];

function recordableType(wanted = TYPES[0]!): string {
  const isSupported = (type: string) => globalThis.MediaRecorder?.isTypeSupported(type);
  return [wanted, ...TYPES].find(isSupported) ?? wanted;
}

/** The server's configuration for one kind of picture, with the defaults. */
export function recordingOptions(config: RecordingConfig | null, type: RecordingType) {
  const limits = type === 'screen' ? config?.screen : config?.video;
  return {
    frameRate: limits?.max_fps || 25,
    options: {
      mimeType: recordableType(config?.mime_type || undefined),
      audioBitsPerSecond: config?.audio?.max_bps || 128_000,
      videoBitsPerSecond: limits?.max_bps || 2_500_000,
    },
  };
}

export function recordingName(time: Date, mimeType: string): string {
  const [, subtype = 'webm'] = /\/([\w-]+)/.exec(mimeType) ?? [];
  return `recording_from_${dateToTimestamp(time)}.${EXTENSIONS[subtype] ?? subtype}`;
}
