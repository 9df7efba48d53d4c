import { Icon } from '../../../../../ui/icons/Icon.tsx';
import type { TreeActions } from './treeActions.ts';
import type { TreeNode } from './treeNodes.ts';

/** In px. The tree is for a mouse: phones and glasses have none. */
export const ROW_HEIGHT = 32;

export const rowId = ({ id }: TreeNode) => `${id}_anchor`;

interface TreeRowProps {
  node: TreeNode;
  actions: TreeActions;
  hiddenParts: number;
  isSelected: boolean;
  /** Its part is under the pointer in the canvas. */
  isHovered: boolean;
  /** The keys work on it. */
  isActive: boolean;
  isOpen: boolean;
  onFold(): void;
  onPress(): void;
}

const BOXES = { true: 'check_box', false: 'check_box_outline_blank', mixed: 'indeterminate_check_box' };

export function TreeRow({ node, actions, hiddenParts, isOpen, onFold, onPress, ...marks }: TreeRowProps) {
  const { text, level, parent, children, objMeshNumbers } = node;
  const checked = hiddenParts === 0 || (hiddenParts < objMeshNumbers.length && 'mixed');
  const siblings = parent?.children ?? [node];
  const folds = children.length > 0;
  return (
    <div
      id={rowId(node)}
      role="treeitem"
      tabIndex={-1}
      className={`cad-tree-row ${marks.isHovered ? 'is-hovered' : ''} ${marks.isActive ? 'is-active' : ''}`}
      style={{ height: ROW_HEIGHT, paddingInlineStart: (level - 1) * 16 }}
      aria-level={level}
      aria-setsize={siblings.length}
      aria-posinset={siblings.indexOf(node) + 1}
      aria-expanded={folds ? isOpen : undefined}
      aria-checked={checked}
      aria-selected={marks.isSelected}
      onPointerDown={onPress}
      onPointerEnter={() => actions.hover(node)}
      onPointerLeave={() => actions.hover(undefined)}
      onContextMenu={() => actions.activateAlike(node)}
    >
      <span className="cad-tree-fold" role="presentation" onClick={folds ? onFold : undefined}>
        {folds && <Icon name={isOpen ? 'expand_more' : 'chevron_right'} size={20} />}
      </span>
      <span
        className="cad-tree-box"
        role="presentation"
        onClick={() => actions.check(node)}
        onPointerDown={() => actions.pressCheckBox(node)}
        onPointerLeave={() => actions.pressCheckBox(undefined)}
      >
        <Icon name={BOXES[`${checked}`]} size={20} />
      </span>
      <span className="cad-tree-text" role="presentation" title={text} onClick={() => actions.activate(node)}>
        {text}
      </span>
    </div>
  );
}
