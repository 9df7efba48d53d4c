import type { WithPlace } from '../../../../protocol/bridge.ts';
import type { MediaFile } from '../../../../protocol/files.ts';
import type { Instruction, InstructionStep, LocalizedText } from '../../../../protocol/instructions.ts';
import type { StepAnswer } from '../../../../protocol/training.ts';
import { isSame } from '../../../../shared/rules/versions.ts';
import type { Outcome } from '../../../app/server/outcome.ts';
import { slice } from '../../../app/store/slice.ts';
import { publishedTexts } from '../../listing/publishedTexts.ts';
import { END, markedSteps, placeOf, wantedPlace, wordingsOf, type Mark, type Reading } from './reading.ts';

export interface RunningStep extends InstructionStep {
  done?: boolean;
  /** Its box is ticked. */
  isTicked?: boolean;
  /** It tells of a change. */
  isNew?: boolean;
}

export interface RunningInstruction extends Instruction<unknown> {
  steps: RunningStep[];
}

export interface Run extends Reading {
  instruction: RunningInstruction | null;
  /** -1 on the start page and on the checklist. */
  currentStep: number;
  finished: boolean;
  answers: StepAnswer[];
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
  at: END,
  marks: {},
  locale: 'en',
  answers: [],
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
    steps: whole.steps.map((step, place) => ({
      ...BLANK_STEP,
      ...step,
      id: step.id || (step._id ?? `${place}`),
      title: published(step.title),
      content: published(step.content),
      multiplechoice: step.multiplechoice && {
        ...step.multiplechoice,
        answers: step.multiplechoice.answers.map((one) => ({ ...one, title: published(one.title) })),
      },
    })),
  };
}

/** Marks a step as it is now. */
function mark(run: Run, step: RunningStep, change?: Partial<Mark>): Run {
  const wording = wordingsOf(step, [run.locale, ...(run.instruction?.locales ?? [])]);
  const made = { wording, isDone: false, isTicked: false, ...change };
  return { ...run, marks: { ...run.marks, [step.id]: made } };
}

/** Shows the step where the person goes on, or the checklist: at the end, and to whoever has given up. */
function show(run: Run): Run {
  if (!run.instruction) return run;
  const { steps } = run.instruction;
  const place = run.finished ? steps.length : placeOf(run, steps);
  const step = steps[place];
  const ofKind = (kind: string) => step?.files.filter(({ fileType }) => fileType === kind) ?? [];
  const shown = step && !(step.id in run.marks) ? mark(run, step) : run;
  return {
    ...shown,
    instruction: { ...run.instruction, steps: markedSteps(shown, steps) },
    currentStep: step ? place : -1,
    finished: !step,
    images: ofKind('image'),
    videos: ofKind('video'),
    pdfs: ofKind('application'),
  };
}

function changeStep(run: Run, move: 1 | -1 | 0): Run {
  if (!run.instruction || ![1, -1, 0].includes(move)) return run;
  const { steps } = run.instruction;
  const shown = steps[run.currentStep];
  if (!shown) return show({ ...run, at: steps[0]?.id ?? END, marks: {}, finished: move === 0 });
  if (move < 0) {
    const before = steps[run.currentStep - 1];
    if (before) return show({ ...leaveOpen(run), at: before.id });
    const start = { ...run, currentStep: -1 };
    const progress = steps.slice(1).some(({ done }) => done) && progressOf(run);
    return progress ? offer(start, progress) : start;
  }
  const done = mark(run, shown, { isDone: true, isTicked: shown.isTicked === true });
  // People who leave halfway, or were led back to a changed step, still want theirs.
  if (move === 0 || wantedPlace(run, steps) !== run.currentStep)
    return show({ ...done, finished: move === 0 });
  const next = steps.find((step, place) => place > run.currentStep && !step.done);
  return show({ ...done, at: next?.id ?? END, finished: !next });
}

/** The step that is shown isn't done. */
function leaveOpen(run: Run): Run {
  const { id = '' } = run.instruction?.steps[run.currentStep] ?? {};
  const shown = run.marks[id];
  return shown ? { ...run, marks: { ...run.marks, [id]: { ...shown, isDone: false } } } : run;
}

function tick(run: Run): Run {
  const step = run.instruction?.steps[run.currentStep];
  if (!run.instruction || !step) return run;
  const isTicked = !step.isTicked;
  // It still tells of its change, so that nothing moves under the finger.
  const steps = run.instruction.steps.with(run.currentStep, { ...step, isTicked });
  return { ...mark(run, step, { isTicked }), instruction: { ...run.instruction, steps } };
}

function loadLesson(run: Run, lesson: Lesson): Run {
  if (lesson.stepIndex < 0 || !('instruction' in lesson)) return { ...run, currentStep: -1 };
  const instruction = wholeInstruction(lesson.instruction.lessonRef);
  const at = instruction.steps[lesson.stepIndex]?.id ?? END;
  const answers = lesson.multipleChoice;
  const anew = { marks: {}, picks: {}, finished: false };
  const loaded: Run = { ...run, ...anew, instruction, at, answers };
  const before = instruction.steps.slice(0, lesson.stepIndex);
  return show(before.reduce((marked, step) => mark(marked, step, { isDone: true }), loaded));
}

