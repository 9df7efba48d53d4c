import type { CadStartParams } from '../../../../protocol/cadModels.ts';
import type {
  CadCommands,
  CadInvitation,
  CadViewerCommand,
  CadViewerState,
} from '../../../../protocol/cadViewer.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { state } from '../../../../shared/state.ts';
import type { Shell } from '../../../core/shell.ts';
import { captureLive, captureStart } from '../state/capture.ts';
import {
  actOn,
  changesState,
  commandNamed,
  COMMANDS,
  effectOf,
  peersAfter,
  readCommand,
} from '../state/commands.ts';
import { ownMarks } from '../state/marks.ts';
import { withPeer, type Peer } from '../state/peers.ts';
import { defaultPen } from '../state/pen.ts';
import { emptied } from '../state/restore.ts';
import { selectableAlike, toggleOf, untouched } from '../state/selection.ts';
import { defaultSettings, hasManyParts, savedSettings, settingsChange } from '../state/settings.ts';
import type { LoadedScene, OpenViewer } from '../state/viewer.ts';
import { INITIAL_STATE } from '../state/viewerState.ts';
import { watchChangesAtOnce } from './changedAtOnce.ts';
import { createQueue } from './queue.ts';
import { sendScene, setThumb } from './savedScenes.ts';

type Facts = 'signal' | 'isInvited' | 'isInCall' | 'isMobile' | 'isUltraLow' | 'noTreeAllowed';

export interface ViewerOpening extends CadInvitation, Pick<OpenViewer, Facts | 'close'> {
  /** The owner's viewer has closed. */
  onAlone(): void;
  onCanvas: OpenViewer['started'];
}

