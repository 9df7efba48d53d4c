import { memo, useDeferredValue, useEffect } from 'react';

import type { Product } from '../../../../protocol/products.ts';
import { useBookmark } from '../../../../ui/hooks/useBookmark.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { SearchBar } from '../../../../ui/inputs/SearchBar.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { GrowingList } from '../../listing/GrowingList.tsx';
import { createCatalog } from './catalog.ts';
import { filterProducts } from './catalogRules.ts';
import { catalogSlice } from './catalogSlice.ts';
import type { StateProps } from './catalogState.ts';
import { ProductTile } from './Tiles.tsx';

type TilesProps = Pick<StateProps, 'update'> & { level: string; products: Product[]; mayWrite: boolean };

const ProductTiles = memo(function ProductTiles({ level, products, ...tile }: TilesProps) {
  const t = useTexts();
  const { updateKeyFocus } = useKit();
  const bookmark = useBookmark(`PRODUCTS ${level}`, {});
  useEffect(updateKeyFocus, [updateKeyFocus, products]);
  if (products.length === 0) {
    return (
      // A long list of categories may stand above it.
      <div ref={bookmark.entries}>
        <ListNotice icon="token" text={t('products.catalog.noProducts')} />
      </div>
    );
  }
  return (
    <GrowingList
      entries={products}
      className="products-tiles"
      label={t('products.catalog.products')}
      bookmark={bookmark}
    >
      {(product) => <ProductTile key={product._id} product={product} {...tile} />}
    </GrowingList>
  );
});

/** The field answers each key at once, however many tiles follow it. A new level comes whole. */
function LevelTiles({ products, ...tiles }: TilesProps) {
  return <ProductTiles products={useDeferredValue(products)} {...tiles} />;
}

/** The search, and the products that it leaves of the level. */
export function ProductList({ state: { isUserAuthorizedToWrite }, update }: StateProps) {
  const t = useTexts();
  const { getTranslation } = useWidgets().translationService;
  const catalog = useService(createCatalog);
  const slice = useWidgetsState(catalogSlice.of);
  const { searchText, config, allProductsChecked, loadedFilters } = slice;
  const products = filterProducts(slice, getTranslation);
  const level = loadedFilters?.at(-1)?._id ?? '';

  const { isMobile } = useKit();
  function search(text: string) {
    catalog.changeSearchText(text);
    // Above a phone's keyboard there is room for the categories or for what was found.
    if (isMobile) document.activeElement?.closest('.search-bar')?.scrollIntoView();
  }

  return (
    <>
      <SearchBar value={searchText} onChange={search} />
      {isUserAuthorizedToWrite && !config.showAllProducts && (
        <div className="products-catalog-tools">
          <button
            type="button"
            className="bar-button"
            aria-pressed={!allProductsChecked}
            onClick={catalog.changeAllProducts}
            vuzix-focus="true"
          >
            {t('products.catalog.allProductsChecked')}
            <Icon name={allProductsChecked ? 'clear' : 'done'} />
          </button>
        </div>
      )}
      <LevelTiles key={level} {...{ level, products, update }} mayWrite={isUserAuthorizedToWrite} />
    </>
  );
}
