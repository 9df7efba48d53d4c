import { BufferGeometryLoader, Color, DoubleSide, MeshPhongMaterial, SRGBColorSpace } from 'three';

import { fieldsOf } from '../../../../../shared/checks/fieldsOf.ts';
import { NO_NAME } from '../../state/modelFacts.ts';
import { ModelFailure, seeThrough, type ModelPart } from './modelPart.ts';
import { nextTask } from './nextTask.ts';
import { zipEntries } from './zipEntries.ts';

const SPECULAR = new Color().setRGB(0.2, 0.2, 0.2, SRGBColorSpace);

const numberOr = (value: unknown, otherwise: number) =>
  typeof value === 'number' && Number.isFinite(value) ? value : otherwise;

function readPart(meshNumber: number, member: unknown[], geometryText: string): ModelPart {
  const [, color, name, , shininess, opacity, , , , , label] = member;
  const [r, g, b]: unknown[] = Array.isArray(color) ? color : [];
  const geometry = new BufferGeometryLoader().parse(JSON.parse(geometryText));
  const material = new MeshPhongMaterial({
    color: new Color().setRGB(numberOr(r, 0), numberOr(g, 0), numberOr(b, 0), SRGBColorSpace),
    specular: SPECULAR,
    shininess: numberOr(shininess, 30),
    side: DoubleSide,
    flatShading: !geometry.hasAttribute('normal'),
  });
  if (numberOr(opacity, 0) > 0) seeThrough(material, numberOr(opacity, 1));
  return {
    meshNumber,
    name: typeof name === 'string' && name ? name : NO_NAME,
    label: typeof label === 'string' && label ? label : '#',
    geometry,
    material,
  };
}

/** Reads one part a task, so that a large model doesn't hold up the screen. */
export async function readMeshArchive(file: ArrayBuffer, indexName: string, signal: AbortSignal) {
  const entries = zipEntries(file);
  const readIndex = entries.get(`${indexName}.json`);
  if (!readIndex) throw new ModelFailure('notFound');

  const index = fieldsOf(JSON.parse(readIndex()));
  const count = Object.keys(index).length;
  const parts: ModelPart[] = [];
  for (let meshNumber = 0; meshNumber < count; meshNumber++) {
    const member = index[meshNumber];
    if (!Array.isArray(member)) continue;
    // A saved scene keeps the members of the parts that it has dropped.
    const readGeometry = entries.get(`${member[0]}.json`);
    if (!readGeometry) continue;
    await nextTask(signal);
    parts.push(readPart(meshNumber, member, readGeometry()));
  }
  return parts;
}
