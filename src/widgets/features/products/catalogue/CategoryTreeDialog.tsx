import { useEffect, useMemo, useState } from 'react';

import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../ui/dialogs/DialogWindow.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { pathTo } from '../categoryPath.ts';
import { Breadcrumbs } from '../parts/Breadcrumbs.tsx';
import { createCatalog } from './catalog.ts';
import { treeOf, type TreeNode } from './catalogRules.ts';
import { catalogSlice } from './catalogSlice.ts';
import type { StateProps } from './catalogState.ts';

import './categoryTree.css';

interface TreeProps {
  expanded: string[];
  selected?: string;
  onExpand(expanded: string[]): void;
  onSelect(id: string): void;
}

function CategoryTreeItem({ node: { category, children }, ...tree }: TreeProps & { node: TreeNode }) {
  const t = useTexts();
  const name = useWidgets().translationService.getTranslation(category.name);
  const { expanded, selected, onExpand, onSelect } = tree;
  const { _id } = category;
  const isOpen = expanded.includes(_id);
  return (
    <li>
      {children.length > 0 && (
        <IconButton
          icon={isOpen ? 'expand_more' : 'chevron_right'}
          label={t('products.catalog.popup.tree.below', { '{0}': name })}
          aria-expanded={isOpen}
          onClick={() => onExpand(isOpen ? expanded.filter((id) => id !== _id) : [...expanded, _id])}
        />
      )}
      <button
        type="button"
        className="products-tree-label"
        aria-current={_id === selected ? 'location' : undefined}
        onClick={() => onSelect(_id)}
        vuzix-focus="true"
      >
        {name}
      </button>
      {isOpen && children.length > 0 && <Branches nodes={children} {...tree} />}
    </li>
  );
}

function Branches({ nodes, ...tree }: TreeProps & { nodes: TreeNode[] }) {
  return (
    <ul className="products-tree">
      {nodes.map((node) => (
        <CategoryTreeItem key={node.category._id} node={node} {...tree} />
      ))}
    </ul>
  );
}

/** Every category at once: a press on one makes it the catalogue's position. */
export function CategoryTreeDialog({ state: { categoryTreeExpanded }, update }: StateProps) {
  const t = useTexts();
  const { updateKeyFocus } = useKit();
  const catalog = useService(createCatalog);
  const { allCategories, filters, isRequestingAllCategories } = useWidgetsState(catalogSlice.of);
  const [hasFailed, setFailed] = useState(false);
  const roots = useMemo(() => treeOf(allCategories), [allCategories]);

  useEffect(() => {
    if (!hasFailed) void catalog.requestCategoriesFromTree().then((isThere) => setFailed(!isThere));
  }, [catalog, hasFailed]);
  useEffect(updateKeyFocus, [updateKeyFocus, roots, hasFailed, categoryTreeExpanded]);

  const close = () => update({ categoryTreeOpen: false });
  const expand = (ids: string[]) => update({ categoryTreeExpanded: ids });
  const isShown = !isRequestingAllCategories && !hasFailed;

  return (
    <DialogWindow fullScreen={screen.width < 431} onClose={close}>
      <DialogFrame
        title={t('products.catalog.popup.tree.title')}
        className="products-tree-dialog"
        actions={
          <DialogButton variant="contained" onClick={close}>
            OK
          </DialogButton>
        }
      >
        <p>{t('products.catalog.popup.tree.description')}</p>
        {isShown && (
          <div className="products-tree-tools">
            <button
              type="button"
              className="bar-button"
              onClick={() => expand(allCategories.map(({ _id }) => _id))}
              vuzix-focus="true"
            >
              {t('products.catalog.popup.tree.expandAll')}
            </button>
            <button type="button" className="bar-button" onClick={() => expand([])} vuzix-focus="true">
              {t('products.catalog.popup.tree.collapseAll')}
            </button>
          </div>
        )}
        <Breadcrumbs
          root={t('products.catalog.featureTitle')}
          path={filters}
          onChange={catalog.changeFilters}
        />
        {isRequestingAllCategories && <Loader size="small" />}
        {hasFailed && (
          <ListNotice icon="error_outline" text={t('general.label.error')} onRetry={() => setFailed(false)} />
        )}
        {isShown && (
          <Branches
            nodes={roots}
            expanded={categoryTreeExpanded}
            selected={filters.at(-1)?._id}
            onExpand={expand}
            onSelect={(id) => catalog.changeFilters(pathTo(id, allCategories))}
          />
        )}
      </DialogFrame>
    </DialogWindow>
  );
}
