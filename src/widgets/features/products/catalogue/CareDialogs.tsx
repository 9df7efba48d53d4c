import { InfoDialog } from '../../../../ui/dialogs/QuestionDialog.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { DecisionDialog } from '../parts/DecisionDialog.tsx';
import { createCatalog } from './catalog.ts';
import { catalogSlice } from './catalogSlice.ts';
import type { SelectedItem, StateProps } from './catalogState.ts';
import { CopyDialog } from './CopyDialog.tsx';

/** What those who care for the catalogue are asked and told: create, copy, delete. */
export function CareDialogs({ state, update }: StateProps) {
  const t = useTexts();
  const { router, translationService } = useWidgets();
  const catalog = useService(createCatalog);
  const { products, categories } = useWidgetsState(catalogSlice.of);
  const { selectedItem, infoPopup } = state;
  const selected = [...products, ...categories].find(({ _id }) => _id === selectedItem?.id);
  const name = translationService.getTranslation(selected?.name ?? {});

  const closeDelete = () => update({ deletePopupOpen: false, selectedItem: null });

  async function remove({ type, id }: SelectedItem) {
    closeDelete();
    const request = type === 'product' ? catalog.requestDeleteProduct : catalog.requestDeleteCategory;
    const isGone = await request({ id });
    update({
      infoPopup: {
        open: true,
        title: t(isGone ? 'products.catalog.popup.note' : 'products.catalog.popup.error'),
        content: t(isGone ? 'products.catalog.popup.delete.success' : 'products.catalog.popup.delete.fail'),
        confirm: 'OK',
      },
    });
  }

  const toCreate = (type: SelectedItem['type'], icon: string) => ({
    icon,
    text: t(`products.catalog.popup.decision.${type}`),
    onClick: () => router.go(`/products/create/${type}`),
  });

  return (
    <>
      <DecisionDialog
        open={state.decisionPopupOpen}
        close={() => update({ decisionPopupOpen: false })}
        title={t('products.catalog.popup.decision.title')}
        cancelButton
        justifyEvenly
        decisions={[toCreate('product', 'token'), toCreate('category', 'layers')]}
      />
      {state.productCopyPopup.open && selectedItem && (
        <CopyDialog id={selectedItem.id} name={name} state={state} update={update} />
      )}
      {state.deletePopupOpen && selectedItem && (
        <DecisionDialog
          open
          title={`${t(`products.catalog.popup.delete.${selectedItem.type}.title`)} ${name}`}
          content={t(`products.catalog.popup.delete.${selectedItem.type}.content`)}
          decisions={[
            { button: true, variant: 'outlined', text: t('general.button.cancel'), onClick: closeDelete },
            {
              button: true,
              variant: 'contained',
              isFinal: true,
              text: t('products.catalog.popup.delete.actions.delete'),
              onClick: () => void remove(selectedItem),
            },
          ]}
        />
      )}
      <InfoDialog
        open={infoPopup.open}
        title={infoPopup.title}
        content={infoPopup.content}
        agreeText={infoPopup.confirm}
        onClose={() => update({ infoPopup: { ...infoPopup, open: false } })}
      />
    </>
  );
}
