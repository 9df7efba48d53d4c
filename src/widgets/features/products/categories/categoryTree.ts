import type { Category } from '../../../../protocol/products.ts';

export interface CategoryNode extends Category {
  selected: boolean;
  /** Empty until that level has been loaded. */
  children: CategoryNode[];
}

/** The categories below `parent`; null is the top level. */
export interface Level {
  parent: string | null;
  children: Category[];
}

export const collectDescendants = ({ children }: Pick<CategoryNode, 'children'>): CategoryNode[] =>
  children.flatMap((child) => [child, ...collectDescendants(child)]);

export const findCategoryNode = (hierarchy: CategoryNode[], id: string): CategoryNode | undefined =>
  collectDescendants({ children: hierarchy }).find(({ _id }) => _id === id);

/** Without an id the root, whose children are the top level. */
export const getCategoryFromHierarchy = (
  id: string | null,
  hierarchy: CategoryNode[],
): Pick<CategoryNode, 'children'> | undefined =>
  id === null ? { children: hierarchy } : findCategoryNode(hierarchy, id);

/** The nearest first. */
export function findAncestors(hierarchy: CategoryNode[], id: string): CategoryNode[] {
  const above = hierarchy.find(({ children }) => findCategoryNode(children, id));
  return above ? [...findAncestors(above.children, id), above] : [];
}

export const markSelectedNodes = (nodes: CategoryNode[], selection: string[]): CategoryNode[] =>
  nodes.map((node) => ({
    ...node,
    selected: selection.includes(node._id),
    children: markSelectedNodes(node.children, selection),
  }));

/** The tree with these levels, in whatever order they come. What was loaded below them stays. */
export function attach(hierarchy: CategoryNode[], levels: Level[]): CategoryNode[] {
  const fresh = new Map(levels.map(({ parent, children }) => [parent, children]));
  // Stored categories may form a circle: each is taken once.
  const taken = new Set<string>();

  const below = (parent: string | null, known: CategoryNode[]): CategoryNode[] =>
    (fresh.get(parent) ?? known)
      .filter(({ _id }) => !taken.has(_id) && taken.add(_id))
      .map((category) => ({
        selected: false,
        ...category,
        children: below(category._id, known.find(({ _id }) => _id === category._id)?.children ?? []),
      }));
  return below(null, hierarchy);
}

/** A category comes with its ancestors, and goes with its descendants. */
export function toggleCategory(hierarchy: CategoryNode[], selection: string[], id: string): string[] {
  if (!selection.includes(id))
    return [...new Set([...selection, id, ...findAncestors(hierarchy, id).map(({ _id }) => _id)])];
  const node = findCategoryNode(hierarchy, id);
  const gone = new Set([id, ...(node ? collectDescendants(node) : []).map(({ _id }) => _id)]);
  return selection.filter((selected) => !gone.has(selected));
}
