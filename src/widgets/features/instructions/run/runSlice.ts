import type { WithPlace } from '../../../../protocol/bridge.ts';
import type { MediaFile } from '../../../../protocol/files.ts';
import type { Instruction, InstructionStep, LocalizedText } from '../../../../protocol/instructions.ts';
import type { StepAnswer } from '../../../../protocol/training.ts';
import { isSame } from '../../../../shared/rules/versions.ts';
import type { Outcome } from '../../../app/server/outcome.ts';
import { slice } from '../../../app/store/slice.ts';
import { publishedTexts } from '../../listing/publishedTexts.ts';
import { editionOf, goOnFrom, type Edition, type Reached } from './goOn.ts';

export interface RunningInstruction extends Instruction<unknown> {
  steps: (InstructionStep & { done?: boolean })[];
}

export interface Run {
  instruction: RunningInstruction | null;
  /** -1 on the start page and on the checklist. */
  currentStep: number;
  finished: boolean;
  locale: string;
  answers: StepAnswer[];
  /** The steps whose box is ticked. */
  confirmed: string[];
  /** The edition of the text that is shown. */
  edition: Edition;
  /** The steps that tell of a change. */
  changed: string[];
  /** What is chosen at a question, and not confirmed yet. */
  picks: Record<string, string[]>;
  /** An earlier run that isn't finished. The start page offers to go on with it. */
  unfinished?: Partial<RunProgress>;
  /** The files of the step shown. */
  images: MediaFile[];
  videos: MediaFile[];
  pdfs: MediaFile[];
  requestInstruction?: boolean;
  requestingInstructionExport?: boolean;
  exportInstructionResponse?: Outcome;
}

/** A lesson of a training, where the trainee has left it. */
type Lesson =
  | { instruction: { lessonRef: RunningInstruction }; stepIndex: number; multipleChoice: StepAnswer[] }
  | { stepIndex: -1 };

const initial: Run = {
  instruction: null,
  currentStep: -1,
  finished: false,
  locale: 'en',
  answers: [],
  confirmed: [],
  edition: {},
  changed: [],
  picks: {},
  images: [],
  videos: [],
  pdfs: [],
};

const BLANK = { title: {}, description: {}, avatar: [], locales: [] };
const BLANK_STEP = { title: {}, content: {}, files: [] };

/** A server may leave out what is empty. What is still being written in a language is for nobody who follows it. */
export function wholeInstruction(instruction: RunningInstruction): RunningInstruction {
  const whole = { ...BLANK, ...instruction };
  const published = (texts: LocalizedText) => publishedTexts(texts, whole.locales);
  return {
    ...whole,
    title: published(whole.title),
    description: published(whole.description),
    steps: whole.steps.map((step) => ({
      ...BLANK_STEP,
      ...step,
      title: published(step.title),
      content: published(step.content),
      multiplechoice: step.multiplechoice && {
        ...step.multiplechoice,
        answers: step.multiplechoice.answers.map((one) => ({ ...one, title: published(one.title) })),
      },
    })),
  };
}

function mark(run: Run, isMeant: (index: number) => boolean, done: boolean): Run {
  if (!run.instruction) return run;
  const steps = run.instruction.steps.map((step, index) => (isMeant(index) ? { ...step, done } : step));
  return { ...run, instruction: { ...run.instruction, steps } };
}

const markShown = (run: Run, done: boolean) => mark(run, (index) => index === run.currentStep, done);

function showStep(run: Run, currentStep: number): Run {
  const files = run.instruction?.steps[currentStep]?.files ?? [];
  const ofKind = (kind: string) => files.filter(({ fileType }) => fileType === kind);
  const sorted = { images: ofKind('image'), videos: ofKind('video'), pdfs: ofKind('application') };
  return { ...run, ...sorted, currentStep, finished: false };
}

/** Opens the run at the first step of a text that is shown. */
const openAt = (run: Run, place: number): Run => ({
  ...showStep(run, place),
  edition: editionOf(run.instruction?.steps ?? [], [run.locale, ...(run.instruction?.locales ?? [])]),
});

const showChecklist = (run: Run): Run => ({ ...run, currentStep: -1, finished: true });

