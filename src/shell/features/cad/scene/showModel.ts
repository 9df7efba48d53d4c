import { Color, Vector3 } from 'three';

import type { LoadedScene, OpenViewer } from '../state/viewer.ts';
import { currentPart } from '../state/viewerState.ts';
import { boxAround, type Assembly } from './assembly.ts';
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

  /** Aims at the middle of these parts, or of the whole model when there are none, and comes nearer from afar. */
  function focus(numbers: readonly number[]) {
    const parts = numbers.flatMap((number) => assembly.partTable.get(number) ?? []);
    const point = parts.length > 0 ? boxAround(parts).getCenter(new Vector3()) : assembly.middle;
    viewer.issue({ command: 'camera', ...navigation.focus(point) });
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
    const tools = { viewer, sceneStatus, stage, assembly, navigation, labels, overlay, focus };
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
        const part = aimedPart();
        focus(part === undefined ? [] : [part]);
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
