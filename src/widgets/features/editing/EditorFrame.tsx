import type { ComponentType, ReactNode } from 'react';

import { AgreeDisagreeDialog, InfoDialog } from '../../../ui/dialogs/QuestionDialog.tsx';
import { RunningUploadsContext } from '../../../ui/files/runningUploads.ts';
import { FloatingEditorActionButtons } from '../../../ui/inputs/FloatingEditorActionButtons.tsx';
import type { TextKey } from '../../app/translations.ts';
import { useTexts } from '../../app/useWidgets.ts';
import { DeletedDialog } from './DeletedDialog.tsx';
import type { EditorDialog, EditorMode, EditorSteps } from './editorFlow.ts';
import type { Contested } from './FieldConflicts.tsx';
import { useEditorFlow } from './useEditorFlow.ts';

import './editorFrame.css';

/** What the dialogs say in the words of one kind of record. */
interface OwnTexts {
  inProgress: TextKey;
  failure: TextKey;
  /** Where a save may concern others. */
  concernsOthers?: Record<'title' | 'content' | 'agreeText', string>;
}

interface EditorFrameProps {
  mode: EditorMode;
  /** Taken when the frame appears. */
  steps: EditorSteps;
  texts: OwnTexts;
  /** Asks whose version stays. */
  Conflicts: ComponentType<Contested>;
  children: ReactNode;
}

const POPUP = 'instructions.editor.instructionForm.popup';

/** The page of an editor: its form, the two buttons below, and the dialogs of saving and cancelling. */
export function EditorFrame({ mode, steps, texts, Conflicts, children }: EditorFrameProps) {
  const { flow, uploads, isBusy, canCancel, dialog } = useEditorFlow(steps);

  return (
    <main className="editor-frame">
      {/* What was typed during a save would be lost with its success. */}
      <div className="editor-frame-form" inert={isBusy}>
        <RunningUploadsContext value={uploads}>{children}</RunningUploadsContext>
      </div>
      {dialog && (
        <FlowDialog {...{ dialog, steps, texts, Conflicts }} answer={flow.answer} giveUp={flow.giveUp} />
      )}
      <FloatingEditorActionButtons
        {...{ mode, isBusy, canCancel }}
        cancel={flow.cancel}
        confirm={flow.submit}
      />
    </main>
  );
}

interface FlowDialogProps extends Pick<EditorFrameProps, 'steps' | 'texts' | 'Conflicts'> {
  dialog: EditorDialog;
  answer(isAgreed?: boolean): void;
  giveUp(): void;
}

function FlowDialog({ dialog, steps, texts, Conflicts, answer, giveUp }: FlowDialogProps) {
  const t = useTexts();
  if (!('question' in dialog)) {
    return (
      <InfoDialog
        open
        title={t('note' in dialog ? `${POPUP}.note.title` : `${POPUP}.error.title`)}
        content={t('note' in dialog ? dialog.note : texts.failure)}
        agreeText={t(`${POPUP}.error.button.continue`)}
        onClose={() => answer()}
      />
    );
  }
  if (dialog.question === 'conflicts') {
    return (
      <Conflicts
        conflicts={steps.conflicts?.() ?? []}
        onChoose={(theirs) => {
          steps.choose?.(theirs);
          answer(true);
        }}
        onClose={() => answer()}
      />
    );
  }
  if (dialog.question === 'deleted')
    return <DeletedDialog hadFiles onCreate={() => answer(true)} onDiscard={giveUp} />;
  const yesOrNo = {
    title: t(`${POPUP}.note.title`),
    agreeText: t('instructions.run.step.popup.exit.button.confirm'),
    disagreeText: t('instructions.run.step.popup.exit.button.cancel'),
  };
  const words = {
    restored: { ...yesOrNo, content: t(`${POPUP}.warning.content`) },
    inProgress: { ...yesOrNo, content: t(texts.inProgress) },
    concernsOthers: {
      ...yesOrNo,
      content: '',
      disagreeText: t('general.button.cancel'),
      ...texts.concernsOthers,
    },
    unsaved: {
      title: t(`${POPUP}.cancel.title`),
      content: t(`${POPUP}.cancel.content`),
      agreeText: t(`${POPUP}.cancel.button.cancel`),
      disagreeText: t(`${POPUP}.cancel.button.continue`),
    },
  }[dialog.question];
  const [agree, disagree] = [() => answer(true), () => answer()];
  // The main button keeps what somebody has written.
  return dialog.question === 'restored' ? (
    <AgreeDisagreeDialog
      open
      {...words}
      agreeText={words.disagreeText}
      onAgree={disagree}
      disagreeText={words.agreeText}
      onDisagree={agree}
    />
  ) : (
    <AgreeDisagreeDialog
      open
      {...words}
      isFinal={dialog.question === 'unsaved'}
      onAgree={agree}
      onDisagree={disagree}
    />
  );
}
