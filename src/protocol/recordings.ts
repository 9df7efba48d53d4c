interface Limits {
  /** Bits a second. */
  max_bps?: number;
  /** Frames a second. */
  max_fps?: number;
}

/** How the server wants calls recorded; every part may be missing. */
export interface RecordingConfig {
  mime_type?: string;
  audio?: Pick<Limits, 'max_bps'>;
  video?: Limits;
  screen?: Limits;
}

declare module './contract.ts' {
  interface ToShell {
    /** The user had no recording key, and the widgets app made this one. */
    'update:encryptionKey': string;
  }
  interface Rest {
    /** The passphrase of the user's recordings; empty while there is none. */
    'GET /api/users/me/encryptionKey': { answer: string };
  }
}
