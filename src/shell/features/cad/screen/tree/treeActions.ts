import type { SceneStatus } from '../../scene/sceneStatus.ts';
import type { OpenViewer } from '../../state/viewer.ts';
import type { TreeNode } from './treeNodes.ts';

/** What a person can do with a node, by mouse or by key. */
export function treeActions(viewer: Pick<OpenViewer, 'state' | 'issue'>, sceneStatus: SceneStatus) {
  const toggleSelection = ({ id, isGroup, objMeshNumbers }: TreeNode, selectAll: boolean) =>
    viewer.issue({
      command: 'toggleSelectionFromTree',
      meshNumbers: objMeshNumbers,
      selectAll,
      peerMultiSelected: selectAll,
      isGroup,
      ownTreeId: String(id),
    });

  return {
    /** Hides its parts; when some are hidden already, shows them all. */
    check({ objMeshNumbers }: TreeNode) {
      const parts = new Set(objMeshNumbers);
      const command = viewer.state.get().hidden.some((part) => parts.has(part))
        ? 'treeShowObjects'
        : 'treeHideObjects';
      viewer.issue({ command, meshNumbers: [...parts], setMultiSelected: false });
    },
    activate: (node: TreeNode) => toggleSelection(node, false),
    /** Selects all parts of the same shape or name. Groups have no such likeness. */
    activateAlike(node: TreeNode) {
      if (!node.isGroup) toggleSelection(node, true);
    },
    hover: (node: TreeNode | undefined) => sceneStatus.highlighted.set(node?.objMeshNumbers ?? []),
    pressCheckBox: (node: TreeNode | undefined) => sceneStatus.pressedCheckBox.set(node && String(node.id)),
  };
}

export type TreeActions = ReturnType<typeof treeActions>;
