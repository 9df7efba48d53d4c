import { useEffect, useEffectEvent, useMemo, useRef, useState, type KeyboardEvent } from 'react';

import { useValue } from '../../../../../ui/hooks/useValue.ts';
import { useVisibleRows } from '../../../../../ui/hooks/useVisibleRows.ts';
import { useWindowSize } from '../../../../../ui/hooks/useWindowSize.ts';
import { useTexts } from '../../../../core/texts/useTexts.ts';
import { hasTree, type SceneStatus, type ListedPart } from '../../scene/sceneStatus.ts';
import type { OpenViewer } from '../../state/viewer.ts';
import { treeActions } from './treeActions.ts';
import { growTree, openRows, stepFrom, type TreeNode } from './treeNodes.ts';
import { ROW_HEIGHT, rowId, TreeRow } from './TreeRow.tsx';

import './modelTree.css';

interface ModelTreeProps {
  viewer: OpenViewer;
  sceneStatus: SceneStatus;
  parts: readonly ListedPart[];
}

/** The assembly's groups and parts. It draws only the rows in sight, and is one stop for the Tab key. */
export function ModelTree({ viewer, sceneStatus, parts }: ModelTreeProps) {
  const t = useTexts();
  const root = useMemo(() => growTree(hasTree(viewer) ? parts : []), [viewer, parts]);
  const [closed, setClosed] = useState<ReadonlySet<TreeNode>>(new Set());
  const [active, setActive] = useState(root);
  const rows = useMemo(() => openRows(root, closed), [root, closed]);
  const { first, end, above, below, onScroll } = useVisibleRows(
    rows.length,
    ROW_HEIGHT,
    useWindowSize().height,
  );
  const state = useValue(viewer.state);
  const hoveredPart = useValue(sceneStatus.hoveredPart);
  const hidden = useMemo(() => new Set(state.hidden), [state.hidden]);
  const selected = useMemo(() => new Set(state.selected), [state.selected]);
  const panel = useRef<HTMLDivElement>(null);
  const actions = treeActions(viewer, sceneStatus);

  function fold(node: TreeNode) {
    setClosed(new Set(closed.has(node) ? [...closed].filter((other) => other !== node) : [...closed, node]));
    setActive(node);
  }

  const centreOnPart = useEffectEvent(() => {
    const part = sceneStatus.clicked.get()?.meshNumber;
    const place = rows.findIndex(({ isGroup, objMeshNumbers }) => !isGroup && objMeshNumbers[0] === part);
    if (panel.current && place >= 0)
      panel.current.scrollTop = place * ROW_HEIGHT - panel.current.clientHeight / 2;
  });
  useEffect(() => sceneStatus.clicked.watch(centreOnPart), [sceneStatus]);
  // A key may close the tree while the pointer is over a row.
  useEffect(
    () => () => {
      sceneStatus.highlighted.set([]);
      sceneStatus.pressedCheckBox.set(undefined);
    },
    [sceneStatus],
  );

  function goTo(node: TreeNode) {
    setActive(node);
    actions.hover(node);
    const box = panel.current;
    const top = rows.indexOf(node) * ROW_HEIGHT;
    if (box) box.scrollTop = Math.min(top, Math.max(box.scrollTop, top + ROW_HEIGHT - box.clientHeight));
  }

  function pressKey(event: KeyboardEvent) {
    actions.pressCheckBox(undefined);
    const step = stepFrom(active, event.key, rows, closed);
    if (step === 'fold') fold(active);
    else if (step) goTo(step);
    else if (event.key === ' ') actions.check(active);
    else if (event.key === 'Enter') actions.activate(active);
    else if (event.key === 'ContextMenu') actions.activateAlike(active);
    else return;
    event.preventDefault();
  }

  const shown = rows.slice(first, end);
  return (
    <div
      ref={panel}
      id="dddW-tree"
      className="cad-surface"
      role="tree"
      tabIndex={0}
      aria-label={t('dialog.cadViewer.tooltip.assemblyTree')}
      aria-multiselectable
      aria-activedescendant={shown.includes(active) ? rowId(active) : undefined}
      onScroll={onScroll}
      onKeyDown={pressKey}
      // A row that is scrolled out of sight would take the focus with it.
      onFocus={({ currentTarget }) => currentTarget.focus({ preventScroll: true })}
      onBlur={({ currentTarget, relatedTarget }) =>
        currentTarget.contains(relatedTarget) || actions.hover(undefined)
      }
    >
      <div role="presentation" style={{ paddingTop: above, paddingBottom: below }}>
        {shown.map((node) => (
          <TreeRow
            key={node.id}
            node={node}
            actions={actions}
            hiddenParts={node.objMeshNumbers.filter((part) => hidden.has(part)).length}
            isSelected={!node.isGroup && node.objMeshNumbers.some((part) => selected.has(part))}
            isHovered={!node.isGroup && node.objMeshNumbers[0] === hoveredPart}
            isActive={node === active}
            isOpen={!closed.has(node)}
            onFold={() => fold(node)}
            onPress={() => setActive(node)}
          />
        ))}
      </div>
    </div>
  );
}
