import { UNSAVED_NOTES, type UnsavedNotes, type WrittenNotes } from '../../../protocol/conference.ts';
import { isRefusal } from '../../../shared/requests/RequestError.ts';
import {
  areSameNotes,
  isSameText,
  longestText,
  onTopOf,
  type NotesAtWork,
} from '../../../shared/rules/callNotes.ts';
import { answerBefore, isAgreed } from '../../core/overlays/question.ts';
import type { Shell, SignInShell } from '../../core/shell.ts';
import { momentOf, type CallEntry } from './callEntry.ts';
import { createCallHistory } from './callHistory.ts';
import { readLock } from './detail/editRules.ts';
import { questionsIn } from './detail/questions.ts';

/** A text of one line that the form of a record has beside the notes. */
interface Line {
  field: 'short_description' | 'location';
  text: string;
  before: string;
}

const LINES = ['short_description', 'location'] as const;

interface UnsavedTexts extends UnsavedNotes {
  lines?: Line[];
}

const lineIn = (call: CallEntry, field: Line['field']) => call[field] ?? '';

const notesIn = ({ title = '', long_description: description, tags = [] }: CallEntry): WrittenNotes => ({
  title,
  description: typeof description === 'string' ? description : '',
  tags,
});

/** What somebody has written in the form of a record. */
function textsOf(opened: CallEntry, edited: CallEntry) {
  const lines = LINES.map((field) => ({ field, text: lineIn(edited, field), before: lineIn(opened, field) }));
  return {
    notes: notesIn(edited),
    before: notesIn(opened),
    lines: lines.filter(({ text, before }) => text !== before),
  };
}

/** The form of a record goes with a lost sign-in. After the next one its texts are offered like notes of the call. */
export function keepTexts(keptWork: Shell['keptWork'], opened: CallEntry, edited: CallEntry): void {
  const { callID } = opened;
  keptWork.keep(`${UNSAVED_NOTES} in the record ${callID}`, {
    callID,
    ...textsOf(opened, edited),
  } satisfies UnsavedTexts);
}

/**
 * What the record lacks of them. A title that is too long for it begins the description, and so does a line that others
 * have written anew; nothing of theirs is lost.
 */
export function editsFor(work: NotesAtWork, call: CallEntry, lines: Line[] = []) {
  const stored = notesIn(call);
  const { notes } = onTopOf(work, stored);
  const isTitleFree =
    isSameText(stored.title, work.before.title) && notes.title.length <= longestText('title', stored.title);
  const hasTitle = isSameText(notes.title, stored.title) || isTitleFree;
  const isTextFree =
    isSameText(stored.description, work.before.description) ||
    isSameText(stored.description, notes.description);
  const isFree = ({ field, text, before }: Line) =>
    [before, text].some((known) => isSameText(lineIn(call, field), known));
  const description = [
    hasTitle ? '' : notes.title,
    ...lines.map((line) => (isFree(line) ? '' : line.text)),
    isTextFree ? '' : stored.description,
    notes.description,
  ];
  return {
    ...Object.fromEntries(lines.filter(isFree).map(({ field, text }) => [field, text])),
    title: isTitleFree ? notes.title : stored.title,
    long_description: description.filter(Boolean).join('\n'),
    tags: [...new Set([...notes.tags, ...stored.tags.filter((tag) => !work.before.tags.includes(tag))])],
  };
}

/** What a form changes, on top of what others have written since it was opened. */
export function editsOnTop(opened: CallEntry, edits: Partial<CallEntry>, stored: CallEntry) {
  const { lines, ...work } = textsOf(opened, { ...opened, ...edits });
  const others = Object.entries(edits).filter(([field]) => !LINES.some((line) => line === field));
  return { ...Object.fromEntries(others), ...editsFor(work, stored, lines) };
}

/** Refused: nothing that the person could do would bring their notes into the record. */
type Outcome = 'saved' | 'refused' | 'later';

async function save(shell: SignInShell, work: UnsavedTexts): Promise<Outcome> {
  const { callID, lines } = work;
  const { auth, dialogs, own, texts, toast } = shell;
  const callHistory = own(createCallHistory);
  try {
    const lock = await callHistory.getEditData(callID);
    if (readLock(lock, auth.getCurrentUser()) === 'held') {
      await isAgreed(dialogs, questionsIn(texts.t).lockHeld(lock?.editor ?? ''));
      return 'later';
    }
    await callHistory.updateCall(callID, (call) => editsFor(work, call, lines));
    return 'saved';
  } catch (error) {
    if (isRefusal(error)) return 'refused';
    toast.show({ text: 'general.label.errorWhileSaving', type: 'error' });
    return 'later';
  }
}

/**
 * Asks whether the notes kept under `name` are to go into their call's record, and saves them there. A person who has
 * only lost the page may still return to the call. If the record doesn't take them, the text can be copied.
 */
export async function offerNotes(shell: SignInShell, name: string, hasLeft: boolean): Promise<void> {
  const { app, callControl, keptWork, own, texts } = shell;
  const { callID, notes, before, lines = [] } = keptWork.find<UnsavedTexts>(name) ?? {};
  if (!callID || !notes || !before) return keptWork.drop(name);

  // Some servers file a record only a while after its call.
  const record = await own(createCallHistory)
    .readCall(callID)
    .catch((error: unknown) => {
      if (!isRefusal(error)) throw error;
    });
  if (record && !hasLeft && !record.endDate) return;
  const stored = record && notesIn(record);
  // The record has got the notes after all.
  const hasLines = lines.every(({ field, text }) => record && isSameText(lineIn(record, field), text));
  if (stored && hasLines && areSameNotes(onTopOf({ notes, before }, stored).notes, stored))
    return keptWork.drop(name);

  const { t } = texts;
  const written = lines.map((line) => line.text);
  const title = [t('dialog.callhistory.text.unsavedNotes'), momentOf(record?.startDate ?? null)];
  const text = [notes.title, ...written, notes.description, notes.tags.join(', ')].filter(Boolean).join('\n');
  /** Undefined where it stays open: the next call goes first, and after Escape or Back the next start asks again. */
  async function ask(ok: string, question: string) {
    if (callControl.getCallID()) return undefined;
    const words = { title: title.filter(Boolean).join(': '), text: question, ok: t(ok) };
    const cancel = t('dialog.callhistory.text.discardChanges');
    const answer = await answerBefore(['callControl:callEstablished'], shell, { ...words, cancel });
    return answer === 'overtaken' ? undefined : answer;
  }

  let answer = await ask('general.button.save', text);
  const outcome = answer && (await save(shell, { callID, notes, before, lines }));
  if (outcome === 'later') return;
  if (outcome === 'refused') {
    answer = await ask('general.button.copy', `${t('dialog.callhistory.text.notesRefused')}\n\n${text}`);
    if (answer) app.copy(text);
  }
  if (answer !== undefined) keptWork.drop(name);
}
