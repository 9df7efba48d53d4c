import { useState, type ReactNode } from 'react';

import { InfoDialog } from '../../../../ui/dialogs/QuestionDialog.tsx';
import { RunningUploadsContext } from '../../../../ui/files/runningUploads.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { FloatingEditorActionButtons } from '../../../../ui/inputs/FloatingEditorActionButtons.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { StatusPage, WayOut } from '../../../../ui/notices/StatusPage.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import type { TextKey } from '../../../app/translations.ts';
import { useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { ConflictDialog } from '../../editing/ConflictDialog.tsx';
import { DeletedDialog } from '../../editing/DeletedDialog.tsx';
import type { RecordDraft } from '../../editing/draft.ts';
import type { EditorMode } from '../../editing/editorFlow.ts';
import { RestoredDialog } from '../../editing/RestoredDialog.tsx';
import { useEditorFlow } from '../../editing/useEditorFlow.ts';
import { catalogSlice } from '../catalogue/catalogSlice.ts';
import { addressOfLevel } from '../categoryPath.ts';
import { DecisionDialog, type Decision } from '../parts/DecisionDialog.tsx';
import { drawField, fieldName } from './conflictFields.tsx';

import './editorFrame.css';

interface EditorFrameProps {
  kind: 'product' | 'category';
  mode: EditorMode;
  heading: string;
  draft: RecordDraft;
  /** Why the form can't be saved. */
  findFault(): TextKey | undefined;
  failure: TextKey;
  /** Of a section, or of a category that may be the parent. */
  titleOf(id: string): string;
  children: ReactNode;
}

/** To the level on which the catalogue was left. */
function useWayToCatalogue() {
  const { router } = useWidgets();
  const level = useWidgetsState((store) => catalogSlice.of(store).filters.at(-1)?._id);
  return () => router.go(addressOfLevel(level));
}

/** What the editors of products and categories have in common: the page, its two buttons, and their questions. */
export function EditorFrame(props: EditorFrameProps) {
  const { kind, heading, draft } = props;
  const t = useTexts();
  const leave = useWayToCatalogue();
  const { phase } = useValue(draft.visit);
  if (phase === 'open') return <OpenEditor {...props} />;
  const look = {
    opening: {},
    failed: { icon: 'cloud_off', text: t('general.label.error') },
    deleted: { icon: 'search_off', text: t('general.label.deletedMeanwhile') },
  }[phase];
  return (
    <StatusPage
      as="main"
      title={heading}
      {...look}
      waysOut={
        <>
          {phase === 'failed' && <WayOut onClick={draft.retry}>{t('general.button.tryAgain')}</WayOut>}
          <WayOut isPrimary={false} onClick={leave}>
            {t(`products.${kind}Editor.popup.decision.back`)}
          </WayOut>
        </>
      }
    />
  );
}

function OpenEditor({ kind, mode, heading, draft, findFault, failure, titleOf, children }: EditorFrameProps) {
  const { router, translationService } = useWidgets();
  const { getTranslation } = translationService;
  const t = useTexts();
  const { server } = useKit();
  const { isStored, isOvertaken, isOrphan } = useValue(draft.visit);
  // Who comes back to one that was made after all hears of it.
  const [isCreated, setCreated] = useState(isStored && !router.isChosen());
  const leave = useWayToCatalogue();
  const { flow, uploads, isBusy, canCancel, dialog } = useEditorFlow({
    ...draft,
    fault: findFault,
    tryCancel: () => mode === 'create' && !draft.isBegun(),
    tryCleanup: draft.discard,
    leave,
    afterSave: mode === 'create' ? () => setCreated(true) : leave,
  });
  const question = dialog && 'question' in dialog ? dialog.question : undefined;

  const goOn = { text: t('products.productEditor.popup.cancel.continue'), onClick: () => flow.answer() };
  const giveUp = {
    text: t('products.productEditor.popup.cancel.cancel'),
    isFinal: true,
    onClick: () => flow.answer(true),
  };

  return (
    <Themed>
      <main className="product-editor-wrapper">
        <h1 className="product-editor-heading">{heading}</h1>
        <RunningUploadsContext value={uploads}>
          <div className="product-editor-content" inert={isBusy}>
            {children}
          </div>
        </RunningUploadsContext>
        <FloatingEditorActionButtons
          {...{ mode, isBusy, canCancel }}
          cancel={flow.cancel}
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
        <RestoredDialog
          open={question === 'restored'}
          {...{ isOvertaken, isOrphan }}
          hadFiles
          onKeep={() => flow.answer()}
          onDiscard={() => flow.answer(true)}
        />
        <DecisionDialog
          open={question === 'unsaved'}
          title={t('products.productEditor.popup.cancel.title')}
          content={t('products.productEditor.popup.cancel.content')}
          decisions={asButtons(kind === 'product' ? [giveUp, goOn] : [goOn, giveUp])}
        />
        {question === 'deleted' && (
          <DeletedDialog hadFiles onCreate={() => flow.answer(true)} onDiscard={flow.giveUp} />
        )}
        {question === 'conflicts' && (
          <ConflictDialog
            conflicts={draft.conflicts()}
            nameOf={({ path }) => fieldName(path, t, titleOf)}
            draw={(value, { path }) => drawField(path, value, { server, titleOf, getTranslation })}
            onChoose={(theirs) => {
              draft.choose(theirs);
              flow.answer(true);
            }}
            onClose={() => flow.answer()}
          />
        )}
        <DecisionDialog
          open={isCreated}
          title={t(`products.${kind}Editor.popup.decision.title`)}
          content={t(`products.${kind}Editor.popup.decision.content`)}
          decisions={asButtons([
            { text: t(`products.${kind}Editor.popup.decision.back`), onClick: leave },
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
