import type { ContactRecord } from '../../../../protocol/contacts.ts';
import type { MediaFile } from '../../../../protocol/files.ts';
import type {
  EditedInstruction,
  InstructionStep,
  MultipleChoice,
} from '../../../../protocol/instructions.ts';
import type { TeamRecord } from '../../../../protocol/user.ts';
import { afterDrop, type Drop } from '../../../../ui/inputs/drop.ts';
import { slice } from '../../../app/store/slice.ts';
import { localize, publishedOr, type LocalizationChange } from '../../editing/localization.ts';
import type { ContactsOutcome, Opening, ProgressCheck } from '../../editing/recordEditor.ts';
import { toggleSharing, type SharingChange } from '../../editing/sharing.ts';
import { isUntouched, newInstruction, tidied, withoutLanguage } from './editorRules.ts';
import {
  embedding,
  marked,
  newAnswer,
  newBlock,
  newStep,
  withAnswers,
  withoutAnswer,
  type FileUpdate,
} from './stepRules.ts';

export interface Editor {
  teams: TeamRecord[];
  contacts: ContactRecord[];
  /** The language whose texts the inputs show and change. */
  currentLocale: string;
  instruction: EditedInstruction;
  /** The instruction as it was loaded. It is there while its lock is held. */
  originalInstruction?: EditedInstruction;
  creator?: string;
  /** It is shared with them, though they are in none of the creator's teams. */
  unknownUsers?: TeamRecord['user'];
  requestingIsUserInProcess?: boolean;
  responseIsInProgress?: ProgressCheck;
  requestingContacts?: boolean;
  /** Why the contacts did not come. */
  error?: unknown;
}

/** A new instruction gets its real language when the editor opens. */
const instructionEditorInitialState: Editor = {
  teams: [],
  contacts: [],
  currentLocale: 'en',
  instruction: newInstruction('en'),
};

type StepFields<Field extends keyof InstructionStep> = Pick<InstructionStep, 'id' | Field>;
type OfFile = { stepID: string; fileID: string };
type OfAnswer = { stepID: string; answerID: string };

const withRecord = (state: Editor, fields: Partial<EditedInstruction>): Editor => ({
  ...state,
  instruction: { ...state.instruction, ...fields },
});

function withSteps(state: Editor, steps: InstructionStep[]): Editor {
  const before = state.instruction.steps;
  const isSame = steps.length === before.length && steps.every((step, index) => step === before[index]);
  return isSame ? state : withRecord(state, { steps });
}

/** `change` returns the step's new fields, or nothing when it stays. */
const withStep = (
  state: Editor,
  id: string,
  change: (step: InstructionStep) => Partial<InstructionStep> | false,
) =>
  withSteps(
    state,
    state.instruction.steps.map((step) => {
      const fields = step.id === id && change(step);
      return fields ? { ...step, ...fields } : step;
    }),
  );

const withBlock = (state: Editor, id: string, change: (block: MultipleChoice) => MultipleChoice | false) =>
  withStep(state, id, ({ multiplechoice: block }) => {
    const multiplechoice = block && change(block);
    return multiplechoice ? { multiplechoice } : false;
  });

type Answers = MultipleChoice['answers'];

const withAnswer = (state: Editor, { stepID, answerID }: OfAnswer, change: (answers: Answers) => Answers) =>
  withBlock(
    state,
    stepID,
    (block) => block.answers.some(({ id }) => id === answerID) && withAnswers(block, change(block.answers)),
  );

const written = (field: 'title' | 'description') => (state: Editor, text: string) =>
  withRecord(state, { [field]: { ...state.instruction[field], [state.currentLocale]: text } });

