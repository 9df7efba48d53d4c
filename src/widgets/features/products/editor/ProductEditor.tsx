import { useLayoutEffect } from 'react';

import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { useService, useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { CatalogueEditor } from '../editing/CatalogueEditor.tsx';
import { ProductBaseForm } from './ProductBaseForm.tsx';
import { ProductConflicts } from './ProductConflicts.tsx';
import { createProductEditorActions } from './productEditor.ts';
import { productEditorSlice } from './productEditorSlice.ts';
import { faultOf } from './productRules.ts';
import { ProductSectionList } from './sections/ProductSectionList.tsx';

import './productEditor.css';

/** Makes a product, or changes the one that the route names. */
export default function ProductEditor({ params: { id } }: ScreenProps) {
  const { widgetsStore } = useWidgets();
  const editor = useService(createProductEditorActions);
  const t = useTexts();

  useLayoutEffect(() => editor.open(id), [editor, id]);

  return (
    <CatalogueEditor
      key={id}
      kind="product"
      mode={id ? 'edit' : 'create'}
      heading={t(`products.productEditor.${id ? 'editProduct' : 'addProduct'}`)}
      draft={editor.draft}
      findFault={() => faultOf(productEditorSlice.of(widgetsStore.getState()).product)}
      failure={`products.productEditor.popup.${id ? 'edit' : 'add'}.fail`}
      Conflicts={ProductConflicts}
    >
      <ProductBaseForm isStored={id !== undefined} />
      <h2>{t('products.productEditor.manageContent')}</h2>
      <ProductSectionList />
    </CatalogueEditor>
  );
}
