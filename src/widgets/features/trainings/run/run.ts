import type { TrainingProgress } from '../../../../protocol/training.ts';
import { isGone, statusOf } from '../../../../shared/requests/RequestError.ts';
import { answersOfLesson, answersOfStep } from '../../../../shared/rules/trainings.ts';
import { isSame } from '../../../../shared/rules/versions.ts';
import { state } from '../../../../shared/state.ts';
import type { Widgets } from '../../../app/widgets.ts';
import {
  followProgress,
  instructionRunActions,
  runSlice,
  type RunningInstruction,
  type RunProgress,
} from '../../instructions/run/runSlice.ts';
import { ownProgress } from '../ownProgress.ts';
import { createTrainingRequests } from './requests.ts';
import { answersToLookAt, placeAfterChange, type Look, type RunScreen } from './runRules.ts';
import { trainingRunActions, trainingRunSlice, type RunningCourse } from './runSlice.ts';

const DASHBOARD = '/training?navigation=1';

export type Notice =
  | { kind: 'reset' | 'ended' | 'serverError' | 'unanswered' | 'gone' }
  | { kind: 'notPassed'; lesson: string };

interface ScreenState extends RunScreen {
  notice?: Notice;
}

type Needs = Pick<
  Widgets,
  'keptWork' | 'widgetsStore' | 'userActions' | 'translationService' | 'router' | 'service'
>;

interface Followed {
  hasEnded?: boolean;
  error?: unknown;
  /** What ran when it failed. */
  lesson?: string;
}

interface BegunLesson extends RunProgress {
  /** The step of which the server has heard. */
  heard: number;
}

