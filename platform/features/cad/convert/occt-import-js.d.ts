declare module 'occt-import-js' {
  type Color = [r: number, g: number, b: number];

  export interface StepNode {
    name: string;
    /** Places in the result's list of meshes. */
    meshes: number[];
    children: StepNode[];
  }

  export interface StepMesh {
    name: string;
    color?: Color;
    /** Each is a range of triangles. */
    brep_faces: { first: number; last: number; color: Color | null }[];
    attributes: { position: { array: number[] }; normal?: { array: number[] } };
    index: { array: number[] };
  }

  export interface Reader {
    /** Its memory, which grows as needed. */
    HEAPU8: Uint8Array;
    ReadStepFile(
      content: Uint8Array,
      fineness: { linearDeflection: number; angularDeflection: number },
    ): { success: false } | { success: true; root: StepNode; meshes: StepMesh[] };
  }

  export default function load(): Promise<Reader>;
}
