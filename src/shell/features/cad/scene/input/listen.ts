import { MathUtils, Vector3, type Vector2 } from 'three';

import type { Spot } from '../../../../../shared/moveByArrow.ts';
import type { Hit } from '../assembly.ts';
import type { TouchedLabel } from '../marks/labels.ts';
import { selectByBox } from './boxSelection.ts';
import { dragLabel, pressFinger, pressMouse, type GestureTools } from './gestures.ts';
import { deviceCoordinates, reportCamera, type Gesture } from './tools.ts';

const WHEEL_REPORT_DELAY = 50;
/** How much one notch of the wheel is in each unit that browsers use: pixels, lines and pages. */
const IN_A_NOTCH = [100, 3, 1];
/** Two fingers that part on a trackpad come as a wheel with Ctrl that turns very little. */
const PINCH = 10;
/** The pointer that the keys move. */
const KEYS = -1;
/** Each arrow key moves in so many small steps, since a line follows the surface. */
const MOVES = 8;

/** In notches, above 0 away from the person. A trackpad tells of many small parts of one. */
function turnsOf({ deltaY, deltaMode, ctrlKey }: WheelEvent): number {
  const turns = -deltaY / IN_A_NOTCH[deltaMode]!;
  return ctrlKey ? MathUtils.clamp(PINCH * turns, -1, 1) : turns;
}

/** Turns mouse, finger and wheel on the canvas into gestures, one at a time. */
export function listenToInput(given: Omit<GestureTools, 'hover' | 'isOnCard'>) {
  const { sceneStatus, stage, navigation, labels } = given;
  const { canvas, controls, signal } = stage;
  const tools = { ...given, hover, isOnCard };
  /** The spot of a surface that the pointer was over last: the wheel zooms towards it. */
  const hoverMarker = new Vector3();
  const fingers = new Set<number>();
  let held: { pointerId: number; gesture: Gesture; label?: TouchedLabel } | undefined;
  let isOverLabel = false;
  let isReportPending = false;

  const labelAt = (event: PointerEvent) =>
    labels.labelAt(navigation.rayThrough(deviceCoordinates(event, canvas)));

  function isOnCard(pointer: Vector2, { distance }: Hit) {
    const label = labels.labelAt(navigation.rayThrough(pointer));
    return label !== undefined && label.distance < distance;
  }

  function hover(pointer: Vector2) {
    const hit = navigation.pick(pointer);
    sceneStatus.hoveredPart.set(hit && !isOnCard(pointer, hit) ? hit.part.meshNumber : undefined);
    if (hit) hoverMarker.copy(hit.point);
    return hit;
  }

  function gestureOf(event: PointerEvent, label: TouchedLabel | undefined): Gesture {
    if (event.pointerType === 'touch') return pressFinger(tools, event);
    if (event.button !== 0 || !event.ctrlKey) return pressMouse(tools, event);
    event.preventDefault();
    controls.enabled = false;
    sceneStatus.isLabelDragArmed.set(labels.hasLabels());
    return label ? dragLabel(tools, event, label) : selectByBox(tools, event);
  }

  function endGesture(event: PointerEvent) {
    const ended = held;
    held = undefined;
    controls.enabled = true;
    sceneStatus.isLabelDragArmed.set(false);
    ended?.gesture.release(event);
    ended?.label?.drop();
  }

  function press(event: PointerEvent) {
    if (event.target !== canvas) return;
    if (event.pointerType === 'touch') fingers.add(event.pointerId);
    // A second finger zooms and pans, which the orbit controls do alone.
    if (held) endGesture(event);
    if (fingers.size > 1) return;
    const label = event.pointerType === 'touch' ? undefined : labelAt(event);
    held = { pointerId: event.pointerId, gesture: gestureOf(event, label), label };
  }

  function move(event: PointerEvent) {
    if (held?.pointerId === event.pointerId) return held.gesture.move(event);
    if (held || event.pointerType === 'touch') return;
    if (event.target !== canvas) return sceneStatus.hoveredPart.set(undefined);
    hover(deviceCoordinates(event, canvas));
    isOverLabel = labelAt(event) !== undefined;
    canvas.style.cursor = isOverLabel && event.ctrlKey ? 'move' : 'auto';
  }

  function release(event: PointerEvent) {
    const wasFinger = fingers.delete(event.pointerId);
    if (held?.pointerId === event.pointerId) endGesture(event);
    else if (wasFinger) reportCamera(tools);
  }

  function turnWheel(event: WheelEvent) {
    if (event.target !== canvas) return;
    event.preventDefault();
    // The orbit controls zoom for two fingers only.
    event.stopPropagation();
    if (!controls.enabled || event.deltaY === 0) return;
    zoom(turnsOf(event), deviceCoordinates(event, canvas));
  }

  function zoom(turns: number, pointer: Vector2) {
    navigation.zoom(turns, pointer, hoverMarker);
    if (isReportPending) return;
    isReportPending = true;
    stage.later(WHEEL_REPORT_DELAY, () => {
      isReportPending = false;
      reportCamera(tools);
    });
  }

  function showCursor({ key, type }: KeyboardEvent) {
    if (key === 'Control') canvas.style.cursor = type === 'keydown' && isOverLabel && !held ? 'move' : 'auto';
  }

  const eventAt = ({ x, y }: Spot, ctrlKey = false) =>
    new PointerEvent('pointerup', {
      clientX: x * canvas.clientWidth,
      clientY: y * canvas.clientHeight,
      ctrlKey,
    });

  /** What a mouse does at its pointer, the keys do at their cross. */
  const keyInput = {
    move(from: Spot, to: Spot) {
      const pen = held?.pointerId === KEYS ? held.gesture : undefined;
      if (!pen) return void hover(deviceCoordinates(eventAt(to), canvas));
      const [dx, dy] = [(to.x - from.x) / MOVES, (to.y - from.y) / MOVES];
      for (let move = 1; move <= MOVES; move++)
        pen.move(eventAt({ x: from.x + dx * move, y: from.y + dy * move }));
    },
    /** Only a pen stays down until the next press. */
    press(spot: Spot) {
      const event = eventAt(spot);
      const wasDown = held !== undefined;
      held ??= { pointerId: KEYS, gesture: pressMouse(tools, event) };
      if (wasDown || !held.gesture.isBusy?.()) endGesture(event);
    },
    label: (spot: Spot) => selectByBox(tools, eventAt(spot, true)).release(eventAt(spot, true)),
    zoom(spot: Spot, turns: number) {
      const pointer = deviceCoordinates(eventAt(spot), canvas);
      hover(pointer);
      zoom(turns, pointer);
    },
    /** The canvas has lost the focus. */
    lift() {
      if (held?.pointerId === KEYS) endGesture(new PointerEvent('pointercancel'));
    },
  };
  sceneStatus.keyInput.set(keyInput);

  // These listeners come before the orbit controls, which some gestures hold still.
  const first = { capture: true, passive: false, signal };
  document.addEventListener('pointerdown', press, first);
  document.addEventListener('pointermove', move, first);
  document.addEventListener('pointerup', release, first);
  document.addEventListener('pointercancel', release, first);
  document.addEventListener('wheel', turnWheel, first);
  document.addEventListener('keydown', showCursor, first);
  document.addEventListener('keyup', showCursor, first);
  controls.enabled = true;

  return { isBusy: () => held?.gesture.isBusy?.() ?? false };
}
