import { Color, Sphere, Vector3 } from 'three';

import type { LoadedScene, OpenViewer } from '../state/viewer.ts';
import { currentPart } from '../state/viewerState.ts';
import { boxAround, worldBoxOf, type Assembly } from './assembly.ts';
import { isGltf } from './files/loadModel.ts';
import { follow } from './follow.ts';
import { showJoystick } from './input/joystick.ts';
import { listenToInput } from './input/listen.ts';
import { reportCamera } from './input/tools.ts';
import { labelFacts, showLabels } from './marks/labels.ts';
import { showStrokes } from './marks/strokes.ts';
import { createNavigation } from './navigation.ts';
import { showPose } from './pose.ts';
import type { SceneStatus } from './sceneStatus.ts';
import { showParts } from './showParts.ts';
import { CAMERA_START, type Stage } from './stage.ts';

const CAMERA_MOVE = 300;

export interface Surfaces {
  /** Takes the scene's canvas. */
  container: HTMLElement;
  /** The canvas for the selection box. */
  overlay: HTMLCanvasElement;
  /** The place of the joystick, which only phones and glasses have. */
  joystickZone: HTMLElement | null;
}

/** Puts a model on the stage, where it follows the viewer's state from now on. */
export function showModel(viewer: OpenViewer, sceneStatus: SceneStatus, stage: Stage, assembly: Assembly) {
  const { scene, canvas, camera, controls, signal } = stage;
  const { prepareOutlines } = showParts(viewer, sceneStatus, stage, assembly);
  // A pressed part counts for the camera only: the others don't know of it, and would hide another.
  const aimedPart = () => sceneStatus.pressedPart.get() ?? currentPart(viewer.state.get());
  const { modelBox, grid, isMoving } = showPose(viewer, stage, assembly, aimedPart);
  const labels = showLabels(viewer, stage, assembly);
  const navigation = createNavigation(stage, assembly, modelBox);
  showStrokes(viewer, stage, assembly);

  scene.add(assembly.group, grid);
  stage.bottomLight.position.add(assembly.offset);
  follow([viewer.settings], signal, () => {
    grid.visible = viewer.settings.get().showGrid;
  });
  navigation.focus(assembly.middle);

  /** Brings all of these parts into view, or the whole model when there are none. */
  function focus(numbers: readonly number[]) {
    const parts = numbers.flatMap((number) => assembly.partTable.get(number) ?? []);
    const box = parts.length > 0 ? boxAround(parts) : modelBox;
    const { center, radius } = box.getBoundingSphere(new Sphere());
    const point = parts.length > 0 ? center : assembly.middle;
    viewer.issue({ command: 'camera', ...navigation.focus(point, radius + point.distanceTo(center)) });
  }

  /** Turns the camera to a part. A camera that is close to it stays as close. */
  function turnTo(number: number) {
    const part = assembly.partTable.get(number);
    if (!part) return;
    viewer.issue({ command: 'camera', ...navigation.focus(worldBoxOf(part).getCenter(new Vector3())) });
  }

  function photograph(background: number) {
    const usual = { background: scene.background, showsGrid: grid.visible };
    scene.background = new Color(background);
    grid.visible = false;
    stage.draw();
    scene.background = usual.background;
    grid.visible = usual.showsGrid;
    stage.redraw();
    return canvas;
  }

  /** Lets the person's input act, and gives the commands what they need. */
  function activate({ overlay, joystickZone }: Surfaces): Omit<LoadedScene, 'changeSettings'> {
    const tools = { viewer, sceneStatus, stage, assembly, navigation, labels, overlay, turnTo };
    const input = listenToInput(tools);
    if (joystickZone) {
      const use = { onPush: navigation.pan, onRelease: () => reportCamera(tools), signal };
      showJoystick(joystickZone, use);
    }
    return {
      ...labelFacts(assembly),
      parts: new Map(
        assembly.parts.map(({ meshNumber, name, bBox }) => [
          meshNumber,
          { name, extents: bBox.getSize(new Vector3()).multiplyScalar(assembly.unit) },
        ]),
      ),
      autoScale: assembly.placement.fixedScale,
      placement: assembly.placement,
      objectGotDeletableCapabilities: !isGltf(viewer.getModel()),
      isBusy: () => input.isBusy() || isMoving() || sceneStatus.labelInput.get() !== undefined,
      size: () => ({ width: canvas.clientWidth, height: canvas.clientHeight }),
      camera: navigation.place,
      moveCamera: (to) => navigation.moveTo(to, CAMERA_MOVE),
      focus,
      focusSelected() {
        const pressed = sceneStatus.pressedPart.get();
        focus(pressed === undefined ? viewer.state.get().selected : [pressed]);
      },
      resetCamera() {
        camera.position.copy(CAMERA_START);
        controls.update();
        focus([]);
      },
      isOverCheckBox: (treeId) => sceneStatus.pressedCheckBox.get() === treeId,
      photograph,
    };
  }

  return { prepareOutlines, activate };
}
