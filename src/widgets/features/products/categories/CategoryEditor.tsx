import { useLayoutEffect } from 'react';

import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { isWritten } from '../../editing/localization.ts';
import { CatalogueEditor } from '../editing/CatalogueEditor.tsx';
import { IconDropzone, LanguageChoice, TranslatedField } from '../editing/fields.tsx';
import { ParentCategoryBrowser } from './CategoryBrowsers.tsx';
import { categoryBrowserSlice } from './categoryBrowserSlice.ts';
import { CategoryConflicts } from './CategoryConflicts.tsx';
import { createCategoryEditorActions } from './categoryEditor.ts';
import { categoryEditorSlice } from './categoryEditorSlice.ts';

/** Makes a category, or changes the one that the route names. */
export default function CategoryEditor({ params: { id } }: ScreenProps) {
  const { translationService, widgetsStore } = useWidgets();
  const editor = useService(createCategoryEditorActions);
  const t = useTexts();
  const { category, locales, selectedLocale } = useWidgetsState(categoryEditorSlice.of);
  const parent = useWidgetsState((state) => categoryBrowserSlice.of(state).filters.at(-1));

  useLayoutEffect(() => editor.open(id), [editor, id]);

  return (
    <CatalogueEditor
      key={id}
      kind="category"
      mode={id ? 'edit' : 'create'}
      heading={t(`products.categoryEditor.${id ? 'editCategory' : 'addCategory'}`)}
      draft={editor.draft}
      findFault={() =>
        isWritten(categoryEditorSlice.of(widgetsStore.getState()).category.name)
          ? undefined
          : 'products.categoryEditor.popup.submit.noTitle'
      }
      failure={id ? 'products.productEditor.popup.edit.fail' : 'products.categoryEditor.popup.add.fail'}
      Conflicts={CategoryConflicts}
    >
      <div className="product-editor-form">
        <div className="product-editor-form-left">
          <div className="product-editor-base-form">
            <IconDropzone avatar={category.avatar} onAdd={editor.addAvatar} onRemove={editor.removeAvatar} />
            <div className="product-editor-base-form-right">
              <LanguageChoice locales={locales} chosen={selectedLocale} onChange={editor.changeLocale} />
              <TranslatedField
                label={t('products.categoryEditor.input.title')}
                texts={category.name}
                locale={selectedLocale}
                onChange={editor.changeName}
              />
            </div>
          </div>
          <output className="product-editor-categories">
            {t('products.categoryEditor.input.category')}{' '}
            <b>
              {parent
                ? translationService.getTranslation(parent.name)
                : t('products.categoryEditor.noCategory')}
            </b>
          </output>
        </div>
        <div className="product-editor-form-right">
          <ParentCategoryBrowser excludeCategory={id} />
        </div>
      </div>
    </CatalogueEditor>
  );
}