/** One viewer's life: its state, the routes of its commands, and what it owes the viewers of the others. */
export function openViewer(shell: Shell, opening: ViewerOpening) {
  const { callControl, logger } = shell;
  const { signal, isInvited, isInCall, isMobile, isUltraLow, noTreeAllowed } = opening;
  const ownUserId = callControl.getCurrentUserOrId().id;
  const shown = state(INITIAL_STATE);
  const peers = state<readonly Peer[]>([]);
  const annotationOpen = state(false);
  const settings = state(defaultSettings(opening.model, opening));
  let { model, startParams } = opening;
  /** None while the model loads. */
  let scene: LoadedScene | undefined;
  let hasLoaded = false;
  /** Set after a load that failed. It loads the model again. */
  let loadAgain: (() => void) | undefined;
  /** The changes made here that have not come back from the server, by their message. */
  const unconfirmed = new Map<string, CadViewerCommand>();
  /** Whether the server sends back what it is sent. Not every server does. */
  let isEchoed = false;
  let owesState = false;
  /** The state that was last saved as a scene. */
  let saved = INITIAL_STATE;

  const queue = createQueue({ run, isBusy: () => scene?.isBusy() ?? true, onDrained: sendOwedState, signal });
  const noteChange = isInvited ? undefined : watchChangesAtOnce(ownUserId, oweState, signal);
  // React remembers the last dialog that it drew, and would keep the whole model with it.
  signal.addEventListener('abort', () => (scene = undefined));

  function attempt<Result>(what: string, action: () => Result) {
    try {
      return action();
    } catch (error) {
      logger.warn(`The 3D viewer skips ${what}:`, error);
      return undefined;
    }
  }

  function takeEffect(command: CadViewerCommand) {
    if (scene) shown.set(effectOf(shown.get(), command, scene));
  }

  function run(command: CadViewerCommand) {
    attempt(command.command, () => {
      takeEffect(command);
      if (scene) actOn(command, { scene, state: shown, annotationOpen, issue, saveScene, changeSettings });
    });
  }

  function send(aMsg: CadViewerCommand) {
    if (!isInCall || signal.aborted) return;
    const body = { message: aMsg.command.toUpperCase(), aMsg };
    if (!changesState(aMsg)) return callControl.sendBroadcastCallMessage('cadViewer', 'MESSAGE', body);
    noteChange?.(ownUserId);
    unconfirmed.set(callControl.sendLastingCallMessage('cadViewer', 'MESSAGE', body), aMsg);
  }

  function issue(command: CadViewerCommand) {
    const { route } = COMMANDS[command.command];
    // There is nothing to work on yet, and the others must not do it alone.
    if (!scene && route !== 'EXTERN' && command.command !== 'changeSettings') return;
    // Sent first, for it may issue more as it runs.
    if (route !== 'INTERN') send(command);
    // The others run it after what still waits here.
    if (route !== 'EXTERN' || (changesState(command) && queue.hasWaiting())) queue.add(command);
    else takeEffect(command);
  }

  function capture(form: typeof captureLive, loaded: LoadedScene): CadViewerState {
    const captured = form(shown.get(), { model: loaded, camera: loaded.camera(), ownUserId });
    startParams = { name: [captured.command], aMsgs: [captured] };
    return captured;
  }

  async function saveScene(request: CadCommands['saveScene']) {
    const loaded = scene;
    if (!loaded) return;
    const moment = { model, scene: loaded, state: shown.get(), capture: () => capture(captureStart, loaded) };
    if (await sendScene(shell, request, moment)) saved = moment.state;
  }

  function changeSettings(change: CadCommands['changeSettings']) {
    const loaded = scene;
    if (loaded && change.reloadRequired) {
      model = { ...model, quality: settings.get().modelQuality };
      capture(captureLive, loaded);
      scene = undefined;
    }
    loaded?.changeSettings(change);
    if (change.reloadRequired) shown.set(emptied(shown.get()));
  }

  /** Sends the owed state when the queue has run: it replaces what the others have made of those commands. */
  function sendOwedState() {
    if (!owesState || !scene || !queue.isDrained()) return;
    owesState = false;
    const { resetTarget } = shown.get();
    if (resetTarget)
      send({ command: 'getSenderState', state: { ...resetTarget, command: 'getStartParams' } });
    const live = { command: 'getSenderState', state: capture(captureLive, scene) } as const;
    startParams = { name: [...startParams.name, live.command], aMsgs: [...startParams.aMsgs, live] };
    send(live);
    // The labels are shown as the others see them, who make them anew from this state.
    shown.set({ ...shown.get(), labelExplosions: new Map() });
  }

  function oweState() {
    owesState = true;
    sendOwedState();
  }

  const sayReady = () => scene && send({ command: 'ready', userId: ownUserId, ...scene.size() });
  const sayGone = () => send({ command: 'peerDisconnected', userId: ownUserId });

  function sayConnected() {
    peers.set([]);
    send({ command: 'peerconnected', userId: ownUserId });
  }

  function hearPeer(command: CadViewerCommand, next: readonly Peer[]) {
    peers.set(next);
    if (command.command === 'peerconnected') sayReady();
    if (command.command !== 'ready' || isInvited) return;
    if (scene) issue({ command: 'camera', ...scene.camera() });
    oweState();
  }

  /** Only a state may stand first among them. The one that the owner opens is a saved scene. */
  function startCommands({ aMsgs: [first] }: CadStartParams): CadViewerCommand[] {
    const { command, undoRedoPointer } = fieldsOf(first);
    // Unlike a saved scene, what was kept from a call has a history.
    const isStart = (!isInvited && !hasLoaded && !undoRedoPointer) || command === 'getStartParams';
    const name = isStart ? 'getStartParams' : 'getSceneState';
    const start = first ? attempt('its start state', () => readCommand(name, first)) : undefined;
    return start ? [start] : [];
  }

  const toggleAll = (parts: number[], isMulti: boolean) =>
    parts.length > 0 && issue(toggleOf(parts, isMulti));

  const viewer: OpenViewer = {
    signal,
    getModel: () => model,
    isInvited,
    isInCall,
    isMobile,
    isUltraLow,
    noTreeAllowed,
    ownUserId,
    share: isInvited && isInCall ? { callID: callControl.getCallID(), member: ownUserId } : undefined,
    state: shown,
    peers,
    settings,
    pen: state(defaultPen(isInvited)),
    annotationOpen,
    issue,
    toggle(part, selectAll) {
      if (scene) toggleAll(selectAll ? selectableAlike(shown.get(), [part], scene) : [part], selectAll);
    },
    selectBox: (parts) => void toggleAll(untouched(shown.get(), parts), true),
    slide: takeEffect,
    hasUnsavedWork() {
      const { undoRedoChain, undoRedoPointer } = shown.get();
      const isSaved = undoRedoChain === saved.undoRedoChain && undoRedoPointer === saved.undoRedoPointer;
      // The owner's viewer keeps what an invited member does.
      return !isInvited && undoRedoPointer > 0 && !isSaved;
    },
    hasUnsavedMarks: () => viewer.hasUnsavedWork() && ownMarks(shown.get()).length > 0,
    saveSettings(edited) {
      const change = settingsChange(settings.get(), edited);
      settings.set(savedSettings(edited));
      if (!loadAgain) return issue({ command: 'changeSettings', ...change });
      model = { ...model, quality: settings.get().modelQuality };
      loadAgain();
    },
    started(canvas) {
      loadAgain = undefined;
      opening.onCanvas(canvas);
      sayConnected();
    },
    ready(loaded) {
      if (signal.aborted) return;
      scene = loaded;
      model = { ...model, ...loaded.placement };
      if (hasManyParts(loaded.parts.keys()))
        settings.set({ ...settings.get(), showShadowSelectionLines: false });
      // To read the picture back holds up the page, so members who wait for the viewer come first.
      if (model.thumbnail === null && !isInvited && !hasLoaded)
        setTimeout(() => signal.aborted || void setThumb(shell, model, loaded));
      sayReady();
      queue.restart(startCommands(startParams));
      hasLoaded = true;
    },
    failed(again) {
      loadAgain = again;
      // The owner's state is still there, and the others go on with theirs until the owner ends it.
      if (isInvited) sayGone();
    },
    close: opening.close,
  };

  return {
    viewer,
    send,
    sayGone,
    /** With the latest state that was captured. */
    getCommands: () => startParams,
    /** The marked model, when its marks would be lost with this viewer. */
    getUnsavedWork() {
      if (!scene || !viewer.hasUnsavedMarks()) return undefined;
      capture(captureLive, scene);
      return { model, startParams };
    },
    /**
     * Has to be called after a broken line, on which commands were lost. Like a newcomer, the viewer gets the owner's
     * state or gives its own.
     */
    rejoin() {
      sayConnected();
      sayReady();
    },
    /** A message of this viewer has come back. */
    confirm(messageID: unknown) {
      if (unconfirmed.delete(String(messageID))) isEchoed = true;
    },
    /** Another member's line is lost. */
    awaitPeer: (id: string) => peers.set(withPeer(peers.get(), { id, rdy: false })),
    /** Takes a command from another member. Its author is whom the server names as the sender. */
    receive(message: unknown, aMsg: unknown, sender: { id: string; isOwner: boolean }) {
      const name = commandNamed(message);
      if (!name) return logger.dev('The 3D viewer has no command', message);
      const { from } = COMMANDS[name];
      if (from === 'nobody' || (from === 'owner' && !sender.isOwner)) return;
      if (name === 'destroy') return opening.onAlone();
      const command = attempt(name, () => readCommand(name, { ...fieldsOf(aMsg), userId: sender.id }));
      if (!command) return;
      const next = peersAfter(peers.get(), command);
      if (next) return sender.id === ownUserId ? undefined : hearPeer(command, next);
      // What comes during the load is covered by the owner's state, which follows `ready`. The owner gets none.
      if (!scene && (isInvited || !changesState(command))) return;
      if (changesState(command)) noteChange?.(sender.id);
      queue.add(command);
      // The owner had not heard of these, and the others get them after this state.
      if (name === 'getSenderState' && isEchoed) for (const own of unconfirmed.values()) queue.add(own);
    },
  };
}
