import { BufferAttribute, Color, Material, Mesh, type BufferGeometry, type Object3D } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';

import { LABEL_SEPARATOR, PART_NAME_SEPARATOR } from '../../../../../protocol/cadModels.ts';
import { NO_NAME } from '../../state/modelFacts.ts';
import { seeThrough, type ModelPart, type PartMaterial } from './modelPart.ts';

const LARGEST_FLAT_GROUP = 100;
const NUMBER_OF_UNNUMBERED_GROUP = 9_999_999_999;

type FileMesh = Mesh<BufferGeometry, PartMaterial>;

const isMesh = (node: Object3D): node is FileMesh =>
  node instanceof Mesh &&
  node.material instanceof Material &&
  'color' in node.material &&
  node.material.color instanceof Color;

/** The loader rewrites `name`, and keeps the file's own here. */
const nameOf = ({ userData, name }: Object3D) => (typeof userData.name === 'string' ? userData.name : name);

function splitName(node: Object3D): { meshNumber?: number; name: string } {
  const whole = nameOf(node).trim();
  const at = whole.indexOf(PART_NAME_SEPARATOR);
  if (at < 0) return { name: whole };
  const meshNumber = Number(whole.slice(0, at) || NaN);
  const name = whole.slice(at + PART_NAME_SEPARATOR.length).trim();
  return Number.isFinite(meshNumber) ? { meshNumber, name } : { name };
}

function labelOf({ parent }: Object3D): string {
  if (!parent || nameOf(parent) === 'scene') return '#';
  return labelOf(parent) + (parent.children.length > 1 ? LABEL_SEPARATOR + nameOf(parent) : '');
}

/** A mirror turns every triangle inside out. */
function turnFaces(geometry: BufferGeometry) {
  const corners = geometry.index?.array ?? Array(geometry.getAttribute('position').count).keys();
  geometry.setIndex([...corners].toReversed());
}

/** A copy of its geometry, standing where the file puts it. */
function placedGeometry(mesh: FileMesh): BufferGeometry {
  const geometry = mesh.geometry.clone();
  // Packed numbers can't hold what a transform makes of them.
  for (const name of ['position', 'normal'].filter((name) => geometry.hasAttribute(name))) {
    const packed = geometry.getAttribute(name);
    const plain = new BufferAttribute(new Float32Array(packed.count * 3), 3);
    for (let i = 0; i < packed.count; i++) plain.setXYZ(i, packed.getX(i), packed.getY(i), packed.getZ(i));
    geometry.setAttribute(name, plain);
  }
  if (mesh.matrixWorld.determinant() < 0) turnFaces(geometry);
  return geometry.applyMatrix4(mesh.matrixWorld);
}

/** One geometry for the meshes of a large flat group; none when they don't fit together. */
function mergedGeometry(group: Object3D): BufferGeometry | null {
  const { children } = group;
  if (children.length <= LARGEST_FLAT_GROUP || children.some((child) => child.children.length > 0))
    return null;
  const geometries = children.filter(isMesh).map(placedGeometry);
  if (!geometries.every((geometry) => geometry.hasAttribute('uv'))) {
    for (const geometry of geometries) geometry.deleteAttribute('uv');
  }
  return geometries.length > 0 ? mergeGeometries(geometries, true) : null;
}

function ownMaterial(mesh: FileMesh, geometry: BufferGeometry): PartMaterial {
  const material = mesh.material.clone();
  if (!geometry.hasAttribute('normal')) Object.assign(material, { flatShading: true });
  if (material.opacity !== 1) seeThrough(material, material.opacity);
  return material;
}

/** The parts of a glTF scene, in its order. */
export function gltfParts(scene: Object3D): ModelPart[] {
  const parts: ModelPart[] = [];
  const add = (mesh: FileMesh, geometry: BufferGeometry, meshNumber = splitName(mesh).meshNumber) =>
    parts.push({
      meshNumber: meshNumber ?? parts.length,
      name: splitName(mesh).name || NO_NAME,
      label: labelOf(mesh),
      geometry,
      material: ownMaterial(mesh, geometry),
    });

  function visit(node: Object3D) {
    if (isMesh(node)) add(node, placedGeometry(node));
    const merged = mergedGeometry(node);
    const meshes = node.children.filter(isMesh);
    if (!merged || !meshes[0]) return node.children.forEach(visit);
    const numbers = meshes.map((mesh) => splitName(mesh).meshNumber ?? NUMBER_OF_UNNUMBERED_GROUP);
    const smallest = numbers.reduce((least, number) => Math.min(least, number));
    add(meshes[0], merged, smallest);
  }

  scene.updateMatrixWorld(true);
  visit(scene);
  return parts;
}
