/*
 * Keeps one table that says, for a command name, whose command is taken, how its fields are read
 * and what it does. `readCommand` comes first and turns an unknown message into typed fields or
 * throws. `effectOf` then works out the next viewer state from the old one, and `actOn` does what
 * lies outside that state, such as moving the camera. `peersAfter` works on the list of other
 * viewers instead. The handlers are optional, so a missing one means that the command has nothing
 * to do at that stage.
 */
import type { Point } from '../../../../protocol/cadModels.ts';
import type { CadCommandName, CadCommands, CadViewerCommand } from '../../../../protocol/cadViewer.ts';
import { uuid } from '../../../../shared/uuid.ts';
import * as is from './fields.ts';
import { createText, moveText, particle, resetMarkings, startParticle } from './marks.ts';
import type { ModelFacts } from './modelFacts.ts';
import { withoutPeer, withPeer, withPeerSize, type Peer } from './peers.ts';
import { applyStartState, applyState, resetAll } from './restore.ts';
import { deselectAll, toggleOf, toggleSelectedObjects, treeCheckCommand, treeToggle } from './selection.ts';
import { undoRedo } from './undo.ts';
import type { LoadedScene, OpenViewer } from './viewer.ts';
import type { ViewerState } from './viewerState.ts';
import * as visibility from './visibility.ts';

/** What a command may do besides changing the state. */
export interface Surroundings extends Pick<OpenViewer, 'issue' | 'state' | 'annotationOpen'> {
  scene: LoadedScene;
  saveScene(request: CadCommands['saveScene']): void;
  changeSettings(change: CadCommands['changeSettings']): void;
}

interface Command<Fields> {
  /** `INTERN` runs here, `INEX` here and at the others; `EXTERN` takes its effect at once and runs at the others. */
  route: 'INEX' | 'INTERN' | 'EXTERN';
  /**
   * Runs before the handlers, so they can rely on the kinds and ranges of the fields without
   * checking them again.
   */
  fields: is.Reader<Fields>;
  /** The only one whose command is taken. Without this field everybody's is. */
  from?: 'owner' | 'nobody';
  /**
   * Gets the old state and returns the next one. Work on the scene belongs in `act`, which is
   * handed the surroundings.
   */
  effect?(state: ViewerState, fields: Fields, model: ModelFacts): ViewerState;
  /** Follows the effect when the command has had its turn in the queue. */
  act?(fields: Fields, surroundings: Surroundings): void;
  /** News of another member's viewer, which passes the queue. */
  peers?(peers: readonly Peer[], fields: Fields): readonly Peer[];
}

/**
 * Ignores whatever was sent, so a command without fields can't fail on extra ones or carry them
 * further.
 */
const none = () => ({});
const treeParts = is.record({ meshNumbers: is.numbers, setMultiSelected: is.flag });
const peer = is.record({ userId: is.text });
/**
 * A width or height below 1 is refused, so a peer can't report an empty viewer.
 */
const peerSize = is.record({ userId: is.text, width: is.between(1), height: is.between(1) });

/** After the fourth quarter the count begins again. */
function turned(state: ViewerState, axis: Point): ViewerState {
  // With 3 turns and an axis value of 1 the count is 4 and stays so; one more makes 5, which
  // becomes 1. An axis value of 0 leaves the count as it is.
  const count = (name: keyof Point) => {
    const turns = state.rotationState[name] + axis[name];
    return turns > 4 ? 1 : turns;
  };
  return { ...state, rotationState: { x: count('x'), y: count('y'), z: count('z') } };
}

/**
 * Shared by `getSceneState` and `saveSceneState`; `getStartParams` spreads it and replaces only
 * the effect. The camera moves in `act` because an effect has no access to the scene.
 */
const sceneState: Command<CadCommands['getSceneState']> = {
  route: 'INTERN',
  from: 'nobody',
  fields: is.stateFields,
  effect: applyState,
  act: ({ camTar }, { scene }) => scene.moveCamera(camTar),
};

/**
 * The mapped type ties each name of the protocol to a reader and handlers for its own fields, so a
 * command added there without an entry here doesn't compile.
 */
