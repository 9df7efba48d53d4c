import { useCallback, useMemo, useState } from 'react';

import type { Course } from '../../../../../protocol/training.ts';
import { FloatingButtonColumn } from '../../../../../ui/bars/FloatingButtonColumn.tsx';
import { AgreeDisagreeDialog, InfoDialog } from '../../../../../ui/dialogs/QuestionDialog.tsx';
import { useWindowSize } from '../../../../../ui/hooks/useWindowSize.ts';
import { useKit } from '../../../../../ui/kit.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../../app/useWidgets.ts';
import { lockMessage } from '../../../instructions/list/messages.ts';
import { publishedTexts } from '../../../listing/publishedTexts.ts';
import { useCardActions } from '../../../listing/useCardActions.ts';
import { CourseAssignmentsDialog } from '../protocols/CourseAssignmentsDialog.tsx';
import { createTrainingView } from '../trainingView.ts';
import { viewSlice } from '../viewSlice.ts';
import { courseProgressOf } from './cardRules.ts';
import { CoursePrerequisitesDialog } from './CoursePrerequisitesDialog.tsx';
import { asPdf, openResult } from './openResult.ts';
import { ResultDialog } from './ResultDialog.tsx';
import type { CareAction, CardHandlers } from './TrainingCard.tsx';
import { TrainingCardList } from './TrainingCardList.tsx';

const NARROW_BELOW = 768;

interface TrainingCardsViewProps {
  isTrainer: boolean;
  isUserAuthorizedToWrite: boolean;
}

/** The courses: to work through, and for trainers to look after. */
export function TrainingCardsView({ isTrainer, isUserAuthorizedToWrite }: TrainingCardsViewProps) {
  const t = useTexts();
  const { isVuzix, isHmt1 } = useKit();
  const { router, widgetsStore, platformService, translationService } = useWidgets();
  const trainingView = useService(createTrainingView);
  const { courses, optionalDependencies } = useWidgetsState(viewSlice.of);
  const { user, trainings } = useWidgetsState((state) => state.user.me);
  const progress = useMemo(
    () => courseProgressOf(user, trainings, { courses, optionalDependencies }),
    [user, trainings, courses, optionalDependencies],
  );
  const isExpert = user?.role === 'expert';
  const isNarrow = useWindowSize().width < NARROW_BELOW;
  const viewer = useMemo(
    () => ({ isTrainer, isUserAuthorizedToWrite, isExpert, isNarrow }),
    [isTrainer, isUserAuthorizedToWrite, isExpert, isNarrow],
  );

  const [popup, setPopup] = useState<{ action: Exclude<CareAction, 'edit'>; course: Course }>();
  /** The address of a result that no window took. */
  const [result, setResult] = useState<string>();
  const { busyIds, visit, waitFor, tell, message } = useCardActions();
  const closePopup = () => setPopup(undefined);

  const onStart = useCallback<CardHandlers['onStart']>(
    async (id, readOnly) => {
      const signal = visit.current;
      const run = () => router.go(`/training/run/${encodeURIComponent(id)}?readOnly=${readOnly}`);
      const state = readOnly ? undefined : progress.stateIn(id);
      if (state === 'Finished') {
        const opened = openResult(platformService, t('training.view.card.button.showResult'));
        const outcome = await waitFor(id, trainingView.requestPdf(id));
        if (signal?.aborted) opened?.close();
        else if ('error' in outcome) {
          opened?.close();
          // A deleted course has nothing else to show.
          if (courses.some(({ _id, lessons }) => _id === id && lessons?.length)) run();
          else
            tell({
              title: t('instructions.editor.instructionForm.popup.error.title'),
              content: t('general.label.error'),
            });
        } else if (opened) opened.show(outcome.response);
        else setResult(asPdf(outcome.response));
      } else if (state === 'Failed') {
        const outcome = await waitFor(id, trainingView.startAfresh(id));
        if (signal?.aborted) return;
        if ('response' in outcome) return run();
        tell({
          title: t('instructions.main.popup.runFail.title'),
          content: t('instructions.main.popup.runFail.content'),
        });
      } else {
        run();
      }
    },
    [courses, progress, router, trainingView, platformService, visit, waitFor, tell, t],
  );

  const onAction = useCallback<CardHandlers['onAction']>(
    async (action, course) => {
      if (action !== 'edit') {
        setPopup({ action, course });
        return;
      }
      // The editor's slice holds one course.
      if (viewSlice.of(widgetsStore.getState()).requestingEditCourse) return;
      const signal = visit.current;
      const outcome = await waitFor(course._id, trainingView.requestEditTraining(course._id, signal));
      // A person who has gone to another page in the meantime stays there.
      if (signal?.aborted) return;
      if ('error' in outcome) tell(lockMessage(t, 'editFail', outcome.error));
      else router.go(`/training/edit/${encodeURIComponent(course._id)}`);
    },
    [router, widgetsStore, trainingView, visit, waitFor, tell, t],
  );

  async function onConfirmDelete({ _id: id }: Course) {
    closePopup();
    const outcome = await waitFor(id, trainingView.requestDeleteTraining(id));
    if ('error' in outcome) tell(lockMessage(t, 'deleteFail', outcome.error));
  }

  function closeResult() {
    URL.revokeObjectURL(result ?? '');
    setResult(undefined);
  }

  const titleOf = ({ title, locales }: Course) =>
    translationService.getTranslation(publishedTexts(title, locales));
  const deleteText = t('instructions.main.popup.delete.button.confirm');
  const add = {
    icon: 'add',
    text: t('training.view.button.add'),
    onClick: () => router.go('/training/create'),
  };

  return (
    <>
      <TrainingCardList
        progress={progress}
        viewer={viewer}
        busyIds={busyIds}
        onStart={onStart}
        onAction={onAction}
      />
      {isExpert && !isVuzix && !isHmt1 && <FloatingButtonColumn buttons={[add]} />}
      {popup?.action === 'prerequisites' && (
        <CoursePrerequisitesDialog
          course={popup.course}
          progress={isUserAuthorizedToWrite ? undefined : progress}
          busyIds={busyIds}
          onStart={onStart}
          onClose={closePopup}
        />
      )}
      {popup?.action === 'assignments' && (
        <CourseAssignmentsDialog course={popup.course} onClose={closePopup} />
      )}
      {popup?.action === 'delete' && (
        <AgreeDisagreeDialog
          open
          isFinal
          title={`${deleteText}: ${titleOf(popup.course)}`}
          content={t('training.view.popup.delete.content')}
          agreeText={deleteText}
          disagreeText={t('general.button.cancel')}
          onAgree={() => void onConfirmDelete(popup.course)}
          onDisagree={closePopup}
        />
      )}
      {message && <InfoDialog {...message} />}
      {result && <ResultDialog address={result} onClose={closeResult} />}
    </>
  );
}
