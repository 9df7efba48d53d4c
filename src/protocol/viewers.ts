import type { Party } from './connection.ts';

export const SYNC_METHODS = ['INVITE', 'SYNC', 'BYE'] as const;

export type SyncEvent = 'pdfviewer:syncMessage' | 'videosession:syncMessage';

export interface Invitation {
  /** Where the call's members get the file. */
  url: string;
  fileID: string;
}

export interface PdfTextSelection {
  /** The number of the page, counted from 0. */
  index: number;
  /** Top left and bottom right of each rectangle, in the page's own units. */
  coords: [x1: number, y1: number, x2: number, y2: number][];
}

export interface PdfViewState {
  /** The page, counted from 1. */
  page: number;
  zoom: number;
  /** Left and top of the view, in the page's own units. */
  scrollX: number;
  scrollY: number;
  /** The page's size as a share of the scroll area's. */
  viewportX: number;
  viewportY: number;
  /** Width by height of the scroll area. */
  ratio: number;
  selection: PdfTextSelection | null;
}

export interface VideoPlaybackState {
  /** In seconds. */
  timestamp: number;
  state: 'play' | 'pause';
}

export type SyncData = Invitation | PdfViewState | VideoPlaybackState;

/** What older clients neither send nor read. */
export interface SyncMarks {
  /** Names this one opening of a file. The member who opened it has chosen the name. */
  viewing?: string;
  /** In ms, since what it tells came about: it may have waited for a line. */
  age?: number;
  /** In ms. The server has kept it for so long, for a member whose line was lost. */
  late?: number;
  /** The key of the tool whose place the file takes: its sender knew of that one. */
  instead?: string;
}

/** Goes to the call's other members, never back to its sender. */
export interface SyncMessage {
  method: (typeof SYNC_METHODS)[number];
  callID: string | null;
  /** A BYE has its marks only. */
  data: { device: 'web' } & Partial<SyncData> & SyncMarks;
  from: Party;
}

type Relayed = Omit<SyncMessage, 'data'> & { data?: unknown };

declare module './contract.ts' {
  interface ToServer extends Record<SyncEvent, SyncMessage> {}
  interface FromServer extends Record<SyncEvent, Relayed> {}
  interface Rest {
    /** Opens a file to the members of a call. */
    'POST /api/files/sharedFileInCall/:callID/:id': { answer: unknown };
    /** A guest names the service token. */
    'GET /api/files/sharedFileInCall/:callID/:id': { query: { service_token?: string }; answer: Blob };
  }
}
