import type { CadCommands } from '../../../../protocol/cadViewer.ts';
import { knownParts, type ModelFacts } from './modelFacts.ts';
import { editParts } from './parts.ts';
import { untouched } from './selection.ts';
import { entriesOf, withStep } from './undo.ts';
import { alone, currentPart, type ViewerState } from './viewerState.ts';

/** Makes one undo step of the parts for which `change` says that it hid or showed them. */
function changeEach(
  state: ViewerState,
  numbers: readonly number[],
  change: (parts: ReturnType<typeof editParts>, part: number) => boolean,
) {
  const parts = editParts(state);
  const changed = numbers.filter((part) => change(parts, part));
  return withStep(parts.done(), entriesOf('mesh', changed));
}

export const addSceneElement = (state: ViewerState) =>
  changeEach(state, alone(state, state.hidden.at(-1)), (parts, part) => {
    parts.show(part);
    if (!parts.isSelected(part)) parts.fade(part, state.opacity);
    return true;
  });

export const removeSceneElement = (state: ViewerState) =>
  changeEach(state, alone(state, currentPart(state)), (parts, part) => parts.hide(part));

/** Selected parts that are hidden come back, and those that are visible go. */
export const showAllHidden = (state: ViewerState, { showOnly, hideOnly }: CadCommands['showAllHidden']) =>
  changeEach(state, state.selected.toReversed(), (parts, part) => {
    if (parts.isHidden(part)) {
      if (hideOnly) return false;
      parts.select(part);
      return parts.show(part);
    }
    if (showOnly) return false;
    parts.mark(part, true);
    return parts.hide(part);
  });

export const treeHideObjects = (
  state: ViewerState,
  { meshNumbers, setMultiSelected }: CadCommands['treeHideObjects'],
  model: ModelFacts,
) =>
  changeEach(state, knownParts(model, meshNumbers), (parts, part) => {
    if (setMultiSelected) parts.mark(part, true);
    return parts.hide(part);
  });

export const hideAllNonSelected = (state: ViewerState, model: ModelFacts) =>
  treeHideObjects(
    state,
    { meshNumbers: untouched(state, model.parts.keys()), setMultiSelected: true },
    model,
  );

export function treeShowObjects(
  state: ViewerState,
  { meshNumbers }: Pick<CadCommands['treeShowObjects'], 'meshNumbers'>,
  model: ModelFacts,
) {
  let stillHidden = state.hidden.length;
  return changeEach(state, knownParts(model, meshNumbers), (parts, part) => {
    const wasHidden = stillHidden > 0 && parts.show(part);
    if (wasHidden) stillHidden -= 1;
    return wasHidden;
  });
}

export function onSliderOpacity(state: ViewerState, { value }: { value: number }, model: ModelFacts) {
  const parts = editParts(state);
  for (const part of model.parts.keys()) {
    if (!parts.isHidden(part)) parts.fade(part, parts.isSelected(part) ? 1 : value);
  }
  return { ...parts.done(), opacity: value };
}
