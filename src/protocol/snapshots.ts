export interface SnapshotUpload {
  callID: string;
  /** The id of the sender's socket connection. */
  socketID?: string;
  /** The sender's e-mail address, or the service number of a guest. */
  id: string | null;
  /** A JPEG or PNG picture as a data address. */
  data: string;
}

declare module './contract.ts' {
  interface Rest {
    /** A picture that comes again, because its answer got lost, keeps its name. */
    'POST /api/snapshots': { body: SnapshotUpload; answer: { filename: string } };
    /** A whiteboard, for the user's files; `callID` is empty outside a call. */
    'POST /api/snapshots/save': { body: Omit<SnapshotUpload, 'socketID'>; answer: unknown };
    'GET /api/snapshots/:callID/:filename': { answer: Blob };
  }
}
