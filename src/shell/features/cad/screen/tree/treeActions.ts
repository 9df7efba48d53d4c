import type { SceneStatus } from '../../scene/sceneStatus.ts';
import type { OpenViewer } from '../../state/viewer.ts';
import type { TreeNode } from './treeNodes.ts';

/** What a person can do with a node, by mouse or by key. */
export function treeActions(
  viewer: Pick<OpenViewer, 'state' | 'issue' | 'checkAlike'>,
  sceneStatus: SceneStatus,
) {
  const toggleSelection = ({ objMeshNumbers }: TreeNode, selectAll: boolean) =>
    viewer.issue({
      command: 'toggleSelectionFromTree',
      meshNumbers: objMeshNumbers,
      selectAll,
      peerMultiSelected: selectAll,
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
    checkAlike({ isGroup, objMeshNumbers: [part] }: TreeNode) {
      if (!isGroup && part !== undefined) viewer.checkAlike(part);
    },
    hover: (node: TreeNode | undefined) => sceneStatus.highlighted.set(node?.objMeshNumbers ?? []),
  };
}

export type TreeActions = ReturnType<typeof treeActions>;
