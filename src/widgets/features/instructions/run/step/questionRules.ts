import type { Answer, MultipleChoice } from '../../../../../protocol/instructions.ts';
import type { StepAnswer } from '../../../../../protocol/training.ts';

/** What the run holds for a question. Answers that it has lost since don't count, so it can always be answered. */
export function confirmedAnswer(entries: StepAnswer[], stepId: string, block: MultipleChoice) {
  const isKnown = (id: string) => block.answers.some((answer) => answer.id === id);
  return entries
    .filter((entry) => entry.stepId === stepId)
    .map(({ answers }) => answers.filter(isKnown))
    .find((known) => known.length > 0);
}

/** What was chosen before, as far as the question still has it. */
export function picksOf({ answers, multVariant }: MultipleChoice, picks?: string[]): string[] | undefined {
  const known = picks?.filter((id) => answers.some((answer) => answer.id === id));
  return multVariant === 'order' && known?.length !== answers.length ? undefined : known;
}

export function afterPick(chosen: string[], id: string, { choices }: MultipleChoice): string[] {
  if (choices <= 1) return [id];
  return chosen.includes(id) ? chosen.filter((other) => other !== id) : [...chosen, id];
}

/** The answers in any order but the right one. */
export function shuffled(ids: string[], random: () => number = Math.random): string[] {
  const drawn = ids
    .map((id) => ({ id, lot: random() }))
    .toSorted((one, other) => one.lot - other.lot)
    .map(({ id }) => id);
  return drawn.every((id, place) => id === ids[place]) ? [...ids.slice(1), ...ids.slice(0, 1)] : drawn;
}

export interface AnswerLook {
  answer: Answer;
  colour: 'plain' | 'chosen' | 'correct';
  /** "missed" tells in words what the colour says of a correct answer that wasn't chosen. */
  mark?: 'correct' | 'wrong' | 'missed';
}

interface QuestionState {
  /** The chosen answers, or all of them as they stand. */
  ids: string[];
  isLocked: boolean;
  /** The run is graded. */
  answerActive: boolean;
}

/** The answers as they are shown, with right and wrong once the question is locked and may tell. */
export function looksOf(block: MultipleChoice, { ids, isLocked, answerActive }: QuestionState): AnswerLook[] {
  const tells = isLocked && !answerActive && !block.mustBeCorrect;

  if (block.multVariant === 'order') {
    const placeOf = ({ id }: Answer) => (ids.includes(id) ? ids.indexOf(id) : ids.length);
    return block.answers
      .toSorted((one, other) => placeOf(one) - placeOf(other))
      .map((answer, place): AnswerLook => {
        if (!tells) return { answer, colour: isLocked ? 'chosen' : 'plain' };
        const isRight = answer === block.answers[place];
        return { answer, colour: isRight ? 'correct' : 'chosen', mark: isRight ? 'correct' : 'wrong' };
      });
  }

  return block.answers.map((answer): AnswerLook => {
    const isChosen = ids.includes(answer.id);
    if (tells && answer.correct) return { answer, colour: 'correct', mark: isChosen ? 'correct' : 'missed' };
    if (!isChosen) return { answer, colour: 'plain' };
    return { answer, colour: 'chosen', mark: tells ? 'wrong' : undefined };
  });
}
