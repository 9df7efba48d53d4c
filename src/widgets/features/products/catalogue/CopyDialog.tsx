import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../ui/dialogs/DialogWindow.tsx';
import { Checkbox } from '../../../../ui/inputs/Checkbox.tsx';
import { useService, useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { createProductEditorActions } from '../editor/productEditor.ts';
import { NO_COPY_POPUP, type StateProps } from './catalogState.ts';

const OPTIONS = [
  ['productBaseChecked', 'products.catalog.popup.copy.name'],
  ['categoryChecked', 'products.catalog.popup.copy.categories'],
  ['sectionsChecked', 'products.catalog.popup.copy.sections'],
] as const;

/** Asks what a new product takes over from the one with this `id` and `name`, and opens it in the editor. */
export function CopyDialog({ id, name, state, update }: StateProps & { id: string; name: string }) {
  const t = useTexts();
  const { router, createLogger } = useWidgets();
  const { copyProduct } = useService(createProductEditorActions);
  const popup = state.productCopyPopup;

  const close = () => update({ productCopyPopup: NO_COPY_POPUP, selectedItem: null });
  const copy = () =>
    copyProduct({
      id,
      copyProductBase: popup.productBaseChecked,
      copySections: popup.sectionsChecked,
      copyCategory: popup.categoryChecked,
    }).then(() => router.go('/products/create/product'), createLogger('Products/Catalog').error);

  return (
    <DialogWindow fullScreen={screen.width < 431} onClose={close}>
      <DialogFrame
        title={`${t('products.catalog.popup.copy.title')} ${name}`}
        actions={
          <>
            <DialogButton onClick={close}>{t('general.button.cancel')}</DialogButton>
            <DialogButton variant="contained" onClick={copy}>
              {t('products.catalog.popup.copy.copy')}
            </DialogButton>
          </>
        }
      >
        <p>{t('products.catalog.popup.copy.content')}</p>
        {OPTIONS.map(([option, key]) => (
          <label key={option} className="products-copy-option">
            <Checkbox
              label={t(key)}
              checked={popup[option]}
              onChange={() => update({ productCopyPopup: { ...popup, [option]: !popup[option] } })}
            />
            {t(key)}
          </label>
        ))}
      </DialogFrame>
    </DialogWindow>
  );
}
