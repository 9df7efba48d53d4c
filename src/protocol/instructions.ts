import type { FullscreenRequest } from './bridge.ts';
import type { MediaFile } from './files.ts';
import type { TeamRecord } from './user.ts';

/** A text by language code. A code that is missing reads as the empty text. */
export type LocalizedText = Record<string, string>;

export interface Answer {
  id: string;
  title: LocalizedText;
  correct: boolean;
}

export interface MultipleChoice {
  /** Never shown; it is carried along. */
  question: LocalizedText;
  /** At least two; of exactly two, one is correct. For "order" they stand in the right order. */
  answers: Answer[];
  /** How many answers are correct. */
  choices: number;
  multVariant: 'normal' | 'order';
  mustBeCorrect: boolean;
}

export const STEP_TYPES = ['Basic', 'Note', 'Warning'] as const;

export type StepType = (typeof STEP_TYPES)[number];

export interface InstructionStep {
  /** Made by the editor, which addresses steps by it. */
  id: string;
  /** Given by the server with the first save. A run records its answers by it. */
  _id?: string;
  title: LocalizedText;
  type: StepType;
  confirmation: boolean;
  /** HTML. */
  content: LocalizedText;
  multiplechoice: MultipleChoice | null;
  files: MediaFile[];
  /** The file that is shown inside the text. It may be empty, or name a file that has been removed. */
  inlineFile: string;
  /** The first and the last page of an embedded PDF, counted from 1; or empty. */
  inlineFilePageRange: number[];
}

/** What the editor changes and sends. */
export interface EditedInstruction {
  /** The title image, or none. */
  avatar: MediaFile[];
  title: LocalizedText;
  description: LocalizedText;
  steps: InstructionStep[];
  sharedWithUsers: string[];
  sharedWithTeams: string[];
  voiceControl: boolean;
  /** The published languages; never empty. */
  locales: string[];
  /** Languages in preparation, which a run doesn't offer. */
  localesInEdit: string[];
  finalized: boolean;
}

export interface Instruction<Creator = { _id: string; name: string }> extends Omit<
  EditedInstruction,
  'finalized'
> {
  _id: string;
  creator: Creator;
  /** Some servers send milliseconds. */
  date: string | number;
  finalized?: boolean;
  /** `id` is a product's, `sections` are the ids of its sections. */
  productReferences?: { id: string; sections: string[] }[];
}

/** What the checklist of a run says, in the run's language. */
export interface InstructionExportRequest {
  title: string;
  steps: { title: string; done: boolean }[];
  locale: string;
}

/** A course that would lose a lesson with the instruction. */
export interface CourseWithLesson {
  title: LocalizedText;
  isOnlyLesson: boolean;
}

export interface InstructionInTrainings {
  /** Somebody is in a course with it. */
  inProgress: boolean;
  /**
   * The courses with the instruction. A server that names them begins them anew only for changed steps; any other does
   * so for each change but of `sharedWithUsers`.
   */
  courses?: CourseWithLesson[];
}

declare module './contract.ts' {
  interface ToShell {
    'instructions:set-fullscreen': FullscreenRequest;
  }
  interface Rest {
    'GET /api/instructions/': { answer: Instruction[] };
    'GET /api/instructions/:id': { answer: Instruction };
    'POST /api/instructions/': { body: { instruction: EditedInstruction }; answer: unknown };
    /** Acquires the edit lock. Not every server tells the creator who of `sharedWithUsers` is in none of their teams. */
    'POST /api/instructions/:id/edit/': {
      answer: Instruction<string> & { unknownUsers?: TeamRecord['user'] };
    };
    /** Renews it. */
    'POST /api/instructions/:id/edit': { answer: unknown };
    /** Ends it; null stores nothing. */
    'POST /api/instructions/:id': { body: { instruction: EditedInstruction | null }; answer: unknown };
    'POST /api/instructions/checkTrainingProgress/:id': { answer: InstructionInTrainings };
    'DELETE /api/instructions/:id': { answer: unknown };
    'GET /api/instructions/:id/export/zip': { answer: Blob };
    /** The archive is the form's `file`. */
    'POST /api/instructions/import/zip': { body: FormData; answer: Instruction };
    'POST /api/instructions/export/pdf': { body: InstructionExportRequest; answer: Blob };
  }
}
