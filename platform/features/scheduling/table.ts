import type { Records } from '../../core/records.ts';

/** What a scheduled call shows besides its plan. It is kept apart, for a description with pictures is large. */
export interface StoredDetails {
  /** The id of the call. */
  _id: string;
  html: string;
  location: string;
  /** Id of the picture's file. */
  picture?: string;
}

/** Which news of a scheduled call its people have had. */
export interface StoredProgress {
  _id: string;
  isActiveTold?: boolean;
  isStartTold?: boolean;
}

export const openDetails = (records: Records) => records.table<StoredDetails>('scheduledCallDetails');
export const openProgress = (records: Records) => records.table<StoredProgress>('scheduledCallProgress');
