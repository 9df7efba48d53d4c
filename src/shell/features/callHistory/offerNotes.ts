import { CALL_TEXT_LIMITS } from '../../../protocol/callRecords.ts';
import type { UnsavedNotes, WrittenNotes } from '../../../protocol/conference.ts';
import { areSameNotes, isSameText, onTopOf, type NotesAtWork } from '../../../shared/rules/callNotes.ts';
import { answerBefore, isAgreed } from '../../core/overlays/question.ts';
import type { Shell } from '../../core/shell.ts';
import type { CallEntry } from './callEntry.ts';
import { createCallHistory } from './callHistory.ts';
import { readLock } from './detail/editRules.ts';
import { questionsIn } from './detail/questions.ts';

const notesIn = ({ title = '', long_description: description, tags = [] }: CallEntry): WrittenNotes => ({
  title,
  description: typeof description === 'string' ? description : '',
  tags,
});

/** What the record lacks of them. A title that is too long for it begins the description; nothing of others' is lost. */
export function editsFor(work: NotesAtWork, call: CallEntry) {
  const stored = notesIn(call);
  const { notes } = onTopOf(work, stored);
  const isTitleFree =
    isSameText(stored.title, work.before.title) && notes.title.length <= CALL_TEXT_LIMITS.title;
  const hasTitle = isSameText(notes.title, stored.title) || isTitleFree;
  const isTextFree =
    isSameText(stored.description, work.before.description) ||
    isSameText(stored.description, notes.description);
  const lines = [hasTitle ? '' : notes.title, isTextFree ? '' : stored.description, notes.description];
  return {
    title: isTitleFree ? notes.title : stored.title,
    long_description: lines.filter(Boolean).join('\n'),
    tags: [...new Set([...notes.tags, ...(isSameText(stored.tags, work.before.tags) ? [] : stored.tags)])],
  };
}

/**
 * Asks whether the notes kept under `name` are to go into their call's record, and saves them there. Whoever has only
 * lost the page may still return to the call.
 */
export async function offerNotes(shell: Shell, name: string, hasLeft: boolean): Promise<void> {
  const { auth, callControl, dialogs, keptWork, texts, toast } = shell;
  const callHistory = shell.service(createCallHistory);
  const { callID, notes, before } = keptWork.find<UnsavedNotes>(name) ?? {};
  if (!callID || !notes || !before) return keptWork.drop(name);

  const record = await callHistory.readCall(callID);
  if (!hasLeft && !record.endDate) return;
  const stored = notesIn(record);
  // The call took them after all.
  if (areSameNotes(onTopOf({ notes, before }, stored).notes, stored)) return keptWork.drop(name);

  const maySave = auth.getCurrentUser().role === 'expert';
  const t = texts.t;
  const question = {
    title: t('dialog.callhistory.text.unsavedNotes'),
    text: [notes.title, notes.description, notes.tags.join(', ')].filter(Boolean).join('\n'),
    ok: t(maySave ? 'general.button.save' : 'general.button.ok'),
    cancel: maySave ? t('dialog.callhistory.text.discardChanges') : undefined,
  };
  // The next call goes first. Once it has ended, the question comes again; so it does after Escape or Back.
  if (callControl.getCallID()) return;
  const answer = await answerBefore('callControl:callEstablished', shell, question);
  if (answer === undefined || answer === 'overtaken') return;
  if (answer && maySave) {
    const lock = await callHistory.getEditData(callID);
    if (readLock(lock, auth.getCurrentUser()) === 'held') {
      await isAgreed(dialogs, questionsIn(t).lockHeld(lock?.editor ?? ''));
      return;
    }
    try {
      const call = await callHistory.readCall(callID);
      await callHistory.updateCall({ ...call, ...editsFor({ notes, before }, call) });
    } catch {
      return void toast.show({ text: 'general.label.errorWhileSaving', type: 'error' });
    }
  }
  keptWork.drop(name);
}
