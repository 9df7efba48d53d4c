import type {
  Answer,
  InstructionStep,
  LocalizedText,
  MultipleChoice,
} from '../../../../protocol/instructions.ts';
import { uuid } from '../../../../shared/uuid.ts';
import { emptyText, isWritten } from '../../editing/localization.ts';

/** What the rich-text editor holds when nothing is written. */
const EMPTY_PARAGRAPH = '<p><br></p>';

export const withoutEmptyParagraphs = (content: LocalizedText): LocalizedText =>
  Object.fromEntries(
    Object.entries(content).map(([code, html]) => [code, html === EMPTY_PARAGRAPH ? '' : html]),
  );

export const newStep = (): InstructionStep => ({
  id: uuid(),
  title: emptyText(),
  type: 'Basic',
  confirmation: false,
  content: emptyText(),
  multiplechoice: null,
  files: [],
  inlineFile: '',
  inlineFilePageRange: [],
});

export const newAnswer = (correct = false): Answer => ({ id: uuid(), title: emptyText(), correct });

export const newBlock = (): MultipleChoice => ({
  question: emptyText(),
  answers: [newAnswer(), newAnswer(true)],
  choices: 1,
  multVariant: 'normal',
  mustBeCorrect: false,
});

/** Whether neither the question nor an answer has a text in any language. */
export const isBlank = ({ question, answers }: MultipleChoice): boolean =>
  !isWritten(question) && !answers.some(({ title }) => isWritten(title));

/** Whether somebody would lose something with the step. */
export const holdsSomething = ({ title, content, files, multiplechoice }: InstructionStep): boolean =>
  isWritten(title) ||
  isWritten(withoutEmptyParagraphs(content)) ||
  files.length > 0 ||
  (multiplechoice !== null && !isBlank(multiplechoice));

export const withAnswers = (block: MultipleChoice, answers: Answer[]): MultipleChoice => ({
  ...block,
  answers,
  choices: answers.filter(({ correct }) => correct).length,
});

export const areAlike = (answers: Answer[]): boolean =>
  new Set(answers.map(({ correct }) => correct)).size === 1;

/** Marks an answer as right or wrong. When there are two, the other one becomes the opposite. */
export const marked = (answers: Answer[], answerID: string, correct: boolean): Answer[] =>
  answers.map((answer) => {
    if (answer.id === answerID) return { ...answer, correct };
    return answers.length === 2 ? { ...answer, correct: !correct } : answer;
  });

export function withoutAnswer(answers: Answer[], answerID: string): Answer[] {
  const left = answers.filter(({ id }) => id !== answerID);
  return left.length === 2 && areAlike(left)
    ? left.map((answer, index) => ({ ...answer, correct: index === 0 }))
    : left;
}

/** What the options of a file report. `inlineFile` toggles, whatever its value. */
export interface FileUpdate {
  inlineFile?: unknown;
  inlineFilePageRange?: number[];
}

export function embedding(step: InstructionStep, fileID: string, data: FileUpdate) {
  const toggled = step.inlineFile === fileID ? '' : fileID;
  const inlineFile = 'inlineFile' in data ? toggled : step.inlineFile;
  const range = 'inlineFilePageRange' in data ? data.inlineFilePageRange : step.inlineFilePageRange;
  const isStillEmbedded = inlineFile !== '' && inlineFile === step.inlineFile;
  return { inlineFile, inlineFilePageRange: isStillEmbedded && range?.length === 2 ? range : [] };
}
