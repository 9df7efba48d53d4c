import { shallowEqual } from 'react-redux';

import { IconButton } from '../../../../../ui/icons/IconButton.tsx';
import { SortableList } from '../../../../../ui/inputs/SortableList.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../../app/useWidgets.ts';
import { createProductEditorActions } from '../productEditor.ts';
import { productEditorSlice } from '../productEditorSlice.ts';
import { ProductSectionCard } from './ProductSectionCard.tsx';

import './sections.css';

export function ProductSectionList() {
  const { dispatch } = useWidgets().widgetsStore;
  const editor = useService(createProductEditorActions);
  const t = useTexts();
  const ids = useWidgetsState(
    (state) => productEditorSlice.of(state).product.sections.map(({ id }) => id),
    shallowEqual,
  );
  const addButton = (place: 'first' | 'last') => (
    <IconButton
      icon="add"
      className="product-section-add"
      label={t(`products.productEditor.sections.button.add.${ids.length > 0 ? place : 'only'}`)}
      onClick={() => editor.addSection(place === 'first' ? 0 : ids.length)}
    />
  );

  return (
    <div>
      {addButton('first')}
      <SortableList
        ids={ids}
        onDrop={(drop) => dispatch(productEditorSlice.action('PRODUCT_EDITOR/DRAG_SECTION', drop))}
      >
        {(id, index, handle) => <ProductSectionCard id={id} index={index} handle={handle} />}
      </SortableList>
      {ids.length > 0 && addButton('last')}
    </div>
  );
}
