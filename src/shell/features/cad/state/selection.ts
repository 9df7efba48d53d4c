import type { CadCommands, CadViewerCommand } from '../../../../protocol/cadViewer.ts';
import { getAllMeshNumbersWithSameGeometryOrName } from './alike.ts';
import { withFreshMarks } from './explosion.ts';
import { knownParts, type ModelFacts } from './modelFacts.ts';
import { editParts } from './parts.ts';
import type { ViewerState } from './viewerState.ts';

const withMarks = (state: ViewerState) => ({ ...state, explosion: withFreshMarks(state.explosion) });

/** The parts that are neither selected nor hidden. */
export function untouched({ hidden, selected }: ViewerState, parts: Iterable<number>) {
  const taken = new Set([...hidden, ...selected]);
  return [...new Set(parts)].filter((part) => !taken.has(part));
}

/** What "select all" adds to the selection: the visible parts with the shape or name of one of these. */
export const selectableAlike = (state: ViewerState, parts: readonly number[], model: ModelFacts) =>
  untouched(
    state,
    [...new Set(parts)].flatMap((part) => getAllMeshNumbersWithSameGeometryOrName(model, part)),
  );

/** The command names each part, so that a member with another variant of the model selects the same ones. */
export const toggleOf = (
  meshNumbers: number[],
  peerMultiSelected: boolean,
): CadViewerCommand<'toggleSelectedObjects'> => ({
  command: 'toggleSelectedObjects',
  meshNumbers,
  selectAll: false,
  peerMultiSelected,
});

export function toggleSelectedObjects(
  state: ViewerState,
  { meshNumbers, selectAll, peerMultiSelected }: CadCommands['toggleSelectedObjects'],
  model: ModelFacts,
) {
  const parts = editParts(state);
  let hasSelected = false;
  for (const part of selectAll
    ? selectableAlike(state, meshNumbers, model)
    : knownParts(model, meshNumbers)) {
    const wasSelected = parts.deselect(part);
    parts.mark(part, !wasSelected && peerMultiSelected);
    if (!wasSelected) parts.select(part);
    hasSelected ||= !wasSelected;
  }
  return hasSelected ? withMarks(parts.done()) : parts.done();
}

export function deselectAll(state: ViewerState) {
  const parts = editParts(state);
  for (const part of state.selected) {
    parts.deselect(part);
    parts.mark(part, false);
  }
  return withMarks(parts.done());
}

type TreeAction = CadCommands['toggleSelectionFromTree'];

/** The context action on a leaf's check box: it hides or shows the selection, or all parts like this one. */
export function treeCheckCommand(
  state: ViewerState,
  { meshNumbers, isGroup }: TreeAction,
  model: ModelFacts,
): CadViewerCommand | undefined {
  const [part] = knownParts(model, meshNumbers);
  if (isGroup || part === undefined) return undefined;
  const { isHidden, isSelected } = editParts(state);
  const isChecked = !isHidden(part);
  if (isSelected(part)) return { command: 'showAllHidden', showOnly: !isChecked, hideOnly: isChecked };
  return {
    command: isChecked ? 'treeHideObjects' : 'treeShowObjects',
    meshNumbers: getAllMeshNumbersWithSameGeometryOrName(model, part).filter(
      (other) => !isSelected(other) && isHidden(other) !== isChecked,
    ),
    setMultiSelected: true,
  };
}

/** What a click on a node's text toggles. The camera turns to parts that it brings into the selection. */
export function treeToggle(state: ViewerState, { meshNumbers, selectAll }: TreeAction, model: ModelFacts) {
  const below = [...new Set(knownParts(model, meshNumbers))];
  const fresh = selectAll ? selectableAlike(state, below, model) : untouched(state, below);
  if (selectAll || fresh.length > 0) return { parts: fresh, isFocused: true };
  const hidden = new Set(state.hidden);
  const visible = below.filter((part) => !hidden.has(part));
  return { parts: visible.length > 0 ? visible : below, isFocused: false };
}
