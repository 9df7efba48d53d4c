import { LABEL_SEPARATOR } from '../../../../../protocol/cadModels.ts';

export interface TreeNode {
  /** Its position in the order in which the nodes were made. */
  id: number;
  text: string;
  parent?: TreeNode;
  /** 1 for the top node. */
  level: number;
  isGroup: boolean;
  children: TreeNode[];
  /** The numbers of all parts below this node. */
  objMeshNumbers: number[];
}

interface LabelledPart {
  meshNumber: number;
  name: string;
  label: string;
}

/** The assembly's groups and parts below one top node, which stands alone when there are no parts. */
export function growTree(parts: readonly LabelledPart[]): TreeNode {
  const root: TreeNode = { id: 0, text: 'root', level: 1, isGroup: true, children: [], objMeshNumbers: [] };
  const groups = new Map<string, TreeNode>();
  let count = 1;

  function append(parent: TreeNode, text: string, isGroup: boolean) {
    const level = parent.level + 1;
    const node: TreeNode = { id: count++, text, parent, level, isGroup, children: [], objMeshNumbers: [] };
    parent.children.push(node);
    return node;
  }

  for (const { meshNumber, name, label } of parts) {
    let node = root;
    for (const text of label.split(LABEL_SEPARATOR).slice(1)) {
      node.objMeshNumbers.push(meshNumber);
      const key = `${node.id}/${text}`;
      node = groups.get(key) ?? append(node, text, true);
      groups.set(key, node);
    }
    node.objMeshNumbers.push(meshNumber);
    append(node, name, false).objMeshNumbers.push(meshNumber);
  }
  return root;
}

/** The rows from top to bottom, without what closed groups hold. */
export function openRows(node: TreeNode, closed: ReadonlySet<TreeNode>): TreeNode[] {
  return closed.has(node) ? [node] : [node, ...node.children.flatMap((child) => openRows(child, closed))];
}

/** Where a key leads from a row: to another row, or to opening or closing this one. */
export function stepFrom(node: TreeNode, key: string, rows: TreeNode[], closed: ReadonlySet<TreeNode>) {
  const place = rows.indexOf(node);
  const isOpen = node.children.length > 0 && !closed.has(node);
  const steps: Record<string, TreeNode | 'fold' | undefined> = {
    ArrowDown: rows[place + 1],
    ArrowUp: rows[place - 1],
    ArrowRight: closed.has(node) ? 'fold' : node.children[0],
    ArrowLeft: isOpen ? 'fold' : node.parent,
    Home: rows[0],
    End: rows.at(-1),
  };
  return steps[key];
}
