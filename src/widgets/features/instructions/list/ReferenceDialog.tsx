import { useState } from 'react';

import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../ui/dialogs/DialogWindow.tsx';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { DeepMultiSelectList } from './DeepMultiSelectList.tsx';
import { createList } from './list.ts';
import { viewSlice } from './viewSlice.ts';

interface ReferenceDialogProps {
  instructionID: string;
  onClose(): void;
}

/** Links an instruction to sections of products. */
export function ReferenceDialog({ instructionID, onClose }: ReferenceDialogProps) {
  const t = useTexts();
  const { getTranslation } = useWidgets().translationService;
  const list = useService(createList);
  const { products, references, requestingProducts, productsFailed } = useWidgetsState(viewSlice.of);
  const [applying, setApplying] = useState<'under way' | 'failed'>();
  // What was sent is what the list takes over afterwards: until then nothing changes it.
  const isApplying = applying === 'under way';

  async function onApplyReferences() {
    if (isApplying) return;
    setApplying('under way');
    const outcome = await list.applyReferences(instructionID);
    setApplying('error' in outcome ? 'failed' : undefined);
    if ('response' in outcome) onClose();
  }
  function onDiscardReferences() {
    list.discardReferences();
    onClose();
  }

  const entries = products.map(({ _id: parent, name, sections }) => ({
    id: parent,
    title: getTranslation(name ?? {}),
    children: sections.map(({ id, name }) => ({
      id,
      parent,
      title: getTranslation(name ?? {}),
      checked: references.some((product) => product.id === parent && product.sections.includes(id)),
    })),
  }));

  return (
    <DialogWindow fullScreen={window.screen.width < 431}>
      <DialogFrame
        title={t('instructions.main.popup.dialog.title')}
        onClose={isApplying ? undefined : onClose}
        actions={
          <>
            {applying === 'failed' && (
              <p className="instruction-links-error" role="alert">
                <Icon name="error" />
                {t('general.label.error')}
              </p>
            )}
            <DialogButton disabled={isApplying} onClick={onDiscardReferences}>
              {t('general.button.cancel')}
            </DialogButton>
            <DialogButton
              variant="contained"
              disabled={requestingProducts || productsFailed}
              aria-busy={isApplying}
              onClick={onApplyReferences}
            >
              {t('instructions.main.popup.delete.button.assign')}
            </DialogButton>
          </>
        }
      >
        {requestingProducts ? (
          <Loader size="small" />
        ) : productsFailed ? (
          <ListNotice
            icon="error_outline"
            text={t('general.label.error')}
            onRetry={() => list.requestProducts(instructionID)}
          />
        ) : (
          <DeepMultiSelectList
            header={t('instructions.main.popup.dialog.header')}
            entries={entries}
            disabled={isApplying}
            onChoose={({ id, parent }) => list.changeReferences({ id, parent })}
          />
        )}
      </DialogFrame>
    </DialogWindow>
  );
}
