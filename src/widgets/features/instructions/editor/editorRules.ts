import type { EditedInstruction, InstructionStep, LocalizedText } from '../../../../protocol/instructions.ts';
import { isSame } from '../../../../shared/rules/versions.ts';
import { isEqualBySortedKeys } from '../../editing/isEqualBySortedKeys.ts';
import { emptyText, isWritten } from '../../editing/localization.ts';
import { isBlank, withoutEmptyParagraphs } from './stepRules.ts';

export const newInstruction = (language: string): EditedInstruction => ({
  avatar: [],
  title: emptyText(),
  description: emptyText(),
  steps: [],
  sharedWithUsers: [],
  sharedWithTeams: [],
  voiceControl: false,
  locales: [language],
  localesInEdit: [],
  finalized: false,
});

/** A new instruction to which nothing was done, in whichever language it began. */
export const isUntouched = (record: EditedInstruction): boolean =>
  isEqualBySortedKeys(record, newInstruction(record.locales[0] ?? ''));

/** Empties all texts but the questions'. */
export function withoutLanguage(record: EditedInstruction, code: string): EditedInstruction {
  const emptied = (text: LocalizedText) => ({ ...text, [code]: '' });
  return {
    ...record,
    title: emptied(record.title),
    description: emptied(record.description),
    steps: record.steps.map((step) => ({
      ...step,
      title: emptied(step.title),
      content: emptied(step.content),
    })),
  };
}

/** Without questions that were opened and never written: readers would have to choose between answers that say nothing. */
const tidiedStep = (step: InstructionStep): InstructionStep => ({
  ...step,
  content: withoutEmptyParagraphs(step.content),
  multiplechoice: step.multiplechoice && isBlank(step.multiplechoice) ? null : step.multiplechoice,
});

/** Steps that are still as they were `stored` stay so: for changed ones, people in a course start again. */
export const tidied = (record: EditedInstruction, stored: InstructionStep[] = []): EditedInstruction => ({
  ...record,
  steps: record.steps.map((step) => (stored.some((one) => isSame(one, step)) ? step : tidiedStep(step))),
});

/** What keeps a record from being saved. */
export function faultOf({ title, steps }: EditedInstruction): 'noTitle' | 'noSteps' | 'noAnswer' | undefined {
  if (!isWritten(title)) return 'noTitle';
  if (steps.length === 0) return 'noSteps';
  // Lessons are always graded on such a question, so nobody could pass them.
  const hasNoAnswer = ({ multiplechoice: block }: InstructionStep) =>
    block?.mustBeCorrect === true && block.multVariant === 'normal' && block.choices === 0;
  return steps.some(hasNoAnswer) ? 'noAnswer' : undefined;
}
