import { pause } from '../../../../shared/pause.ts';
import { deliver } from '../../../../shared/requests/deliver.ts';
import { RequestError, statusOf } from '../../../../shared/requests/RequestError.ts';
import { state } from '../../../../shared/state.ts';
import { failureText } from '../../../components/records/faults.ts';
import { askBeforeReload } from '../../../core/askBeforeReload.ts';
import { isAgreed } from '../../../core/overlays/question.ts';
import type { Shell } from '../../../core/shell.ts';
import { calculateDuration, type CallEntry } from '../callEntry.ts';
import { createCallHistory, hasEdits } from '../callHistory.ts';
import type { HistoryScreen } from '../historyScreen.ts';
import { editsOnTop, keepTexts } from '../offerNotes.ts';
import { editsOf, invalidFields, readLock, type Edits, type LockState } from './editRules.ts';
import { questionsIn } from './questions.ts';

const LOCK_REFRESH = 10_000;
const SOLVED_REST = 1000;

/** The reasons of a refusal, by the server's status. After any other failure a further try may go well. */
const REASONS: Record<number, string> = {
  403: 'dialog.callhistory.error.forbidden',
  404: 'general.label.deletedMeanwhile',
};

type Needs = Pick<
  Shell,
  'auth' | 'broadcasts' | 'dialogs' | 'keptWork' | 'line' | 'ofSignIn' | 'platform' | 'texts' | 'toast'
>;

export type Editing = ReturnType<typeof createEditing>;

