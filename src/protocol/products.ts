/** The part of a 3D model's record that the viewer starts from. */
export interface CadModel {
  _id: string;
  metadata: {
    thumbnail?: string;
    status?: { time?: unknown; filename?: string; totalMeshes?: number };
    /** By quality; null or missing while a quality isn't there. */
    converted?: Partial<Record<'lq' | 'mix' | 'hq', unknown>>;
  };
}

declare module './contract.ts' {
  interface ToShell {
    'products:open-cad-viewer': { model: CadModel; qualitySetting: string };
    /** `fileType` is "image", "video" or "application", which is a PDF. */
    'products:share-file-in-conference': { fileID: string; fileType: string };
  }
}
