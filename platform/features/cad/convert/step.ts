import loadReader, { type StepMesh, type StepNode } from 'occt-import-js';
import { BufferGeometry, Color, Float32BufferAttribute, Matrix4 } from 'three';

import type { CadVariant } from '../../../../src/protocol/cadModels.ts';
import { toArchives, type Paint } from './archives.ts';
import type { Member, Part } from './assembly.ts';
import { ConversionError, type Report } from './job.ts';

/** The deflection is a share of the model's box. Each step about halves the triangles. */
const FINENESS: Record<CadVariant, { linearDeflection: number; angularDeflection: number }> = {
  hq: { linearDeflection: 0.001, angularDeflection: 0.3 },
  mix: { linearDeflection: 0.005, angularDeflection: 0.6 },
  lq: { linearDeflection: 0.02, angularDeflection: 1.2 },
};

const STEEL: Paint['color'] = [0.34, 0.38, 0.42];
/** How an assembly names the files that hold its parts. */
const REFERENCES = ['DOCUMENT_FILE', 'EXTERNAL_SOURCE', 'PRODUCT_DEFINITION_WITH_ASSOCIATED_DOCUMENTS'];

/** A part has one colour: that of most of its faces, where they are painted one by one. */
function colorOf({ color, brep_faces }: StepMesh): Paint['color'] {
  const counts = new Map<string, number>();
  let commonest = { color: color ?? STEEL, count: 0 };
  for (const face of brep_faces) {
    const own = face.color ?? color;
    if (!own) continue;
    const count = (counts.get(own.join()) ?? 0) + 1;
    counts.set(own.join(), count);
    if (count > commonest.count) commonest = { color: own, count };
  }
  // The reader gives amounts of light; an archive holds colours as a screen names them.
  const { r, g, b } = new Color(...commonest.color).convertLinearToSRGB();
  return [r, g, b];
}

function partOf(mesh: StepMesh, name: string): Part<Paint> {
  const { position, normal } = mesh.attributes;
  // Measured from one of its corners, a part keeps its shape also far out on a plant's site.
  const [x = 0, y = 0, z = 0] = position.array;
  const corner = [x, y, z];
  const nearby = position.array.map((value, place) => value - corner[place % 3]!);
  const geometry = new BufferGeometry().setIndex(mesh.index.array);
  geometry.setAttribute('position', new Float32BufferAttribute(nearby, 3));
  if (normal) geometry.setAttribute('normal', new Float32BufferAttribute(normal.array, 3));
  return { name, geometry, matrix: new Matrix4().makeTranslation(x, y, z), look: { color: colorOf(mesh) } };
}

function membersOf(node: StepNode, meshes: StepMesh[]): Member<Paint>[] {
  const own = node.meshes.flatMap((place) => meshes[place] ?? []);
  const inner = node.children.flatMap((child) => {
    const members = membersOf(child, meshes);
    const [only] = members;
    const isOnePart = only && child.meshes.length === 1 && child.children.length === 0;
    return isOnePart ? { ...only, name: child.name || only.name } : { name: child.name, members };
  });
  return [...own.map((mesh) => partOf(mesh, mesh.name || node.name)), ...inner];
}

export async function convertStep(content: Buffer, name: string, report: Report) {
  const reader = await loadReader();

  function meshed(variant: CadVariant) {
    const result = reader.ReadStepFile(content, FINENESS[variant]);
    if (!result.success) throw new ConversionError('unreadable');
    if (result.meshes.some(({ index }) => index.array.length > 0))
      return membersOf(result.root, result.meshes);
    throw new ConversionError(REFERENCES.some((word) => content.includes(word)) ? 'otherFiles' : 'noSurface');
  }

  return toArchives(meshed, name, report);
}
