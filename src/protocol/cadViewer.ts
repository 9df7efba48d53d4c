import type { CadModelDescriptor, CadStartParams, Point } from './cadModels.ts';

/** A stroke. Its points are where the author picked them in the world, with the model turned by `rotation`. */
export interface CadAnnotation {
  /** Means something in one viewer only. */
  id: number;
  parentMeshId: number;
  /** Where the world's origin lay in the part's frame when the stroke began. */
  parentPos: Point | null;
  color: string;
  width: number;
  /** Lifts every point off the surface, towards the author's camera. */
  camVector: Point;
  userId: string;
  /** Empty until the stroke ends. */
  geometry: Point[];
  rotation: Point | null;
  /** Came with the scene that the viewer started from. */
  startAnnotation: boolean;
  visible: boolean;
}

/** A label: a card with an arrow to a spot on a part. */
export interface CadTextSprite {
  /** Means something in one viewer only. */
  id: number;
  parentMeshId: number;
  color: string | null;
  text: string;
  /** The card, in the part's frame. */
  camPos: Point;
  /** The spot, in the part's frame. */
  originPos: Point;
  userId: string;
  /** The card's size in the world. */
  scale: Point;
  rotation: Point;
  /** Came with the scene that the viewer started from. */
  startSprite: boolean;
  visible: boolean;
  spriteUUID: string;
  offset: Point | null;
}

/** A part by its number, a stroke by its place among all strokes, a label by its `spriteUUID`. */
export type CadUndoEntry = { number: number; type: 'mesh' | 'annotation' } | { number: string; type: 'text' };

export interface CadCamera {
  cameraPos: Point;
  targetPos: Point;
}

/** All that a viewer shows, as it travels to other members and is kept with a scene. */
export interface CadViewerState {
  removedMultiMeshes: boolean[];
  removedMeshes: number[];
  selectedMultiMeshes: boolean[];
  selectedMeshes: number[];
  explosionVariables: {
    explosionSlideMax: number;
    explosionVals: number[];
    /** Null stands for the whole model. */
    explosionObjs: (number | null)[];
    lastExplosion: number;
    explosionSlider: number;
  };
  opacityVariables: {
    opacitySlider: number;
    opacityCustomObjs: number[];
    lastOpacity: number;
  };
  camTar: { command: 'camera' } & CadCamera;
  visibleAnnotations: CadAnnotation[];
  visibleTexts: CadTextSprite[];
  rotationState: Point;
  /** "getStartParams" marks the state to which "reset all" returns. */
  command: 'getSceneState' | 'getStartParams';
  undoRedoChain: (CadUndoEntry | null)[][];
  undoRedoPointer: number;
}

type None = Record<never, never>;
export type CadStateFields = Omit<CadViewerState, 'command'>;
type PeerSize = { userId: string; width: number; height: number };

/** The viewer's commands by name, with their fields. */
export interface CadCommands {
  setCameraToSelected: None;
  toggleSelectionFromTree: {
    meshNumbers: number[];
    selectAll: boolean;
    peerMultiSelected: boolean;
    isGroup: boolean;
    ownTreeId: string;
  };
  toggleSelectedObjects: { meshNumbers: number[]; selectAll: boolean; peerMultiSelected: boolean };
  deselectAll: None;
  showAllHidden: { showOnly: boolean; hideOnly: boolean };
  hideAllNonSelected: None;
  rotateScene: { axis: Point };
  addSceneElement: None;
  removeSceneElement: None;
  treeShowObjects: { meshNumbers: number[]; setMultiSelected: boolean };
  treeHideObjects: { meshNumbers: number[]; setMultiSelected: boolean };
  undoRedo: { undo: boolean };
  resetMarkings: None;
  resetAll: None;
  onSliderOpacity: { value: number };
  onSliderExplosion: { value: number };
  saveScene: { name: string; hideObjects: boolean };
  camera: CadCamera;
  startParticle: {
    userId: string;
    objectMeshNumber: number;
    objectPosition: Point | null;
    rotationState: Point | null;
    color: string;
    lineWidth: number;
    camVec: Point;
    startAnnotation: boolean;
    visible: boolean;
  };
  particle: { userId: string; geometry: Point[] };
  createText: {
    userId: string;
    text: string;
    objectMeshNumber: number;
    offset: Point | null;
    /** The author's camera in the part's frame, or with `scale` the card itself. */
    cameraPosition: Point;
    /** The spot, in the part's frame. */
    objectPosition: Point;
    rotationState: Point | null;
    color: string | null;
    startSprite: boolean;
    visible: boolean;
    scale: Point | null;
    spriteUUID: string;
  };
  /** `objectPosition` is the card's place in its label's group. */
  moveText: { userId: string; spriteUUID: string; objectPosition: Point };
  getSenderState: { state: CadViewerState };
  getSceneState: CadStateFields;
  saveSceneState: CadStateFields;
  getStartParams: CadStateFields;
  changeSettings: {
    reloadRequired: boolean;
    annotationLinesChanged: boolean;
    selectionLinesChanged: boolean;
    gridChanged: boolean;
    resolutionChanged: boolean;
  };
  ready: PeerSize;
  peerconnected: { userId: string };
  resize: PeerSize;
  peerDisconnected: { userId: string };
  destroy: None;
}

export type CadCommandName = keyof CadCommands;

export type CadViewerCommand<Name extends CadCommandName = CadCommandName> = {
  [Each in Name]: { command: Each } & CadCommands[Each];
}[Name];

/** Starts a viewer, and is the body of its "INVITE". */
export interface CadInvitation {
  model: CadModelDescriptor;
  startParams: CadStartParams;
}

/** The body of a "MESSAGE" of the module "cadViewer". */
export type CadMessage =
  | { message: 'ASKSENDERTOJOIN'; id: string; noId: false }
  | { message: 'JOINPEER' | 'JOINDECLINED'; id: string }
  | { message: 'STOPPED' | 'BYE' }
  | ({ message: 'JOINEDAFTERVIEWERSTARTED' } & CadInvitation)
  /** `message` is the command's name in upper case. */
  | { message: string; aMsg: CadViewerCommand };
