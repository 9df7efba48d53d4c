import type {
  Lesson,
  LessonAnswers,
  ProgressAnswer,
  ProgressData,
  RunnableCourse,
} from '../../../../protocol/training.ts';
import type { Outcome } from '../../../app/server/outcome.ts';
import { slice } from '../../../app/store/slice.ts';
import { wholeInstruction, type RunningInstruction } from '../../instructions/run/runSlice.ts';
import { publishedTexts } from '../../listing/publishedTexts.ts';

export type RunningLesson = Lesson<RunningInstruction>;

export interface RunningCourse extends Omit<RunnableCourse, 'lessons'> {
  /** The lessons whose instruction still exists. */
  lessons: RunningLesson[];
}

export interface TrainingRunState {
  course: RunningCourse | null;
  /** The language of the course's own texts. */
  locale: string;
  /** The instruction of the lesson that is next; null without progress and when all are done. */
  currentInstruction: string | null;
  /** Where that lesson goes on; -1 for its beginning. */
  currentStep: number;
  currentMultipleChoice: LessonAnswers[];
  requestingCourse?: boolean;
  requestingReadOnly?: boolean;
  /** The instruction to look at again. */
  readOnlylesson?: RunningInstruction;
  requestingUpdateCourseProgress?: boolean;
  error?: unknown;
  lessonFailed?: boolean;
  requestingDeleteProgress?: boolean;
  responseDeleteProgress?: Outcome<unknown>;
}

const initial: TrainingRunState = {
  course: null,
  locale: 'en',
  currentInstruction: null,
  currentStep: -1,
  currentMultipleChoice: [],
};

const BLANK = { title: {}, description: {}, avatar: [], locales: [], tags: [], dependencies: [] };
const NO_RATE = { active: false, percent: 0 };

/** A server may leave out what is empty, and a lesson's instruction may be gone. */
export const wholeCourse = (course: RunnableCourse): RunningCourse => ({
  ...BLANK,
  ...course,
  title: publishedTexts(course.title, course.locales),
  description: publishedTexts(course.description, course.locales),
  passInPercent: course.passInPercent ?? NO_RATE,
  lessons: (course.lessons ?? []).flatMap(({ lessonRef, passInPercent = NO_RATE }) =>
    lessonRef
      ? { lessonRef: wholeInstruction({ ...lessonRef, steps: lessonRef.steps ?? [] }), passInPercent }
      : [],
  ),
});

const lessonOf = ({ lessons }: RunningCourse, instruction: string | null) =>
  lessons.findIndex(({ lessonRef }) => lessonRef._id === instruction);

function withAnswers(all: LessonAnswers[], sent: ProgressData['currentMultipleChoice'] = all) {
  if (Array.isArray(sent)) return sent;
  const place = all.findIndex(({ instructionId }) => instructionId === sent.instructionId);
  return place < 0 ? [...all, sent] : all.with(place, sent);
}

function merge(run: TrainingRunState, { progress }: { progress?: Partial<ProgressData> }): TrainingRunState {
  if (!progress) return run;
  return {
    ...run,
    currentInstruction: progress.currentInstruction ?? run.currentInstruction,
    currentStep: progress.currentStep ?? run.currentStep,
    currentMultipleChoice: withAnswers(
      run.currentMultipleChoice,
      progress.currentMultipleChoice ?? undefined,
    ),
  };
}

function goToNextLesson(run: TrainingRunState): TrainingRunState {
  const place = run.course ? lessonOf(run.course, run.currentInstruction) : -1;
  if (place < 0) return run;
  const next = run.course?.lessons[place + 1]?.lessonRef._id ?? null;
  return { ...run, currentInstruction: next, currentStep: -1 };
}

/** The one course that the signed-in person is in. The lesson itself runs as any instruction does. */
export const trainingRunSlice = slice('training.run', initial, {
  REQUEST_TRAINING_RUN: (run): TrainingRunState => ({ ...run, requestingCourse: true }),
  RESPONSE_TRAINING_RUN: (run, { course }: { course: RunnableCourse }): TrainingRunState => ({
    ...run,
    course: wholeCourse(course),
    requestingCourse: false,
  }),
  REQUEST_READ_ONLY: (run): TrainingRunState => ({ ...run, requestingReadOnly: true }),
  RESPONSE_READ_ONLY: (
    run,
    { course, lessonId }: { course?: RunnableCourse; lessonId: string },
  ): TrainingRunState => ({
    ...run,
    readOnlylesson:
      course && wholeCourse(course).lessons.find(({ lessonRef }) => lessonRef._id === lessonId)?.lessonRef,
    requestingReadOnly: false,
  }),
  REQUEST_TRAINING_DELETE: (run): TrainingRunState => ({ ...run, requestingDeleteProgress: true }),
  RESPONSE_TRAINING_DELETE: (run, responseDeleteProgress: Outcome<unknown>): TrainingRunState => ({
    ...run,
    requestingDeleteProgress: false,
    responseDeleteProgress,
  }),
  REQUEST_UPDATE_TRAINING_PROGRESS: (run): TrainingRunState => ({
    ...run,
    requestingUpdateCourseProgress: true,
  }),
  RESPONSE_UPDATE_TRAINING_PROGRESS: (run, outcome: Outcome<ProgressAnswer>): TrainingRunState => ({
    ...run,
    requestingUpdateCourseProgress: false,
    ...('error' in outcome
      ? { error: outcome.error, currentStep: -1 }
      : { error: null, lessonFailed: outcome.response.lessonFailed === true }),
  }),
  UPDATE_STATE: merge,
  NEXT_LESSON: goToNextLesson,
  TRAINING_RUN_LOCALE_CHANGED: (run, locale: string): TrainingRunState => ({ ...run, locale }),
  TRAINING_RUN_CLEAR_STATE: (): TrainingRunState => initial,
});

const { action } = trainingRunSlice;

export const trainingRunActions = {
  responseTraining: (payload: { course: RunnableCourse }) => action('RESPONSE_TRAINING_RUN', payload),
  responseReadOnly: (payload: { course?: RunnableCourse; lessonId: string }) =>
    action('RESPONSE_READ_ONLY', payload),
  responseUpdateTrainingProgress: (outcome: Outcome<ProgressAnswer>) =>
    action('RESPONSE_UPDATE_TRAINING_PROGRESS', outcome),
  updateState: (payload: { progress?: Partial<ProgressData> }) => action('UPDATE_STATE', payload),
  nextLesson: () => action('NEXT_LESSON'),
  changeLocale: (locale: string) => action('TRAINING_RUN_LOCALE_CHANGED', locale),
  clearState: () => action('TRAINING_RUN_CLEAR_STATE'),
};
