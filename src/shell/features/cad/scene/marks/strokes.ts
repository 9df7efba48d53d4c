import { Group, Vector3 } from 'three';

import type { CadAnnotation } from '../../../../../protocol/cadViewer.ts';
import { strokeLine } from '../../state/strokePoints.ts';
import type { OpenViewer } from '../../state/viewer.ts';
import { isMarkShown } from '../../state/viewerState.ts';
import { rotationOf, type Assembly } from '../assembly.ts';
import { follow } from '../follow.ts';
import { vector } from '../points.ts';
import type { Stage } from '../stage.ts';
import { createMarks } from './marks.ts';
import { createThickLines } from './strokeLines.ts';

/** Draws the finished strokes, each as a child of its part. */
export function showStrokes(viewer: OpenViewer, { redraw, signal }: Stage, assembly: Assembly) {
  const marks = createMarks(assembly, (stroke: CadAnnotation) => {
    const { geometry, camVector, color, width, parentPos } = stroke;
    const turns = stroke.rotation ?? viewer.state.get().rotationState;
    // The group undoes where the part stood in the author's world, for that is where the points were picked.
    const group = Object.assign(new Group(), { name: 'AnnotationGroup' });
    group.position.copy(parentPos ?? new Vector3().applyMatrix4(assembly.frameAt(turns).invert()));
    group.quaternion.copy(rotationOf(turns).invert());
    group.scale.setScalar(1 / assembly.unit);
    const { line, dline } = createThickLines(strokeLine(geometry, camVector).map(vector), color, width);
    return { group: group.add(line, dline), dline };
  });

  follow([viewer.state, viewer.settings], signal, () => {
    const state = viewer.state.get();
    for (const { record, group, dline } of marks.match(state.strokes.filter(({ geometry }) => geometry[1]))) {
      group.visible = isMarkShown(state, record);
      dline.visible = viewer.settings.get().showShadowAnnotationLines;
    }
    redraw();
  });
}
