/** A number, which may come as a text. */
type Megabytes = number | string;

/** Which files may be uploaded. */
export interface FileConfig {
  maxFileSize: Megabytes;
  /** The limits for each kind of file, such as images, videos, documents, models. */
  [category: string]: { mimeTypes: string[]; maxSize?: Megabytes } | Megabytes;
}

/** The whole answer to an upload that the server refuses. */
export type UploadRefusal = 'INVALID_FILE_TYPE' | 'FILE_SIZE_EXCEEDED' | 'FILE_IS_INFECTED';

interface FileMetadata {
  owner?: string;
  /** Ids of users. */
  sharedWith?: string[];
  /** The call that it belongs to. */
  callID?: string;
  /** The id of a stored picture; a video's may be the picture itself, as a data address. */
  thumbnail?: string | null;
  /** For a thumbnail, the file that it shows. */
  baseFile?: string;
  /** Taken during its call. */
  original?: boolean;
}

/** A stored file as the server describes it. */
export interface FileRecord {
  _id: string;
  filename: string;
  contentType: string;
  uploadDate?: string;
  metadata?: FileMetadata & Record<string, unknown>;
}

/** A stored file as the records of editors hold it, and as lists and viewers take it. */
export interface MediaFile {
  id: string;
  /** A stored picture; a video's may be the picture itself, as a data address. */
  thumbnailId?: string;
  /** "image", "video" or "application", which is a PDF. */
  fileType: string;
  name: string;
  /** In px, of a picture. */
  width?: number;
  height?: number;
}

/** What an upload says of the kind of record that it is for. */
export type FileMark = 'instructionId' | 'trainingId' | 'productId' | 'scheduledCallId';

declare module './contract.ts' {
  interface ToWidgets {
    'settings:file-config': { fileConfig: FileConfig };
  }
  interface Rest {
    'GET /api/files/config': { answer: FileConfig };
    'POST /api/files': { body: FormData; answer: FileRecord };
    'GET /api/files/info/:id': { answer: FileRecord };
    'GET /api/files/:id': { answer: Blob };
    'GET /api/files/get/:id': { answer: Blob };
    'GET /api/files/photos': { answer: FileRecord[] };
    'GET /api/files/videos': { answer: FileRecord[] };
    'GET /api/files/documents': { answer: FileRecord[] };
    /** Each picture, and its thumbnail as a record of its own. */
    'GET /api/files/callphotos/:callID': { answer: FileRecord[] };
    'GET /api/files/callvideos/:callID': { answer: FileRecord[] };
    /** Sets whom it is shared with. */
    'PUT /api/files/:id': { body: FileRecord; answer: unknown };
    'DELETE /api/files/:id': { answer: unknown };
    'DELETE /api/files/sharedFile/:id': { answer: unknown };
    'DELETE /api/files/referencedFile/:id': { answer: unknown };
  }
}
