import { Vector2 } from 'three';

import type { OpenViewer } from '../../state/viewer.ts';
import type { Assembly } from '../assembly.ts';
import type { Labels } from '../marks/labels.ts';
import type { Navigation } from '../navigation.ts';
import type { SceneStatus } from '../sceneStatus.ts';
import type { Stage } from '../stage.ts';

/** What the gestures work with. */
export interface Tools {
  viewer: OpenViewer;
  sceneStatus: SceneStatus;
  stage: Stage;
  assembly: Assembly;
  navigation: Navigation;
  labels: Labels;
  /** The canvas on which a selection box is drawn. */
  overlay: HTMLCanvasElement;
}

export type Spot = Pick<MouseEvent, 'clientX' | 'clientY'>;

/** What a held button or finger does, from its press to its release. */
export interface Gesture {
  move(event: PointerEvent): void;
  release(event: PointerEvent): void;
  /** Commands wait for its end. */
  isBusy?(): boolean;
}

/** The place of a pointer from -1 to 1 across the window's canvas, with y upwards. */
export const deviceCoordinates = ({ clientX, clientY }: Spot, { clientWidth, clientHeight }: Element) =>
  new Vector2((2 * clientX) / clientWidth - 1, 1 - (2 * clientY) / clientHeight);

/** In px. A hand moves the mouse a little as it clicks. */
export const MOUSE_TREMOR = 3;

export const distanceBetween = (a: Spot, b: Spot) => Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY);

export const reportCamera = ({ viewer, navigation }: Pick<Tools, 'viewer' | 'navigation'>) =>
  viewer.issue({ command: 'camera', ...navigation.place() });
