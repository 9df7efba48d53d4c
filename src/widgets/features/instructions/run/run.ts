import type { InstructionExportRequest, LocalizedText } from '../../../../protocol/instructions.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { uuid } from '../../../../shared/uuid.ts';
import { HAND_OVER, historyStateService } from '../../../app/addresses/historyStateService.ts';
import type { Outcome } from '../../../app/server/outcome.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { fileNameOf } from '../requests.ts';
import { saveAnswer } from '../saveAnswer.ts';
import { END } from './reading.ts';
import {
  followProgress,
  hasBegun,
  instructionRunActions,
  runSlice,
  type RunningInstruction,
  type RunProgress,
} from './runSlice.ts';

const { action } = runSlice;
const { changeLocale, clearState, offer, resume } = instructionRunActions;

const TAB = 'instruction-runs';
/** Where the run was opened. */
const ORIGIN = 'run-origin';

const keptName = (instructionID: string) => `run ${instructionID}`;

/** The same until the tab is closed. */
function nameOfTab(): string {
  const name = sessionStorage.getItem(TAB) ?? uuid();
  sessionStorage.setItem(TAB, name);
  return name;
}

/** What the screen that opened the run has left for it. It can be taken once, and is kept for a page that comes back. */
export function takeHistoryState(
  { keptWork }: Pick<Widgets, 'keptWork'>,
  query: URLSearchParams,
): Record<string, unknown> {
  if (query.get('state') !== HAND_OVER) return {};
  try {
    const left = historyStateService.get();
    if (!left) return keptWork.find(ORIGIN) ?? {};
    const origin = { ...fieldsOf(left), isOnlyRead: true };
    keptWork.keep(ORIGIN, origin);
    return origin;
  } catch {
    return {};
  }
}

/** Fetches the instruction of a run, exports its checklist, and leads back to where it was opened. */
export function createRun(widgets: Widgets) {
  const { restClient, translationService, router, keptWork } = widgets;
  const { dispatch, getState } = widgets.widgetsStore;

  /**
   * Goes on after an interruption. People who start the instruction begin anew, and find beside it what they have left.
   */
  function takeUp(instructionID: string, isStarted: boolean, signal: AbortSignal) {
    const name = keptName(instructionID);
    const run = () => runSlice.of(getState());
    const progress = followProgress(run);
    const tab = nameOfTab();
    const read = () => {
      const now = progress();
      const { unfinished } = run();
      if (!now) return unfinished ?? null;
      // Who has pressed "Start" in place of "Continue" may leave at once, and still goes on.
      const earlier = hasBegun(now) ? undefined : unfinished;
      const { isOnlyRead, finished } = earlier ?? now;
      // Before a sign-out nobody is warned of a run on its checklist, which "Finalize" would end without a question.
      return { ...now, tab, isOnlyRead: isOnlyRead || finished, earlier };
    };
    // Leaving clears the slice; the run stays kept.
    let last = read();
    const work = () => (last = run().instruction ? read() : last);
    keptWork.follow(name, work, { signal });
    const left = keptWork.find<RunProgress>(name);
    if (!left) return;
    const isInterrupted = !isStarted && !left.isLeft && (left.tab ?? tab) === tab;
    dispatch(isInterrupted ? resume(left) : offer(left.earlier ?? left));
    if (!read()) keptWork.drop(name);
  }

  return {
    /** Loads an instruction, and drops all of an earlier run. Resolves with the error if that fails. */
    async requestInstruction(instructionID: string, signal: AbortSignal): Promise<unknown> {
      dispatch(clearState());
      dispatch(changeLocale(translationService.getLanguage()));
      dispatch(action('REQUEST_INSTRUCTION_RUN'));
      const isStarted = router.isChosen();
      try {
        const response = await restClient.call('GET /api/instructions/:id', { id: instructionID, signal });
        if (signal.aborted) return undefined;
        if (!Array.isArray(response.steps)) throw new Error('The answer is no instruction.');
        const locale = translationService.getInstructionLocale({ locales: response.locales ?? [] });
        if (locale) dispatch(changeLocale(locale));
        dispatch(action('RESPONSE_INSTRUCTION_RUN', { response }));
        takeUp(instructionID, isStarted, signal);
      } catch (error) {
        if (signal.aborted) return undefined;
        console.error(error);
        dispatch(action('RESPONSE_INSTRUCTION_RUN', { error }));
        return error;
      }
      return undefined;
    },

    /** The checklist as a PDF. */
    async requestInstructionExport({ title, steps }: RunningInstruction, locale: string): Promise<Outcome> {
      const wordsOf = (texts: LocalizedText) => translationService.getWritten(texts, locale).text;
      const body: InstructionExportRequest = {
        title: wordsOf(title),
        steps: steps.map((step) => ({ title: wordsOf(step.title), done: step.done === true })),
        locale,
      };
      dispatch(action('REQUEST_INSTRUCTION_EXPORT'));
      const answer = restClient.call('POST /api/instructions/export/pdf', { body, responseType: 'blob' });
      const outcome = await saveAnswer(widgets, answer, fileNameOf(body.title, 'pdf'));
      dispatch(action('RESPONSE_INSTRUCTION_EXPORT', outcome));
      return outcome;
    },

    leave({ from, catalogState = null, address = '/products' }: Record<string, unknown>): void {
      const { at, instruction } = runSlice.of(getState());
      dispatch(clearState());
      keptWork.drop(ORIGIN);
      const name = keptName(instruction?._id ?? '');
      const begun = keptWork.find<RunProgress>(name);
      if (at === END && instruction?.steps.every(({ done }) => done)) keptWork.drop(name);
      // Back leads to the start page, and not to the checklist, from which nobody can go on.
      else if (begun) keptWork.keep(name, { ...begun, isLeft: true });
      if (from !== 'products') return router.go('/instructions');
      historyStateService.store({ from: 'instructions', catalogState });
      router.go(`${String(address)}?state=${HAND_OVER}`);
    },
  };
}
