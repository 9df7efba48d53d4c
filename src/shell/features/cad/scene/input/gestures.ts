import type { Vector2 } from 'three';

import type { Hit, Part } from '../assembly.ts';
import type { TouchedLabel } from '../marks/labels.ts';
import { drawStroke } from './drawStroke.ts';
import {
  deviceCoordinates,
  distanceBetween,
  MOUSE_TREMOR,
  reportCamera,
  type Gesture,
  type Spot,
  type Tools,
} from './tools.ts';

const LONG_PRESS = 200;
/** In px. No finger rests quite still. */
const FINGER_TREMOR = 8;

export interface GestureTools extends Tools {
  /** Notes and returns what is under the pointer. */
  hover(pointer: Vector2): Hit | undefined;
  /** Whether a label's card lies before what was hit. */
  isOnCard(pointer: Vector2, hit: Hit): boolean;
  focus(parts: readonly number[]): void;
}

function toggle({ viewer, sceneStatus, focus }: GestureTools, { meshNumber }: Part, selectAll: boolean) {
  viewer.toggle(meshNumber, selectAll);
  sceneStatus.clicked.set({ meshNumber });
  if (viewer.isMobile && viewer.state.get().selected.includes(meshNumber)) focus([meshNumber]);
}

/** In annotation mode a press on a part draws, and the model stands still meanwhile. */
function startStroke(tools: GestureTools, hit: Hit | undefined) {
  if (!hit || !tools.viewer.annotationOpen.get()) return undefined;
  tools.stage.controls.enableRotate = false;
  const stroke = drawStroke(tools);
  return {
    follow(spot: Spot) {
      const pointer = deviceCoordinates(spot, tools.stage.canvas);
      stroke.follow(pointer, tools.hover(pointer));
    },
    finish() {
      tools.stage.controls.enableRotate = true;
      stroke.finish();
    },
  };
}

/** A mouse button without Ctrl. The orbit controls turn and pan; this clicks, draws, and tells the others. */
export function pressMouse(tools: GestureTools, press: PointerEvent): Gesture {
  const { sceneStatus, stage, navigation } = tools;
  const isPrimary = press.button === 0 && !press.shiftKey;
  const isSecondary = press.button === 2;
  const pointer = deviceCoordinates(press, stage.canvas);
  const hit = isPrimary || isSecondary ? navigation.pick(pointer) : undefined;
  const isPartMeant = hit !== undefined && !tools.isOnCard(pointer, hit);
  const held = isPrimary ? hit : undefined;
  const stroke = startStroke(tools, held);
  sceneStatus.pressedPart.set(held?.part.meshNumber);
  if (held) navigation.shiftDepth(held.point);

  return {
    isBusy: () => stroke !== undefined,
    move(event) {
      if (stroke) stroke.follow(event);
      else sceneStatus.hoveredPart.set(undefined);
    },
    release(event) {
      sceneStatus.pressedPart.set(undefined);
      if (held) navigation.keepDistance();
      const distance = distanceBetween(press, event);
      if (distance > 0) reportCamera(tools);
      if (isPartMeant && distance <= (stroke ? 0 : MOUSE_TREMOR)) toggle(tools, hit.part, isSecondary);
      stroke?.finish();
    },
  };
}

/** One finger: it turns the model or draws, and when it rests on a part it selects that part. */
export function pressFinger(tools: GestureTools, press: PointerEvent): Gesture {
  const { sceneStatus, stage, navigation } = tools;
  const pointer = deviceCoordinates(press, stage.canvas);
  const hit = navigation.pick(pointer);
  const isPartMeant = hit !== undefined && !tools.isOnCard(pointer, hit);
  const stroke = startStroke(tools, hit);
  let hasMoved = false;

  return {
    isBusy: () => stroke !== undefined,
    move(event) {
      hasMoved ||= distanceBetween(press, event) > FINGER_TREMOR;
      if (hasMoved) stroke?.follow(event);
    },
    release(event) {
      const isLong = event.type === 'pointerup' && event.timeStamp - press.timeStamp >= LONG_PRESS;
      reportCamera(tools);
      stroke?.finish();
      sceneStatus.hoveredPart.set(undefined);
      if (isPartMeant && isLong && !hasMoved) toggle(tools, hit.part, false);
    },
  };
}

/** A label's card follows the pointer in the plane that faces the camera. */
export function dragLabel(
  { sceneStatus, stage, navigation }: Tools,
  press: Spot,
  label: TouchedLabel,
): Gesture {
  const start = label.place();
  const inPlane = (spot: Spot) => navigation.besideModel(deviceCoordinates(spot, stage.canvas), start);
  const grip = inPlane(press) ?? start;
  return {
    isBusy: () => true,
    move(event) {
      sceneStatus.hoveredPart.set(undefined);
      const place = inPlane(event);
      if (place) label.dragTo(place.sub(grip).add(start));
    },
    release() {
      stage.canvas.style.cursor = 'auto';
    },
  };
}
