import type { CadViewerCommand } from '../../../../protocol/cadViewer.ts';
import { effectOf } from './commands.ts';
import type { ModelFacts } from './modelFacts.ts';
import { toggleOf } from './selection.ts';
import { INITIAL_STATE, type ViewerState } from './viewerState.ts';

export const at = (x: number, y = 0, z = 0) => ({ x, y, z });

/** Parts 0 and 1 share a name, 1 and 2 a shape; all others are one of a kind. */
export const modelOf = (numbers = [0, 1, 2, 3, 4]): ModelFacts => ({
  parts: new Map(
    numbers.map((part) => [
      part,
      { name: part < 2 ? 'Bolt' : 'No Name', extents: at(1, 2, part === 2 ? 11 : 10 + part) },
    ]),
  ),
  autoScale: 1,
  placeCard: ({ cameraPosition }) => ({ camPos: at(cameraPosition.x / 2), scale: at(2, 1, 1) }),
  fromLabelGroup: (_label, position) => at(position.x * 100),
});

export const select = (...parts: number[]) => toggleOf(parts, false);
export const hide = (...meshNumbers: number[]) =>
  ({ command: 'treeHideObjects', meshNumbers, setMultiSelected: false }) as const;
export const fade = (value: number) => ({ command: 'onSliderOpacity', value }) as const;
export const explode = (value: number) => ({ command: 'onSliderExplosion', value }) as const;
export const UNDO = { command: 'undoRedo', undo: true } as const;
export const REDO = { command: 'undoRedo', undo: false } as const;
export const TURN = { command: 'rotateScene', axis: at(1) } as const;

export const stroke = (part: number, userId = 'ann'): [CadViewerCommand, CadViewerCommand] => [
  {
    command: 'startParticle',
    userId,
    objectMeshNumber: part,
    objectPosition: at(7),
    rotationState: at(0),
    color: '#ff9300',
    lineWidth: 0.05,
    camVec: at(0, 0, 0.03),
    startAnnotation: false,
    visible: true,
  },
  { command: 'particle', userId, geometry: [at(part), at(part, 1)] },
];

export const label = (part: number, text = `On ${part}`): CadViewerCommand => ({
  command: 'createText',
  userId: 'ann',
  text,
  objectMeshNumber: part,
  offset: at(0),
  cameraPosition: at(8),
  objectPosition: at(1),
  rotationState: at(0),
  color: null,
  startSprite: false,
  visible: true,
  scale: null,
  spriteUUID: `label ${text}`,
});

export const after = (commands: readonly CadViewerCommand[], from = INITIAL_STATE, model = modelOf()) =>
  commands.reduce((state, command) => effectOf(state, command, model), from);

/** What a person sees of a state, free of the ids that differ from viewer to viewer. */
export const sightOf = (state: ViewerState, parts = [0, 1, 2, 3, 4]) => ({
  hidden: state.hidden,
  selected: state.selected,
  opacities: parts.map((part) => (state.hidden.includes(part) ? 'hidden' : (state.opacities.get(part) ?? 1))),
  explosion: state.explosion.value,
  focuses: state.explosion.focuses.map(({ level, part }) => [level, part]),
  turns: state.rotationState,
  strokes: state.strokes
    .filter(({ visible }) => visible)
    .map((mark) => [mark.parentMeshId, mark.geometry.length]),
  labels: state.labels.filter(({ visible }) => visible).map(({ text, camPos }) => [text, camPos.x]),
});
