import { useLayoutEffect } from 'react';

import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { EditorFrame } from '../editing/EditorFrame.tsx';
import { productEmpty } from '../productHelpers.ts';
import { ProductBaseForm } from './ProductBaseForm.tsx';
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
  const isReady = useWidgetsState((state) => productEditorSlice.of(state).originalProduct?._id === id);
  const hasFailed = useWidgetsState((state) => Boolean(productEditorSlice.of(state).error));
  const isSaving = useWidgetsState((state) => Boolean(productEditorSlice.of(state).requestingAddProduct));
  const form = () => productEditorSlice.of(widgetsStore.getState()).product;

  useLayoutEffect(() => editor.open(id), [editor, id]);

  return (
    <EditorFrame
      key={id}
      kind="product"
      mode={id ? 'edit' : 'create'}
      heading={t(`products.productEditor.${id ? 'editProduct' : 'addProduct'}`)}
      isReady={isReady}
      hasFailed={hasFailed}
      isSaving={isSaving}
      retry={() => id && editor.requestProductForEdit(id)}
      findFault={() => faultOf(form())}
      isEmpty={() => productEmpty(form())}
      save={editor.requestAddUpdateProduct}
      failure={`products.productEditor.popup.${id ? 'edit' : 'add'}.fail`}
      discard={editor.clearState}
    >
      <ProductBaseForm isStored={id !== undefined} />
      <h2 className="product-editor-heading">{t('products.productEditor.manageContent')}</h2>
      <ProductSectionList />
    </EditorFrame>
  );
}