/** How far a run is, as devices keep it: without the instruction, which may change until somebody goes on with it. */
export interface RunProgress extends WithPlace, Pick<Run, 'answers' | 'picks' | 'finished' | 'locale'> {
  instruction: string;
  /** The step that the person wants; empty at the end. */
  step: string;
  done: string[];
  /** The steps whose box is ticked. */
  confirmed: string[];
  /** The wordings of each step that they have come to, and nothing for the others. */
  edition: Record<string, string[]>;
  /** The person has left it, or begun anew since: it comes back only when they choose it. */
  isLeft?: boolean;
  /** The tab in which it ran. No other one goes on with it unasked. */
  tab?: string;
  /** The run before, for as long as nothing was done in this one. */
  earlier?: Partial<RunProgress>;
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

function progressOf(run: Run): RunProgress | null {
  const { instruction, currentStep, finished, at, marks, locale, answers, picks } = run;
  if (!instruction || (currentStep < 0 && !finished)) return null;
  const { _id, steps, locales } = instruction;
  const marked = (is: 'isDone' | 'isTicked') => steps.map(({ id }) => id).filter((id) => marks[id]?.[is]);
  const confirmed = marked('isTicked');
  // Each tap comes by here, and texts may hold pictures: what nobody has come to yet isn't read.
  const wordings = (step: InstructionStep) =>
    marks[step.id]?.wording ?? (step.id === at ? wordingsOf(step, [locale, ...locales]) : []);
  return {
    locale,
    finished,
    answers,
    confirmed,
    edition: Object.fromEntries(steps.map((step) => [step.id, wordings(step)])),
    picks,
    instruction: _id,
    step: at === END ? '' : at,
    done: marked('isDone'),
    isOnlyRead: [answers, confirmed, Object.keys(picks)].every(({ length }) => length === 0),
  };
}

export function readingOf(progress: Partial<RunProgress>, steps: InstructionStep[]): Reading {
  const { step, done = [], confirmed = [], edition = {}, locale = '' } = progress;
  // On the checklist, whoever has given up still wants the step that they left open.
  const open = steps.find(({ id }) => id in edition && !done.includes(id));
  const at = step || (open?.id ?? END);
  const marks: Reading['marks'] = {};
  for (const id of [...done, ...confirmed, at])
    marks[id] = { wording: edition[id] ?? [], isDone: done.includes(id), isTicked: confirmed.includes(id) };
  return { at, marks, locale };
}

/** The language in which they have read last, unless the instruction has lost it. */
function lastLocale({ instruction, locale }: Run, { locale: last = locale }: Partial<RunProgress>): string {
  const { locales = [] } = instruction ?? {};
  return locales.length === 0 || locales.includes(last) ? last : locale;
}

function resume(run: Run, progress: Partial<RunProgress>): Run {
  if (!run.instruction) return run;
  const reached = { ...progressOf(run), ...progress };
  const { finished = false, answers = [], picks = {} } = reached;
  const reading = readingOf({ ...reached, locale: lastLocale(run, reached) }, run.instruction.steps);
  const hasGivenUp = finished && reading.at !== END;
  return show({
    ...run,
    ...reading,
    answers,
    picks,
    finished: hasGivenUp,
    unfinished: progress.earlier,
  });
}

function renew(run: Run, newest: Instruction<unknown>): Run {
  if (newest._id !== run.instruction?._id) return run;
  const instruction = wholeInstruction(newest);
  const unmarked = { done: undefined, isTicked: undefined, isNew: undefined };
  const shown = run.instruction.steps.map((step) => ({ ...step, ...unmarked }));
  if (isSame({ ...run.instruction, steps: shown }, instruction)) return run;
  const isStart = run.currentStep < 0 && !run.finished;
  // Whoever has given up halfway stays on the checklist.
  const renewed = { ...run, instruction, finished: run.finished && run.at !== END };
  return isStart ? renewed : show(renewed);
}

/** Something was done in it. */
export function hasBegun(progress: Partial<RunProgress>): boolean {
  const { done = [], confirmed = [], answers = [], picks = {} } = progress;
  const begun = [done, confirmed, answers, Object.keys(picks)];
  return begun.some(({ length }) => length > 0);
}

/** Offers a run in which something was done and something is left, if only a step that was added since. */
function offer(run: Run, progress: Partial<RunProgress>): Run {
  const { step, done = [] } = progress;
  const at = step || run.instruction?.steps.find(({ id }) => !done.includes(id))?.id;
  const unfinished =
    hasBegun(progress) && at ? { ...progress, finished: false, step: at, isLeft: true } : undefined;
  // The start page shows the language in which they would go on.
  return { ...run, unfinished, locale: unfinished ? lastLocale(run, progress) : run.locale };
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
  INSTRUCTION_RUN_STEP_ABANDONED: (run): Run => show({ ...leaveOpen(run), finished: true }),
  INSTRUCTION_RUN_LOCALE_CHANGED: (run, locale: string): Run => ({
    ...run,
    locale,
    unfinished: run.unfinished && { ...run.unfinished, locale },
  }),
  INSTRUCTION_SET_ANSWER: (run, entries: StepAnswer[]): Run => ({
    ...run,
    answers: [...new Set([...run.answers, ...entries])],
  }),
  INSTRUCTION_RUN_CONFIRMED: tick,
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
  /** Ticks the box of the step that is shown, or takes the tick away. */
  confirmStep: () => action('INSTRUCTION_RUN_CONFIRMED'),
  pickAnswers: (pick: StepAnswer) => action('INSTRUCTION_RUN_PICKED', pick),
  resume: (progress: Partial<RunProgress>) => action('INSTRUCTION_RUN_RESUMED', progress),
  /** Offers an earlier run beside a new one. */
  offer: (progress: Partial<RunProgress>) => action('INSTRUCTION_RUN_OFFERED', progress),
  /** The instruction was changed while somebody follows it. */
  renew: (newest: Instruction<unknown>) => action('INSTRUCTION_RUN_RENEWED', newest),
  setState: (lesson: Lesson) => action('INSTRUCTION_RUN_SET_STATE', lesson),
  clearState: () => action('INSTRUCTION_RUN_CLEAR_STATE'),
};
