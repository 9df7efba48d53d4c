import type { InstructionStep } from '../../../src/protocol/instructions.ts';
import type { LessonAnswers, PassRate } from '../../../src/protocol/training.ts';
import {
  answersOfLesson,
  answersOfStep,
  isAnsweredRightly,
  isGraded,
} from '../../../src/shared/rules/trainings.ts';

export interface GradedLesson {
  instruction: { _id: string; steps: Pick<InstructionStep, '_id' | 'multiplechoice'>[] };
  passInPercent: PassRate;
}

interface Question {
  isRight: boolean;
  mustBeCorrect: boolean;
}

/** A missing answer counts as wrong. */
function questionsOf({ instruction }: GradedLesson, answers: LessonAnswers[]): Question[] {
  const given = answersOfLesson(answers, instruction._id);
  return instruction.steps.flatMap(({ _id = '', multiplechoice }) =>
    multiplechoice && isGraded(multiplechoice)
      ? {
          isRight: isAnsweredRightly(multiplechoice, answersOfStep(given, _id)),
          mustBeCorrect: multiplechoice.mustBeCorrect,
        }
      : [],
  );
}

/** In percent. The product comes first, or 57 of 100 would miss a pass rate of 57. */
const scoreOf = (questions: Question[]) =>
  questions.length > 0 ? (questions.filter(({ isRight }) => isRight).length * 100) / questions.length : 100;

/** People read scores with one decimal place: two of three are 66.7, and reach a pass rate of 66.7. */
const reaches = (score: number, { active, percent }: PassRate) =>
  !active || Math.max(score, Math.round(score * 10) / 10) >= percent;

export function isLessonPassed(lesson: GradedLesson, answers: LessonAnswers[]): boolean {
  const questions = questionsOf(lesson, answers);
  const isMissed = questions.some(({ isRight, mustBeCorrect }) => mustBeCorrect && !isRight);
  return !isMissed && reaches(scoreOf(questions), lesson.passInPercent);
}

/** The score over all lessons, and whether it is enough. */
export function gradeCourse(lessons: GradedLesson[], passRate: PassRate, answers: LessonAnswers[]) {
  const score = scoreOf(lessons.flatMap((lesson) => questionsOf(lesson, answers)));
  return { score, isPassed: reaches(score, passRate) };
}
