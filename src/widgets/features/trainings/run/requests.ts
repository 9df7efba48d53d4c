import type { ProgressAnswer, SentProgress } from '../../../../protocol/training.ts';
import { outcomeOf, type Outcome } from '../../../app/server/outcome.ts';
import { isOpenToUser } from '../../../app/user/userSlice.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { runSlice } from '../../instructions/run/runSlice.ts';
import { ownProgress } from '../ownProgress.ts';
import { trainingRunActions, trainingRunSlice, wholeCourse } from './runSlice.ts';

const { action } = trainingRunSlice;
const { responseReadOnly, responseTraining, responseUpdateTrainingProgress, updateState } =
  trainingRunActions;

interface Asked {
  courseID: string;
  /** The life of the screen that asks. An answer that arrives after its end changes nothing. */
  signal: AbortSignal;
}

interface Opened extends Asked {
  /** The course is only looked at. */
  isReview: boolean;
}

/** What the run of a course asks of the server. Each request resolves with how it ended. */
export function createTrainingRequests({
  restClient,
  widgetsStore: { dispatch, getState },
  userActions,
}: Pick<Widgets, 'restClient' | 'widgetsStore' | 'userActions'>) {
  let lastPost: Promise<unknown> = Promise.resolve();

  const fetchCourse = (id: string, signal: AbortSignal) =>
    restClient.call('GET /api/training/:id', { id, signal }).then((course) => {
      if (!Array.isArray(course?.lessons)) throw new Error('The answer is no course.');
      return course;
    });

  /** Without a body it begins the course. */
  const postProgress = (id: string, body?: { progress: SentProgress }) =>
    restClient.call('POST /api/training/progress/:id', { id, body }).then((answer) => {
      if (!answer?.trainingProgress) throw new Error('The answer tells no progress.');
      return answer;
    });

  /** The person's progress. Who comes to run a course that they haven't begun begins it. */
  async function findProgress({ courseID, signal, isReview }: Opened, isListed: boolean) {
    const known = ownProgress(getState().user.me, courseID);
    if (known || isReview || isOpenToUser(getState(), 'TRAINING_CARE')) return known?.progressData;
    // The request below may make a server begin the course anew.
    if (!isListed) throw new Error('It is not known whether the course has been begun.');
    signal.throwIfAborted();
    const { trainingProgress } = await postProgress(courseID);
    await dispatch(userActions.requestTrainingProgress());
    return trainingProgress.progressData;
  }

  /** What the run has reached: a step of the lesson, or its end. */
  function reached(isEnd: boolean): SentProgress {
    const { instruction, currentStep, answers } = runSlice.of(getState());
    const instructionId = instruction?._id ?? '';
    const place = isEnd
      ? trainingRunSlice.of(getState())
      : { currentInstruction: instructionId, currentStep };
    return {
      currentInstruction: place.currentInstruction,
      currentStep: place.currentStep,
      currentMultipleChoice: { instructionId, answers },
    };
  }

  return {
    async requestTraining(opened: Opened): Promise<Outcome> {
      const { courseID, signal } = opened;
      dispatch(action('REQUEST_TRAINING_RUN'));
      const outcome = await outcomeOf(
        Promise.all([
          fetchCourse(courseID, signal),
          // Another device may have gone on since it was last fetched.
          dispatch(userActions.requestTrainingProgress()),
        ]).then(async ([course, isListed]) => ({
          course,
          progress: await findProgress(opened, isListed),
        })),
      );
      if (signal.aborted || 'error' in outcome) return outcome as Outcome;
      const { course, progress } = outcome.response;
      dispatch(updateState({ progress }));
      dispatch(responseTraining({ course }));
      return { response: null };
    },

    /** `matchInstruction` for a step of the lesson that runs, `matchTraining` for its end. They are sent in turn. */
    async requestUpdateTrainingProgress({
      courseID,
      signal,
      ...match
    }: Asked & ({ matchInstruction: true } | { matchTraining: true })): Promise<Outcome<ProgressAnswer>> {
      dispatch(action('REQUEST_UPDATE_TRAINING_PROGRESS'));
      const progress = reached('matchTraining' in match);
      const post = lastPost.then(() => outcomeOf(postProgress(courseID, { progress })));
      lastPost = post;
      const outcome = await post;
      if (signal.aborted) return outcome;
      if ('response' in outcome) {
        const { trainingProgress, training } = outcome.response;
        if (trainingProgress.progressState === 'Finished' && training) {
          dispatch(responseTraining({ course: training }));
        }
        dispatch(updateState({ progress: trainingProgress.progressData }));
      }
      dispatch(responseUpdateTrainingProgress(outcome));
      if (post !== lastPost) dispatch(action('REQUEST_UPDATE_TRAINING_PROGRESS'));
      return outcome;
    },

    /** The course as it is now, for a look at one of its lessons. */
    async requestReadOnly({ courseID, lessonId, signal }: Asked & { lessonId: string }): Promise<Outcome> {
      dispatch(action('REQUEST_READ_ONLY'));
      const outcome = await outcomeOf(fetchCourse(courseID, signal));
      if (signal.aborted) return { response: null };
      const course = 'response' in outcome ? outcome.response : undefined;
      dispatch(responseReadOnly({ course, lessonId }));
      return course ? { response: null } : (outcome as Outcome);
    },

    getNewest: async ({ courseID, signal }: Asked) => wholeCourse(await fetchCourse(courseID, signal)),

    /** The signed-in person's progress in a course that was not finished. */
    async requestDeleteProgress(courseID: string): Promise<Outcome<unknown>> {
      dispatch(action('REQUEST_TRAINING_DELETE'));
      const outcome = await outcomeOf(
        restClient.call('POST /api/training/deleteProgress/:id', { id: courseID }),
      );
      dispatch(action('RESPONSE_TRAINING_DELETE', outcome));
      return outcome;
    },
  };
}
