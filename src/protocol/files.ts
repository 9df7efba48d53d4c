/** Which files may be uploaded. Sizes in megabytes. */
export interface FileConfig {
  maxFileSize: number;
  /** By kind of file, such as images, videos, documents, models. */
  [category: string]: { mimeTypes: string[]; maxSize: number } | number;
}

/** A stored file as the server describes it. */
export interface FileRecord {
  _id: string;
  filename: string;
  contentType: string;
  uploadDate?: string;
  metadata?: { thumbnail?: string; owner?: string } & Record<string, unknown>;
}

/** A stored file as the records of editors hold it, and as lists and viewers take it. */
export interface MediaFile {
  id: string;
  /** A stored picture, or the address of one. */
  thumbnailId?: string;
  /** "image", "video" or "application", which is a PDF. */
  fileType: string;
  name: string;
  /** In px, of a picture. */
  width?: number;
  height?: number;
}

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
    'DELETE /api/files/:id': { answer: unknown };
  }
}
