import { useLayoutEffect } from 'react';

import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { useService, useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { KeptUploads } from '../../editing/KeptUploads.tsx';
import { EditorFrame } from '../editing/EditorFrame.tsx';
import { OF_A_PRODUCT } from '../editing/fields.tsx';
import { ProductBaseForm } from './ProductBaseForm.tsx';
import { createProductEditorActions } from './productEditor.ts';
import { productEditorSlice } from './productEditorSlice.ts';
import { faultOf } from './productRules.ts';
import { ProductSectionList } from './sections/ProductSectionList.tsx';

import './productEditor.css';

/** Makes a product, or changes the one that the route names. */
export default function ProductEditor({ params: { id } }: ScreenProps) {
  const { widgetsStore, translationService } = useWidgets();
  const editor = useService(createProductEditorActions);
  const t = useTexts();
  const form = () => productEditorSlice.of(widgetsStore.getState()).product;

  useLayoutEffect(() => editor.open(id), [editor, id]);

  return (
    <EditorFrame
      key={id}
      kind="product"
      mode={id ? 'edit' : 'create'}
      heading={t(`products.productEditor.${id ? 'editProduct' : 'addProduct'}`)}
      draft={editor.draft}
      findFault={() => faultOf(form())}
      failure={`products.productEditor.popup.${id ? 'edit' : 'add'}.fail`}
      titleOf={(section) => {
        const { sections } = form();
        const place = sections.findIndex((one) => one.id === section);
        return `${place + 1}. ${translationService.getTranslation(sections[place]?.name ?? {})}`;
      }}
    >
      <KeptUploads
        name={`product ${id ?? 'new'}`}
        additionalMetadata={OF_A_PRODUCT}
        onStored={editor.addLateFile}
      />
      <ProductBaseForm isStored={id !== undefined} />
      <h2 className="product-editor-heading">{t('products.productEditor.manageContent')}</h2>
      <ProductSectionList />
    </EditorFrame>
  );
}
