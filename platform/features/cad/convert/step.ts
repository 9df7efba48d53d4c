import loadReader, { type Reader, type StepMesh, type StepNode } from 'occt-import-js';
import { BufferGeometry, Color, Float32BufferAttribute, Matrix4, Triangle } from 'three';

import type { CadVariant } from '../../../../src/protocol/cadModels.ts';
import { toArchives, type Paint } from './archives.ts';
import { isGroup, type Member, type Part } from './assembly.ts';
import { ConversionError, type Report } from './job.ts';
import { productsIn, type Product } from './stepProducts.ts';

/** The deflection is a share of the model's box. Each step about halves the triangles. */
const FINENESS: Record<CadVariant, { linearDeflection: number; angularDeflection: number }> = {
  hq: { linearDeflection: 0.001, angularDeflection: 0.3 },
  mix: { linearDeflection: 0.005, angularDeflection: 0.6 },
  lq: { linearDeflection: 0.02, angularDeflection: 1.2 },
};

/** In bytes, the most that the reader can have. */
const WHOLE_MEMORY = 2 ** 31;

const STEEL: Paint['color'] = [0.34, 0.38, 0.42];
/** How an assembly names the files that hold its parts. */
const REFERENCES = ['DOCUMENT_FILE', 'EXTERNAL_SOURCE', 'PRODUCT_DEFINITION_WITH_ASSOCIATED_DOCUMENTS'];

function areaOf({ attributes, index }: StepMesh, { first, last }: StepMesh['brep_faces'][number]) {
  const triangle = new Triangle();
  let area = 0;
  for (let place = first; place <= last; place++) {
    for (const [corner, point] of [triangle.a, triangle.b, triangle.c].entries())
      point.fromArray(attributes.position.array, index.array[place * 3 + corner]! * 3);
    area += triangle.getArea();
  }
  return area;
}

/** An archive has one colour a part: that of most of its surface, where its faces are painted one by one. */
function colorOf(mesh: StepMesh): Paint['color'] {
  const areas = new Map<string, number>();
  let commonest = { color: mesh.color ?? STEEL, area: 0 };
  for (const face of mesh.brep_faces) {
    const color = face.color ?? mesh.color ?? STEEL;
    const area = (areas.get(color.join()) ?? 0) + areaOf(mesh, face);
    areas.set(color.join(), area);
    if (area > commonest.area) commonest = { color, area };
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

const solidsOf = ({ solids, components }: Product): number =>
  components.length > 0 ? components.reduce((sum, component) => sum + solidsOf(component), 0) : solids;

/** Deals an assembly's solids out to its components, in whose order the reader lists them. */
function dealtOut({ components }: Product, solids: StepMesh[]): Member<Paint>[] {
  return components.flatMap<Member<Paint>>((component) => {
    const { name } = component;
    if (component.components.length > 0) return { name, members: dealtOut(component, solids) };
    const own = solids.splice(0, component.solids);
    if (own.length === 1) return own.map((mesh) => partOf(mesh, name || mesh.name));
    return { name, members: own.map((mesh) => partOf(mesh, mesh.name || name)) };
  });
}

function membersOf(node: StepNode, meshes: StepMesh[], products: Product[]): Member<Paint>[] {
  const own = node.meshes.flatMap((place) => meshes[place] ?? []);
  const assemblies = products.filter(
    (product) =>
      product.name === node.name && product.components.length > 0 && solidsOf(product) === own.length,
  );
  // In doubt the parts stay side by side, rather than get each other's names.
  if (own.length > 0 && assemblies.length === 1) return dealtOut(assemblies[0]!, own);
  const inner = node.children.flatMap((child) => {
    const members = membersOf(child, meshes, products);
    const [only] = members;
    const isOnePart = only && !isGroup(only) && child.meshes.length === 1 && child.children.length === 0;
    return isOnePart ? { ...only, name: child.name || only.name } : { name: child.name, members };
  });
  return [...own.map((mesh) => partOf(mesh, mesh.name || node.name)), ...inner];
}

/** Some surfaces are empty in sound models, too, but those fit into memory. */
const isCutShort = ({ HEAPU8 }: Reader, meshes: StepMesh[]) =>
  HEAPU8.length === WHOLE_MEMORY &&
  meshes.some(({ brep_faces: faces }) => faces.some(({ first, last }) => last < first));

export async function convertStep(content: Buffer, name: string, report: Report) {
  const reader = await loadReader();
  const products = productsIn(content.toString());

  function meshed(variant: CadVariant) {
    const result = reader.ReadStepFile(content, FINENESS[variant]);
    if (!result.success) throw new ConversionError('unreadable');
    const hasSurface = result.meshes.some(({ index }) => index.array.length > 0);
    if (hasSurface && !isCutShort(reader, result.meshes))
      return membersOf(result.root, result.meshes, products);
    // When its memory is full, the reader still lists the parts, but without some of their surfaces, or any.
    if (result.meshes.length > 0) throw new ConversionError('tooLarge');
    throw new ConversionError(REFERENCES.some((word) => content.includes(word)) ? 'otherFiles' : 'noSurface');
  }

  return toArchives(meshed, name, report);
}
