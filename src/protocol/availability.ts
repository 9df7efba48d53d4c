/** When people work. Of the two times only the time of day counts. */
export interface Presence {
  /** Seven characters, Monday first: "1" is a working day. */
  weekdays?: string;
  from: string | null;
  until: string | null;
  /** Where the person works; without it, the reader's own. */
  timeZone: string | null;
}

/** When people are away, and who takes their calls meanwhile. */
export interface Absence {
  /** Id of a contact. */
  calls_forward_to: string | null;
  from: string | null;
  /** Without an end the absence lasts until it is taken back. */
  until: string | null;
  message: string;
}

export interface AvailabilityRecord {
  presence: Presence | null;
  absence: Absence | null;
}
