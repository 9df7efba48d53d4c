import { Box3, Matrix4, Vector3, type BufferGeometry } from 'three';

import { LABEL_SEPARATOR } from '../../../../src/protocol/cadModels.ts';
import { ConversionError } from './job.ts';

/** The viewer's centring, and its tolerance for parts of the same shape, rely on such a size. */
const LONGEST_SIDE = 2000;
/** A zip file holds few more entries. */
export const MOST_PARTS = 50_000;
const LONGEST_NAME = 200;

export interface Part<Look> {
  name: string;
  /** Indexed triangles, perhaps shared with other parts. */
  geometry: BufferGeometry;
  /** Where the geometry stands in the model. */
  matrix?: Matrix4;
  look: Look;
}

export interface Group<Look> {
  name: string;
  members: Member<Look>[];
}

export type Member<Look> = Group<Look> | Part<Look>;

export const isGroup = <Look>(member: Member<Look>) => 'members' in member;

/** The parts in the order of their numbers, each with the names of the groups around it. */
export const partsOf = <Look>(
  members: Member<Look>[],
  path: string[] = [],
): (Part<Look> & { path: string[] })[] =>
  members.flatMap((member) =>
    isGroup(member) ? partsOf(member.members, [...path, member.name]) : [{ ...member, path }],
  );

const plainName = (name: string) => name.replaceAll(LABEL_SEPARATOR, ' ').trim().slice(0, LONGEST_NAME);

/** The parts without empty groups. The viewer's tree knows a group by its name alone, so namesakes are counted. */
export function tidied<Look>(members: Member<Look>[]): Member<Look>[] {
  const namesakes = new Map<string, number>();
  return members.flatMap((member): Member<Look>[] => {
    if (!isGroup(member)) return [{ ...member, name: plainName(member.name) }];
    const inner = tidied(member.members);
    if (inner.length === 0) return [];
    const name = plainName(member.name) || 'Group';
    const count = (namesakes.get(name) ?? 0) + 1;
    namesakes.set(name, count);
    return [{ name: count > 1 ? `${name} (${count})` : name, members: inner }];
  });
}

/** What brings the parts to the origin, and to the size of all models. */
export function placementOf(parts: Part<unknown>[]): Matrix4 {
  if (parts.length === 0) throw new ConversionError('noSurface');
  if (parts.length > MOST_PARTS) throw new ConversionError('tooLarge');
  const box = new Box3();
  const point = new Vector3();
  for (const { geometry, matrix = new Matrix4() } of parts) {
    const position = geometry.getAttribute('position');
    for (let vertex = 0; vertex < position.count; vertex++) {
      box.expandByPoint(point.fromBufferAttribute(position, vertex).applyMatrix4(matrix));
    }
  }
  const scale = LONGEST_SIDE / Math.max(...box.getSize(point).toArray());
  if (!Number.isFinite(scale) || scale === 0) throw new ConversionError('unreadable');
  const toOrigin = new Matrix4().makeTranslation(box.getCenter(point).negate());
  return new Matrix4().makeScale(scale, scale, scale).multiply(toOrigin);
}

/** The part's own copy of its geometry, moved in one step: far from the origin, two would round its shape away. */
export function placed({ geometry, matrix = new Matrix4() }: Part<unknown>, placement: Matrix4) {
  const whole = placement.clone().multiply(matrix);
  const own = geometry.clone().applyMatrix4(whole);
  const determinant = whole.determinant();
  // Pressed flat, it has no normals to turn.
  if (determinant === 0) own.deleteAttribute('normal');
  // A mirror turns the corners' order round, and with it every face inside out.
  if (determinant < 0) own.index?.array.reverse();
  return own;
}