/** Editing, solving and deleting the record that `screen` shows, under its lock. */
export function createEditing(
  { auth, broadcasts, dialogs, keptWork, line, ofSignIn, platform, texts, toast }: Needs,
  screen: HistoryScreen,
) {
  const callHistory = ofSignIn().own(createCallHistory);
  const questions = questionsIn(texts.t);
  const isBusy = state(false);
  const toggleCompleteDisabled = state(false);
  let signal = AbortSignal.abort();
  /** The record as the form was opened with it. */
  let opened: CallEntry | undefined;
  /** What the form has last tried to save, and the record into which that went. */
  let attempt: { edits: Partial<CallEntry>; stored: CallEntry } | undefined;
  /** Ends with the form. */
  let formLife = new AbortController();
  /** The last save. While the form is open and busy, it is under way. */
  let saving = Promise.resolve();
  /** Ends with "Cancel": a save that still waits for the line is then not wanted any more. */
  let saveLife = new AbortController();
  let lockRefresh: ReturnType<typeof setTimeout> | undefined;
  /** The lock on its way back must not overtake the next one that is taken. */
  let returning = Promise.resolve();

  const ask = (question: Parameters<typeof isAgreed>[1], matter = signal) =>
    isAgreed(dialogs, question, { signal: AbortSignal.any([signal, matter]) });
  const say = (text: string) => void toast.show({ text, type: 'error' });
  const sayWhy = (error: unknown, usual: string) =>
    say((error instanceof RequestError && REASONS[error.status]) || failureText(error, usual));
  const isSelected = (callID: string) => !signal.aborted && screen.get().selectedID === callID;
  const takeLock = (callID: string) => callHistory.setEditData({ isEditing: true }, callID);
  const giveLockBack = (callID: string) => callHistory.setEditData({ isEditing: false }, callID);

  /** For what does no harm a second time: it waits for a lost line, as long as the history is open or `life` lasts. */
  const overNextLine = <Answer>(send: () => Promise<Answer>, life = signal) =>
    deliver(send, { line, signal: life });

  /** Acts as the lock allows. With a `life`, looking at that waits for a lost line. */
  async function byLock(
    callID: string,
    ways: Partial<Record<LockState, (editor: string) => unknown>>,
    life?: AbortSignal,
  ) {
    const look = () => callHistory.getEditData(callID);
    const lock = await (life ? overNextLine(look, life) : look());
    await ways[readLock(lock, auth.getCurrentUser())]?.(lock?.editor ?? '');
  }

  function returnLock(callID: string) {
    const { life } = ofSignIn();
    returning = byLock(
      callID,
      {
        free: () => overNextLine(() => giveLockBack(callID), life),
        gone: () => isSelected(callID) && screen.dropRecord(callID),
      },
      life,
    ).catch(() => {
      if (auth.isLoggedIn()) say('dialog.callhistory.error.lockKept');
    });
  }

  function closeForm() {
    clearTimeout(lockRefresh);
    opened = undefined;
    attempt = undefined;
    formLife.abort();
    if (signal.aborted) screen.change({ editedEntry: undefined });
    else screen.closeForm();
  }

  function cancelEdit() {
    saveLife.abort();
    // A save that is under way gives the lock back itself.
    if (opened && !isBusy.get()) returnLock(opened.callID);
    closeForm();
  }

  function leaveRecord(callID: string) {
    closeForm();
    if (!signal.aborted) screen.dropRecord(callID);
  }

  /** Makes an action on the shown record that runs alone, and says when it fails. */
  const action = (failure: string, run: (callID: string) => Promise<void>) => async () => {
    const callID = screen.get().selectedCall?.callID;
    if (!callID || isBusy.get()) return;
    isBusy.set(true);
    await returning;
    await run(callID).catch((error: unknown) => sayWhy(error, failure));
    isBusy.set(false);
  };

  async function openForm(callID: string) {
    await overNextLine(() => takeLock(callID));
    try {
      const stored = await overNextLine(() => callHistory.readCall(callID));
      if (!isSelected(callID)) return;
      opened = { ...stored, tags: stored.tags ?? [] };
      formLife = new AbortController();
      screen.change({ selectedCall: stored, editedEntry: opened });
    } finally {
      if (!opened) returnLock(callID);
    }
  }

  async function write(
    callID: string,
    change: (stored: CallEntry) => Partial<CallEntry>,
    life?: AbortSignal,
  ) {
    const call = await callHistory.updateCall(callID, change, life);
    if (isSelected(callID)) screen.change({ selectedCall: call });
    if (!signal.aborted) screen.refreshList();
  }

  function currentEdits(): Edits {
    const { editedEntry } = screen.get();
    return opened && editedEntry ? editsOf(opened, editedEntry) : {};
  }

  const isEdited = () => Object.keys(currentEdits()).length > 0;

  /** What was typed stays in the form, to be copied. */
  const gone = () => {
    throw new RequestError(404);
  };

  async function save(callID: string, edits = currentEdits()) {
    clearTimeout(lockRefresh);
    // Somebody else may have changed the record: a member of the running call, or anybody after the lock had run out.
    const before = opened;
    saveLife = new AbortController();
    const life = AbortSignal.any([ofSignIn().life, saveLife.signal]);
    await byLock(
      callID,
      {
        async free() {
          try {
            await overNextLine(() => giveLockBack(callID), life);
            await write(
              callID,
              (now) => {
                if (!before) return edits;
                // A save that failed may have been stored after all: then it is made anew.
                const stored = attempt && hasEdits(now, attempt.edits) ? attempt.stored : now;
                attempt = { edits: editsOnTop(before, edits, stored), stored };
                return attempt.edits;
              },
              life,
            );
            closeForm();
          } catch (error) {
            if (opened) await takeLock(callID);
            else if (!saveLife.signal.aborted) returnLock(callID);
            throw error;
          }
        },
        async held(editor) {
          // When the person has closed the history meanwhile, the question has no answer, and the save has failed.
          if (!(await ask(questions.lockTaken(editor)))) return signal.throwIfAborted();
          closeForm();
          screen.selectCall(callID);
        },
        gone,
      },
      life,
    );
  }

  /** What the form would refuse is left out, and the user is told. */
  async function saveValid(callID: string, edits: Edits, refused: (keyof Edits)[]) {
    for (const field of refused) delete edits[field];
    if (Object.keys(edits).length > 0) await save(callID, edits);
    else returnLock(callID);
    if (refused.length > 0) throw new Error('A field could not be saved as it was.');
  }

  /**
   * The history closes without a question, as at either end of a call: what was typed is saved. If that fails, the texts
   * are offered later.
   */
  function end() {
    const { editedEntry } = screen.get();
    if (!opened || !editedEntry || !isEdited() || !auth.isLoggedIn()) return cancelEdit();
    const [before, { life }] = [opened, ofSignIn()];
    if (!isBusy.get()) {
      saving = saveValid(before.callID, currentEdits(), invalidFields(editedEntry, before, new Date()));
      saving.catch((error: unknown) => sayWhy(error, 'general.label.errorWhileSaving'));
    }
    closeForm();
    saving.catch(() => {
      if (!life.aborted) keepTexts(keptWork, before, editedEntry);
    });
  }

  /** Keeps what was typed on the device, because a person who is signed out can save nothing. */
  function loseSignIn() {
    const { editedEntry } = screen.get();
    if (opened && editedEntry && isEdited()) keepTexts(keptWork, opened, editedEntry);
  }

  async function remove(callID: string) {
    if (!(await ask(questions.delete()))) return;
    try {
      await callHistory.deleteCall(callID);
    } catch (error) {
      const isRunning = statusOf(error) === 409 && !screen.get().selectedCall?.endDate;
      if (!isRunning) throw error;
      return say('dialog.callhistory.error.running');
    }
    leaveRecord(callID);
  }

  const whenFree = (free: (callID: string) => Promise<void>) => (callID: string) =>
    byLock(
      callID,
      {
        free: () => isSelected(callID) && free(callID),
        held: (editor) => ask(questions.lockHeld(editor)),
        gone() {
          say('general.label.deletedMeanwhile');
          leaveRecord(callID);
        },
      },
      signal,
    ).catch((error: unknown) => {
      // Who has closed the history while it waited for the line doesn't want it any more.
      if (error !== signal.reason) throw error;
    });

  function mark(callID: string, completed?: boolean) {
    const { selectedCall } = screen.get();
    if (selectedCall?.callID === callID) screen.change({ selectedCall: { ...selectedCall, completed } });
  }

  return {
    isBusy,
    toggleCompleteDisabled,
    /** When `life` ends, what was typed is saved and the lock goes back. The lock goes back with the page too. */
    start(life: AbortSignal) {
      signal = life;
      life.addEventListener('abort', end);
      broadcasts.on('AUTH:SIGNING_OUT', loseSignIn, { signal });
      askBeforeReload(platform, isEdited, life);
      const leavePage = () => void (opened && giveLockBack(opened.callID).catch(() => {}));
      addEventListener('pagehide', leavePage, { signal });
    },
    startEdit: action('dialog.callhistory.error.lock', whenFree(openForm)),
    saveEdit: action('general.label.errorWhileSaving', (callID) =>
      (saving = save(callID)).catch((error: unknown) => {
        if (!saveLife.signal.aborted) throw error;
        returnLock(callID);
      }),
    ),
    deleteCall: action('general.label.errorDuringDeletion', whenFree(remove)),
    cancelEdit,
    edit(edits: Edits) {
      const { editedEntry: before } = screen.get();
      // What is changed during a save would vanish with its success.
      if (!before || isBusy.get()) return;
      const edited = { ...before, ...edits };
      const { callID } = edited;
      const duration = calculateDuration(edited, texts.t);
      screen.change({ editedEntry: { ...before, ...edits, duration } });
      clearTimeout(lockRefresh);
      // If the lock was lost, the person reads so when they save.
      const refresh = () => callHistory.setEditData({ isNewEditDate: true }, callID).catch(() => {});
      lockRefresh = setTimeout(refresh, LOCK_REFRESH);
    },
    /** Shows another record. While the form is open, the user is asked first. */
    async selectCall(callID: string) {
      if (opened && (isBusy.get() || !(await ask(questions.leave())))) return;
      cancelEdit();
      screen.selectCall(callID);
    },
    /** False when the user wants to keep what they typed. It may be saved before they answer. */
    async mayClose() {
      const { signal: form } = formLife;
      if (isEdited() && !(await ask(questions.leave(), form)) && !form.aborted) return false;
      cancelEdit();
      return true;
    },
    async toggleCompleted() {
      const { selectedCall } = screen.get();
      if (!selectedCall || toggleCompleteDisabled.get()) return;
      const { callID, completed: before } = selectedCall;
      const completed = before !== true;
      toggleCompleteDisabled.set(true);
      mark(callID, completed);
      const writing = write(callID, () => ({ completed })).catch((error: unknown) => {
        mark(callID, before);
        sayWhy(error, 'general.label.errorWhileSaving');
      });
      await Promise.all([writing, pause(SOLVED_REST)]);
      toggleCompleteDisabled.set(false);
    },
  };
}
