import type { Conflict } from '../../../shared/rules/conflicts.ts';
import { state } from '../../../shared/state.ts';
import type { RunningUploads } from '../../../ui/files/runningUploads.ts';
import type { TextKey } from '../../app/translations.ts';

export type EditorMode = 'create' | 'edit';

/** True when the server has it; else a note on why not, or false for a refusal without one. */
export type SaveOutcome = boolean | TextKey | 'deleted';

/** What the editor of one kind of record does when the flow asks. */
export interface EditorSteps {
  /** The note on what keeps the record from being saved. */
  fault(): TextKey | undefined;
  /** Whether the save changes more than the record itself. */
  concernsOthers?(): boolean;
  /** The fields that somebody else has changed too. Before a save, `choose` says in which the stored version stays. */
  conflicts?(): Conflict[];
  choose?(theirs: Conflict[]): void;
  /** Takes over what others have saved, before anything is sent. Returns what ends the save. */
  compare?(): Promise<SaveOutcome | undefined>;
  /** Whether somebody may have to start again after the save. */
  resetsProgress?(): Promise<boolean>;
  /** `isReset`: the author agreed that trainees start again. */
  save(isReset: boolean): Promise<SaveOutcome>;
  /** False while changes would be lost. With "giveUp" nothing is left of the visit, also of its uploads. */
  tryCancel(): boolean | 'giveUp';
  /** Drops the changes. */
  tryCleanup(): void;
  /** What the person has to know before they go on. */
  news?(): EditorDialog | null;
  startOver?(): void;
  leave(): void;
  /** Tells of a save that the server has refused, where no dialog does. */
  failed?(): void;
  /** What follows a save, where that is not leaving. */
  afterSave?(): void;
}

export type EditorQuestion =
  | 'restored'
  | 'deleted'
  | 'conflicts'
  | 'concernsOthers'
  | 'inProgress'
  | 'unsaved';

export type EditorDialog = { note: TextKey } | { question: EditorQuestion } | { hasFailed: true };

/** What Create, Update and Cancel lead to, for any kind of record. */
export function createEditorFlow(steps: EditorSteps, uploads: Pick<RunningUploads, 'haveArrived' | 'stop'>) {
  const dialog = state<EditorDialog | null>(null);
  /** A save that still waits for uploads or the progress check can be called off; one that is sent cannot. */
  const saving = state<{ isSent: boolean } | null>(null);

  const isContested = () => (steps.conflicts?.() ?? []).length > 0;

  function end(outcome: SaveOutcome) {
    saving.set(null);
    if (outcome === true) (steps.afterSave ?? steps.leave)();
    else if (outcome === 'deleted') dialog.set({ question: 'deleted' });
    else if (isContested()) dialog.set({ question: 'conflicts' });
    else if (!outcome && steps.failed) steps.failed();
    else dialog.set(outcome ? { note: outcome } : { hasFailed: true });
  }

  async function send(isReset = false) {
    const attempt = { isSent: true };
    saving.set(attempt);
    const outcome = await steps.save(isReset);
    if (saving.get() === attempt) end(outcome);
  }

  async function check() {
    if (isContested()) return dialog.set({ question: 'conflicts' });
    const wasAsked = steps.concernsOthers?.();
    const attempt = { isSent: false };
    saving.set(attempt);
    const haveArrived = await uploads.haveArrived();
    const obstacle = haveArrived && saving.get() === attempt ? await steps.compare?.() : undefined;
    if (saving.get() !== attempt) return;
    if (obstacle !== undefined || isContested()) return end(obstacle ?? false);
    const mustAsk = haveArrived && (await steps.resetsProgress?.());
    if (saving.get() !== attempt) return;
    // What others have changed may have left it incomplete, and people go on with the form until it is sent.
    const note = steps.fault();
    if (note) return end(note);
    if (haveArrived && !wasAsked && steps.concernsOthers?.()) {
      saving.set(null);
      return dialog.set({ question: 'concernsOthers' });
    }
    if (haveArrived && !mustAsk) return send();
    saving.set(null);
    // An upload that failed has told so itself.
    if (mustAsk) dialog.set({ question: 'inProgress' });
  }

  function giveUp() {
    dialog.set(null);
    uploads.stop();
    steps.tryCleanup();
    steps.leave();
  }

  const agreed: Record<EditorQuestion, () => void> = {
    restored: () => steps.startOver?.(),
    // What was written becomes a new one.
    deleted: () => void send(),
    conflicts: () => void check(),
    concernsOthers: () => void check(),
    inProgress: () => void send(true),
    unsaved: giveUp,
  };

  return {
    dialog,
    saving,
    giveUp,
    /** Returns the end of the visit, after which no late answer leads to another page. */
    begin() {
      dialog.set(steps.news?.() ?? null);
      return () => saving.set(null);
    },
    async submit(): Promise<void> {
      if (saving.get()) return;
      const note = steps.fault();
      if (note) return dialog.set({ note });
      if (steps.concernsOthers?.()) return dialog.set({ question: 'concernsOthers' });
      return check();
    },
    cancel(): void {
      if (saving.get()?.isSent) return;
      saving.set(null);
      const outcome = steps.tryCancel();
      if (outcome === 'giveUp') giveUp();
      else if (outcome) steps.leave();
      else dialog.set({ question: 'unsaved' });
    },
    /** Closes the dialog. */
    answer(isAgreed = false): void {
      const shown = dialog.get();
      dialog.set(null);
      if (isAgreed && shown && 'question' in shown) agreed[shown.question]();
    },
  };
}
