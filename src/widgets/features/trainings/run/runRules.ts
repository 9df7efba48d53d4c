import type { MultipleChoice } from '../../../../protocol/instructions.ts';
import type { LessonAnswers, StepAnswer, TrainingProgress } from '../../../../protocol/training.ts';
import type { UserRecord } from '../../../../protocol/user.ts';
import { answersOfLesson, answersOfStep, rightAnswers } from '../../../../shared/rules/trainings.ts';
import type { RunningInstruction } from '../../instructions/run/runSlice.ts';
import type { RunningLesson, TrainingRunState } from './runSlice.ts';

/** A lesson that is looked at again; nothing of it is saved. */
export interface Look {
  instruction: RunningInstruction;
  answers: StepAnswer[];
  currentStep: number;
}

/** What a run keeps beside the store. */
export interface RunScreen {
  /** The lesson that is looked at again. */
  look?: Look;
  /** The run can't go on; a notice says why, and closing it leads back. */
  showResetError?: boolean;
  /** The list of trainings, which alone tells how a course has ended. */
  list?: 'awaited' | 'missing';
}

interface Shown extends RunScreen {
  user: UserRecord | null;
  run: TrainingRunState;
  /** The person's entry in the list of trainings. */
  progress?: TrainingProgress;
  /** Every lesson may be looked at, with its right answers. */
  isReview: boolean;
  /** The step of the lesson that runs; -1 for none. */
  currentStep: number;
}

export type View = 'loading' | 'nothing' | 'noResult' | 'saving' | 'result' | 'look' | 'start' | 'lesson';

/** What the screen shows. */
export function viewOf({ run, user, progress, ...shown }: Shown): View {
  if (shown.showResetError) return 'nothing';
  if (!run.course || !user) return 'loading';
  if (shown.list === 'missing') return 'noResult';
  const isSaving = run.requestingUpdateCourseProgress || run.requestingCourse || shown.list === 'awaited';
  const hasEnded = progress !== undefined && progress.progressState !== 'In progress';
  if (hasEnded && !shown.isReview) return isSaving ? 'saving' : 'result';
  if (shown.look) return 'look';
  if (shown.currentStep >= 0 && !shown.isReview) return 'lesson';
  return isSaving ? 'saving' : 'start';
}

/** The answers to show with a lesson that is looked at again: the person's own, or the right ones. */
export function answersToLookAt(
  { _id, steps }: RunningInstruction,
  own: LessonAnswers[],
  isReview: boolean,
): StepAnswer[] {
  if (!isReview) return answersOfLesson(own, _id);
  return steps.flatMap(({ _id: stepId = '', multiplechoice }) =>
    multiplechoice ? { stepId, answers: rightAnswers(multiplechoice) } : [],
  );
}

type Steps = RunningInstruction['steps'];

/** Where somebody looks who was at `place` when the steps changed: at the same one, or where it stood. */
export function placeAfterChange(place: number, before: Steps, steps: Steps): number {
  const same = steps.findIndex(({ id }) => id === before[place]?.id);
  return same < 0 ? Math.min(place, steps.length - 1) : same;
}

export interface ShownAnswer {
  title: Record<string, string>;
  mark?: 'correct' | 'wrong';
}

/** The possible answers with the right ones marked, and those that were given. */
export function answersInResult(
  { multVariant, answers }: MultipleChoice,
  given: string[],
): { possible: ShownAnswer[]; given: ShownAnswer[] } {
  const isOrder = multVariant === 'order';
  const verdict = (isRight: boolean) => (isRight ? 'correct' : 'wrong');
  const possible = answers.map(({ title, correct }): ShownAnswer => ({
    title,
    mark: isOrder || correct ? 'correct' : undefined,
  }));
  if (!isOrder) {
    const shown = answers.map(({ id, title, correct }): ShownAnswer => ({
      title,
      mark: given.includes(id) ? verdict(correct) : undefined,
    }));
    return { possible, given: shown };
  }
  // An answer that the question has lost since has no title.
  const titleOf = (id?: string) => answers.find((answer) => answer.id === id)?.title ?? {};
  const placed = answers.map(({ id }, place): ShownAnswer => ({
    title: titleOf(given[place]),
    mark: verdict(given[place] === id),
  }));
  return { possible, given: given.length > 0 ? placed : [] };
}

/** Each lesson with its questions and what was answered; lessons without a question are left out. */
export const resultsOf = (lessons: RunningLesson[], own: LessonAnswers[]) =>
  lessons
    .map(({ lessonRef }, index) => ({
      instruction: lessonRef,
      index,
      questions: lessonRef.steps.flatMap((step, stepIndex) => {
        const { _id = '', multiplechoice } = step;
        if (!multiplechoice) return [];
        const given = answersOfStep(answersOfLesson(own, lessonRef._id), _id);
        return { step, index: stepIndex, ...answersInResult(multiplechoice, given) };
      }),
    }))
    .filter(({ questions }) => questions.length > 0);