export const COMMANDS: { [Name in CadCommandName]: Command<CadCommands[Name]> } = {
  setCameraToSelected: {
    route: 'INTERN',
    fields: none,
    act: (_, { scene }) => scene.focusSelected(),
  },
  toggleSelectionFromTree: {
    route: 'INTERN',
    fields: is.record({
      meshNumbers: is.numbers,
      selectAll: is.flag,
      peerMultiSelected: is.flag,
      isGroup: is.flag,
      ownTreeId: is.text,
    }),
    // Changes no state itself: it works out from the current state which command the click stands
    // for and issues that one. A click on the check box and one on the rest of the row lead to
    // different commands.
    act(action, { scene, state, issue }) {
      if (scene.isOverCheckBox(action.ownTreeId)) {
        // `treeCheckCommand` may give nothing, and then nothing is issued.
        const command = treeCheckCommand(state.get(), action, scene);
        return command && issue(command);
      }
      // Read before the toggle is issued, so `parts` and `isFocused` are worked out from the
      // selection as it was at the click.
      const { parts, isFocused } = treeToggle(state.get(), action, scene);
      if (parts.length === 0) return;
      issue(toggleOf(parts, action.peerMultiSelected));
      if (isFocused) scene.focus(parts);
    },
  },
  toggleSelectedObjects: {
    route: 'EXTERN',
    fields: is.record({ meshNumbers: is.numbers, selectAll: is.flag, peerMultiSelected: is.flag }),
    effect: toggleSelectedObjects,
  },
  deselectAll: { route: 'INEX', fields: none, effect: deselectAll },
  showAllHidden: {
    route: 'INEX',
    fields: is.record({ showOnly: is.flag, hideOnly: is.flag }),
    effect: visibility.showAllHidden,
  },
  hideAllNonSelected: {
    route: 'INEX',
    fields: none,
    // The wrapper drops the empty fields, since the function takes the model as its second
    // argument.
    effect: (state, _, model) => visibility.hideAllNonSelected(state, model),
  },
  rotateScene: {
    route: 'INEX',
    fields: is.record({ axis: is.quarterTurns }),
    effect: (state, { axis }) => turned(state, axis),
  },
  addSceneElement: { route: 'INEX', fields: none, effect: visibility.addSceneElement },
  removeSceneElement: { route: 'INEX', fields: none, effect: visibility.removeSceneElement },
  treeShowObjects: { route: 'INEX', fields: treeParts, effect: visibility.treeShowObjects },
  treeHideObjects: { route: 'INEX', fields: treeParts, effect: visibility.treeHideObjects },
  undoRedo: { route: 'INEX', fields: is.record({ undo: is.flag }), effect: undoRedo },
  resetMarkings: { route: 'INEX', fields: none, effect: resetMarkings },
  resetAll: {
    route: 'INEX',
    fields: none,
    effect: (state, _, model) => resetAll(state, model),
    // Reads the state here and not in the effect, because the camera is outside it. A start state
    // received through `getSenderState` is kept as `resetTarget`, and its camera is preferred;
    // without one the scene resets its own camera.
    act(_, { scene, state, annotationOpen }) {
      annotationOpen.set(false);
      const { resetTarget } = state.get();
      if (resetTarget) scene.moveCamera(resetTarget.camTar);
      else scene.resetCamera();
    },
  },
  onSliderOpacity: {
    route: 'INEX',
    fields: is.record({ value: is.slider(1) }),
    effect: visibility.onSliderOpacity,
  },
  onSliderExplosion: {
    route: 'INEX',
    fields: is.record({ value: is.slider() }),
    // Replaces the value alone and keeps the other explosion fields. The reader sets no upper
    // limit of its own beyond the largest safe integer, unlike opacity, which ends at 1.
    effect: (state, { value }) => ({ ...state, explosion: { ...state.explosion, value } }),
  },
  saveScene: {
    route: 'INEX',
    from: 'owner',
    fields: is.record({ name: is.text, hideObjects: is.flag }),
    // There is no effect, so saving leaves the viewer state as it is and `changesState` answers
    // false.
    act: (request, { saveScene }) => saveScene(request),
  },
  camera: { route: 'EXTERN', fields: is.camera, act: (to, { scene }) => scene.moveCamera(to) },
  startParticle: {
    route: 'EXTERN',
    fields: is.record({
      userId: is.text,
      objectMeshNumber: is.number,
      objectPosition: is.or(is.point, null),
      rotationState: is.or(is.quarterTurns, null),
      color: is.text,
      lineWidth: is.between(0),
      camVec: is.point,
      startAnnotation: is.flag,
      visible: is.flag,
    }),
    effect: startParticle,
  },
  particle: {
    route: 'EXTERN',
    fields: is.record({ userId: is.text, geometry: is.list(is.point) }),
    effect: particle,
  },
  createText: {
    route: 'EXTERN',
    fields: is.record({
      userId: is.text,
      text: is.text,
      objectMeshNumber: is.number,
      offset: is.or(is.point, null),
      cameraPosition: is.point,
      objectPosition: is.point,
      rotationState: is.or(is.quarterTurns, null),
      color: is.or(is.text, null),
      startSprite: is.or(is.flag, false),
      visible: is.or(is.flag, true),
      scale: is.or(is.point, null),
      // A label needs an id by which `moveText` can find it. One is made when none was sent, so
      // reading the same message twice gives two different ids: pass on the command that was read,
      // not the raw message.
      spriteUUID: (sent) => is.text(sent ?? uuid()),
    }),
    effect: createText,
  },
  moveText: {
    route: 'EXTERN',
    fields: is.record({ userId: is.text, spriteUUID: is.text, objectPosition: is.point }),
    effect: moveText,
  },
  getSenderState: {
    route: 'EXTERN',
    from: 'owner',
    fields: is.record({ state: is.wholeState }),
    // A start state only tells where "reset all" leads: the live one is right behind it.
    effect: (now, { state }, model) =>
      state.command === 'getStartParams' ? { ...now, resetTarget: state } : applyState(now, state, model),
    // The left side is true for a start state and stops there, so the camera stays put. A live
    // state moves it to the sender's view.
    act: ({ state }, { scene }) => state.command === 'getStartParams' || scene.moveCamera(state.camTar),
  },
  getSceneState: sceneState,
  saveSceneState: sceneState,
  getStartParams: { ...sceneState, effect: applyStartState },
  changeSettings: {
    route: 'INTERN',
    from: 'nobody',
    fields: is.record({
      reloadRequired: is.flag,
      annotationLinesChanged: is.flag,
      selectionLinesChanged: is.flag,
      gridChanged: is.flag,
      resolutionChanged: is.flag,
    }),
    act: (change, { changeSettings }) => changeSettings(change),
  },
  ready: {
    route: 'EXTERN',
    fields: peerSize,
    // A peer counts as ready only with this message, which also brings its size; `peerconnected`
    // enters it with `rdy` false and no size.
    peers: (peers, { userId, width, height }) => withPeer(peers, { id: userId, rdy: true, width, height }),
  },
  peerconnected: {
    route: 'EXTERN',
    fields: peer,
    peers: (peers, { userId }) => withPeer(peers, { id: userId, rdy: false }),
  },
  resize: {
    route: 'EXTERN',
    fields: peerSize,
    peers: (peers, { userId, ...size }) => withPeerSize(peers, userId, size),
  },
  peerDisconnected: {
    route: 'EXTERN',
    fields: peer,
    peers: (peers, { userId }) => withoutPeer(peers, userId),
  },
  destroy: { route: 'EXTERN', from: 'owner', fields: none },
};

