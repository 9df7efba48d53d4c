import { MathUtils, Plane, Raycaster, Vector2, Vector3, type Box3 } from 'three';

import type { CadCamera } from '../../../../protocol/cadViewer.ts';
import type { Assembly } from './assembly.ts';
import { plain } from './points.ts';
import type { Stage } from './stage.ts';

const { clamp } = MathUtils;

const CENTRE = new Vector2();
const FARTHEST_FOCUS = 53;
const NEAREST_TARGET = 2;
const LONGEST_ZOOM_STEP = 3;
/** In notches of a wheel. */
const REMEMBERED_TURN = 8;
const LONGEST_TURN = 10;

const placeOf = (camera: Vector3, target: Vector3): CadCamera => ({
  cameraPos: plain(camera),
  targetPos: plain(target),
});

type Viewpoint = Pick<Stage, 'camera' | 'tweens' | 'redraw'> & {
  controls: Pick<Stage['controls'], 'target' | 'update' | 'getAzimuthalAngle' | 'maxDistance'>;
};

/** How far the camera went for each notch, the last turn of the wheel towards the model at the end. */
function createZoomSteps() {
  const steps: { turn: number; pace: number }[] = [];
  return {
    push(turn: number, pace: number) {
      steps.push({ turn, pace });
      let all = steps.reduce((sum, step) => sum + step.turn, 0);
      while (all - steps[0]!.turn >= REMEMBERED_TURN) all -= steps.shift()!.turn;
    },
    /** How far the camera goes back when the wheel turns by so much. */
    take(turn: number): number {
      const last = steps.at(-1);
      if (!last) return turn * LONGEST_ZOOM_STEP;
      const taken = Math.min(turn, last.turn);
      last.turn -= taken;
      if (last.turn === 0) steps.pop();
      return taken * last.pace + (turn > taken ? this.take(turn - taken) : 0);
    },
  };
}

/** Moves the camera and the point that it turns about. Pointers are in device coordinates, from -1 to 1. */
export function createNavigation(
  { camera, controls, tweens, redraw }: Viewpoint,
  assembly: Pick<Assembly, 'pick'>,
  modelBox: Box3,
) {
  const { position } = camera;
  const { target } = controls;
  const zoomSteps = createZoomSteps();

  function rayThrough(pointer: Vector2) {
    const raycaster = new Raycaster();
    controls.update();
    camera.updateMatrixWorld();
    raycaster.setFromCamera(pointer, camera);
    return raycaster;
  }

  const viewDirection = () => rayThrough(CENTRE).ray.direction;
  const pick = (pointer: Vector2) => assembly.pick(rayThrough(pointer));

  function moveTo({ cameraPos, targetPos }: CadCamera, duration: number) {
    tweens.move(position, cameraPos, duration);
    tweens.move(target, targetPos, duration);
  }

  function shiftBoth(direction: Vector3, length: number) {
    position.addScaledVector(direction, length);
    target.addScaledVector(direction, length);
  }

  function zoomIn(pointer: Vector2, hovered: Vector3, turn: number) {
    const pace = clamp(target.distanceToSquared(position) / 50, 0.1, LONGEST_ZOOM_STEP);
    const step = turn * pace;
    zoomSteps.push(turn, pace);
    const [ray, view] = [rayThrough(pointer).ray.direction, viewDirection()];
    shiftBoth(ray, step);
    if (target.distanceToSquared(position) > 2) target.addScaledVector(view, -step);
    // The target drifts to the depth of the surface under the pointer, so that the steps shrink near it.
    const drift = turn * clamp(target.distanceToSquared(hovered) / 50, 0.01, 1.6);
    const depthRatio = position.distanceToSquared(target) / position.distanceToSquared(hovered);
    const isBehind = Math.cos((Math.PI / 2) * Math.abs(pointer.x)) < depthRatio;
    // Past the camera it would turn the view round.
    if (!isBehind || target.distanceTo(position) > drift)
      target.addScaledVector(view, isBehind ? -drift : drift);
  }

  function zoomOut(pointer: Vector2, turn: number) {
    const step = Math.min(zoomSteps.take(turn), controls.maxDistance - position.distanceTo(target));
    if (step <= 0) return;
    const [ray, view, facesPart] = [rayThrough(pointer).ray.direction, viewDirection(), pick(CENTRE)];
    shiftBoth(ray, -step);
    if (facesPart) target.addScaledVector(view, step);
    else modelBox.clampPoint(target, target);
  }

  return {
    rayThrough,
    viewDirection,
    pick,
    moveTo,
    place: () => placeOf(tweens.destinationOf(position), tweens.destinationOf(target)),

    /** Where a ray meets the plane through `point` that faces the camera. */
    besideModel: (pointer: Vector2, point: Vector3) =>
      rayThrough(pointer).ray.intersectPlane(
        new Plane().setFromNormalAndCoplanarPoint(viewDirection(), point),
        new Vector3(),
      ),

    /** Turns to a point, and comes nearer when it is far. Returns where the camera is going. */
    focus(point: Vector3): CadCamera {
      const goal = position.clone();
      if (goal.distanceTo(point) > FARTHEST_FOCUS) goal.sub(point).setLength(FARTHEST_FOCUS).add(point);
      const place = placeOf(goal, point);
      moveTo(place, clamp(10 * target.distanceTo(point), 300, 600));
      return place;
    },

    /** From now on the model turns about the depth of this point. */
    shiftDepth(point: Vector3) {
      target.addScaledVector(viewDirection(), position.distanceTo(point) - position.distanceTo(target));
    },

    keepDistance() {
      const lacking = NEAREST_TARGET - position.distanceTo(target);
      if (lacking > 0) target.addScaledVector(viewDirection(), lacking);
    },

    /** Turns of the wheel in notches, above 0 towards the model. The way back is as long as the way there was. */
    zoom(turns: number, pointer: Vector2, hovered: Vector3) {
      tweens.stop(position);
      // Each notch depends on where the last one has led.
      for (let left = Math.min(Math.abs(turns), LONGEST_TURN); left > 0; left--) {
        if (turns > 0) zoomIn(pointer, hovered, Math.min(1, left));
        else zoomOut(pointer, Math.min(1, left));
      }
      tweens.move(target, modelBox.clampPoint(target, new Vector3()), 200);
    },

    /** One frame of the joystick: level with the ground, the faster the farther the camera is. */
    pan({ distance, angle }: { distance: number; angle: number }) {
      const heading = angle + controls.getAzimuthalAngle();
      const direction = new Vector3(Math.cos(heading), 0, -Math.sin(heading));
      shiftBoth(direction, (distance * position.distanceTo(target)) / 5000);
      modelBox.clampPoint(target, target);
      redraw();
    },
  };
}

export type Navigation = ReturnType<typeof createNavigation>;
