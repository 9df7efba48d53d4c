import { memo, useDeferredValue, useEffect } from 'react';

import type { Product } from '../../../../protocol/products.ts';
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

type TilesProps = Pick<StateProps, 'update'> & { products: Product[]; mayWrite: boolean };

const ProductTiles = memo(function ProductTiles({ products, ...tile }: TilesProps) {
  const t = useTexts();
  const { updateKeyFocus } = useKit();
  const { drawn } = useService(createCatalog).place;
  useEffect(updateKeyFocus, [updateKeyFocus, products]);
  if (products.length === 0) return <ListNotice icon="token" text={t('products.catalog.noProducts')} />;
  return (
    <GrowingList
      entries={products}
      className="products-tiles"
      label={t('products.catalog.products')}
      drawn={drawn}
    >
      {(product) => <ProductTile key={product._id} product={product} {...tile} />}
    </GrowingList>
  );
});

/** The search, and the products that it leaves of the level. */
export function ProductList({ state: { isUserAuthorizedToWrite }, update }: StateProps) {
  const t = useTexts();
  const { getTranslation } = useWidgets().translationService;
  const catalog = useService(createCatalog);
  const slice = useWidgetsState(catalogSlice.of);
  const { searchText, config, allProductsChecked } = slice;
  // The field answers each key at once, however many tiles follow it.
  const products = useDeferredValue(filterProducts(slice, getTranslation));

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
      <ProductTiles products={products} mayWrite={isUserAuthorizedToWrite} update={update} />
    </>
  );
}
