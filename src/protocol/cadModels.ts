import type { FileRecord } from './files.ts';

export const CONVERTING_STATES = {
  ERROR: -1,
  FINISHED: 0,
  CONVERTLQ: 1,
  CONVERTMIXED: 2,
  CONVERTHQ: 3,
  SENDLQ: 4,
  SENDMIXED: 5,
  SENDHQ: 6,
  READING: 7,
  START_CONVERTING: 8,
  IN_QUEUE: 9,
  SERVER_IS_NOT_RESPONDING: 10,
  SERVER_IS_NOT_CONFIGURED: 11,
} as const;

/**
 * The names of each quality: the variant's name in addresses and records, and what follows the model's name in its
 * archive's index.
 */
export const CAD_QUALITIES = {
  '0': { variant: 'hq', suffix: '_hq' },
  '1': { variant: 'mix', suffix: '_mixed' },
  '2': { variant: 'lq', suffix: '_lq' },
} as const;

/** High, mixed, low. */
export type CadQuality = keyof typeof CAD_QUALITIES;
export type CadVariant = (typeof CAD_QUALITIES)[CadQuality]['variant'];

/** A converted model whose name ends so is one binary glTF file, the variant "hq"; any other is a mesh archive. */
export const GLB_ENDING = '_glb_hq';
/** Stands between the number and the name of a part, in the name of its glTF node. */
export const PART_NAME_SEPARATOR = '_#+#_';
/** A part's label is "#" and then its groups, outermost first, each after this. */
export const LABEL_SEPARATOR = '$<§%§>$';

/** One part in the index of a mesh archive, under its number. */
export type CadArchiveMember = [
  /** The name of its geometry's entry, without ".json". */
  entry: string,
  /** Each from 0 to 1. */
  color: [r: number, g: number, b: number],
  name: string,
  unread: unknown,
  shininess: number,
  /** 0 for a part that nobody sees through. */
  opacity: number,
  unread: unknown,
  unread: unknown,
  unread: unknown,
  unread: unknown,
  label?: string,
];

export interface CadModelStatus {
  /** One of `CONVERTING_STATES`. */
  state: number | 'FINISHED';
  /** Shown right after the state: " - 12 s", or why it failed. */
  time?: string;
  /** The name of the converted model's file, without an ending. */
  filename?: string;
  totalMeshes?: number;
  currentMesh?: number;
}

export type CadModelMetadata = {
  owner?: string;
  /** Set only among the models that products may link. */
  ownerEmail?: string;
  sharedWith?: string[];
  callID?: string;
  /** Products by id, with the ids of their sections that offer the model. */
  productReferences?: { id: string; sections: string[] }[];
  /** A stored picture. A viewer makes one only while this is null. */
  thumbnail?: string | null;
  status?: CadModelStatus;
  /** Null for a variant that isn't there. */
  converted?: Partial<Record<CadVariant, unknown>>;
  /** Set while the server keeps the upload, and can convert it again. */
  fileMulterPath?: string;
};

export interface CadModelFile extends Omit<FileRecord, 'metadata'> {
  metadata: CadModelMetadata;
}

export interface Point {
  x: number;
  y: number;
  z: number;
}

/** Where the whole model stood, so that a scene without some of its parts stands the same. */
export interface CadPlacement {
  fixedScale?: number;
  fixedBox?: { min: Point; max: Point };
}

/** The commands that a viewer runs when it is ready, by name and as records. */
export interface CadStartParams {
  name: string[];
  aMsgs: unknown[];
}

export type CadSceneMetadata = Pick<CadPlacement, keyof CadPlacement> & {
  owner?: string;
  sharedWith?: string[];
  callID?: string;
  /** The id of its model. */
  originalModel?: string;
  /** For a thumbnail, the id of the full picture. */
  baseFile?: string;
  /** Marks a full picture, from which the viewer can start. */
  cadScene?: boolean;
  thumbnail?: string;
  quality?: CadQuality;
  startParams?: CadStartParams;
  /** The numbers of the parts that its variants lack. */
  deleteObjects?: number[];
};

/** The picture of a saved scene, or its thumbnail, whose name is "thumb_" and the picture's. */
export interface CadScene extends Omit<FileRecord, 'metadata'> {
  metadata: CadSceneMetadata;
}

/** What starts the viewer and travels in its invitation. */
export interface CadModelDescriptor extends CadPlacement {
  /** The id of a model or a scene. */
  id: string;
  quality: CadQuality;
  filename?: string;
  thumbnail?: string | null;
  time?: string;
  totalMeshes?: number;
  /** Null or false for a variant that isn't there. */
  lq?: boolean | null;
  mix?: boolean | null;
  hq?: boolean | null;
}

export interface CadSceneUpload extends CadPlacement {
  /** Empty outside a call. */
  callID: string;
  user: string;
  /** The id of a model or a scene. */
  modelId: string;
  quality: CadQuality;
  /** A PNG picture as a data address. */
  data: string;
  startParams: CadStartParams;
  deleteObjects: number[];
  name: string;
}

declare module './contract.ts' {
  interface FromServer {
    'cadModels:cadModelStateUpdated': { fileID: string; metadata: CadModelMetadata };
    /** Without content: the list has changed. */
    'cadModels:updatedModel': { model: string; thumbnail: string } | undefined;
  }
  interface Rest {
    'GET /api/cadModels/additionalInfo': { answer: { configCadViewerNoTree?: boolean } };
    'POST /api/cadModels': { body: FormData; answer: CadModelFile };
    /** The scenes are those whose `contentType` is an image's. */
    'GET /api/cadModels/models': { answer: (CadModelFile | CadScene)[] };
    'GET /api/cadModels/callmodels/:callID': { answer: CadScene[] };
    'GET /api/cadModels/productModels/': { answer: CadModelFile[] };
    'GET /api/cadModels/convert/:id': { answer: unknown };
    'GET /api/cadModels/convertingstatus/:id': { answer: CadModelMetadata };
    'DELETE /api/cadModels/:id': { answer: unknown };
    /** A model's thumbnail or a scene's picture. */
    'GET /api/cadModels/get/:id': { answer: Blob };
    'GET /api/cadModels/getCadModel/:id/:variant': { answer: Blob };
    /** Opens a model or a scene to one member of a call, named by e-mail address or service number. */
    'POST /api/cadModels/sharedModelInCall/:callID/:member/:id': { answer: unknown };
    /** Cookies tell who asks. */
    'GET /api/cadModels/sharedModelInCall/:callID/:member/:id/:variant': { answer: Blob };
    'POST /api/cadModels/saveScene': { body: CadSceneUpload; answer: unknown };
    /** `data` is a PNG picture as a data address. */
    'POST /api/cadModels/setThumb': {
      body: { modelId: string; user: string; data: string };
      answer: unknown;
    };
  }
}
