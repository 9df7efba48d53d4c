import { withFocus } from './explosion.ts';
import type { ViewerState } from './viewerState.ts';

/**
 * The steps that all commands on parts are made of. They work on a copy of the state, which `done` hands out: a
 * command may take thousands of them.
 */
export function editParts(state: ViewerState) {
  const hidden = new Set(state.hidden);
  const selected = new Set(state.selected);
  const multiSelected = new Set(state.multiSelected);
  const opacities = new Map(state.opacities);
  let { explosion } = state;

  const mark = (part: number, isMulti: boolean) =>
    isMulti ? multiSelected.add(part) : multiSelected.delete(part);

  return {
    isHidden: (part: number) => hidden.has(part),
    isSelected: (part: number) => selected.has(part),
    mark,
    fade: (part: number, share: number) => opacities.set(part, share),
    /** A hidden part stays hidden. */
    select(part: number) {
      selected.delete(part);
      selected.add(part);
      opacities.set(part, 1);
      explosion = withFocus(explosion, part);
    },
    /** The part keeps its opacity until the slider moves. */
    deselect: (part: number) => selected.delete(part),
    /** Hides a part and deselects it. Returns true when it was visible. */
    hide(part: number) {
      const wasHidden = hidden.delete(part);
      hidden.add(part);
      selected.delete(part);
      return !wasHidden;
    },
    /** True when the part was hidden. */
    show(part: number) {
      mark(part, false);
      opacities.set(part, 1);
      return hidden.delete(part);
    },
    done: (): ViewerState => ({
      ...state,
      hidden: [...hidden],
      selected: [...selected],
      multiSelected,
      opacities,
      explosion,
    }),
  };
}