export const editorSlice = slice('instruction.editor', instructionEditorInitialState, {
  INSTRUCTION_EDITOR_MOUNTED(state, given: Opening): Editor {
    const { teams, locale = state.currentLocale, mode } = given;
    // An instruction that is restored keeps its languages.
    const isNew = mode === 'create' && isUntouched(state.instruction);
    const instruction = isNew ? newInstruction(locale) : state.instruction;
    return { ...state, teams, instruction, currentLocale: publishedOr(instruction, locale) };
  },
  INSTRUCTION_BASE_CHANGED: (
    state,
    { instruction, ...loaded }: { instruction: EditedInstruction } & Pick<Editor, 'creator' | 'unknownUsers'>,
  ) => ({ ...withRecord(state, instruction), originalInstruction: instruction, ...loaded }),
  /** Somebody goes on with what they have begun; `originalInstruction` is what the server has of it by now. */
  INSTRUCTION_RESTORED: (state, restored: Pick<Editor, 'instruction' | 'originalInstruction'>): Editor => ({
    ...state,
    ...restored,
  }),
  INSTRUCTION_STATE_CLEARED: () => instructionEditorInitialState,

  INSTRUCTION_LOCALIZATION_CHANGED(state, change: LocalizationChange): Editor {
    const { lists, deleted, currentLocale } = localize(state.instruction, state.currentLocale, change);
    const record = deleted ? withoutLanguage(state.instruction, deleted) : state.instruction;
    return { ...state, currentLocale, instruction: { ...record, ...lists } };
  },
  INSTRUCTION_AVATAR_CHANGED: (state, image?: { file: MediaFile }) =>
    withRecord(state, { avatar: image ? [image.file] : [] }),
  INSTRUCTION_TITLE_CHANGED: written('title'),
  INSTRUCTION_DESCRIPTION_CHANGED: written('description'),
  INSTRUCTION_SHARED_WITH_CHANGED: (state, change: SharingChange) =>
    withRecord(state, toggleSharing(state.instruction, change)),
  INSTRUCTION_VOICE_CONTROL_CHANGED: (state, voiceControl: boolean) => withRecord(state, { voiceControl }),
  INSTRUCTION_FINALIZED_CHANGED: (state, finalized: boolean) => withRecord(state, { finalized }),

  INSTRUCTION_STEP_ADDED: (state, index: number) =>
    withSteps(state, state.instruction.steps.toSpliced(index, 0, newStep())),
  INSTRUCTION_STEP_DELETED: (state, id: string) =>
    withSteps(
      state,
      state.instruction.steps.filter((step) => step.id !== id),
    ),
  INSTRUCTION_STEP_DRAGGED: (state, drop: Drop) => withSteps(state, afterDrop(state.instruction.steps, drop)),
  STEP_TITLE_CHANGED: (state, { id, title }: { id: string; title: string }) =>
    withStep(state, id, (step) => ({ title: { ...step.title, [state.currentLocale]: title } })),
  STEP_TYPE_CHANGED: (state, { id, type }: StepFields<'type'>) => withStep(state, id, () => ({ type })),
  STEP_CONFIRM_CHANGED: (state, { id, confirmation }: StepFields<'confirmation'>) =>
    withStep(state, id, () => ({ confirmation })),
  STEP_DESCRIPTION_CHANGED: (
    state,
    { id, locale, content }: { id: string; locale: string; content: string },
  ) => withStep(state, id, (step) => ({ content: { ...step.content, [locale]: content } })),
  STEP_FILE_ADDED: (state, { stepID, file }: { stepID: string; file: MediaFile }) =>
    withStep(state, stepID, ({ files }) => ({ files: [...files, file] })),
  STEP_FILE_REMOVED: (state, { stepID, fileID }: OfFile) =>
    withStep(state, stepID, ({ files }) => ({ files: files.filter(({ id }) => id !== fileID) })),
  STEP_FILE_UPDATED: (state, { stepID, fileID, data }: OfFile & { data: FileUpdate }) =>
    withStep(
      state,
      stepID,
      (step) => step.files.some(({ id }) => id === fileID) && embedding(step, fileID, data),
    ),

  INSTRUCTION_ADD_MULTIPLECHOICE: (state, id: string) =>
    withStep(state, id, () => ({ multiplechoice: newBlock() })),
  INSTRUCTION_RESET_MULTIPLECHOICE: (state, id: string) =>
    withStep(state, id, () => ({ multiplechoice: null })),
  INSTRUCTION_MULTIPLE_CHOICE_MUST_BE_CORRECT: (state, id: string) =>
    withBlock(state, id, (block) => ({ ...block, mustBeCorrect: !block.mustBeCorrect })),
  CHANGE_ORDER: (
    state,
    { multVariant, step }: Pick<MultipleChoice, 'multVariant'> & { step: { id: string } },
  ) => withBlock(state, step.id, (block) => ({ ...block, multVariant })),
  ADD_MULTIPLE_CHOICE: (state, { stepID }: { stepID: string }) =>
    withBlock(state, stepID, (block) => withAnswers(block, [...block.answers, newAnswer()])),
  CHANGE_MULTIPLE_CHOICE_TEXT: (state, change: OfAnswer & { title: string }) =>
    withAnswer(state, change, (answers) =>
      answers.map((answer) =>
        answer.id === change.answerID
          ? { ...answer, title: { ...answer.title, [state.currentLocale]: change.title } }
          : answer,
      ),
    ),
  CHANGE_MULTIPLE_CHOICE_CORRECT: (state, change: OfAnswer & { correct: boolean }) =>
    withAnswer(state, change, (answers) => marked(answers, change.answerID, change.correct)),
  DELETE_MULTIPLE_CHOICE_TEXTFIELD: (state, which: OfAnswer) =>
    withAnswer(state, which, (answers) => withoutAnswer(answers, which.answerID)),
  MULTIPLE_CHOICE_DRAGGED: (state, { result, step }: { result: Drop; step: { id: string } }) =>
    withBlock(state, step.id, (block) => ({ ...block, answers: afterDrop(block.answers, result) })),

  REQUEST_SUBMIT_INSTRUCTION: (state) =>
    withRecord(state, tidied(state.instruction, state.originalInstruction?.steps)),
  REQUEST_IN_PROGRESS: (state) => ({ ...state, requestingIsUserInProcess: true }),
  RESPONSE_IN_PROGRESS: (state, outcome: ProgressCheck) => ({
    ...state,
    requestingIsUserInProcess: false,
    responseIsInProgress: outcome,
  }),
  REQUEST_CONTACTS: (state) => ({ ...state, requestingContacts: true }),
  RESPONSE_CONTACTS: (state, outcome: ContactsOutcome) => ({
    ...state,
    ...outcome,
    requestingContacts: false,
  }),
});
