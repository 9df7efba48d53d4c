import type { MediaFile } from '../../../protocol/files.ts';
import type { EditedInstruction, Instruction, InstructionStep } from '../../../protocol/instructions.ts';
import { withAllCodes } from '../editing/localization.ts';

/** The file that a step shows in its text; none when it has been removed from the step. */
export const embeddedFile = ({
  files,
  inlineFile,
}: Pick<InstructionStep, 'files' | 'inlineFile'>): MediaFile | undefined =>
  files.find(({ id }) => id === inlineFile);

/** A server may leave out what is empty, and older steps know no questions. */
const BLANK_STEP: Omit<InstructionStep, 'id' | 'title' | 'content'> = {
  type: 'Basic',
  confirmation: false,
  multiplechoice: null,
  files: [],
  inlineFile: '',
  inlineFilePageRange: [],
};

/** A stored instruction as the editor takes it: the fields that it may change, with a text for every language. */
export const editableOf = (stored: Instruction<unknown>): EditedInstruction => ({
  avatar: stored.avatar ?? [],
  title: withAllCodes(stored.title),
  description: withAllCodes(stored.description),
  steps: (stored.steps ?? []).map((step) => ({
    ...BLANK_STEP,
    ...step,
    title: withAllCodes(step.title),
    content: withAllCodes(step.content),
  })),
  sharedWithUsers: stored.sharedWithUsers ?? [],
  sharedWithTeams: stored.sharedWithTeams ?? [],
  voiceControl: stored.voiceControl ?? false,
  locales: stored.locales ?? ['en'],
  localesInEdit: stored.localesInEdit ?? [],
  finalized: stored.finalized ?? false,
});
