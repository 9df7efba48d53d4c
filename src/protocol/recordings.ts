interface Limits {
  /** Bits a second. */
  max_bps?: number;
  /** Frames a second. */
  max_fps?: number;
}

/** How the server wants calls recorded; every part may be missing. */
export interface RecordingConfig {
  /** Whether recordings may be uploaded. */
  allow_sync?: boolean;
  mime_type?: string;
  audio?: Pick<Limits, 'max_bps'>;
  video?: Limits;
  screen?: Limits;
}

/** What describes each request of a recording's upload. */
export interface ChunkHeaders {
  'x-file-id': string;
  'x-file-name': string;
  'x-call-id': string;
  /** The index that the server asked for; from `x-chunk-length` on, the request closes the upload. */
  'x-start-chunk': number;
  /** In bytes. */
  'x-file-size': number;
  'x-chunk-length': number;
  /** In milliseconds. */
  'x-recording-length': number;
  'x-owner-id': string;
}

/** The streams of a call's sound, the own first, and word of when they are others. */
export interface Voices {
  get(): MediaStream[];
  watch(tell: () => void): () => void;
}

/**
 * A part of a recording of the desktop program's window. The shell writes it at once, because the program may end at any
 * moment.
 */
export interface RecordingSlice {
  /** The name of the file. */
  name: string;
  slice: Blob;
  /** Ends the recording: nothing more can be written. */
  stop(): void;
}

export interface EndedRecording {
  /** What a person reads when nothing was saved. */
  failure: string;
  /** False when the person has left the call, and so has to be told elsewhere. */
  tell(isSaved: boolean): boolean;
}

declare module './contract.ts' {
  interface FromServer {
    /** An uploaded recording has become a video of this name. */
    'recording:file:processed': { file: string };
  }
  interface ToWidgets {
    /** Lends the call's voices to the shell's recorder. The conference screen answers at once. */
    'mediastream:lend-voices': { take(voices: Voices): void };
  }
  interface ToShell {
    /** The user's record had no recording key: the widgets app fetched or made this one. */
    'update:encryptionKey': string;
    'recording:slice': RecordingSlice;
    'recording:ended': EndedRecording;
    /** A recording was finished by the hang-up: says where it is, or that there is none, in the reader's language. */
    'recording:outcome': { text: string };
  }
  interface Rest {
    /** The index of the chunk with which the upload goes on. */
    'GET /api/recording/upload/start/:id': { answer: { chunks: number } };
    /** With `ChunkHeaders`: the plain media of one chunk, or nothing to close the upload. */
    'POST /api/recording/': { body: Blob; answer: unknown };
    /** The passphrase of the user's recordings; empty while there is none. */
    'GET /api/users/me/encryptionKey': { answer: string };
  }
}
