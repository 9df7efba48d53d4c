import type { LocalizedText } from '../../../src/protocol/instructions.ts';
import type {
  LessonAnswers,
  ProgressAnswer,
  SentProgress,
  TrainingProgress,
} from '../../../src/protocol/training.ts';
import { isCourseStartable } from '../../../src/shared/rules/trainings.ts';
import { demand } from '../../core/checks.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { conflict, forbidden, notFound } from '../../core/request.ts';
import { createInstructions } from '../instructions/instructions.ts';
import { createCourses } from './courses.ts';
import { gradeCourse, isLessonPassed } from './grading.ts';
import { entryId, openEntries, type Achievement, type Entry, type StoredCourse } from './table.ts';

const NO_RATE = { active: false, percent: 0 };

const atStart = ({ lessons }: StoredCourse): Pick<Entry, 'lesson' | 'step' | 'answers'> => ({
  lesson: lessons[0]?.lessonRef ?? null,
  step: -1,
  answers: [],
});

/** A course that was deleted, as people see it who have finished it: nothing is left to do in it. */
const remembered = ({ course: _id, achieved, ended = '' }: Entry): StoredCourse => ({
  _id,
  title: achieved?.title ?? {},
  description: {},
  creator: '',
  date: ended,
  avatar: [],
  dependencies: [],
  optionalDependency: false,
  lessons: [],
  sharedWithUsers: [],
  sharedWithTeams: [],
  locales: Object.keys(achieved?.title ?? {}),
  localesInEdit: [],
  passInPercent: NO_RATE,
  tags: [],
  finalized: true,
});

const withAnswers = (all: LessonAnswers[], given: LessonAnswers) => [
  ...all.filter(({ instructionId }) => instructionId !== given.instructionId),
  given,
];

