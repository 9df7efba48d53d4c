import { strToU8, zipSync, type Zippable } from 'fflate';
import type { BufferGeometry, Matrix4 } from 'three';

import {
  CAD_QUALITIES,
  CONVERTING_STATES,
  LABEL_SEPARATOR,
  type CadArchiveMember,
  type CadVariant,
} from '../../../../src/protocol/cadModels.ts';
import { entryOfPart } from '../sceneArchive.ts';
import { partsOf, placed, placementOf, tidied, type Member } from './assembly.ts';
import type { Converted, Report } from './job.ts';

export interface Paint {
  color: [r: number, g: number, b: number];
  /** Set for a part that one sees through. */
  opacity?: number;
}

const SHININESS = 30;

/** The finest comes first, because the others are placed as it is. */
const STEPS = [
  { ...CAD_QUALITIES[0], state: CONVERTING_STATES.CONVERTHQ },
  { ...CAD_QUALITIES[1], state: CONVERTING_STATES.CONVERTMIXED },
  { ...CAD_QUALITIES[2], state: CONVERTING_STATES.CONVERTLQ },
];

function jsonOf(geometry: BufferGeometry) {
  const attributes = Object.entries(geometry.attributes).map(([name, { itemSize, array }]) => {
    const rounded = Array.from(array, (value) => Math.round(value * 1000) / 1000);
    return [name, { itemSize, type: 'Float32Array', array: rounded, normalized: false }];
  });
  const index = { type: 'Uint32Array', array: Array.from(geometry.index?.array ?? []) };
  return { type: 'BufferGeometry', data: { attributes: Object.fromEntries(attributes), index } };
}

function archiveOf(parts: ReturnType<typeof partsOf<Paint>>, placement: Matrix4, indexName: string) {
  const index: Record<number, CadArchiveMember> = {};
  const entries: Zippable = {};
  for (const [number, part] of parts.entries()) {
    const { name, path, look } = part;
    const entry = entryOfPart(number);
    const label = ['#', ...path].join(LABEL_SEPARATOR);
    index[number] = [entry, look.color, name, 0, SHININESS, look.opacity ?? 0, 0, 0, 0, 0, label];
    // A coarse mesh may have lost a tiny part, whose number stays free.
    if (!part.geometry.index?.count) continue;
    entries[`${entry}.json`] = strToU8(JSON.stringify(jsonOf(placed(part, placement))));
  }
  return zipSync({ [`${indexName}.json`]: strToU8(JSON.stringify(index)), ...entries }, { level: 3 });
}

/** The three mesh archives of a model that `meshed` gives in each fineness, with the same parts every time. */
export function toArchives(
  meshed: (variant: CadVariant) => Member<Paint>[],
  name: string,
  report: Report,
): Converted {
  const converted: Converted = { filename: `${name}_stp`, totalMeshes: 0, variants: {} };
  let placement: Matrix4 | undefined;
  for (const [done, { variant, suffix, state }] of STEPS.entries()) {
    const { totalMeshes } = converted;
    report({
      state,
      ...(done > 0 && { totalMeshes, currentMesh: Math.round((totalMeshes * done) / STEPS.length) }),
    });
    const parts = partsOf(tidied(meshed(variant)));
    placement ??= placementOf(parts);
    converted.totalMeshes = parts.length;
    converted.variants[variant] = archiveOf(parts, placement, converted.filename + suffix);
  }
  return converted;
}
