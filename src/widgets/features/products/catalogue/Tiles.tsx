import { memo, useEffect, useRef, useState } from 'react';

import type { Category, Product } from '../../../../protocol/products.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { SvgAvatar } from '../parts/SvgAvatar.tsx';
import { NO_COPY_POPUP, type SelectedItem, type StateProps } from './catalogState.ts';

import './tiles.css';

interface TileProps extends Pick<StateProps, 'update'> {
  mayWrite: boolean;
}

/** Delete, edit and, of a product, copy: behind one button. */
function TileTools({
  name,
  update,
  ...selectedItem
}: SelectedItem & Pick<TileProps, 'update'> & { name: string }) {
  const t = useTexts();
  const { router } = useWidgets();
  const { updateKeyFocus } = useKit();
  const [isOpen, setOpen] = useState(false);
  const tools = useRef<HTMLDivElement>(null);
  const { type, id } = selectedItem;
  useEffect(() => {
    if (!isOpen) return;
    updateKeyFocus();
    // They open below their button, and often below what can be seen.
    tools.current?.scrollIntoView({ block: 'nearest' });
  }, [isOpen, updateKeyFocus]);

  return (
    <div ref={tools} className="products-tile-tools">
      <IconButton
        icon="more_horiz"
        label={t('products.catalog.tools', { '{0}': name })}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      />
      {isOpen && (
        <>
          <IconButton
            icon="delete"
            label={t('general.button.delete')}
            className="products-tile-delete color-error"
            onClick={() => update({ selectedItem, deletePopupOpen: true })}
          />
          <IconButton
            icon="edit"
            label={t('general.button.edit')}
            onClick={() => router.go(`/products/edit/${type}/${encodeURIComponent(id)}`)}
          />
          {type === 'product' && (
            <IconButton
              icon="content_copy"
              label={t('products.catalog.popup.copy.copy')}
              onClick={() => update({ selectedItem, productCopyPopup: { ...NO_COPY_POPUP, open: true } })}
            />
          )}
        </>
      )}
    </div>
  );
}

/** The name in the reader's language, anew when that changes. */
function useName({ name }: Product | Category): string {
  useTexts();
  return useWidgets().translationService.getTranslation(name);
}

export const ProductTile = memo(function ProductTile({
  product,
  mayWrite,
  update,
}: TileProps & { product: Product }) {
  const name = useName(product);
  return (
    <li className="products-tile is-product">
      <button type="button" onClick={() => update({ productOpen: true, product })} vuzix-focus="true">
        {product.avatar ? (
          <SvgAvatar id={product.avatar.id} className="product-icon custom-svg-icon" />
        ) : (
          <Icon name="token" />
        )}
        <span className="products-tile-name">{name}</span>
      </button>
      {mayWrite && <TileTools type="product" id={product._id} name={name} update={update} />}
    </li>
  );
});

export function CategoryTile(props: TileProps & { category: Category; onOpen(): void }) {
  const { category, mayWrite, update, onOpen } = props;
  const name = useName(category);
  return (
    <li className="products-tile is-category">
      <button type="button" onClick={onOpen} vuzix-focus="true">
        {category.avatar ? (
          <SvgAvatar id={category.avatar.id} className="category-icon custom-svg-icon" />
        ) : (
          <Icon name="layers" />
        )}
        <span className="products-tile-name">{name}</span>
      </button>
      {mayWrite && <TileTools type="category" id={category._id} name={name} update={update} />}
    </li>
  );
}
