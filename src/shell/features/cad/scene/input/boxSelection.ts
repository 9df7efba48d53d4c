import { Box2, Vector2, type Camera, type Vector3 } from 'three';

import { uuid } from '../../../../../shared/uuid.ts';
import { MANY_PARTS } from '../../state/settings.ts';
import { worldBoxOf, type Hit, type Part } from '../assembly.ts';
import { plain } from '../points.ts';
import {
  deviceCoordinates,
  distanceBetween,
  MOUSE_TREMOR,
  type Gesture,
  type Spot,
  type Tools,
} from './tools.ts';

/** The parts whose box lies behind a rectangle of the view with its lowest and its highest corner. */
export function partsInside(parts: readonly Part[], rectangle: Box2, camera: Camera): number[] {
  const isInside = (corner: Vector3) => {
    const { x, y, z } = corner.project(camera);
    return Math.abs(z) <= 1 && rectangle.containsPoint(new Vector2(x, y));
  };
  return parts.flatMap((part) => {
    const { min, max } = worldBoxOf(part);
    return isInside(min) && isInside(max) ? part.meshNumber : [];
  });
}

function drawRectangle(overlay: HTMLCanvasElement, from: Spot, to: Spot) {
  // Setting its size also clears it.
  Object.assign(overlay, { width: innerWidth, height: innerHeight });
  const pen = overlay.getContext('2d');
  if (!pen) return;
  const [x, y] = [Math.floor(from.clientX), Math.floor(from.clientY)];
  pen.strokeStyle = '#3C6796';
  pen.lineWidth = 3;
  pen.strokeRect(x, y, Math.floor(to.clientX) - x, Math.floor(to.clientY) - y);
}

function openLabelInput({ viewer, sceneStatus, stage, assembly }: Tools, spot: Spot, { part, point }: Hit) {
  const inPart = (place: Vector3) => plain(part.mesh.worldToLocal(place.clone()));
  const objectPosition = inPart(point);
  const create = (text: string) =>
    viewer.issue({
      command: 'createText',
      userId: viewer.ownUserId,
      text,
      objectMeshNumber: part.meshNumber,
      offset: plain(assembly.offset),
      cameraPosition: inPart(stage.camera.position),
      objectPosition,
      rotationState: viewer.state.get().rotationState,
      color: null,
      startSprite: false,
      visible: true,
      scale: null,
      spriteUUID: uuid(),
    });
  sceneStatus.labelInput.set({ x: spot.clientX, y: spot.clientY, create });
}

/** A press with Ctrl: dragged, it selects what its box holds; released on the spot, it begins a label there. */
export function selectByBox(tools: Tools, press: Spot): Gesture {
  const { viewer, sceneStatus, stage, assembly, navigation, overlay } = tools;
  const pointerAt = (spot: Spot) => deviceCoordinates(spot, stage.canvas);

  function newlyInside(corner: Spot) {
    const { hidden, selected } = viewer.state.get();
    const taken = new Set([...hidden, ...selected]);
    const rectangle = new Box2().setFromPoints([pointerAt(press), pointerAt(corner)]);
    return partsInside(assembly.parts, rectangle, stage.camera).filter((part) => !taken.has(part));
  }

  return {
    isBusy: () => true,
    move(event) {
      drawRectangle(overlay, press, event);
      sceneStatus.hoveredPart.set(undefined);
      if (assembly.parts.length < MANY_PARTS) sceneStatus.highlighted.set(newlyInside(event));
    },
    release(event) {
      Object.assign(overlay, { width: 0, height: 0 });
      sceneStatus.highlighted.set([]);
      if (event.type === 'pointercancel') return;
      if (distanceBetween(press, event) > MOUSE_TREMOR) return viewer.selectBox(newlyInside(event));
      const hit = event.ctrlKey && navigation.pick(pointerAt(event));
      if (hit) openLabelInput(tools, event, hit);
    },
  };
}
