import type { Instruction } from '../../../../../protocol/instructions.ts';
import type { Lesson } from '../../../../../protocol/training.ts';
import type { Drop } from '../../../../../ui/inputs/drop.ts';

export interface ShownLesson {
  lesson: Lesson;
  instruction: Instruction;
  /** The place among all lessons of the course, from 0. */
  position: number;
}

/** The lessons whose instruction is offered. The others are hidden, and stay in the course. */
export function shownLessons(lessons: Lesson[], offer: Instruction[]): ShownLesson[] {
  const instructions = new Map(offer.map((instruction) => [instruction._id, instruction]));
  return lessons.flatMap((lesson, position) => {
    const instruction = instructions.get(lesson.lessonRef ?? '');
    return instruction ? { lesson, instruction, position } : [];
  });
}

/** A drop among the shown lessons, as one among all. */
export function dropAmongAll({ source, destination }: Drop, shown: ShownLesson[]): Drop {
  const among = ({ index }: { index: number }) => ({ index: shown[index]?.position ?? -1 });
  return { source: among(source), destination: destination && among(destination) };
}

export const mustBeCorrect = ({ steps }: Pick<Instruction, 'steps'>): boolean =>
  steps.some(({ multiplechoice }) => multiplechoice?.mustBeCorrect);