/** Runs one course: what each action of the person, and each answer of the server, leads to. */
export function createTrainingRun(
  { keptWork, widgetsStore, userActions, translationService, router, service }: Needs,
  { courseID, isReview }: { courseID: string; isReview: boolean },
) {
  const { dispatch, getState } = widgetsStore;
  const keptName = `lesson ${courseID}`;
  const requests = service(createTrainingRequests);
  const screen = state<ScreenState>({});
  const change = (next: ScreenState) => screen.set({ ...screen.get(), ...next });

  let { signal } = new AbortController();
  let looking = new AbortController();
  /** The person's progress in this course, as the server's list had it last. */
  let known: TrainingProgress | undefined;
  /** The step of which the server has heard; -1 before the first one. */
  let heard = -1;

  /** What "Cancel" has left of the lesson. */
  let left: BegunLesson | null = null;

  const run = () => trainingRunSlice.of(getState());
  const progress = followProgress(() => runSlice.of(getState()));
  /** What the server has not been told: it hears of a step when the step is left. */
  const begunLesson = (): BegunLesson | null => {
    const now = progress();
    // A finished lesson counts as begun until the server has confirmed its end.
    const isEnding = now?.finished && run().requestingUpdateCourseProgress;
    const step = isEnding ? runSlice.of(getState()).instruction?.steps.at(-1)?.id : now?.step;
    return now && step ? { ...now, step, finished: false, heard } : left;
  };
  const lessonOf = (id: string | null) => run().course?.lessons.find(({ lessonRef }) => lessonRef._id === id);

  function clear() {
    dispatch(trainingRunActions.clearState());
    dispatch(instructionRunActions.clearState());
  }
  const giveUp = (error: unknown) =>
    change({ showResetError: true, notice: { kind: isGone(error) ? 'gone' : 'serverError' } });

  /** Loads the course, and drops what is left of an earlier run. */
  async function open(before = known) {
    clear();
    screen.set({});
    const outcome = await requests.requestTraining({ courseID, signal, isReview });
    if (signal.aborted) return;
    if ('error' in outcome) return giveUp(outcome.error);
    dispatch(trainingRunActions.changeLocale(translationService.getInstructionLocale(run().course!) ?? 'en'));
    known = ownProgress(getState().user.me, courseID);
    if (isReview) return;
    if (known?.progressReset) return change({ notice: { kind: 'reset' } });
    // A person whom a call took away in the middle of a lesson is back in it. When they had left it, or open the course
    // themselves, they see its start page.
    const begun = router.isChosen() ? undefined : leftHere();
    heard = run().currentStep;
    if (begun && !begun.isLeft) start(begun.locale ?? run().locale);
    await clearFailed(before);
  }

  /** A course that was failed just now can be begun again. */
  async function clearFailed(before?: TrainingProgress) {
    if (before?.progressState === 'In progress' && known?.progressState === 'Failed')
      await requests.requestDeleteProgress(courseID);
  }

  /** Loads the course again and says so, because another device has gone on with it, or an answer got lost. */
  async function goElsewhere(next: string | null, lesson?: string, before?: TrainingProgress) {
    const order = run().course?.lessons.map(({ lessonRef }) => lessonRef._id) ?? [];
    const isBefore = next !== null && order.indexOf(next) < order.indexOf(lesson ?? '');
    await open(before);
    if (!signal.aborted && !screen.get().notice) change({ notice: { kind: isBefore ? 'reset' : 'ended' } });
  }

  /** Asks the server's list, after progress was sent, how the course stands. */
  async function followList({ hasEnded = false, error, lesson }: Followed) {
    const hasFailed = error !== undefined;
    const isAwaited = hasEnded || hasFailed;
    if (isAwaited) change({ list: 'awaited' });
    const isListed = await dispatch(userActions.requestTrainingProgress());
    if (signal.aborted) return;
    if (isAwaited) change({ list: hasEnded && !isListed ? 'missing' : undefined });

    const before = known;
    known = ownProgress(getState().user.me, courseID);
    // An author has changed the course during the run, and it begins anew.
    if (known?.progressReset && !before?.progressReset) return open();
    if (hasFailed) {
      const next = known?.progressData.currentInstruction;
      return next === undefined || next === lesson ? giveUp(error) : goElsewhere(next, lesson, before);
    }
    if (known?.progressReset && known !== before && !screen.get().notice) {
      // Some servers keep `progressReset` for long, so it is told only when the entry is a new one.
      change({ notice: { kind: 'reset' } });
    }
    await clearFailed(before);
  }

  /**
   * Goes on with the lesson though the server didn't answer. The next step sends all answers again; the end of the lesson
   * has to be sent again itself.
   */
  function goOn(isEnd: boolean, sentStep: number) {
    const { instruction, finished } = runSlice.of(getState());
    if (!instruction || (finished && !isEnd)) return;
    if (isEnd) {
      dispatch(instructionRunActions.resume({ finished: false, step: instruction.steps.at(-1)?.id }));
      change({ notice: { kind: 'unanswered' } });
    }
    const { currentStep: shownStep, answers } = runSlice.of(getState());
    // If the person has left the lesson meanwhile, they come back to the step that was sent.
    const currentStep = shownStep < 0 ? sentStep : shownStep;
    const currentMultipleChoice = { instructionId: instruction._id, answers };
    const progress = { currentInstruction: instruction._id, currentStep, currentMultipleChoice };
    dispatch(trainingRunActions.updateState({ progress }));
  }

  async function save(match: { matchInstruction: true } | { matchTraining: true }) {
    const { currentStep: sentStep, instruction } = runSlice.of(getState());
    const outcome = await requests.requestUpdateTrainingProgress({ courseID, signal, ...match });
    if (signal.aborted) return;
    const isEnd = 'matchTraining' in match;
    if ('error' in outcome) {
      if (statusOf(outcome.error) === undefined) return goOn(isEnd, sentStep);
      dispatch(instructionRunActions.clearState());
      return followList({ error: outcome.error, lesson: instruction?._id });
    }
    heard = run().currentStep;
    // A server may begin the course anew at the first step, in a newer text than the one shown.
    if (!isEnd && sentStep === 0) void getNewest(signal).then(renew, console.error);
    const { lessonFailed, trainingProgress } = outcome.response;
    if (lessonFailed) {
      const lesson = lessonOf(run().currentInstruction) ?? run().course?.lessons[0];
      const title = translationService.getTranslation(lesson?.lessonRef.title ?? {});
      change({ notice: { kind: 'notPassed', lesson: title } });
    }
    return followList({ hasEnded: trainingProgress.progressState !== 'In progress' });
  }

  /** Runs after every move of the lesson: the server is told the step, or the lesson's end. */
  async function followLesson() {
    const { currentStep, finished } = runSlice.of(getState());
    if (finished) {
      dispatch(trainingRunActions.nextLesson());
      await save({ matchTraining: true });
    } else if (currentStep >= 0) await save({ matchInstruction: true });
  }

  /** What this device holds of the lesson that is next, unless another one has gone on with it. */
  function leftHere() {
    const { currentInstruction, currentStep, currentMultipleChoice } = run();
    // When the course begins anew, earlier answers don't count.
    if (known?.progressReset && currentStep < 0) return undefined;
    const begun = keptWork.find<BegunLesson>(keptName);
    if (!begun || begun.instruction !== currentInstruction) return undefined;
    const steps = lessonOf(currentInstruction)?.lessonRef.steps ?? [];
    const place = steps.findIndex(({ id }) => id === begun.step);
    if (place < 0) return undefined;
    if (place === currentStep) return begun;
    // On a dead line the server has heard of some further steps, or of none.
    const { heard: first = Infinity, answers = [] } = begun;
    const isWithin = first <= currentStep && currentStep <= Math.max(first, place);
    const told = answersOfLesson(currentMultipleChoice, begun.instruction);
    const isOwn = told.every(({ stepId, answers: given }) => isSame(answersOfStep(answers, stepId), given));
    return isWithin && isOwn ? begun : undefined;
  }

  /** The lesson that is next, where it was left. */
  function start(locale: string) {
    const { currentInstruction, currentStep, currentMultipleChoice } = run();
    const lesson = lessonOf(currentInstruction);
    if (!lesson) return;
    looking.abort();
    const { _id, steps } = lesson.lessonRef;
    const begun = leftHere();
    dispatch(instructionRunActions.changeLocale(locale));
    dispatch(
      instructionRunActions.setState({
        instruction: lesson,
        stepIndex: steps[currentStep] ? currentStep : 0,
        multipleChoice: answersOfLesson(currentMultipleChoice, _id),
      }),
    );
    if (begun) dispatch(instructionRunActions.resume({ ...begun, locale }));
    left = null;
    void followLesson();
  }

  function look(next: Look) {
    const isOver = next.instruction.steps[next.currentStep] === undefined;
    change({ look: isOver ? undefined : next });
  }

  const getNewest = (life: AbortSignal) => requests.getNewest({ courseID, signal: life });

  /** The course was changed meanwhile: people who are in a lesson go on in its newest version. */
  function renew(course: RunningCourse) {
    if (signal.aborted) return;
    dispatch(trainingRunActions.responseTraining({ course }));
    const newestOf = (shown?: RunningInstruction | null) => lessonOf(shown?._id ?? null)?.lessonRef;
    const running = newestOf(runSlice.of(getState()).instruction);
    const { currentStep: before } = runSlice.of(getState());
    if (running) dispatch(instructionRunActions.renew(running));
    const { currentStep: place } = runSlice.of(getState());
    const isThere = () => !signal.aborted && runSlice.of(getState()).currentStep === place;
    // The server is told where the person was led back to, so that they also come back to it. Whoever has gone on since
    // has told it more.
    if (before >= 0 && place !== before)
      void followList({}).then(() => (isThere() ? followLesson() : undefined));
    const { look: shown } = screen.get();
    const instruction = newestOf(shown?.instruction);
    if (!shown || !instruction) return;
    const answers = answersToLookAt(instruction, run().currentMultipleChoice, isReview);
    const currentStep = placeAfterChange(shown.currentStep, shown.instruction.steps, instruction.steps);
    look({ instruction, answers, currentStep });
  }

  return {
    screen,
    getNewest,
    renew,
    /** Returns the function that closes the course. */
    open() {
      const life = new AbortController();
      signal = life.signal;
      void open();
      keptWork.follow(keptName, begunLesson, life);
      return () => life.abort();
    },

    /** Loads the course again after a failure. */
    reopen: () => void open(),

    /** In which language the lesson that is next was read so far; nothing where it wasn't begun. */
    lastLocale() {
      const { instruction, locale } = runSlice.of(getState());
      const isLast = instruction?._id === run().currentInstruction;
      return leftHere()?.locale ?? (isLast ? locale : undefined);
    },
    start,
    move(step: 1 | -1) {
      dispatch(instructionRunActions.changeCurrentStep(step));
      void followLesson();
    },

    async startReadOnly(locale: string, lessonId: string) {
      dispatch(instructionRunActions.changeLocale(locale));
      looking.abort();
      looking = new AbortController();
      const life = AbortSignal.any([signal, looking.signal]);
      const outcome = await requests.requestReadOnly({ courseID, lessonId, signal: life });
      if (life.aborted) return;
      if ('error' in outcome)
        return isGone(outcome.error) ? giveUp(outcome.error) : change({ notice: { kind: 'serverError' } });
      const { readOnlylesson: instruction, currentMultipleChoice } = run();
      if (!instruction) return;
      const answers = answersToLookAt(instruction, currentMultipleChoice, isReview);
      look({ instruction, answers, currentStep: 0 });
    },
    turn(step: 1 | -1) {
      const shown = screen.get().look;
      if (shown) look({ ...shown, currentStep: shown.currentStep + step });
    },

    /** Back to the start page. The lesson goes on where it was left. */
    cancelInstruction() {
      const begun = begunLesson();
      left = begun && { ...begun, isLeft: true };
      dispatch(instructionRunActions.setState({ stepIndex: -1 }));
      change({ look: undefined });
    },
    cancelTraining() {
      clear();
      void dispatch(userActions.requestTrainingProgress());
      router.go(DASHBOARD);
    },
    /** Asks again how the course has ended. */
    retryResult: () => void followList({ hasEnded: true }),
    closeNotice() {
      if (screen.get().showResetError) router.go(DASHBOARD);
      else change({ notice: undefined });
    },
  };
}

export type TrainingRunner = ReturnType<typeof createTrainingRun>;
