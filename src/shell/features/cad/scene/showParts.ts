import { hasManyParts } from '../state/settings.ts';
import type { OpenViewer } from '../state/viewer.ts';
import type { Assembly } from './assembly.ts';
import { nextTask } from './files/nextTask.ts';
import { follow } from './follow.ts';
import { createLooks } from './looks.ts';
import { hasTree, type SceneStatus } from './sceneStatus.ts';
import type { Stage } from './stage.ts';

/** Gives every part the look of its state: hidden, faded, selected, hovered. */
export function showParts(
  viewer: OpenViewer,
  sceneStatus: SceneStatus,
  { redraw, signal }: Stage,
  assembly: Assembly,
) {
  const looks = createLooks();
  const isSmall = !hasManyParts(assembly.partTable.keys());
  const showsOutlines = () => viewer.settings.get().showShadowSelectionLines;
  // The pointer's highlight belongs to the tree: without one nothing lights up.
  const pointing = hasTree(viewer) ? [sceneStatus.hoveredPart] : [];

  follow(
    [viewer.state, viewer.settings, viewer.annotationOpen, sceneStatus.highlighted, ...pointing],
    signal,
    () => {
      const state = viewer.state.get();
      const [hidden, selected] = [new Set(state.hidden), new Set(state.selected)];
      const hovered = new Set([...sceneStatus.highlighted.get(), ...pointing.map((part) => part.get())]);
      const aimsPen = viewer.annotationOpen.get() && sceneStatus.hoveredPart.get() !== undefined;
      for (const part of assembly.parts) {
        const { meshNumber } = part;
        const [isSelected, isHovered] = [selected.has(meshNumber), hovered.has(meshNumber)];
        const wantsOutline = (isHovered && !aimsPen) || (isSelected && (isSmall || looks.isOutlined(part)));
        looks.show(part, {
          isHidden: hidden.has(meshNumber),
          isSelected,
          isHovered,
          opacity: state.opacities.get(meshNumber),
          hasOutline: wantsOutline && showsOutlines(),
        });
      }
      redraw();
    },
  );

  /** Finding edges is slow, and would make the first hover over each part stutter. */
  async function prepareOutlines() {
    for (const part of isSmall && showsOutlines() ? assembly.parts : []) {
      await nextTask(signal);
      looks.addOutline(part);
    }
  }

  return { prepareOutlines };
}
