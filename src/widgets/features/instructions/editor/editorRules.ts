import type {
  EditedInstruction,
  InstructionStep,
  LocalizedText,
  MultipleChoice,
} from '../../../../protocol/instructions.ts';
import { isSame } from '../../../../shared/rules/versions.ts';
import { isEqualBySortedKeys } from '../../editing/isEqualBySortedKeys.ts';
import { emptyText, isWritten } from '../../editing/localization.ts';
import { areAlike, isBlank, withAnswers, withoutEmptyParagraphs } from './stepRules.ts';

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

/** Without what was opened and never written: readers would have to choose between answers that say nothing. */
function writtenQuestion(block: MultipleChoice): MultipleChoice | null {
  if (isBlank(block)) return null;
  const answers = block.answers.filter(({ title, correct }) => correct || isWritten(title));
  // Nothing can be asked with one answer, nor with two that are both right.
  return answers.length > (areAlike(answers) ? 2 : 1) ? withAnswers(block, answers) : block;
}

/** Steps that are still as they were `stored` stay so: for changed ones, people in a course start again. */
export function tidied(record: EditedInstruction, stored: InstructionStep[] = []): EditedInstruction {
  const isUnchanged = (step: InstructionStep) =>
    stored.some((one) => one.id === step.id && isSame(one, step));
  const tidiedStep = (step: InstructionStep): InstructionStep => ({
    ...step,
    content: withoutEmptyParagraphs(step.content),
    multiplechoice: step.multiplechoice && writtenQuestion(step.multiplechoice),
  });
  return { ...record, steps: record.steps.map((step) => (isUnchanged(step) ? step : tidiedStep(step))) };
}

/** What keeps a record from being saved. */
export function faultOf({ title, steps }: EditedInstruction): 'noTitle' | 'noSteps' | 'noAnswer' | undefined {
  if (!isWritten(title)) return 'noTitle';
  if (steps.length === 0) return 'noSteps';
  const hasNoAnswer = ({ multiplechoice: block }: InstructionStep) =>
    block !== null && block.multVariant === 'normal' && block.choices === 0 && !isBlank(block);
  return steps.some(hasNoAnswer) ? 'noAnswer' : undefined;
}
