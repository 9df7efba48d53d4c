import { ArrowHelper, Group, MathUtils, MeshBasicMaterial, type Raycaster, type Vector3 } from 'three';

import type { CadTextSprite } from '../../../../../protocol/cadViewer.ts';
import { explodedPlaces } from '../../state/explosion.ts';
import type { ModelFacts } from '../../state/modelFacts.ts';
import type { OpenViewer } from '../../state/viewer.ts';
import { isMarkShown, type ViewerState } from '../../state/viewerState.ts';
import type { Assembly } from '../assembly.ts';
import { follow } from '../follow.ts';
import { plain, vector } from '../points.ts';
import type { Stage } from '../stage.ts';
import { cardSize, createCard, measureCard } from './labelCard.ts';
import { createMarks } from './marks.ts';

const ARROW_COLOR = '#3c6796';
const ARROW_HEAD_COLOR = '#cc6796';
const MOVE_DURATION = 150;

/** A label whose card is under the pointer. Places are in the world. */
export interface TouchedLabel {
  /** The distance from the camera. */
  distance: number;
  place(): Vector3;
  dragTo(place: Vector3): void;
  /** Tells everybody where the card is now. */
  drop(): void;
}

/** The matrix from the part's frame to that of the label's group, in which a move of its card travels. */
function toLabelGroup({ frameAt, offset, partTable }: Assembly, label: CadTextSprite, state: ViewerState) {
  const centreOf = (part: number) => partTable.get(part)?.originalPosition;
  const centre = centreOf(label.parentMeshId);
  const explosion = state.labelExplosions.get(label.spriteUUID);
  const place = centre && explosion && explodedPlaces(explosion, offset.clone().negate(), centreOf)(centre);
  return frameAt(label.rotation, place);
}

export const labelFacts = (assembly: Assembly): Pick<ModelFacts, 'placeCard' | 'fromLabelGroup'> => ({
  placeCard({ text, cameraPosition, objectPosition }) {
    const { unit } = assembly;
    const toCamera = vector(cameraPosition).sub(objectPosition);
    const distance = toCamera.length() * unit;
    const arrowLength = MathUtils.clamp(distance / 2, 1, 10);
    return {
      camPos: plain(toCamera.setLength(arrowLength / unit).add(objectPosition)),
      scale: cardSize(measureCard(text), distance),
    };
  },
  fromLabelGroup: (label, position, state) =>
    plain(vector(position).applyMatrix4(toLabelGroup(assembly, label, state).invert())),
});

/** Draws a label. Its group lies as the part does, but measures in the units of the scene. */
function drawLabel({ text, color, scale, camPos, originPos }: CadTextSprite, unit: number) {
  const card = createCard(text, color);
  const arrow = new ArrowHelper();
  const spot = vector(originPos).multiplyScalar(unit);

  function recalculateArrow() {
    const way = spot.clone().sub(card.position);
    const length = way.length();
    arrow.position.copy(card.position);
    arrow.setLength(length, Math.min(2, 0.2 * length));
    arrow.setDirection(way.normalize());
  }

  card.scale.copy(scale);
  card.position.copy(camPos).multiplyScalar(unit);
  arrow.setColor(ARROW_COLOR);
  arrow.cone.material = new MeshBasicMaterial({ color: ARROW_HEAD_COLOR });
  recalculateArrow();
  const group = Object.assign(new Group(), { name: 'SpriteGroup' }).add(card, arrow);
  group.scale.setScalar(1 / unit);
  return { group, card, recalculateArrow };
}

export function showLabels(viewer: OpenViewer, { tweens, redraw, signal }: Stage, assembly: Assembly) {
  const { unit } = assembly;
  const marks = createMarks(assembly, (label: CadTextSprite) => drawLabel(label, unit));
  let labels: ReturnType<typeof marks.match> = [];

  follow([viewer.state], signal, () => {
    const state = viewer.state.get();
    const placesBefore = new Map(labels.map(({ record }) => [record.id, record.camPos]));
    labels = marks.match(state.labels);
    for (const { record, group, card, recalculateArrow } of labels) {
      group.visible = isMarkShown(state, record);
      if (record.camPos === (placesBefore.get(record.id) ?? record.camPos)) continue;
      tweens.move(card.position, vector(record.camPos).multiplyScalar(unit), MOVE_DURATION, recalculateArrow);
    }
    redraw();
  });

  function labelAt(raycaster: Raycaster): TouchedLabel | undefined {
    const shown = labels.filter(({ group }) => group.visible && group.parent?.visible);
    const [hit] = raycaster.intersectObjects(shown.map(({ card }) => card));
    const label = shown.find(({ card }) => card === hit?.object);
    if (!label || !hit) return undefined;
    const { record, group, card, recalculateArrow } = label;
    return {
      distance: hit.distance,
      place: () => group.localToWorld(card.position.clone()),
      dragTo(place) {
        tweens.move(card.position, group.worldToLocal(place), 0, recalculateArrow);
      },
      drop() {
        const inPart = card.position.clone().divideScalar(unit);
        viewer.issue({
          command: 'moveText',
          userId: viewer.ownUserId,
          spriteUUID: record.spriteUUID,
          objectPosition: plain(inPart.applyMatrix4(toLabelGroup(assembly, record, viewer.state.get()))),
        });
      },
    };
  }

  return { labelAt, hasLabels: () => labels.length > 0 };
}

export type Labels = ReturnType<typeof showLabels>;
