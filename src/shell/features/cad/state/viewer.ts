import type { CadModelDescriptor, CadPlacement } from '../../../../protocol/cadModels.ts';
import type { CadCamera, CadCommands, CadViewerCommand } from '../../../../protocol/cadViewer.ts';
import type { Readable, State } from '../../../../shared/state.ts';
import type { ModelFacts } from './modelFacts.ts';
import type { Peer, Size } from './peers.ts';
import type { Pen } from './pen.ts';
import type { ViewerSettings } from './settings.ts';
import type { ViewerState } from './viewerState.ts';

/** A scene with its model loaded: what commands need of it, beyond drawing the state. */
export interface LoadedScene extends ModelFacts {
  /** The scale and the box by which the model was fitted in. */
  placement: CadPlacement;
  /** A saved scene of this model can leave parts out. */
  objectGotDeletableCapabilities: boolean;
  /**
   * Whether commands wait: during a stroke, a box selection, an explosion, a quarter turn, and while a label is typed.
   */
  isBusy(): boolean;
  /** The size at which the canvas is displayed. */
  size(): Size;
  /** Where it stands, or where a move under way will leave it. */
  camera(): CadCamera;
  /** Moves the camera within 300 ms, and without telling the others. */
  moveCamera(to: CadCamera): void;
  /** Aims at these parts, or at the whole model when there are none, and issues `camera`. */
  focus(parts: readonly number[]): void;
  /** The same for the part on which the mouse is held, else for the one that was selected last. */
  focusSelected(): void;
  /** Returns the camera to its start, aims at the whole model and issues `camera`. */
  resetCamera(): void;
  /** Whether the pointer is over the check box of this node of the tree. */
  isOverCheckBox(treeId: string): boolean;
  /** Draws the model on this background and without the grid. The canvas is read in the same task. */
  photograph(background: number): CanvasImageSource;
  /**
   * Has to be called after `settings` were replaced. With `reloadRequired` the scene starts anew: `started`, then
   * `ready`.
   */
  changeSettings(change: CadCommands['changeSettings']): void;
}

/** An open viewer, as its screen and its scene know it. */
export interface OpenViewer {
  /** Ends when the viewer closes, however that comes about; its dialog closes with it. */
  signal: AbortSignal;
  /** Its `quality` follows the settings, and after the first load it carries its fixed scale and box. */
  getModel(): CadModelDescriptor;
  isInvited: boolean;
  /** A call was running when the viewer opened. */
  isInCall: boolean;
  /** iOS and Android devices, smart glasses among them. */
  isMobile: boolean;
  isUltraLow: boolean;
  noTreeAllowed: boolean;
  ownUserId: string;
  /** Set for an invited member, who reaches the model through the call. */
  share?: { callID: string; member: string };

  state: Readable<ViewerState>;
  peers: Readable<readonly Peer[]>;
  settings: Readable<ViewerSettings>;
  pen: State<Pen>;
  /** "Reset all" switches it off. */
  annotationOpen: State<boolean>;

  /**
   * Sends a command on its route. One that is meant for the others (a toggle, a stroke, a label) changes `state` at
   * once unless older ones wait, but `camera` and `resize` only tell them; any other waits for its turn.
   */
  issue(command: CadViewerCommand): void;
  /** Toggles a part, or with `selectAll` selects all of its shape or name, here and for the others. */
  toggle(part: number, selectAll: boolean): void;
  /** Selects those parts of a box that are neither selected nor hidden, here and for the others. */
  selectBox(parts: readonly number[]): void;
  /** Follows a slider while it moves, here only: `issue` the same command at its release. */
  slide(command: CadViewerCommand<'onSliderOpacity' | 'onSliderExplosion'>): void;
  saveSettings(edited: ViewerSettings): void;
  /** Something was marked or hidden that would be gone with this viewer. */
  hasUnsavedWork(): boolean;
  /** The same for strokes and labels alone. */
  hasUnsavedMarks(): boolean;

  /** The scene has its canvas: the others learn of this viewer, and the owner's canvas becomes the call's video. */
  started(canvas: Pick<HTMLCanvasElement, 'captureStream'>): void;
  /** The model stands: the start state is applied and commands run; a missing thumbnail is made after that. */
  ready(scene: LoadedScene): void;
  /** The error line shows. All that was done to the model is kept until `again` has loaded it. */
  failed(again: () => void): void;
  /** The close button. */
  close(): void;
}
