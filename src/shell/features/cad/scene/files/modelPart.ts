import type { BufferGeometry, Color, Material } from 'three';

export type PartMaterial = Material & { color: Color };

/** One part as either kind of file delivers it. Its material is its own. */
export interface ModelPart {
  meshNumber: number;
  name: string;
  /** "#" and the groups around it. */
  label: string;
  geometry: BufferGeometry;
  material: PartMaterial;
}

export const FAILURES = {
  notFound: 'FILE NOT FOUND',
  noMeshes: 'AN ERROR HAPPENED (NO MESHES FOUND)',
  download: 'AN ERROR HAPPENED (DOWNLOAD FAILED)',
  unreadable: 'AN ERROR HAPPENED (FILE NOT READABLE)',
  noWebGl: 'AN ERROR HAPPENED (THIS DEVICE CANNOT SHOW 3D)',
} as const;

/** A reason why a model cannot be shown. People read its message in the viewer. */
export class ModelFailure extends Error {
  constructor(kind: keyof typeof FAILURES, cause?: unknown) {
    super(FAILURES[kind], { cause });
    this.name = 'ModelFailure';
  }
}

export function seeThrough(material: Material, opacity: number) {
  Object.assign(material, { transparent: true, premultipliedAlpha: true, opacity });
}