function changeStep(run: Run, move: 1 | -1 | 0): Run {
  if (!run.instruction || ![1, -1, 0].includes(move)) return run;
  const { steps } = run.instruction;
  // People who were led back to a changed step have done some of those after it: these are skipped.
  const left = steps.findIndex(({ done }, index) => index > run.currentStep && !done);
  const ahead = run.currentStep < 0 ? 0 : left < 0 ? steps.length : left;
  const target = move > 0 ? ahead : move < 0 ? run.currentStep - 1 : steps.length;
  if (target < 0) {
    // A run that begins anew has no ticked boxes.
    const start = { ...run, currentStep: -1, confirmed: [], changed: [] };
    const progress = steps.slice(1).some(({ done }) => done) && progressOf(run);
    return progress ? offer(start, progress) : start;
  }
  if (target === steps.length) return showChecklist(markShown(run, true));
  if (run.currentStep < 0)
    return openAt(
      mark(run, () => true, false),
      target,
    );
  return showStep(markShown(run, move > 0), target);
}

function loadLesson(run: Run, lesson: Lesson): Run {
  if (lesson.stepIndex < 0 || !('instruction' in lesson)) return { ...run, currentStep: -1 };
  const { instruction, stepIndex, multipleChoice } = lesson;
  const loaded = {
    ...run,
    instruction: wholeInstruction(instruction.lessonRef),
    answers: multipleChoice,
    confirmed: [],
    changed: [],
    picks: {},
  };
  return openAt(
    mark(loaded, (index) => index < stepIndex, true),
    stepIndex,
  );
}

/** How far a run is, without the instruction itself, which may change until somebody goes on with it. */
export interface RunProgress extends WithPlace, Reached, Pick<Run, 'answers' | 'picks'> {
  instruction: string;
  /** The instruction was started anew since: this run comes back only when a person chooses it. */
  isLeft?: boolean;
  /** The tab in which it ran. No other one goes on with it unasked. */
  tab?: string;
}

/** The same progress for as long as the run is the same. */
export function followProgress(read: () => Run): () => RunProgress | null {
  let seen = read();
  let progress = progressOf(seen);
  return () => {
    const now = read();
    if (now !== seen) [seen, progress] = [now, progressOf(now)];
    return progress;
  };
}

function progressOf({ instruction, currentStep, finished, ...run }: Run): RunProgress | null {
  const step = instruction?.steps[currentStep]?.id;
  if (!instruction || (step === undefined && !finished)) return null;
  const { locale, answers, confirmed, edition, changed, picks } = run;
  const done = instruction.steps.filter((step) => step.done).map(({ id }) => id);
  return {
    locale,
    finished,
    answers,
    confirmed,
    edition,
    changed,
    picks,
    instruction: instruction._id,
    step: step ?? '',
    done,
    isOnlyRead: [answers, confirmed, Object.keys(picks)].every(({ length }) => length === 0),
  };
}

function resume(run: Run, progress: Partial<RunProgress>): Run {
  if (!run.instruction) return run;
  const { steps, locales } = run.instruction;
  const reached = { ...progressOf(run), ...progress };
  const { finished = false, answers = [], picks = {}, edition = {}, locale: last = run.locale } = reached;
  const locale = locales.length === 0 || locales.includes(last) ? last : run.locale;
  const { place, done, confirmed, changed } = goOnFrom({ ...reached, locale }, steps);
  if (place < 0 && !finished) return run;
  const told = { answers, confirmed, edition, changed, picks, locale };
  const marked = steps.map((step) => ({ ...step, done: done.includes(step.id) }));
  const instruction = { ...run.instruction, steps: marked };
  const resumed = { ...run, ...told, instruction, unfinished: undefined };
  return place < 0 ? showChecklist(resumed) : openAt(resumed, place);
}

function renew(run: Run, newest: Instruction<unknown>): Run {
  if (newest._id !== run.instruction?._id) return run;
  const instruction = wholeInstruction(newest);
  const shown = run.instruction.steps.map((step) => ({ ...step, done: undefined }));
  if (isSame({ ...run.instruction, steps: shown }, instruction)) return run;
  const progress = progressOf(run);
  return progress ? resume({ ...run, instruction }, progress) : { ...run, instruction };
}

