import { RichTextEditor } from '../../../../ui/editor/RichTextEditor.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { createCategoryBrowserActions } from '../categories/categoryBrowser.ts';
import { CategoryBrowser } from '../categories/CategoryBrowsers.tsx';
import { categoryBrowserSlice } from '../categories/categoryBrowserSlice.ts';
import type { CategoryNode } from '../categories/categoryTree.ts';
import { IconDropzone, LanguageChoice, TranslatedField } from '../editing/fields.tsx';
import { withLineBreaks } from '../editing/texts.ts';
import { browserChanged, productBaseChanged } from '../productHelpers.ts';
import { createProductEditorActions } from './productEditor.ts';
import { productEditorSlice } from './productEditorSlice.ts';

const { action } = productEditorSlice;

/** The product's own data, and its categories. */
export function ProductBaseForm({ isStored }: { isStored: boolean }) {
  return (
    <div className="product-editor-form">
      <div className="product-editor-form-left">
        <Texts />
        <ChosenCategories />
      </div>
      <div className="product-editor-form-right">
        <CategoryBrowser />
        <SelectionButtons isStored={isStored} />
      </div>
    </div>
  );
}

function Texts() {
  const { dispatch } = useWidgets().widgetsStore;
  const editor = useService(createProductEditorActions);
  const t = useTexts();
  const locales = useWidgetsState((state) => productEditorSlice.of(state).locales);
  const locale = useWidgetsState((state) => productEditorSlice.of(state).selectedLocale);
  const product = useWidgetsState(
    (state) => productEditorSlice.of(state).product,
    (previous, next) => !productBaseChanged(previous, next),
  );

  return (
    <>
      <LanguageChoice
        locales={locales}
        chosen={locale}
        onChange={(code) => dispatch(action('PRODUCT_EDITOR/CHANGE_LOCALE', code))}
      />
      <div className="product-editor-base-form">
        <IconDropzone
          avatar={product.avatar}
          onAdd={(avatar) => dispatch(action('PRODUCT_EDITOR/ADD_AVATAR', { avatar }))}
          onRemove={editor.removeAvatar}
        />
        <div className="product-editor-base-form-right">
          <TranslatedField
            label={t('products.productEditor.input.title')}
            texts={product.name}
            locale={locale}
            onChange={(text) => dispatch(action('PRODUCT_EDITOR/CHANGE_NAME', text))}
          />
          <TranslatedField
            label={t('products.productEditor.input.shortDescription')}
            texts={product.description}
            locale={locale}
            onChange={(text) => dispatch(action('PRODUCT_EDITOR/CHANGE_DESCRIPTION', text))}
          />
        </div>
      </div>
      <RichTextEditor
        placeholder={t('products.productEditor.input.description')}
        value={withLineBreaks(product.detailedDescription[locale])}
        onChange={(html) => dispatch(action('PRODUCT_EDITOR/CHANGE_DETAILED_DESCRIPTION', html))}
      />
    </>
  );
}

function ChosenCategories() {
  const t = useTexts();
  const { hierarchy, selectedCategories } = useWidgetsState(categoryBrowserSlice.of);
  return (
    <div className="product-editor-categories">
      {t('products.productEditor.input.categories')}:{' '}
      {selectedCategories.length === 0 && <b>{t('products.productEditor.noCategories')}</b>}
      <ChosenBranches nodes={hierarchy} />
    </div>
  );
}

function ChosenBranches({ nodes }: { nodes: CategoryNode[] }) {
  const { getTranslation } = useWidgets().translationService;
  const chosen = nodes.filter(({ selected }) => selected);
  return (
    chosen.length > 0 && (
      <ul>
        {chosen.map(({ _id, name, children }) => (
          <li key={_id}>
            <b>{getTranslation(name)}</b>
            <ChosenBranches nodes={children} />
          </li>
        ))}
      </ul>
    )
  );
}

const sorted = (ids: string[]) => ({ selectedCategories: ids.toSorted() });

function SelectionButtons({ isStored }: { isStored: boolean }) {
  const browser = useService(createCategoryBrowserActions);
  const t = useTexts();
  const { selectedCategories, originalSelectedCategories: original } = useWidgetsState(
    categoryBrowserSlice.of,
  );
  const isAsStored = original !== undefined && !browserChanged(sorted(original), sorted(selectedCategories));
  return (
    <div className="product-editor-selection-buttons">
      <button
        type="button"
        className="bar-button"
        disabled={selectedCategories.length === 0}
        onClick={browser.unselectCategories}
        vuzix-focus="true"
      >
        {t('products.productEditor.button.resetCategories')}
      </button>
      {isStored && (
        <button
          type="button"
          className="bar-button"
          disabled={isAsStored}
          onClick={browser.resetCategories}
          vuzix-focus="true"
        >
          {t('products.productEditor.button.restoreCategories')}
        </button>
      )}
    </div>
  );
}