/**
 * Looks at own keys only, so an inherited name such as `toString` is not taken for a command. In
 * `NAMES` it lets each key pass and serves to narrow the type.
 */
const isCommandName = (name: string): name is CadCommandName => Object.hasOwn(COMMANDS, name);
const NAMES = Object.keys(COMMANDS).filter(isCommandName);

/** Messages spell a command's name in upper case. */
export const commandNamed = (spelled: unknown) =>
  typeof spelled === 'string'
    ? NAMES.find((name) => name.toUpperCase() === spelled.toUpperCase())
    : undefined;

/** Throws when a field is missing or not of its kind. */
export const readCommand = <Name extends CadCommandName>(
  name: Name,
  sent: unknown,
): CadViewerCommand<Name> => ({
  command: name,
  ...COMMANDS[name].fields(sent),
});

/**
 * Tests for the key, not its value: an entry written as `effect: undefined` would count as
 * changing the state. `camera` has no such key and gives false.
 */
export const changesState = ({ command }: CadViewerCommand) => 'effect' in COMMANDS[command];

/**
 * Without an effect the very same state object comes back, not a copy.
 */
export const effectOf = <Name extends CadCommandName>(
  state: ViewerState,
  command: CadViewerCommand<Name>,
  model: ModelFacts,
) => COMMANDS[command.command].effect?.(state, command, model) ?? state;

/**
 * Call it once the result of `effectOf` is in place, since an `act` such as that of `resetAll`
 * reads the current state through the surroundings.
 */
export const actOn = <Name extends CadCommandName>(
  command: CadViewerCommand<Name>,
  surroundings: Surroundings,
) => COMMANDS[command.command].act?.(command, surroundings);

/** Nothing for a command that is no news of a peer. */
export const peersAfter = <Name extends CadCommandName>(
  peers: readonly Peer[],
  command: CadViewerCommand<Name>,
) => COMMANDS[command.command].peers?.(peers, command);
