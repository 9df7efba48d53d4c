/*
 * Chooses what a run of a course shows and wires the buttons to the runner. The runner's own
 * screen state, the signed-in person's progress and two store slices go into `viewOf`, whose
 * answer decides the page content and the right-hand button. A lesson being done reads its step
 * and answers from the store, whereas a lesson being looked at carries its own in `look`. While
 * loading only the loader is rendered; in the view `nothing` the page is left out, but the dialogs
 * stay mounted.
 */
import { useRef, useState } from 'react';

import { filesOf } from '../../../../shared/rules/instructionFiles.ts';
import { AgreeDisagreeDialog } from '../../../../ui/dialogs/QuestionDialog.tsx';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useKit } from '../../../../ui/kit.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { useRetry } from '../../../../ui/notices/useRetry.ts';
import { useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { useNewestFiles } from '../../editing/useNewestFiles.ts';
import { FullscreenButton, RunButton, RunPage } from '../../instructions/run/RunPage.tsx';
import { runSlice } from '../../instructions/run/runSlice.ts';
import { InstructionStepRunner } from '../../instructions/run/step/InstructionStepRunner.tsx';
import { TopOfView } from '../../instructions/run/TopOfView.tsx';
import { useFullscreen } from '../../instructions/run/useFullscreen.ts';
import { VoiceCommandHelpDialog } from '../../instructions/VoiceCommandHelpDialog.tsx';
import { ownProgress } from '../ownProgress.ts';
import { NoticeDialog } from './NoticeDialog.tsx';
import type { TrainingRunner } from './run.ts';
import { viewOf } from './runRules.ts';
import { trainingRunSlice, type RunningCourse } from './runSlice.ts';
import { TrainingChecklist } from './TrainingChecklist.tsx';
import { TrainingStartPage } from './TrainingStartPage.tsx';

import './trainingTitle.css';

/**
 * Serves two purposes below: it lists the files of the course on screen, and it is handed to
 * `useNewestFiles` as `filesOf`. Both lists therefore follow the same order, the course's pictures
 * first and then those of each lesson.
 */
const filesOfCourse = ({ avatar, lessons }: RunningCourse) => [
  ...avatar,
  ...lessons.flatMap(({ lessonRef }) => filesOf(lessonRef)),
];

const EXIT = 'instructions.run.step.popup.exit';

/** The start page, a step of a lesson or the result, each with its actions. */
export function TrainingViews({ run, isReview }: { run: TrainingRunner; isReview: boolean }) {
  const t = useTexts();
  const { isHmt1 } = useKit();
  // `look` is taken out because it is also rendered below, so it has to be passed to `viewOf`
  // again by name.
  const { notice, look, ...screen } = useValue(run.screen);
  const me = useWidgetsState((state) => state.user.me);
  const training = useWidgetsState(trainingRunSlice.of);
  // This step belongs to the lesson being done. For a look, `look.currentStep` takes precedence in
  // the page's `view` string, so turning to index 2 gives "look 2" whatever this value is.
  const { currentStep, locale } = useWidgetsState(runSlice.of);
  const fullscreen = useFullscreen('training:set-fullscreen');
  const [warningOpen, setWarningOpen] = useState(false);
  const container = useRef<HTMLDivElement>(null);

  // The hook has to run on every render, so the condition sits in its argument: without both the
  // flag and a server error there is nothing to retry.
  useRetry(screen.showResetError && notice?.kind === 'serverError' ? run.reopen : undefined);

  const { course } = training;
  // The result is the `onErrorCapture` handler of the outer element. Load errors of images and
  // media don't bubble, so a handler for the bubbling phase would miss them in the DOM.
  const findNewest = useNewestFiles({
    files: course ? filesOfCourse(course) : [],
    ask: run.getNewest,
    filesOf: filesOfCourse,
    show: run.renew,
  });
  // Stays undefined until the course is there, and also while the person has no progress in it;
  // the result view needs it to render its checklist.
  const progress = course ? ownProgress(me, course._id) : undefined;
  const view = viewOf({ ...screen, look, run: training, user: me.user, progress, isReview, currentStep });
  // In these two views cancelling asks first; in the others it calls `cancelTraining` at once. It
  // also closes the warning when the view changes under it.
  const isInLesson = view === 'lesson' || view === 'look';
  const isFinished = progress?.progressState === 'Finished';

  const right =
    view === 'result' ? (
      <RunButton
        isPrimary
        icon={isFinished ? 'done' : 'arrow_back'}
        text={t(
          isFinished ? 'instructions.run.checklist.button.done' : 'training.run.checklist.button.retry',
        )}
        onClick={run.cancelTraining}
      />
    ) : (
      <RunButton
        icon="close"
        text={t('general.button.cancel')}
        onClick={isInLesson ? () => setWarningOpen(true) : run.cancelTraining}
      />
    );

  // Hooks must stay above this return, or their number would change once loading ends.
  if (view === 'loading') return <Loader size="small" />;
  return (
    <div ref={container} onErrorCapture={findNewest}>
      <TopOfView key={view} />
      {/* A step has its own help. */}
      {isHmt1 && !isInLesson && <VoiceCommandHelpDialog containerRef={container} />}
      {course && view !== 'nothing' && (
        <RunPage
          view={`${view} ${look?.currentStep ?? currentStep}`}
          left={<FullscreenButton {...fullscreen} />}
          right={right}
        >
          {view === 'saving' && <Loader size="small" />}
          {view === 'noResult' && (
            <ListNotice icon="cloud_off" text={t('training.run.resultError')} onRetry={run.retryResult} />
          )}
          {view === 'start' && <TrainingStartPage course={course} run={run} isReview={isReview} />}
          {view === 'lesson' && <RunningLesson run={run} />}
          {view === 'look' && look && (
            <InstructionStepRunner
              step={look.instruction.steps[look.currentStep]!}
              index={look.currentStep}
              count={look.instruction.steps.length}
              locale={locale}
              answers={look.answers}
              readOnly
              onNext={() => run.turn(1)}
              onPrevious={() => run.turn(-1)}
            />
          )}
          {view === 'result' && progress && <TrainingChecklist course={course} progress={progress} />}
        </RunPage>
      )}
      <NoticeDialog notice={notice} onClose={run.closeNotice} />
      <AgreeDisagreeDialog
        open={warningOpen && isInLesson}
        isFinal
        title={t(`${EXIT}.title`)}
        content={t('training.run.step.dialog.cancel.content')}
        agreeText={t(`${EXIT}.button.confirm`)}
        disagreeText={t(`${EXIT}.button.cancel`)}
        onAgree={() => {
          // This flag outlives the lesson. Left true, it would open the warning again as soon as
          // another lesson or look is shown.
          setWarningOpen(false);
          run.cancelInstruction();
        }}
        onDisagree={() => setWarningOpen(false)}
      />
    </div>
  );
}

/**
 * Takes the lesson from the store, so moving a step or answering renders it anew without props
 * from above.
 */
function RunningLesson({ run }: { run: TrainingRunner }) {
  const { instruction, currentStep, locale, answers } = useWidgetsState(runSlice.of);
  const { course, requestingUpdateCourseProgress } = useWidgetsState(trainingRunSlice.of);
  // Undefined without an instruction or with an index outside its steps. Past the check below,
  // `instruction` is known to be set as well.
  const step = instruction?.steps[currentStep];
  if (!step) return null;
  // Needed only for its pass mark: `answerActive` holds if either the course or this lesson has
  // one active. If no lesson matches, the course alone decides.
  const lesson = course?.lessons.find(({ lessonRef }) => lessonRef._id === instruction._id);
  return (
    <InstructionStepRunner
      step={step}
      index={currentStep}
      count={instruction.steps.length}
      locale={locale}
      answers={answers}
      answerActive={course?.passInPercent.active || lesson?.passInPercent.active}
      loadStepProgress={requestingUpdateCourseProgress}
      onNext={() => run.move(1)}
      onPrevious={() => run.move(-1)}
    />
  );
}
