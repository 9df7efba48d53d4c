import type { ComponentType, ReactNode } from 'react';

import { AgreeDisagreeDialog, InfoDialog } from '../../../ui/dialogs/QuestionDialog.tsx';
import { RunningUploadsContext } from '../../../ui/files/runningUploads.ts';
import { FloatingEditorActionButtons } from '../../../ui/inputs/FloatingEditorActionButtons.tsx';
import type { TextKey } from '../../app/translations.ts';
import { useTexts } from '../../app/useWidgets.ts';
import { DeletedDialog } from './DeletedDialog.tsx';
import type { RecordDraft } from './draft.ts';
import type { EditorDialog, EditorMode, EditorSteps } from './editorFlow.ts';
import type { Contested } from './FieldConflicts.tsx';
import { RestoredDialog } from './RestoredDialog.tsx';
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
  visit: RecordDraft['visit'];
  texts: OwnTexts;
  /** Asks whose version stays. */
  Conflicts: ComponentType<Contested>;
  children: ReactNode;
}

const POPUP = 'instructions.editor.instructionForm.popup';

/** The page of an editor: its form, the two buttons below, and the dialogs of saving and cancelling. */
export function EditorFrame({ mode, steps, visit, texts, Conflicts, children }: EditorFrameProps) {
  const { flow, uploads, isBusy, canCancel, dialog } = useEditorFlow(steps);

  return (
    <main className="editor-frame">
      {/* What was typed during a save would be lost with its success. */}
      <div className="editor-frame-form" inert={isBusy}>
        <RunningUploadsContext value={uploads}>{children}</RunningUploadsContext>
      </div>
      {dialog && (
        <FlowDialog
          {...{ dialog, steps, visit, texts, Conflicts }}
          answer={flow.answer}
          giveUp={flow.giveUp}
        />
      )}
      <FloatingEditorActionButtons
        {...{ mode, isBusy, canCancel }}
        cancel={flow.cancel}
        confirm={flow.submit}
      />
    </main>
  );
}

interface FlowDialogProps extends Pick<EditorFrameProps, 'steps' | 'visit' | 'texts' | 'Conflicts'> {
  dialog: EditorDialog;
  answer(isAgreed?: boolean): void;
  giveUp(): void;
}

function FlowDialog({ dialog, steps, visit, texts, Conflicts, answer, giveUp }: FlowDialogProps) {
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
  const [yes, no] = [
    t('instructions.run.step.popup.exit.button.confirm'),
    t('instructions.run.step.popup.exit.button.cancel'),
  ];
  if (dialog.question === 'restored')
    return (
      <RestoredDialog
        open
        {...visit.get()}
        hadFiles
        keepText={no}
        onKeep={() => answer()}
        discardText={yes}
        onDiscard={() => answer(true)}
      />
    );
  const yesOrNo = {
    title: t(`${POPUP}.note.title`),
    agreeText: yes,
    disagreeText: no,
  };
  const words = {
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
  return (
    <AgreeDisagreeDialog
      open
      {...words}
      isFinal={dialog.question === 'unsaved'}
      onAgree={() => answer(true)}
      onDisagree={() => answer()}
    />
  );
}
