import type { Platform } from '../../../core/platform.ts';
import type { LocalRecording } from '../../recordings/recordService.ts';

/** Phones record nothing, and have no view for it. */
export const hasLocalView = (
  isRecordingEnabled: boolean,
  { android, iOS, isPhoneApp }: Pick<Platform, 'android' | 'iOS' | 'isPhoneApp'>,
) => isRecordingEnabled && !(android || iOS || isPhoneApp);

export interface LocalSituation {
  /** Ids of the recording that is uploaded, and of the one that is being opened or saved. */
  uploading: string | undefined;
  opening: string | undefined;
  inCall: boolean;
  isAllowedToSync: boolean;
}

/** What the tile of a recording shows and offers. One that still runs can only be watched. */
export function tileOf(
  { id, isRunning }: Pick<LocalRecording, 'id' | 'isRunning'>,
  { uploading, opening, inCall, isAllowedToSync }: LocalSituation,
) {
  const syncs = isAllowedToSync && opening !== id && !isRunning;
  return {
    isGreyed: [uploading, opening].some((other) => other !== undefined && other !== id),
    isOpening: opening === id,
    hasMenu: !uploading && !opening && !isRunning,
    hasProgress: syncs && uploading === id && !inCall,
    hasUpload: syncs && !uploading && !inCall,
    hasStop: syncs && uploading === id,
  };
}
