import type { ComponentType, ReactNode } from 'react';

import { AgreeDisagreeDialog, InfoDialog } from '../../../ui/dialogs/QuestionDialog.tsx';
import type { TextKey } from '../../app/translations.ts';
import { useTexts } from '../../app/useWidgets.ts';
import { DeletedDialog } from './DeletedDialog.tsx';
import type { RecordDraft } from './draft.ts';
import type { createEditorFlow, EditorDialog, EditorSteps } from './editorFlow.ts';
import type { Contested } from './FieldConflicts.tsx';
import { RestoredDialog } from './RestoredDialog.tsx';

/** What the dialogs say in the words of one kind of record. */
interface OwnTexts {
  inProgress?: TextKey;
  failure?: TextKey;
  failureTitle?: TextKey;
  /** In place of `failure`, for a record of which more may be known: why the server refuses it. */
  reason?: ReactNode;
  /** Where a save may concern others. */
  concernsOthers?: Record<'title' | 'content' | 'agreeText', string>;
  /** "Yes" discards what was restored, "No" keeps it. */
  hasYesAndNo?: boolean;
  /** Whether it is the main answer to go on editing when "Cancel" would lose something. */
  prefersEditing?: boolean;
}

const POPUP = 'instructions.editor.instructionForm.popup';

export interface FlowDialogProps {
  flow: Pick<ReturnType<typeof createEditorFlow>, 'answer' | 'giveUp'>;
  dialog: EditorDialog;
  /** Taken when the editor appears. */
  steps: EditorSteps;
  visit: RecordDraft['visit'];
  texts?: OwnTexts;
  /** Whether its records have files, which go with them. */
  hadFiles?: boolean;
  /** Asks whose version stays. */
  Conflicts: ComponentType<Contested>;
}

/** What an editor tells and asks as it opens, saves and closes. */
export function FlowDialog(props: FlowDialogProps) {
  const { flow, dialog, steps, visit, texts = {}, hadFiles = true, Conflicts } = props;
  const { answer, giveUp } = flow;
  const t = useTexts();
  if (!('question' in dialog)) {
    return (
      <InfoDialog
        open
        title={t('note' in dialog ? `${POPUP}.note.title` : (texts.failureTitle ?? `${POPUP}.error.title`))}
        content={
          'note' in dialog ? t(dialog.note) : (texts.reason ?? t(texts.failure ?? 'general.label.error'))
        }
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
    return <DeletedDialog hadFiles={hadFiles} onCreate={() => answer(true)} onDiscard={giveUp} />;
  const [yes, no] = [
    t('instructions.run.step.popup.exit.button.confirm'),
    t('instructions.run.step.popup.exit.button.cancel'),
  ];
  if (dialog.question === 'restored')
    return (
      <RestoredDialog
        open
        {...visit.get()}
        hadFiles={hadFiles}
        {...(texts.hasYesAndNo && { keepText: no, discardText: yes })}
        onKeep={() => answer()}
        onDiscard={() => answer(true)}
      />
    );
  if (dialog.question === 'unsaved') {
    const discard = { text: t(`${POPUP}.cancel.button.cancel`), act: () => answer(true) };
    const goOn = { text: t(`${POPUP}.cancel.button.continue`), act: () => answer() };
    const [main, other] = texts.prefersEditing ? [goOn, discard] : [discard, goOn];
    return (
      <AgreeDisagreeDialog
        open
        title={t(`${POPUP}.cancel.title`)}
        content={t(`${POPUP}.cancel.content`)}
        agreeText={main.text}
        onAgree={main.act}
        isFinal={main === discard}
        disagreeText={other.text}
        onDisagree={other.act}
        isDisagreeFinal={other === discard}
      />
    );
  }
  const yesOrNo = {
    title: t(`${POPUP}.note.title`),
    agreeText: yes,
    disagreeText: no,
  };
  const words = {
    inProgress: { ...yesOrNo, content: texts.inProgress ? t(texts.inProgress) : '' },
    concernsOthers: {
      ...yesOrNo,
      content: '',
      disagreeText: t('general.button.cancel'),
      ...texts.concernsOthers,
    },
  }[dialog.question];
  return <AgreeDisagreeDialog open {...words} onAgree={() => answer(true)} onDisagree={() => answer()} />;
}
