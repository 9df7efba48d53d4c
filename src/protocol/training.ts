import type { FullscreenRequest } from './bridge.ts';
import type { MediaFile } from './files.ts';
import type { Instruction, LocalizedText } from './instructions.ts';

/** It counts only while it is active. */
export interface PassRate {
  active: boolean;
  /** A share from 0 to 100. */
  percent: number;
}

/** `lessonRef` is an instruction's id or, in a course that is run, the whole instruction; null when it is gone. */
export interface Lesson<Ref = string | null> {
  lessonRef: Ref;
  passInPercent: PassRate;
}

/** A person as courses and protocols name them. */
export interface Trainee {
  _id: string;
  name: string;
  email: string;
}

/** What the editor changes and sends. */
export interface EditedCourse {
  /** The title image, or none. */
  avatar: MediaFile[];
  title: LocalizedText;
  description: LocalizedText;
  /** Ids of the courses that must be finished before. */
  dependencies: string[];
  /**
   * The course is optional for courses that build on it: people who are assigned to those aren't assigned to this one
   * by that.
   */
  optionalDependency: boolean;
  lessons: Lesson[];
  sharedWithUsers: string[];
  sharedWithTeams: string[];
  /** The published languages; never empty. */
  locales: string[];
  localesInEdit: string[];
  passInPercent: PassRate;
  tags: string[];
  /** Assigned people who are in none of the editor's teams. */
  unknownUsers: Trainee[];
  finalized: boolean;
}

/** `note`: the trainer knows that this puts the assigned people back to the start. */
export type SentCourse = EditedCourse & { note: boolean };

/** A server may leave out what is empty, and the creator when the account is gone. */
export interface Course<Ref = string | null, Creator = { _id: string; name: string }> extends Omit<
  EditedCourse,
  'lessons' | 'finalized'
> {
  _id: string;
  creator?: Creator;
  date: string;
  lessons: Lesson<Ref>[];
  finalized?: boolean;
}

/** A course as it is read to be run. */
export type RunnableCourse = Course<Instruction<unknown> | null>;

export interface StepAnswer {
  /** The step's `_id`. */
  stepId: string;
  /** The chosen answers as they were picked, or all of them as they were arranged. */
  answers: string[];
}

/** What somebody answered in one lesson. */
export interface LessonAnswers {
  instructionId: string;
  answers: StepAnswer[];
}

export type ProgressState = 'In progress' | 'Finished' | 'Failed';

export interface ProgressData {
  /** The lesson's instruction; null when every lesson is done. */
  currentInstruction: string | null;
  /** -1 outside a lesson. */
  currentStep: number;
  /** Some servers send the entry of the one lesson that was posted. */
  currentMultipleChoice: LessonAnswers[] | LessonAnswers;
  /** The score of a finished run, and of a failed one. */
  progressInPercent?: number;
  failedProgressInPercent?: number;
}

/** One person's way through one course. A trainer's list holds other people's too. */
export interface TrainingProgress {
  _id?: string;
  trainingRef: string;
  userRef: Trainee;
  progressState: ProgressState;
  progressDate: string;
  progressData: ProgressData;
  /** The course was changed, and must be started again. */
  progressReset?: boolean;
  /** Present when a result document is stored. */
  resultPdf?: unknown;
}

export interface SentProgress {
  /** The lesson that runs, or after its end the next one; null after the last. */
  currentInstruction: string | null;
  currentStep: number;
  currentMultipleChoice: LessonAnswers;
}

export interface ProgressAnswer {
  trainingProgress: TrainingProgress;
  /** Present once the course is finished. */
  training?: RunnableCourse;
  lessonFailed?: boolean;
  trainingFailed?: boolean;
}

export interface CourseList {
  courses: Course[];
  optionalDependencies: string[];
}

/** `training` is absent until the person starts the course. */
export interface ProtocolUser {
  id: string;
  name: string;
  email: string;
  training?: { progressDate: string; progressState: ProgressState };
}

export interface UserTraining {
  _id: string;
  /** Null when the course is gone. */
  trainingRef: Course<string | null, string> | null;
  trainingTitle: LocalizedText;
  progressDate: string;
  progressState: ProgressState;
}

export type ExportCell = string | number;

export interface PdfProtocol {
  format: 'PDF';
  title: string;
  additionalInfo: { key: string; value: string; showKey: boolean }[];
  header: { id: string; label: string }[];
  rows: ExportCell[][];
  fileName: string;
}

export interface CsvProtocol {
  format: 'CSV';
  title: string;
  /** The rows of the table: each leads from a column's label to its cell. */
  data: Record<string, ExportCell>[];
  fileName: string;
}

declare module './contract.ts' {
  interface ToShell {
    'training:set-fullscreen': FullscreenRequest;
  }
  interface Rest {
    'GET /api/training/': { answer: CourseList };
    'POST /api/training/': { body: { course: SentCourse }; answer: unknown };
    'GET /api/training/:id': { answer: RunnableCourse };
    /** Ends the edit lock; null stores nothing. */
    'POST /api/training/:id': { body: { course: SentCourse | null }; answer: unknown };
    'DELETE /api/training/:id': { answer: unknown };
    /** Acquires the edit lock. */
    'POST /api/training/:id/edit/': { answer: Course<string | null, unknown> };
    /** Renews it. */
    'POST /api/training/:id/edit': { answer: unknown };
    'POST /api/training/checkTrainingProgress/:id': { answer: { inProgress: boolean } };
    /** Without a body it begins the course. */
    'POST /api/training/progress/:id': { body?: { progress: SentProgress }; answer: ProgressAnswer };
    'POST /api/training/deleteProgress/:id': { answer: unknown };
    'GET /api/training/me/progress': { answer: TrainingProgress[] };
    'GET /api/training/courseProtocol/:id': { answer: ProtocolUser[] };
    'GET /api/training/userTrainings/:id': { answer: UserTraining[] };
    /** The caller's own result. */
    'GET /api/training/pdf/:id': { answer: Blob };
    'POST /api/training/export/protocol/PDF': { body: PdfProtocol; answer: Blob };
    'POST /api/training/export/protocol/CSV': { body: CsvProtocol; answer: Blob };
    /** The instructions that a trainer may make lessons of. */
    'GET /api/instructions/lessons': { answer: Instruction[] };
  }
}
