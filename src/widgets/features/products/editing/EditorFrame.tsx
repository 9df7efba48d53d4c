import { useState, type ReactNode } from 'react';

import { InfoDialog } from '../../../../ui/dialogs/QuestionDialog.tsx';
import { RunningUploadsContext } from '../../../../ui/files/runningUploads.ts';
import { FloatingEditorActionButtons } from '../../../../ui/inputs/FloatingEditorActionButtons.tsx';
import { StatusPage, WayOut } from '../../../../ui/notices/StatusPage.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import type { TextKey } from '../../../app/translations.ts';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';
import type { EditorMode } from '../../editing/editorFlow.ts';
import { useEditorFlow } from '../../editing/useEditorFlow.ts';
import { DecisionDialog, type Decision } from '../parts/DecisionDialog.tsx';

import './editorFrame.css';

interface EditorFrameProps {
  kind: 'product' | 'category';
  mode: EditorMode;
  heading: string;
  /** The form holds the record that the route names. */
  isReady: boolean;
  hasFailed: boolean;
  /** Also when an earlier visit began it. */
  isSaving: boolean;
  retry(): void;
  /** Why the form can't be saved. */
  findFault(): TextKey | undefined;
  isEmpty(): boolean;
  /** False when the server has not stored it: then `failure` is told. */
  save(): Promise<boolean>;
  failure: TextKey;
  discard(): void;
  children: ReactNode;
}

/** What the editors of products and categories have in common: the page, its two buttons, and their questions. */
export function EditorFrame(props: EditorFrameProps) {
  const { kind, mode, heading, isReady, hasFailed, isSaving, retry, failure, children } = props;
  const { router } = useWidgets();
  const t = useTexts();
  const [isCreated, setCreated] = useState(false);
  const leave = () => router.go('/products');
  const { flow, uploads, isBusy, dialog } = useEditorFlow({
    fault: props.findFault,
    save: props.save,
    tryCancel: props.isEmpty,
    tryCleanup: props.discard,
    leave,
    afterSave: mode === 'create' ? () => setCreated(true) : leave,
  });
  const back = t(`products.${kind}Editor.popup.decision.back`);

  if (!isReady)
    return (
      <StatusPage
        as="main"
        icon={hasFailed ? 'cloud_off' : undefined}
        title={heading}
        text={hasFailed ? t('general.label.error') : undefined}
        waysOut={
          <>
            {hasFailed && <WayOut onClick={() => retry()}>{t('general.button.tryAgain')}</WayOut>}
            <WayOut isPrimary={false} onClick={leave}>
              {back}
            </WayOut>
          </>
        }
      />
    );

  const goOn = { text: t('products.productEditor.popup.cancel.continue'), onClick: () => flow.answer() };
  const giveUp = {
    text: t('products.productEditor.popup.cancel.cancel'),
    isFinal: true,
    onClick() {
      uploads.stop();
      flow.answer(true);
    },
  };

  return (
    <Themed>
      <main className="product-editor-wrapper">
        <h1 className="product-editor-heading">{heading}</h1>
        <RunningUploadsContext value={uploads}>
          <div className="product-editor-content" inert={isBusy || isSaving}>
            {children}
          </div>
        </RunningUploadsContext>
        <FloatingEditorActionButtons
          mode={mode}
          isBusy={isBusy || isSaving}
          cancel={() => isSaving || flow.cancel()}
          confirm={flow.submit}
        />
        {dialog && !('question' in dialog) && (
          <InfoDialog
            open
            title={t(`products.${kind}Editor.popup.note`)}
            content={t('note' in dialog ? dialog.note : failure)}
            agreeText="OK"
            onClose={() => flow.answer()}
          />
        )}
        <DecisionDialog
          open={dialog !== null && 'question' in dialog}
          title={t('products.productEditor.popup.cancel.title')}
          content={t('products.productEditor.popup.cancel.content')}
          decisions={asButtons(kind === 'product' ? [giveUp, goOn] : [goOn, giveUp])}
        />
        <DecisionDialog
          open={isCreated}
          title={t(`products.${kind}Editor.popup.decision.title`)}
          content={t(`products.${kind}Editor.popup.decision.content`)}
          decisions={asButtons([
            { text: back, onClick: leave },
            { text: t(`products.${kind}Editor.popup.decision.addMore`), onClick: () => setCreated(false) },
          ])}
        />
      </main>
    </Themed>
  );
}

/** The second is the main one. */
const asButtons = ([first, second]: [Decision, Decision]): Decision[] => [
  { ...first, button: true, variant: 'outlined' },
  { ...second, button: true, variant: 'contained' },
];
