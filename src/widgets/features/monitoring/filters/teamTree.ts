import type { TeamNode } from '../../../../protocol/monitoring.ts';
import { searchable } from '../../../../shared/rules/searchable.ts';

/** A team as the tree shows it. */
export interface TreeNode extends TeamNode {
  nodeId: string;
  primaryText: string;
  children: TreeNode[];
}

export const prepareTeamsData = (teams: readonly TeamNode[]): TreeNode[] =>
  teams.map((team) => {
    const primaryText = String(team.name ?? '');
    return {
      ...team,
      nodeId: team.id ?? primaryText,
      primaryText,
      children: prepareTeamsData(team.children ?? []),
    };
  });

/** All nodes of the trees, each after those below it. */
function everyNode(nodes: readonly TreeNode[], found: TreeNode[] = []): TreeNode[] {
  for (const node of nodes) {
    everyNode(node.children, found);
    found.push(node);
  }
  return found;
}

export const leavesOf = (nodes: readonly TreeNode[]): TreeNode[] =>
  everyNode(nodes).filter(({ children }) => children.length === 0);

/** The nodes that match or lead to one that does; of their children only such. */
export function searchTree(nodes: readonly TreeNode[], text: string): readonly TreeNode[] {
  const wanted = searchable(text);
  if (wanted === '') return nodes;
  const search = (all: readonly TreeNode[]): TreeNode[] =>
    all.flatMap((node) => {
      const children = search(node.children);
      const matches = searchable(node.primaryText).includes(wanted);
      return matches || children.length > 0 ? [{ ...node, children }] : [];
    });
  return search(nodes);
}

type Mark = 'all' | 'some' | 'none';

/** How much of each node is selected. A parent tells what is below it, and "some" if only it is selected. */
export function markTree(nodes: readonly TreeNode[], selected: ReadonlySet<string>): Map<string, Mark> {
  const marks = new Map<string, Mark>();
  function mark({ nodeId, children }: TreeNode): Mark {
    const below = children.map(mark);
    const isSelected = selected.has(nodeId);
    const own = isSelected ? 'all' : 'none';
    const [first = own] = below;
    const result = below.some((one) => one !== first) || (first === 'none' && isSelected) ? 'some' : first;
    marks.set(nodeId, result);
    return result;
  }
  nodes.forEach(mark);
  return marks;
}

export interface TreeRow {
  node: TreeNode;
  /** 0 at the top. */
  level: number;
}

/** What is open, from top to bottom. */
export function rowsOf(nodes: readonly TreeNode[], closed: ReadonlySet<string>): TreeRow[] {
  const rows: TreeRow[] = [];
  function list(all: readonly TreeNode[], level: number) {
    for (const node of all) {
      rows.push({ node, level });
      if (!closed.has(node.nodeId)) list(node.children, level + 1);
    }
  }
  list(nodes, 0);
  return rows;
}

function ancestorsOf(id: string, nodes: readonly TreeNode[]): TreeNode[] | undefined {
  for (const node of nodes) {
    if (node.nodeId === id) return [];
    const found = ancestorsOf(id, node.children);
    if (found) return [node, ...found];
  }
  return undefined;
}

/**
 * The selection after a press on a node. A parent selects all that is shown below it, or takes it out; what is taken out
 * leaves no team above it selected.
 */
export function toggleNode(
  selection: readonly TeamNode[],
  node: TreeNode,
  nodes: readonly TreeNode[],
): TeamNode[] {
  const selected = new Set(selection.map(({ id }) => id));
  const subtree = everyNode([node]);
  if (!subtree.some(({ nodeId }) => selected.has(nodeId))) {
    const chosen = node.children.length > 0 ? subtree.slice(0, -1) : subtree;
    return [...selection, ...chosen.map((one) => ({ ...one, id: one.nodeId }))];
  }
  const gone = new Set([...subtree, ...(ancestorsOf(node.nodeId, nodes) ?? [])].map(({ nodeId }) => nodeId));
  return selection.filter(({ id }) => !gone.has(id));
}
