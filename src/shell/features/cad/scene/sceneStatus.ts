import type { Spot } from '../../../../shared/moveByArrow.ts';
import { state } from '../../../../shared/state.ts';
import type { ModelPart } from './files/modelPart.ts';

export type ListedPart = Pick<ModelPart, 'meshNumber' | 'name' | 'label'>;

export type LoadingWord = 'DOWNLOADING ' | 'LOADING ' | 'BUILD TREE ';

export interface LabelInput {
  /** Where the pointer was. */
  x: number;
  y: number;
  create(text: string): void;
}

/** Works on the model by keys, at spots of the canvas. */
export interface KeyInput {
  move(from: Spot, to: Spot): void;
  press(spot: Spot): void;
  label(spot: Spot): void;
  zoom(spot: Spot, turns: number): void;
  lift(): void;
}

/** What the scene and the screen around it tell each other. None of it reaches other members. */
export const createSceneStatus = () => ({
  loadingWord: state<LoadingWord | undefined>(undefined),
  /** Why the model isn't there, and how to load it again. */
  error: state<{ text: string; onRetry: () => void } | undefined>(undefined),
  /** None until the model stands. */
  parts: state<readonly ListedPart[] | undefined>(undefined),
  /** The model is loaded, and input acts. */
  isReady: state(false),
  /** The part under the pointer in the canvas. */
  hoveredPart: state<number | undefined>(undefined),
  /** The part on which the left mouse button is held. */
  pressedPart: state<number | undefined>(undefined),
  /** The parts of the tree's hovered node, or those inside the box that is being dragged. */
  highlighted: state<readonly number[]>([]),
  /** The part that was clicked last in the canvas; a new record for every click. */
  clicked: state<{ meshNumber: number } | undefined>(undefined),
  /** The node of the tree whose check box the pointer has pressed and not left since. A key takes it back. */
  pressedCheckBox: state<string | undefined>(undefined),
  isLabelDragArmed: state(false),
  labelInput: state<LabelInput | undefined>(undefined),
  keyInput: state<KeyInput | undefined>(undefined),
});

export type SceneStatus = ReturnType<typeof createSceneStatus>;

export const hasTree = (viewer: { isMobile: boolean; noTreeAllowed: boolean }) =>
  !viewer.isMobile && !viewer.noTreeAllowed;
