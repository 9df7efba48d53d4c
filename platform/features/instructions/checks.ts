import {
  STEP_TYPES,
  type EditedInstruction,
  type InstructionStep,
  type MultipleChoice,
} from '../../../src/protocol/instructions.ts';
import { LANGUAGE_CODES } from '../../../src/shared/texts/texts.ts';
import { areUnique, checkedFile, checkedText, demand, FILE } from '../../core/checks.ts';
import type { Shaped } from '../../core/shape.ts';

/** Steps carry the pictures of their texts inline. */
export const LARGEST_RECORD = 20 * 1024 * 1024;

const BLOCK = {
  question: {},
  answers: [{ id: 'text', title: {}, correct: 'flag' }],
  multVariant: 'text',
  mustBeCorrect: 'flag',
} as const;

const STEP = {
  id: 'text',
  title: {},
  type: 'text',
  confirmation: 'flag',
  content: {},
  multiplechoice: BLOCK,
  files: [FILE],
  inlineFile: 'text',
  inlineFilePageRange: ['number'],
} as const;

export const INSTRUCTION = {
  avatar: [FILE],
  title: {},
  description: {},
  steps: [STEP],
  sharedWithUsers: ['text'],
  sharedWithTeams: ['text'],
  voiceControl: 'flag',
  locales: ['text'],
  localesInEdit: ['text'],
  finalized: 'flag',
} as const;

function checkedBlock(sent: Shaped<typeof BLOCK>): MultipleChoice {
  const { multVariant } = sent;
  const answers = (sent.answers ?? []).map(({ id, title, correct }) => {
    demand(id);
    return { id, title: checkedText(title), correct: Boolean(correct) };
  });
  const choices = answers.filter(({ correct }) => correct).length;
  demand(answers.length > 2 || (answers.length === 2 && choices === 1));
  demand(multVariant === 'normal' || multVariant === 'order');
  return {
    question: checkedText(sent.question),
    answers,
    choices,
    multVariant,
    mustBeCorrect: Boolean(sent.mustBeCorrect),
  };
}

function isPageRange(range: number[]) {
  const [first = 0, last = 0] = range;
  return range.length === 2 && range.every(Number.isInteger) && first >= 1 && first <= last;
}

function checkedStep(sent: Shaped<typeof STEP>): InstructionStep {
  const type = STEP_TYPES.find((known) => known === sent.type);
  const range = sent.inlineFilePageRange ?? [];
  demand(sent.id && type && (range.length === 0 || isPageRange(range)));
  return {
    id: sent.id,
    title: checkedText(sent.title),
    type,
    confirmation: Boolean(sent.confirmation),
    content: checkedText(sent.content),
    multiplechoice: sent.multiplechoice ? checkedBlock(sent.multiplechoice) : null,
    files: (sent.files ?? []).map(checkedFile),
    inlineFile: sent.inlineFile ?? '',
    inlineFilePageRange: range,
  };
}

/** What may be stored of what was sent. A record that no run could rely on ends the request with 400. */
export function checkedInstruction(sent?: Shaped<typeof INSTRUCTION> | null): EditedInstruction {
  demand(sent);
  const instruction = {
    avatar: (sent.avatar ?? []).map(checkedFile),
    title: checkedText(sent.title),
    description: checkedText(sent.description),
    steps: (sent.steps ?? []).map(checkedStep),
    sharedWithUsers: sent.sharedWithUsers ?? [],
    sharedWithTeams: sent.sharedWithTeams ?? [],
    voiceControl: Boolean(sent.voiceControl),
    locales: sent.locales ?? [],
    localesInEdit: sent.localesInEdit ?? [],
    finalized: Boolean(sent.finalized),
  };
  const { avatar, steps, locales, localesInEdit } = instruction;
  const codes = [...locales, ...localesInEdit];
  const ids = steps.flatMap(({ id, multiplechoice }) => [
    id,
    ...(multiplechoice?.answers ?? []).map((answer) => answer.id),
  ]);
  demand(locales.length > 0 && areUnique(codes) && codes.every((code) => LANGUAGE_CODES.includes(code)));
  demand(avatar.length <= 1 && steps.length > 0 && areUnique(ids));
  return instruction;
}