/** How far people are in their courses. Scores and verdicts are worked out here alone. */
export function createProgress({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const entries = openEntries(records);
  const courses = service(createCourses);
  const instructions = service(createInstructions);

  const isRunning = ({ state }: Entry) => state === 'In progress';
  const runningIn = (course: string) => entries.where('course', course).filter(isRunning);
  const isFinished = (user: string) => (course: string) =>
    entries.get(entryId(course, user))?.state === 'Finished';

  const restart = (entry: Entry, course: StoredCourse) =>
    entries.save({ ...entry, ...atStart(course), isReset: true });

  function gradedLessons({ lessons }: Pick<StoredCourse, 'lessons'>) {
    return lessons.flatMap(({ lessonRef, passInPercent }) => {
      const head = lessonRef ? instructions.head(lessonRef) : undefined;
      return head ? { instruction: instructions.read(head), passInPercent } : [];
    });
  }

  const achievementIn = (
    { title, passInPercent }: Pick<StoredCourse, 'title' | 'passInPercent'>,
    lessons: ReturnType<typeof gradedLessons>,
  ): Achievement => ({ title, lessons: lessons.map(({ instruction }) => instruction.title), passInPercent });

  // Older entries and the demo's say only which course it was or, of one that is gone, its title.
  for (const { title = {}, ...entry } of entries.all() as (Entry & { title?: LocalizedText })[]) {
    if (entry.state !== 'Finished' || entry.achieved) continue;
    const course = courses.get(entry.course) ?? { title, lessons: [], passInPercent: NO_RATE };
    entries.save({ ...entry, achieved: achievementIn(course, gradedLessons(course)) });
  }

  function described(entry: Entry): TrainingProgress {
    const { _id, course, user, state, started, isReset, hasDocument, lesson, step, answers, score } = entry;
    const { name = '', email = '' } = records.users.get(user) ?? {};
    return {
      _id,
      trainingRef: course,
      userRef: { _id: user, name, email },
      progressState: state,
      progressDate: started,
      progressData: {
        currentInstruction: lesson,
        currentStep: step,
        currentMultipleChoice: answers,
        ...(state === 'Finished' && { progressInPercent: score }),
        ...(state === 'Failed' && { failedProgressInPercent: score }),
      },
      progressReset: isReset === true,
      ...(hasDocument && { resultPdf: true }),
    };
  }

  courses.on('restarted', (course) => {
    for (const entry of runningIn(course._id)) restart(entry, course);
  });
  courses.on('changed', (course) => {
    const isGone = ({ lesson }: Entry) => !course.lessons.some(({ lessonRef }) => lessonRef === lesson);
    for (const entry of runningIn(course._id).filter(isGone)) restart(entry, course);
  });
  courses.on('deleted', ({ _id }) => {
    const unfinished = entries.where('course', _id).filter(({ state }) => state !== 'Finished');
    for (const entry of unfinished) entries.remove(entry._id);
  });
  instructions.checkProgressBy((id) => courses.withLesson(id).some(({ _id }) => runningIn(_id).length > 0));

  /** The lesson's end: repeated, followed by the next one, or by the verdict on the course. */
  function endLesson(entry: Entry, course: StoredCourse, given: LessonAnswers): ProgressAnswer {
    const lessons = gradedLessons(course);
    const place = lessons.findIndex(({ instruction }) => instruction._id === entry.lesson);
    const answers = withAnswers(entry.answers, given);

    if (!isLessonPassed(lessons[place]!, answers)) {
      // Old answers would lock the questions again.
      const others = entry.answers.filter(({ instructionId }) => instructionId !== entry.lesson);
      const again = entries.save({ ...entry, step: -1, answers: others });
      return { trainingProgress: described(again), lessonFailed: true, trainingFailed: false };
    }

    const next = lessons[place + 1]?.instruction._id;
    if (next) {
      const further = entries.save({ ...entry, lesson: next, step: -1, answers });
      return { trainingProgress: described(further), lessonFailed: false, trainingFailed: false };
    }

    const { score, isPassed } = gradeCourse(lessons, course.passInPercent, answers);
    const ended = entries.save({
      ...entry,
      state: isPassed ? 'Finished' : 'Failed',
      ended: new Date().toISOString(),
      lesson: null,
      step: -1,
      answers,
      score,
      ...(isPassed && { achieved: achievementIn(course, lessons) }),
    });
    return {
      trainingProgress: described(ended),
      ...(isPassed && { training: courses.runnable(course) }),
      lessonFailed: false,
      trainingFailed: !isPassed,
    };
  }

  return {
    described,
    get: (course: string, user: string) => entries.get(entryId(course, user)),
    ofUser: (user: string) => entries.where('user', user),
    isInProgress: (course: string) => runningIn(course).length > 0,
    /**
     * The courses that a person sees. Those that they have finished stay, also after a change of team or when the course
     * was deleted.
     */
    coursesFor(user: StoredUser): StoredCourse[] {
      const offered = courses.offeredTo(user);
      // What a trainer sees are the courses to look after.
      if (courses.isTrainer(user)) return offered;
      const ids = new Set(offered.map(({ _id }) => _id));
      const others = entries
        .where('user', user._id)
        .filter(({ state, course }) => state === 'Finished' && !ids.has(course));
      return [...offered, ...others.map((entry) => courses.get(entry.course) ?? remembered(entry))];
    },
    /** This user's own progress; for a trainer that of everybody. */
    listFor(user: StoredUser): TrainingProgress[] {
      const isTrainer = courses.isTrainer(user);
      const all = isTrainer ? entries.all() : entries.where('user', user._id);
      const isAssigned = courses.assigned();
      const isKept = ({ course, state }: Entry) =>
        state === 'Finished' && (!isTrainer || !courses.get(course));
      return all.flatMap((entry) => {
        const person = records.users.get(entry.user);
        return person && (isKept(entry) || isAssigned(entry.course, person)) ? described(entry) : [];
      });
    },

    begin(course: StoredCourse, user: StoredUser): ProgressAnswer {
      const _id = entryId(course._id, user._id);
      const known = entries.get(_id);
      if (known) return { trainingProgress: described(known) };
      if (!courses.isAssigned(course, user)) throw forbidden();
      const offer = {
        courses: courses.offeredTo(user),
        optionalDependencies: courses.optional(),
        isFinished: isFinished(user._id),
      };
      if (!isCourseStartable(course._id, offer)) throw conflict('NotStartable');
      const entry = entries.save({
        _id,
        course: course._id,
        user: user._id,
        state: 'In progress',
        started: new Date().toISOString(),
        ...atStart(course),
      });
      return { trainingProgress: described(entry) };
    },

    advance(course: StoredCourse, user: StoredUser, sent: SentProgress): ProgressAnswer {
      const entry = entries.get(entryId(course._id, user._id));
      if (!entry) throw notFound();
      if (!courses.isAssigned(course, user)) throw forbidden();
      const { currentInstruction, currentStep, currentMultipleChoice: given } = sent;
      const isEnd = currentInstruction !== given.instructionId;
      if (!isRunning(entry) || given.instructionId !== entry.lesson) throw conflict('OtherLesson');
      const isFreshStart = currentStep === 0 && given.answers.length === 0;
      if (entry.isReset && (isEnd || !isFreshStart)) throw conflict('CourseReset');

      const { steps } = instructions.read(instructions.head(given.instructionId)!);
      const isStep = (id: string) => steps.some((step) => step._id === id);
      demand(given.answers.every(({ stepId }) => isStep(stepId)));
      if (isEnd) return endLesson(entry, course, given);

      demand(Number.isInteger(currentStep) && steps[currentStep]);
      const answers = withAnswers(entry.answers, given);
      const further = entries.save({ ...entry, isReset: false, step: currentStep, answers });
      return { trainingProgress: described(further), lessonFailed: false, trainingFailed: false };
    },

    /** A finished course stays on record. */
    remove(course: string, user: string) {
      const entry = entries.get(entryId(course, user));
      if (entry?.state === 'Finished') throw conflict('Finished');
      if (entry) entries.remove(entry._id);
    },
    keepDocument: (entry: Entry) => void entries.save({ ...entry, hasDocument: true }),
  };
}
