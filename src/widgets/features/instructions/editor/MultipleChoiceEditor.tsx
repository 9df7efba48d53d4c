import { memo, useState, type ReactNode } from 'react';

import type { Answer, MultipleChoice } from '../../../../protocol/instructions.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { CheckLine } from '../../../../ui/inputs/CheckLine.tsx';
import { Choice } from '../../../../ui/inputs/Choice.tsx';
import { DragHandle, SortableList } from '../../../../ui/inputs/SortableList.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { useTexts } from '../../../app/useWidgets.ts';
import { DeletionQuestion } from '../../editing/DeletionQuestion.tsx';
import { isWritten } from '../../editing/localization.ts';
import { areAlike, marked } from './stepRules.ts';
import { useEditorActions } from './useEditor.ts';

const STEP = 'instructions.editor.stepForm';
const VARIANTS = ['normal', 'order'] as const;

const MARKS = [
  { correct: true, icon: 'check', text: 'instructions.run.question.correct' },
  { correct: false, icon: 'close', text: 'instructions.run.question.wrong' },
] as const;

interface MultipleChoiceEditorProps {
  stepID: string;
  block: MultipleChoice;
  locale: string;
}

/** A step's question: its kind, and its answers. */
export const MultipleChoiceEditor = memo(function MultipleChoiceEditor({
  stepID,
  block,
  locale,
}: MultipleChoiceEditorProps) {
  const actions = useEditorActions();
  const t = useTexts();
  const { notify } = useKit();
  const { answers } = block;
  const [asked, setAsked] = useState<number>();
  const step = { id: stepID };
  const nameOf = (index: number) => `${t(`${STEP}.answer`)} ${index + 1}`;

  function mark(answerID: string, correct: boolean) {
    if (areAlike(marked(answers, answerID, correct)))
      notify(t('instructions.main.snackbar.multipleChoice'), 'error');
    else actions.setCorrect({ stepID, answerID, correct });
  }

  function tryRemove({ id: answerID, title }: Answer, index: number) {
    if (isWritten(title)) setAsked(index);
    else actions.deleteMultipleChoice({ stepID, answerID });
  }

  const markButtons = (answer: Answer) =>
    MARKS.map(({ correct, icon, text }) => (
      <IconButton
        key={icon}
        icon={icon}
        label={t(text)}
        aria-pressed={answer.correct === correct}
        onClick={() => mark(answer.id, correct)}
      />
    ));

  const row = (answer: Answer, index: number, controls: ReactNode, sign?: ReactNode) => {
    const { id: answerID, title } = answer;
    return (
      <fieldset key={answerID} className="instruction-answer" aria-label={nameOf(index)}>
        {answers.length > 2 && (
          <IconButton
            className="instruction-step-delete"
            icon="delete"
            label={`${t('general.button.delete')}: ${nameOf(index)}`}
            onClick={() => tryRemove(answer, index)}
          />
        )}
        {controls}
        <StyledTextField
          label={t('join.information.text.title')}
          value={title[locale] ?? ''}
          onChange={({ target }) =>
            actions.changeMultipleChoiceText({ stepID, answerID, title: target.value })
          }
          slotProps={{ input: { endAdornment: sign } }}
        />
      </fieldset>
    );
  };

  return (
    <div className="instruction-question">
      {asked !== undefined && (
        <DeletionQuestion
          name={nameOf(asked)}
          onAgree={() => {
            actions.deleteMultipleChoice({ stepID, answerID: answers[asked]!.id });
            setAsked(undefined);
          }}
          onClose={() => setAsked(undefined)}
        />
      )}
      <div className="instruction-step-options">
        <h3>{t(`${STEP}.input.type.multipleChoice`)}</h3>
        <CheckLine
          label={t('instructions.editor.instructionForm.step.mustBeCorrect.checkBox')}
          checked={block.mustBeCorrect}
          onChange={() => actions.setMustBeCorrect(stepID)}
        />
        <Choice
          label={t(`${STEP}.input.type.multipleChoice`)}
          hidesLabel
          icon="ballot"
          options={VARIANTS.map((value) => ({
            value,
            text: t(`${STEP}.actionButton.multipleChoice.${value}`),
          }))}
          value={block.multVariant}
          onChange={(multVariant) => actions.changeOrder({ multVariant, step })}
        />
      </div>
      {block.multVariant === 'order' ? (
        <SortableList
          ids={answers.map(({ id }) => id)}
          onDrop={(result) => actions.dragMultipleChoice({ result, step })}
        >
          {(_id, index, handle) =>
            row(answers[index]!, index, <DragHandle handle={handle} name={nameOf(index)} />)
          }
        </SortableList>
      ) : (
        answers.map((answer, index) =>
          row(
            answer,
            index,
            markButtons(answer),
            <Icon name={answer.correct ? 'check_circle' : 'highlight_off'} />,
          ),
        )
      )}
      <button
        type="button"
        className="bar-button"
        onClick={() => actions.addMultipleChoiceTextfield({ stepID })}
        vuzix-focus="true"
      >
        <Icon name="add" />
        {t('instructions.main.button.newTextfield')}
      </button>
    </div>
  );
});
