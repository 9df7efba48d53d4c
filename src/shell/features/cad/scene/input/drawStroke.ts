import { Vector3, type Vector2 } from 'three';

import type { Point } from '../../../../../protocol/cadModels.ts';
import { addLinePoint } from '../../state/strokePoints.ts';
import type { Hit } from '../assembly.ts';
import { dispose } from '../dispose.ts';
import { createSketch } from '../marks/strokeLines.ts';
import { plain, vector } from '../points.ts';
import type { Tools } from './tools.ts';

/** Keeps a stroke from sinking into the surface. */
const LIFT = 0.03;

/** One stroke of the own pen. It begins with the second move over a part, so that a shaky click draws nothing. */
export function drawStroke({ viewer, stage, navigation }: Tools) {
  const { selectedColor: color, selectedWidth: lineWidth } = viewer.pen.get();
  const userId = viewer.ownUserId;
  const camVec = plain(navigation.viewDirection().multiplyScalar(-LIFT));
  const sketch = createSketch(color);
  const geometry: Point[] = [];
  const line: Point[] = [];
  let hasMoved = false;

  function begin({ part: { meshNumber, mesh } }: Hit) {
    stage.scene.add(sketch.line);
    viewer.issue({
      command: 'startParticle',
      userId,
      objectMeshNumber: meshNumber,
      objectPosition: plain(mesh.worldToLocal(new Vector3())),
      rotationState: viewer.state.get().rotationState,
      color,
      lineWidth,
      camVec,
      startAnnotation: false,
      visible: true,
    });
  }

  function add(point: Vector3 | null) {
    if (!point) return;
    geometry.push(plain(point));
    addLinePoint(line, point, camVec);
    sketch.show(line.map(vector));
    stage.redraw();
  }

  return {
    follow(pointer: Vector2, hit: Hit | undefined) {
      const last = geometry.at(-1);
      if (last) return add(hit?.point ?? navigation.besideModel(pointer, vector(last)));
      if (!hit) return;
      if (hasMoved) {
        begin(hit);
        add(hit.point);
      }
      hasMoved = true;
    },
    finish() {
      dispose(sketch.line);
      if (geometry.length > 0) viewer.issue({ command: 'particle', userId, geometry });
    },
  };
}
