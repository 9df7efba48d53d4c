import { Vector3, type Vector3Like } from 'three';

import type { Point } from '../../../../protocol/cadModels.ts';

export const vector = (point: Vector3Like) => new Vector3().copy(point);

/** A point in the form in which it is sent. */
export const plain = ({ x, y, z }: Vector3Like): Point => ({ x, y, z });