/** A run whose steps are all done is not offered, nor one in which nothing was done yet. */
function offer(run: Run, progress: Partial<RunProgress>): Run {
  const { finished, done = [], confirmed = [], answers = [], picks = {} } = progress;
  const hasBegun = [done, confirmed, answers, Object.keys(picks)].some(({ length }) => length > 0);
  const open = run.instruction?.steps.find(({ id }) => !done.includes(id));
  if (!hasBegun || !open) return { ...run, unfinished: undefined };
  const place = finished && { finished: false, step: open.id };
  return { ...run, unfinished: { ...progress, ...place, isLeft: true } };
}

/** The one instruction that is being run, by itself or as a lesson. */
export const runSlice = slice('instruction.run', initial, {
  REQUEST_INSTRUCTION_RUN: (run): Run => ({ ...run, requestInstruction: true }),
  RESPONSE_INSTRUCTION_RUN: (run, outcome: Outcome<Instruction>): Run => ({
    ...run,
    instruction: 'response' in outcome ? wholeInstruction(outcome.response) : null,
    requestInstruction: false,
  }),
  REQUEST_INSTRUCTION_EXPORT: (run): Run => ({ ...run, requestingInstructionExport: true }),
  RESPONSE_INSTRUCTION_EXPORT: (run, exportInstructionResponse: Outcome): Run => ({
    ...run,
    requestingInstructionExport: false,
    exportInstructionResponse,
  }),
  INSTRUCTION_RUN_STEP_CHANGED: changeStep,
  INSTRUCTION_RUN_STEP_ABANDONED: (run): Run => showChecklist(markShown(run, false)),
  INSTRUCTION_RUN_LOCALE_CHANGED: (run, locale: string): Run => ({
    ...run,
    locale,
    unfinished: run.unfinished && { ...run.unfinished, locale },
  }),
  INSTRUCTION_SET_ANSWER: (run, entries: StepAnswer[]): Run => ({
    ...run,
    answers: [...new Set([...run.answers, ...entries])],
  }),
  INSTRUCTION_RUN_CONFIRMED: (run, step: string): Run => ({
    ...run,
    confirmed: run.confirmed.includes(step)
      ? run.confirmed.filter((id) => id !== step)
      : [...run.confirmed, step],
  }),
  INSTRUCTION_RUN_PICKED: (run, { stepId, answers }: StepAnswer): Run => ({
    ...run,
    picks: { ...run.picks, [stepId]: answers },
  }),
  INSTRUCTION_RUN_RESUMED: resume,
  INSTRUCTION_RUN_OFFERED: offer,
  INSTRUCTION_RUN_RENEWED: renew,
  INSTRUCTION_RUN_SET_STATE: loadLesson,
  INSTRUCTION_RUN_CLEAR_STATE: (): Run => initial,
});

const { action } = runSlice;

export const instructionRunActions = {
  /** Goes to the next step, the previous one, or with 0 to the checklist. */
  changeCurrentStep: (move: 1 | -1 | 0) => action('INSTRUCTION_RUN_STEP_CHANGED', move),
  /** Goes to the checklist, from a step that isn't complete. */
  abandonStep: () => action('INSTRUCTION_RUN_STEP_ABANDONED'),
  changeLocale: (locale: string) => action('INSTRUCTION_RUN_LOCALE_CHANGED', locale),
  setAnswer: (entries: StepAnswer[]) => action('INSTRUCTION_SET_ANSWER', entries),
  /** Ticks the box of a step, or takes the tick away. */
  confirmStep: (step: string) => action('INSTRUCTION_RUN_CONFIRMED', step),
  pickAnswers: (pick: StepAnswer) => action('INSTRUCTION_RUN_PICKED', pick),
  resume: (progress: Partial<RunProgress>) => action('INSTRUCTION_RUN_RESUMED', progress),
  /** Offers an earlier run beside a new one. */
  offer: (progress: Partial<RunProgress>) => action('INSTRUCTION_RUN_OFFERED', progress),
  /** The instruction was changed while somebody follows it. */
  renew: (newest: Instruction<unknown>) => action('INSTRUCTION_RUN_RENEWED', newest),
  setState: (lesson: Lesson) => action('INSTRUCTION_RUN_SET_STATE', lesson),
  clearState: () => action('INSTRUCTION_RUN_CLEAR_STATE'),
};
