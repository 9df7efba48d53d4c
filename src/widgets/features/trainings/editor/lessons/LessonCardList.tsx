import { useState } from 'react';

import { DialogFrame } from '../../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../../ui/dialogs/DialogWindow.tsx';
import { Icon } from '../../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../../ui/icons/IconButton.tsx';
import { DragHandle, SortableList, type Handle } from '../../../../../ui/inputs/SortableList.tsx';
import { ListNotice } from '../../../../../ui/notices/ListNotice.tsx';
import { useTexts, useWidgets } from '../../../../app/useWidgets.ts';
import { PassRateSlider } from '../PassRateSlider.tsx';
import { useTrainingActions, useTrainingEditor } from '../useTrainingEditor.ts';
import { LessonNote } from './LessonNote.tsx';
import { dropAmongAll, mustBeCorrect, shownLessons, type ShownLesson } from './lessonRules.ts';

/** The course's lessons in their order, each with its pass rate. */
export function LessonCardList() {
  const { dragStep, requestLessons } = useTrainingActions();
  const t = useTexts();
  const lessons = useTrainingEditor(({ course }) => course.lessons);
  const offer = useTrainingEditor((editor) => editor.lessons);
  const haveFailed = useTrainingEditor((editor) => editor.haveLessonsFailed);
  const isLoading = useTrainingEditor((editor) => editor.requestingLessons);
  const [openId, setOpenId] = useState<string>();

  const shown = shownLessons(lessons, offer);
  const open = shown.find(({ instruction }) => instruction._id === openId);
  if (isLoading && shown.length < lessons.length) return <ListNotice text="" />;
  if (haveFailed && shown.length < lessons.length) {
    return <ListNotice icon="cloud_off" text={t('general.label.error')} onRetry={requestLessons} />;
  }
  return (
    <>
      <SortableList
        ids={shown.map(({ instruction }) => instruction._id)}
        onDrop={(drop) => dragStep(dropAmongAll(drop, shown))}
      >
        {(id, index, handle) => (
          <LessonCard shown={shown[index]!} handle={handle} onOpen={() => setOpenId(id)} />
        )}
      </SortableList>
      {open && <LessonDialog shown={open} onClose={() => setOpenId(undefined)} />}
    </>
  );
}

function useTitle({ instruction, position }: ShownLesson): string {
  const t = useTexts();
  const { getTranslation } = useWidgets().translationService;
  const unnamed = `${t('instructions.editor.stepForm.text.title.default')} ${position + 1}`;
  return getTranslation(instruction.title) || unnamed;
}

interface LessonCardProps {
  shown: ShownLesson;
  handle: Handle;
  onOpen(): void;
}

function LessonCard({ shown, handle, onOpen }: LessonCardProps) {
  const t = useTexts();
  const title = useTitle(shown);
  const { instruction, position } = shown;
  const { active, percent } = shown.lesson.passInPercent;
  const isNotable = !instruction.finalized || mustBeCorrect(instruction);
  return (
    <article className="training-step-basic" aria-label={title}>
      <DragHandle handle={handle} name={title} />
      <span className={`training-step-number ${instruction.finalized ? 'is-finalized' : ''}`}>
        {position + 1}
      </span>
      <span className="training-card-title">{title}</span>
      {isNotable && <Icon name="info" className="error-icon" />}
      {active && <span className="training-step-percent">{percent}%</span>}
      <IconButton
        icon="more_vert"
        className="training-step-more"
        label={`${t('training.editor.lesson.moreInformation').trim()} ${title}`}
        onClick={onOpen}
      />
    </article>
  );
}

function LessonDialog({ shown, onClose }: { shown: ShownLesson; onClose(): void }) {
  const { changePercentForLesson, changeActivPassInPercentForLesson } = useTrainingActions();
  const t = useTexts();
  const { lesson: item, instruction } = shown;
  return (
    <DialogWindow onClose={onClose}>
      <DialogFrame
        title={`${t('training.editor.lesson.moreInformation').trim()} ${useTitle(shown)}`}
        onClose={onClose}
      >
        {mustBeCorrect(instruction) && (
          <LessonNote text={t('training.editor.lesson.mustBeCorrectDisclaimer')} />
        )}
        {!instruction.finalized && <LessonNote text={t('training.editor.lesson.notFinalizedDisclaimer')} />}
        <PassRateSlider
          passRate={item.passInPercent}
          onActivate={(checked) => changeActivPassInPercentForLesson({ checked, item })}
          onChange={(value) => changePercentForLesson({ value, item })}
        />
      </DialogFrame>
    </DialogWindow>
  );
}
