import { useId, useMemo, useRef, useState, type KeyboardEvent } from 'react';

import type { TeamNode } from '../../../../protocol/monitoring.ts';
import { useVisibleRows } from '../../../../ui/hooks/useVisibleRows.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { Checkbox } from '../../../../ui/inputs/Checkbox.tsx';
import { SearchBar } from '../../../../ui/inputs/SearchBar.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { useTexts } from '../../../app/useWidgets.ts';
import { leavesOf, markTree, rowsOf, searchTree, toggleNode, type TreeNode } from './teamTree.ts';

import './treeView.css';

const BOXES = { all: 'check_box', some: 'indeterminate_check_box', none: 'check_box_outline_blank' };
const CHECKED = { all: true, some: 'mixed', none: false } as const;

interface VirtualizedTreeViewProps {
  label: string;
  nodes: readonly TreeNode[];
  /** The height of a row, and the most that the tree takes, in px. */
  nodeSize: number;
  height: number;
  selectedNodes: readonly TeamNode[];
  onChange(selection: TeamNode[]): void;
  searchText: string;
  onSearchTextChanged(text: string): void;
}

/** Teams under teams, each with a box. Only the rows in sight are drawn, and the arrow keys walk through them. */
export function VirtualizedTreeView(props: VirtualizedTreeViewProps) {
  const { label, nodes, nodeSize, height, selectedNodes, onChange, searchText, onSearchTextChanged } = props;
  const t = useTexts();
  const id = useId();
  const tree = useRef<HTMLDivElement>(null);
  const [closed, setClosed] = useState<ReadonlySet<string>>(new Set());
  const [current, setCurrent] = useState(0);

  const selected = useMemo(() => new Set(selectedNodes.map((node) => node.id)), [selectedNodes]);
  const marks = useMemo(() => markTree(nodes, selected), [nodes, selected]);
  const leaves = useMemo(() => leavesOf(nodes), [nodes]);
  const found = useMemo(() => searchTree(nodes, searchText), [nodes, searchText]);
  const rows = useMemo(() => rowsOf(found, closed), [found, closed]);
  const { first, end, above, below, onScroll } = useVisibleRows(rows.length, nodeSize, height);
  const place = Math.min(current, rows.length - 1);

  const toggle = (node: TreeNode) => onChange(toggleNode(selectedNodes, node, nodes));

  function open({ nodeId }: TreeNode, isOpen: boolean) {
    const next = new Set(closed);
    if (isOpen) next.delete(nodeId);
    else next.add(nodeId);
    setClosed(next);
  }

  function walkTo(next: number) {
    const row = Math.min(Math.max(0, next), rows.length - 1);
    setCurrent(row);
    const area = tree.current!;
    // A press leaves the focus on its row, which would stay marked.
    area.focus({ preventScroll: true });
    const top = row * nodeSize;
    area.scrollTop = Math.min(Math.max(area.scrollTop, top + nodeSize - area.clientHeight), top);
  }

  function press(event: KeyboardEvent) {
    const { node, level } = rows[place]!;
    const isParent = node.children.length > 0;
    const isOpen = isParent && !closed.has(node.nodeId);
    const parent = rows.findLastIndex((row, index) => index < place && row.level < level);
    const keys: Record<string, () => void> = {
      ArrowDown: () => walkTo(place + 1),
      ArrowUp: () => walkTo(place - 1),
      Home: () => walkTo(0),
      End: () => walkTo(rows.length - 1),
      ArrowRight: () => (isOpen ? walkTo(place + 1) : open(node, true)),
      ArrowLeft: () => (isOpen ? open(node, false) : walkTo(Math.max(0, parent))),
      ' ': () => toggle(node),
      Enter: () => toggle(node),
    };
    if (!keys[event.key]) return;
    event.preventDefault();
    keys[event.key]!();
  }

  return (
    <div className="tree-view">
      <div className="tree-view-head">
        <SearchBar
          value={searchText}
          onChange={onSearchTextChanged}
          placeholder={t('reusable.input.search.label')}
        />
        <label className="tree-view-all">
          {t('monitoring.filter.label.filter.all-teams-selected')}
          <Checkbox
            label={t('monitoring.filter.label.filter.all-teams-selected')}
            checked={leaves.length > 0 && leaves.every(({ nodeId }) => selected.has(nodeId))}
            indeterminate={selected.size > 0 && !leaves.every(({ nodeId }) => selected.has(nodeId))}
            disabled={rows.length === 0}
            onChange={() =>
              onChange(selected.size > 0 ? [] : leaves.map((leaf) => ({ ...leaf, id: leaf.nodeId })))
            }
          />
        </label>
      </div>
      {rows.length === 0 && <ListNotice icon="search_off" text={t('reusable.list.noDataFallback')} />}
      {rows.length > 0 && (
        <div
          ref={tree}
          className="tree-view-rows"
          style={{ maxHeight: height }}
          role="tree"
          aria-label={label}
          aria-multiselectable
          tabIndex={0}
          aria-activedescendant={`${id}-${place}`}
          onKeyDown={press}
          onScroll={onScroll}
        >
          <div role="presentation" style={{ height: above }} />
          {rows.slice(first, end).map(({ node, level }, index) => {
            const row = first + index;
            const { nodeId, primaryText, children } = node;
            const isParent = children.length > 0;
            const isOpen = !closed.has(nodeId);
            // A parent whose children a search leaves out stands for itself.
            const mark = isParent || !selected.has(nodeId) ? marks.get(nodeId)! : 'all';
            return (
              // oxlint-disable-next-line jsx-a11y/click-events-have-key-events -- the tree has them
              <div
                key={nodeId}
                id={`${id}-${row}`}
                className={row === place ? 'is-current' : undefined}
                style={{ height: nodeSize, paddingInlineStart: 19 * (level + (isParent ? 0 : 1)) }}
                role="treeitem"
                tabIndex={-1}
                aria-level={level + 1}
                aria-selected={mark === 'all'}
                aria-checked={CHECKED[mark]}
                aria-expanded={isParent ? isOpen : undefined}
                onFocus={() => setCurrent(row)}
                onClick={() => toggle(node)}
                vuzix-focus="true"
              >
                <span>{primaryText}</span>
                <Icon name={BOXES[mark]} />
                {isParent && (
                  // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions -- the tree has them
                  <span
                    className="tree-view-opener"
                    aria-hidden="true"
                    onClick={(event) => {
                      event.stopPropagation();
                      open(node, !isOpen);
                    }}
                  >
                    <Icon name={isOpen ? 'expand_less' : 'expand_more'} />
                  </span>
                )}
              </div>
            );
          })}
          <div role="presentation" style={{ height: below }} />
        </div>
      )}
    </div>
  );
}
