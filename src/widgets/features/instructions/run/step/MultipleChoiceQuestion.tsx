import { useEffect, useId, useRef, useState } from 'react';

import type { MultipleChoice } from '../../../../../protocol/instructions.ts';
import type { StepAnswer } from '../../../../../protocol/training.ts';
import { Icon } from '../../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../../ui/icons/IconButton.tsx';
import { afterDrop, type Drop } from '../../../../../ui/inputs/drop.ts';
import { SortableList } from '../../../../../ui/inputs/SortableList.tsx';
import { useKit } from '../../../../../ui/kit.ts';
import { useTexts, useWidgets, useWidgetsState } from '../../../../app/useWidgets.ts';
import { instructionRunActions, runSlice } from '../runSlice.ts';
import { Written } from '../Written.tsx';
import { afterPick, confirmedAnswer, looksOf, picksOf, shuffled, type AnswerLook } from './questionRules.ts';

import './question.css';

interface MultipleChoiceQuestionProps {
  stepId: string;
  multiplechoice: MultipleChoice;
  answers: StepAnswer[];
  answerActive: boolean;
  readOnly?: boolean;
  locale: string;
  /** It was confirmed, and has no control left that could keep the focus. */
  onLocked(): void;
}

/** Answers to pick or to put in order. Once confirmed, they stay for the rest of the run. */
export function MultipleChoiceQuestion(props: MultipleChoiceQuestionProps) {
  const { stepId, multiplechoice: block, answers, answerActive, readOnly = false, locale, onLocked } = props;
  const t = useTexts();
  const { isVuzix, isHmt1, updateKeyFocus } = useKit();
  const { dispatch } = useWidgets().widgetsStore;
  const headingId = useId();
  const isOrder = block.multVariant === 'order';
  const [atFirst] = useState(() => (isOrder ? shuffled(block.answers.map(({ id }) => id)) : []));
  const picked = useWidgetsState((state) => runSlice.of(state).picks[stepId]);
  const own = (!readOnly && picksOf(block, picked)) || atFirst;
  const confirmation = useRef<HTMLButtonElement>(null);
  const setOwn = (answers: string[]) => {
    dispatch(instructionRunActions.pickAnswers({ stepId, answers }));
    // On voice glasses only buttons on the screen can be pressed by their words.
    if (isHmt1) confirmation.current?.scrollIntoView({ block: 'nearest' });
  };
  useEffect(updateKeyFocus);

  const confirmed = confirmedAnswer(answers, stepId, block);
  const isLocked = confirmed !== undefined;
  const isClosed = isLocked || readOnly;
  useEffect(() => {
    if (isLocked && document.activeElement === confirmation.current) onLocked();
  }, [confirmation, isLocked, onLocked]);
  const ids = confirmed ?? own;
  const looks = looksOf(block, { ids, isLocked, answerActive });
  const move = (drop: Drop) => setOwn(afterDrop(own, drop));
  const isSeveral = block.choices > 1 && !isOrder;
  const boxes = isSeveral
    ? ['check_box_outline_blank', 'check_box']
    : ['radio_button_unchecked', 'radio_button_checked'];

  return (
    <section className="run-question" aria-labelledby={headingId}>
      <h2 id={headingId}>
        {t('instructions.editor.stepForm.input.type.multipleChoice')}
        {isSeveral && <small> ({t('instructions.editor.stepForm.input.type.moreAnswers')})</small>}
      </h2>
      {isOrder ? (
        <SortableList ids={looks.map(({ answer }) => answer.id)} onDrop={move} disabled={isClosed || isVuzix}>
          {(_id, index, handle) => {
            const look = looks[index]!;
            // Glasses can't drag.
            return isVuzix && !isClosed ? (
              <div className="run-answer">
                <AnswerContent look={look} locale={locale} />
                {index > 0 && (
                  <IconButton
                    icon="arrow_upward"
                    label={`${t('instructions.run.question.moveUp')} ${index + 1}`}
                    onClick={() => move({ source: { index }, destination: { index: index - 1 } })}
                  />
                )}
              </div>
            ) : (
              <div {...handle} className={`run-answer is-${look.colour}`}>
                {!isLocked && <Icon name="drag_handle" />}
                <AnswerContent look={look} locale={locale} />
              </div>
            );
          }}
        </SortableList>
      ) : (
        <div className="run-choices">
          {looks.map((look) => {
            const { id } = look.answer;
            const isChosen = ids.includes(id);
            return (
              <button
                key={id}
                type="button"
                className={`run-answer is-${look.colour}`}
                aria-pressed={isChosen}
                disabled={isClosed}
                onClick={() => setOwn(afterPick(own, id, block))}
                vuzix-focus="true"
              >
                <Icon name={boxes[Number(isChosen)]!} />
                <AnswerContent look={look} locale={locale} />
              </button>
            );
          })}
        </div>
      )}
      <button
        ref={confirmation}
        type="button"
        className="button"
        disabled={isClosed || own === atFirst || own.length === 0}
        onClick={() => dispatch(instructionRunActions.setAnswer([{ stepId, answers: own }]))}
        vuzix-focus="true"
      >
        {t('instructions.editor.instructionForm.button.confirmSelection')}
      </button>
    </section>
  );
}

const MARKS = { correct: 'check_circle', wrong: 'cancel', missed: 'info' };

function AnswerContent({ look: { answer, mark }, locale }: { look: AnswerLook; locale: string }) {
  const t = useTexts();
  return (
    <span className="run-answer-words">
      <Written texts={answer.title} locale={locale} />{' '}
      {mark && (
        <small className={`run-answer-mark is-${mark}`}>
          <Icon name={MARKS[mark]} size={20} />
          {t(`instructions.run.question.${mark}`)}
        </small>
      )}
    </span>
  );
}
