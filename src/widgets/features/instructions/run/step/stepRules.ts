import type { InstructionStep } from '../../../../../protocol/instructions.ts';
import type { StepAnswer } from '../../../../../protocol/training.ts';
import { confirmedAnswer } from './questionRules.ts';

interface StepState {
  step: InstructionStep;
  answers: StepAnswer[];
  isConfirmed: boolean;
  readOnly?: boolean;
  loadStepProgress?: boolean;
}

export function isNextAllowed({
  step,
  answers,
  isConfirmed,
  readOnly,
  loadStepProgress,
}: StepState): boolean {
  const { _id = '', confirmation, multiplechoice } = step;
  if (loadStepProgress) return false;
  if (readOnly) return true;
  if (confirmation && !isConfirmed) return false;
  return !multiplechoice || confirmedAnswer(answers, _id, multiplechoice) !== undefined;
}

/** In percent. The only step of an instruction is its last. */
export const progressOf = (index: number, count: number): number =>
  count > 1 ? (index / (count - 1)) * 100 : 100;

const VIDEO_WIDTHS: [below: number, percent: number][] = [
  [501, 90],
  [800, 80],
  [1024, 70],
  [1200, 60],
];

/** In percent of the text's width. */
export const videoWidth = (screenWidth: number): number =>
  VIDEO_WIDTHS.find(([below]) => screenWidth < below)?.[1] ?? 50;

/** The first and the last page to show, cut to those that the document has. */
export function pagesOf(range: number[] | undefined, pageCount: number): { first: number; last: number } {
  const [from = 1, to = pageCount] = range?.length === 2 ? range : [];
  const first = Math.min(Math.max(1, Math.floor(from) || 1), pageCount);
  return { first, last: Math.min(Math.max(first, Math.floor(to) || pageCount), pageCount) };
}
