import { Box3, GridHelper, MathUtils, Sphere, Vector3 } from 'three';

import { explodedPlaces } from '../state/explosion.ts';
import type { OpenViewer } from '../state/viewer.ts';
import { INITIAL_STATE, type ViewerState } from '../state/viewerState.ts';
import { anglesOf, type Assembly, type Part } from './assembly.ts';
import { follow } from './follow.ts';
import { vector } from './points.ts';
import type { Stage } from './stage.ts';

const GRID_DROP = 5;
const TURN = { duration: 150, busy: 200 };
const GRID_DURATION = 100;
/** From so many parts on, an explosion isn't animated. */
const LARGE_MODEL = 200;

const AXES = ['x', 'y', 'z'] as const;

/** Turns and explodes the model as the state says, and keeps the grid below it. */
export function showPose(
  viewer: Pick<OpenViewer, 'state'>,
  stage: Stage,
  assembly: Assembly,
  aimedPart: () => number | undefined,
) {
  const { controls, tweens, later } = stage;
  const { group, parts, partTable, offset } = assembly;
  const modelBox = new Box3();
  const grid = new GridHelper(50, 25, 'white', 'white');
  const angles = new Vector3();
  let { rotationState: turns, explosion, restorations } = INITIAL_STATE;
  let places = parts.map(() => offset);
  let runningTurns = 0;
  let isExploding = false;

  const restingBox = (part: Part, index: number) =>
    part.bBox.clone().applyMatrix4(assembly.frameAt(turns, places[index]));

  function measure(gridDuration: number) {
    modelBox.makeEmpty();
    parts.forEach((part, index) => modelBox.union(restingBox(part, index)));
    // However far somebody zooms out, the model stays in sight.
    const { radius } = modelBox.getBoundingSphere(new Sphere());
    controls.maxDistance = MathUtils.clamp(5 * radius, 100, 300);
    tweens.move(grid.position, { x: offset.x, y: modelBox.min.y - GRID_DROP, z: offset.z }, gridDuration);
  }

  function turn({ rotationState }: ViewerState, duration: number) {
    // After the fourth turn the count begins again, and the model must not spin back.
    for (const axis of AXES) if (rotationState[axis] < turns[axis]) angles[axis] = 0;
    turns = rotationState;
    tweens.move(angles, anglesOf(turns), duration, () => group.rotation.setFromVector3(angles));
  }

  function explode(state: ViewerState, duration: number) {
    explosion = state.explosion;
    const centreOf = (number: number) => partTable.get(number)?.originalPosition;
    const placeOf = explodedPlaces(explosion, offset.clone().negate(), centreOf);
    const from = parts.map(({ mesh }) => mesh.position.clone());
    const to = (places = parts.map(({ originalPosition }) => vector(placeOf(originalPosition))));
    tweens.run(parts, duration, (share) =>
      parts.forEach(({ mesh }, index) => mesh.position.lerpVectors(from[index]!, to[index]!, share)),
    );
  }

  function animateTurn(state: ViewerState) {
    turn(state, TURN.duration);
    runningTurns++;
    later(TURN.duration, () => measure(GRID_DURATION));
    later(TURN.busy, () => runningTurns--);
  }

  function animateExplosion(state: ViewerState) {
    const steps = Math.abs(state.explosion.value - explosion.value);
    const duration = Math.min(500, 100 + 25 * (steps - 1));
    explode(state, steps > 1 ? duration : 0);
    measure(GRID_DURATION + duration);

    const index = parts.findIndex(({ meshNumber }) => meshNumber === aimedPart());
    const current = parts[index];
    if (current && steps > 1) {
      tweens.move(controls.target, restingBox(current, index).getCenter(new Vector3()), duration);
    }
    isExploding = true;
    later(Math.min(400, 20 * steps), () => {
      isExploding = false;
      update();
    });
  }

  function placeAtOnce(state: ViewerState) {
    restorations = state.restorations;
    turn(state, 0);
    explode(state, 0);
    measure(0);
  }

  function update() {
    const state = viewer.state.get();
    if (state.restorations !== restorations) placeAtOnce(state);
    if (AXES.some((axis) => state.rotationState[axis] !== turns[axis])) animateTurn(state);
    if (state.explosion.value !== explosion.value && !isExploding) {
      if (parts.length < LARGE_MODEL) animateExplosion(state);
      else {
        explode(state, 0);
        measure(0);
      }
    }
    group.updateMatrixWorld();
  }

  // Panning can't lose the model either. At other times this limit would push the camera away from a moving target.
  controls.addEventListener('start', () => {
    const { center, radius } = modelBox.getBoundingSphere(new Sphere());
    controls.cursor.copy(center);
    controls.maxTargetRadius = Math.max(radius, center.distanceTo(controls.target));
  });
  controls.addEventListener('end', () => {
    controls.maxTargetRadius = Infinity;
  });

  placeAtOnce(viewer.state.get());
  follow([viewer.state], stage.signal, update);

  return { modelBox, grid, isMoving: () => runningTurns > 0 || isExploding };
}
