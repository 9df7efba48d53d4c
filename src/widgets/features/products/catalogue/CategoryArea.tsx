import { useEffect, useRef } from 'react';

import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { CategoryBar } from '../parts/CategoryBar.tsx';
import { createCatalog } from './catalog.ts';
import { catalogSlice } from './catalogSlice.ts';
import type { StateProps } from './catalogState.ts';
import { CategoryTile } from './Tiles.tsx';

/** The path, and the categories that lead on from it. */
export function CategoryArea({ state: { categoriesOpen, isUserAuthorizedToWrite }, update }: StateProps) {
  const t = useTexts();
  const catalog = useService(createCatalog);
  const { categories, filters, loadedFilters = [] } = useWidgetsState(catalogSlice.of);
  const count = categories.length;

  // The categories stay shown or hidden until a level has another number of them.
  const countBefore = useRef(count);
  useEffect(() => {
    if (count !== countBefore.current) update({ categoriesOpen: count > 0 });
    countBefore.current = count;
  }, [count, update]);

  const openTree = () =>
    update({ categoryTreeOpen: true, categoryTreeExpanded: filters.map(({ _id }) => _id) });

  return (
    <>
      <CategoryBar
        root={t('products.catalog.featureTitle')}
        path={filters}
        onChange={catalog.changeFilters}
      />
      <hr />
      <div className="products-catalog-tools">
        {count > 0 && (
          <button
            type="button"
            className="bar-button"
            onClick={() => update({ categoriesOpen: !categoriesOpen })}
            vuzix-focus="true"
          >
            <Icon name={categoriesOpen ? 'expand_less' : 'expand_more'} />
            {t(categoriesOpen ? 'products.catalog.hideCategories' : 'products.catalog.showCategories')}
          </button>
        )}
        <button type="button" className="bar-button" onClick={openTree} vuzix-focus="true">
          <Icon name="account_tree" />
          {t('products.catalog.showTree')}
        </button>
      </div>
      {categoriesOpen && count > 0 && (
        <>
          <ul className="products-tiles" aria-label={t('products.productEditor.input.categories')}>
            {categories.map((category) => (
              <CategoryTile
                key={category._id}
                category={category}
                mayWrite={isUserAuthorizedToWrite}
                update={update}
                // The path may be further already: a tile leads on from the level that it stands on.
                onOpen={() => catalog.changeFilters([...loadedFilters, category])}
              />
            ))}
          </ul>
          <hr />
        </>
      )}
    </>
  );
}
