import type { CadViewerCommand } from '../../../../protocol/cadViewer.ts';
import { existenceFlags, type ViewerState } from '../state/viewerState.ts';

/** One button of the viewer's bars. */
export interface Control {
  id?: string;
  icon: string;
  /** The last word of its text's key. */
  tooltip: string;
  /** The characters whose keys press it. */
  keys?: string;
  isEnabled?: boolean;
  /** Whether a switch's panel or mode is on. */
  isOn?: boolean;
  run(): void;
}

export interface Panels {
  treeOpen: boolean;
  navigationOpen: boolean;
  selectionOpen: boolean;
  annotationOpen: boolean;
}

interface Situation {
  state: ViewerState;
  partCount: number;
  panels: Panels;
  flip(panel: keyof Panels): void;
  issue(command: CadViewerCommand): void;
}

type Bar = 'modes' | 'history' | 'camera' | 'model';

const BACKSPACE = '\b';

export const VIEW_ICON = 'assets/icons/visibility_rotate.svg';

function switches({ panels, flip }: Situation) {
  const flips = (panel: keyof Panels) => ({ isOn: panels[panel], run: () => flip(panel) });
  return {
    tree: {
      id: 'cadViewer.directive.treeMenu',
      icon: 'action:view_list',
      tooltip: 'assemblyTree',
      keys: 'Q',
      ...flips('treeOpen'),
    },
    modes: [
      {
        id: 'cadViewer.directive.navigationMenu',
        icon: VIEW_ICON,
        tooltip: 'cameraControls',
        keys: 'W',
        ...flips('navigationOpen'),
      },
      {
        id: 'cadViewer.directive.selectionMenu',
        icon: 'action:build',
        tooltip: 'modelManipulation',
        keys: 'E',
        ...flips('selectionOpen'),
      },
      {
        id: 'dddW-buttonLines',
        icon: 'image:brush',
        tooltip: 'annotations',
        keys: 'R',
        ...flips('annotationOpen'),
      },
    ],
  };
}

type CommandButton = Omit<Control, 'run'> & { command: CadViewerCommand };

const historyButtons = ({ undoRedoPointer, undoRedoChain }: ViewerState): CommandButton[] => [
  {
    id: 'cadViewer.directive.undo',
    icon: 'content:undo',
    tooltip: 'undo',
    keys: BACKSPACE,
    isEnabled: undoRedoPointer > 0,
    command: { command: 'undoRedo', undo: true },
  },
  {
    id: 'cadViewer.directive.redo',
    icon: 'content:redo',
    tooltip: 'redo',
    isEnabled: undoRedoPointer < undoRedoChain.length,
    command: { command: 'undoRedo', undo: false },
  },
];

type Flags = ReturnType<typeof existenceFlags>;

const cameraButtons = ({ opacity }: ViewerState, { selectedObjectsExists }: Flags): CommandButton[] => [
  {
    id: 'dddW-buttonCamera',
    icon: 'image:filter_center_focus',
    tooltip: 'focusToSelected',
    keys: 'A1',
    command: { command: 'setCameraToSelected' },
  },
  {
    id: 'dddW-buttonDeselect',
    icon: 'editor:border_clear',
    tooltip: 'deselectAll',
    keys: 'S',
    isEnabled: selectedObjectsExists,
    command: { command: 'deselectAll' },
  },
  {
    id: 'dddW-buttonRotateX',
    icon: 'image:rotate_right',
    tooltip: 'rotateX',
    keys: 'D',
    command: { command: 'rotateScene', axis: { x: 1, y: 0, z: 0 } },
  },
  {
    id: 'dddW-buttonRotateY',
    icon: 'image:rotate_left',
    tooltip: 'rotateY',
    keys: 'F',
    command: { command: 'rotateScene', axis: { x: 0, y: 1, z: 0 } },
  },
  opacity
    ? {
        icon: 'action:visibility_off',
        tooltip: 'opacityHide',
        command: { command: 'onSliderOpacity', value: 0 },
      }
    : {
        icon: 'action:visibility',
        tooltip: 'opacityShow',
        command: { command: 'onSliderOpacity', value: 1 },
      },
];

const modelButtons = ({ explosion }: ViewerState, flags: Flags): CommandButton[] => [
  {
    id: 'dddW-buttonAdd',
    icon: 'action:flip_to_front',
    tooltip: 'showLastHiddenPart',
    keys: 'Y',
    isEnabled: flags.lastRemovedExists,
    command: { command: 'addSceneElement' },
  },
  {
    id: 'dddW-buttonRemove',
    icon: 'action:flip_to_back',
    tooltip: 'hideLastSelected',
    keys: 'X',
    isEnabled: flags.lastSelectedExists,
    command: { command: 'removeSceneElement' },
  },
  {
    id: 'dddW-buttonAllShowHide',
    icon: 'image:flip',
    tooltip: 'toggleElements',
    keys: 'C',
    isEnabled: flags.selectedObjectsExists,
    command: { command: 'showAllHidden', showOnly: false, hideOnly: false },
  },
  {
    id: 'dddW-buttonHideAllNonSelected',
    icon: 'content:select_all',
    tooltip: 'hideAllUnselected',
    keys: 'V',
    isEnabled: flags.selectedObjectsExists && flags.removableObjectsExists,
    command: { command: 'hideAllNonSelected' },
  },
  explosion.value
    ? {
        id: 'dddW-buttonSmall',
        icon: 'editor:vertical_align_center',
        tooltip: 'explodeToMin',
        command: { command: 'onSliderExplosion', value: 0 },
      }
    : {
        id: 'dddW-buttonLarge',
        icon: 'editor:format_line_spacing',
        tooltip: 'explodeToMax',
        command: { command: 'onSliderExplosion', value: explosion.max },
      },
];

/** The buttons by their place on the screen. The keys press them from this table, also where a bar is closed. */
export function controlsOf(situation: Situation): { tree: Control } & Record<Bar, Control[]> {
  const { state, partCount, issue } = situation;
  const flags = existenceFlags(state, partCount);
  const issuing = ({ command, ...button }: CommandButton) => ({ ...button, run: () => issue(command) });
  return {
    ...switches(situation),
    history: historyButtons(state).map(issuing),
    camera: cameraButtons(state, flags).map(issuing),
    model: modelButtons(state, flags).map(issuing),
  };
}

export type Controls = ReturnType<typeof controlsOf>;
