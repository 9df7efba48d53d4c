import type { MultipleChoice } from '../../protocol/instructions.ts';
import type { Course, LessonAnswers, StepAnswer } from '../../protocol/training.ts';

interface Offer {
  courses: Pick<Course, '_id' | 'dependencies' | 'lessons'>[];
  /** Ids of the courses that people needn't finish who can't see them. */
  optionalDependencies: string[];
  isFinished(course: string): boolean;
}

/** Whether somebody to whom these courses are offered may begin one of them. */
export function isCourseStartable(id: string, { courses, optionalDependencies, isFinished }: Offer): boolean {
  const isOffered = (course: string) => courses.some(({ _id }) => _id === course);
  const course = courses.find(({ _id }) => _id === id);
  if (!course?.lessons?.length) return false;
  return (course.dependencies ?? []).every(
    (needed) => isFinished(needed) || (optionalDependencies.includes(needed) && !isOffered(needed)),
  );
}

/** All that courses build on, in the end: themselves too where they stand in a circle. */
export function prerequisitesOf(
  courses: string[],
  dependenciesOf: (course: string) => string[] | undefined,
): Set<string> {
  const found = new Set<string>();
  const waiting = [...courses];
  for (let next = waiting.pop(); next !== undefined; next = waiting.pop()) {
    for (const needed of dependenciesOf(next) ?? []) {
      if (found.has(needed)) continue;
      found.add(needed);
      waiting.push(needed);
    }
  }
  return found;
}

type Question = Pick<MultipleChoice, 'multVariant' | 'answers'>;

/** The ids that answer a question rightly: all in their order, or the correct ones. */
export const rightAnswers = ({ multVariant, answers }: Question): string[] =>
  answers.filter(({ correct }) => multVariant === 'order' || correct).map(({ id }) => id);

/** Nobody can choose rightly where no answer is right. */
export const isGraded = (question: Question): boolean => rightAnswers(question).length > 0;

export function isAnsweredRightly(question: Question, given: string[]): boolean {
  const right = rightAnswers(question);
  const chosen = question.multVariant === 'order' ? given : right.filter((id) => given.includes(id));
  return given.length === right.length && right.every((id, place) => id === chosen[place]);
}

/** What was answered in a step first: from then on it is locked. */
export const answersOfStep = (answers: StepAnswer[], stepId: string): string[] =>
  answers.find((answer) => answer.stepId === stepId)?.answers ?? [];

/** What was answered in a lesson. */
export const answersOfLesson = (all: LessonAnswers[], instructionId: string): StepAnswer[] =>
  all.find((entry) => entry.instructionId === instructionId)?.answers ?? [];
