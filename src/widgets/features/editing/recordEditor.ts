import type { ContactRecord } from '../../../protocol/contacts.ts';
import type { MediaFile } from '../../../protocol/files.ts';
import type { LocalizedText } from '../../../protocol/instructions.ts';
import type { TeamRecord } from '../../../protocol/user.ts';
import { deleteReplaced } from '../../../shared/requests/replacedFile.ts';
import type { Conflict } from '../../../shared/rules/conflicts.ts';
import { state } from '../../../shared/state.ts';
import type { Outcome } from '../../app/server/outcome.ts';
import type { TextKey } from '../../app/translations.ts';
import type { Widgets } from '../../app/widgets.ts';
import type { EditLock } from './editLock.ts';
import type { EditorDialog, EditorMode } from './editorFlow.ts';
import { fileDifference } from './fileDifference.ts';
import { isEqualBySortedKeys } from './isEqualBySortedKeys.ts';
import { createKeptDraft } from './keptDraft.ts';
import type { Locales } from './localization.ts';
import { adoptOrphan, isGone } from './orphans.ts';
import { createRecordSaves, type RecordCalls } from './recordSaves.ts';
import type { SharingChange } from './sharing.ts';

export type RecordEditorNeeds = Pick<
  Widgets,
  'restClient' | 'widgetsStore' | 'translationService' | 'router' | 'service' | 'keptWork'
>;

/** Whether people are in a course that the record belongs to. */
export type ProgressCheck = Outcome<{ inProgress: boolean }>;

export type ContactsOutcome = { contacts: ContactRecord[] } | { error: unknown };

/** What an editor's slice gets when the editor opens. */
export interface Opening {
  teams: TeamRecord[];
  /** The language to write in. */
  locale?: string;
  mode: EditorMode;
}

interface Edited extends Locales {
  avatar: MediaFile[];
  title: LocalizedText;
  sharedWithUsers: string[];
}

/** An editor's slice, and what is special about its records. */
interface Form<Record> extends RecordCalls<Record> {
  kind: 'instruction' | 'course';
  record(): Record;
  /** As it was loaded; there while its lock is held. */
  loaded(): Record | undefined;
  /** A new one. */
  blank(): Record;
  isUntouched(record: Record): boolean;
  mount(opening: Opening): void;
  /** Puts in what somebody has begun; `base` is what the server has of it. */
  restore(record: Record, base?: Record): void;
  clear(): void;
  changeAvatar(image?: { file: MediaFile }): void;
  changeSharedWith(change: SharingChange): void;
  requestContacts(): void;
  responseContacts(outcome: ContactsOutcome): void;
  checkProgress(): Promise<{ inProgress: boolean }>;
  requestIsInProgress(): void;
  responseIsInProgress(outcome: ProgressCheck): void;
  /** What counts when the check fails. */
  isInProgressUnchecked: boolean;
  get(id: string): Promise<unknown>;
  /** Back to the list. */
  leave(): void;
  startNew(): void;
}

/** One visit of the editor of an instruction or a course: its lock, its files and its save. Without an `id` it is new. */
export function createRecordEditor<Record extends Edited>(
  { restClient, widgetsStore, translationService, keptWork }: RecordEditorNeeds,
  id: string,
  lock: Pick<EditLock<unknown, Record>, 'acquire' | 'release' | 'hold' | 'regain'>,
  form: Form<Record>,
) {
  const mode: EditorMode = id ? 'edit' : 'create';
  const isReady = state(false);
  let visit = new AbortController();
  let found = { isRestored: false, isOvertaken: false };
  const me = () => widgetsStore.getState().user.me;

  const isUnchanged = (...ignored: (keyof Record)[]) =>
    isEqualBySortedKeys(form.record(), form.loaded(), ignored);

  const draft = createKeptDraft(keptWork, `${form.kind} ${id || 'new'}`, {
    ...form,
    isBegun: () => (mode === 'edit' ? !isUnchanged() : !form.isUntouched(form.record())),
  });

  /** Answers whether the file is gone. */
  async function removeFileFromServer(file: Pick<MediaFile, 'id'>): Promise<boolean> {
    try {
      await restClient.call('DELETE /api/files/:id', { id: file.id });
      return true;
    } catch (error) {
      console.error(error);
      return false;
    }
  }

  const removeFiles = (files: Pick<MediaFile, 'id'>[]) => files.forEach(removeFileFromServer);
  const mark = form.kind === 'course' ? 'trainingId' : 'instructionId';
  const saves = createRecordSaves<Record>({
    id,
    draft,
    lock,
    calls: form,
    removeFiles,
    mark,
    removeReplaced(files) {
      for (const file of files) deleteReplaced(restClient, file.id, mark).catch(console.error);
    },
  });

  /** Files that leave the record can go at once: nothing on the server names them. */
  const isUnnamed = () => mode === 'create' && draft.sent().length === 0;

  function initEditor() {
    const { user, teams } = me();
    const record = form.record();
    const shown = form.isUntouched(record)
      ? translationService.getLanguage()
      : translationService.getInstructionLocale(record);
    form.mount({ teams, locale: user?.language || shown, mode });
  }

  async function requestContacts() {
    form.requestContacts();
    try {
      const { data } = await restClient.get('users/me/contacts');
      form.responseContacts({ contacts: Array.isArray(data) ? data : [] });
    } catch (error) {
      form.responseContacts({ error });
    }
  }

  function begin({ signal }: AbortController) {
    if (signal.aborted) return;
    found = draft.restore();
    initEditor();
    draft.follow(signal);
    if (mode === 'edit') lock.hold(id, signal);
    void requestContacts();
    isReady.set(true);
  }

  return {
    mode,
    /** Under which what is begun is kept. */
    name: draft.name,
    /** Whether the form holds the record. */
    isReady,
    /** Begins the visit, and answers with its end. */
    open(): () => void {
      const life = (visit = new AbortController());
      // A lock that arrived after its list was left.
      if (mode === 'create') form.clear();
      const start = () => begin(life);
      if (mode === 'edit' && !form.loaded()) {
        // A page comes back to the screen on which it was left.
        if (draft.isThere())
          lock.acquire(id, life.signal).then(start, (error) => {
            if (life.signal.aborted) return;
            // The new one begins with what was written.
            if (isGone(error)) form.startNew();
            else form.leave();
          });
        else form.leave();
      } else if (mode === 'create' && keptWork.names().some((name) => name.startsWith(form.kind))) {
        // An earlier visit may still be saving it.
        const adopt = () => adoptOrphan(keptWork, form.kind, form.get);
        void restClient.ended(draft.name).then(adopt).then(start);
      } else start();
      return () => {
        life.abort();
        isReady.set(false);
        form.clear();
      };
    },
    news(): EditorDialog | null {
      if (found.isOvertaken) return { note: 'instructions.editor.instructionForm.popup.note.content.merged' };
      return mode === 'create' && found.isRestored ? { question: 'restored' } : null;
    },
    conflicts: draft.conflicts,
    choose(theirs: Conflict[]) {
      const before = form.record();
      draft.choose(theirs);
      // What I had uploaded in their place.
      const { removedFiles } = form.getFileDifference(form.record(), before);
      const stored = form.getFileDifference(form.loaded() ?? form.blank(), form.blank()).addedFiles;
      removeFiles(fileDifference(removedFiles, stored).addedFiles);
    },
    startOver() {
      void saves.giveUp();
      form.clear();
      initEditor();
      void requestContacts();
    },

    /** Whether somebody may have to start again after the save. Who is assigned has nothing to do with it. */
    async resetsProgress(): Promise<boolean> {
      if (mode === 'create' || isUnchanged('sharedWithUsers')) return false;
      form.requestIsInProgress();
      try {
        const response = await form.checkProgress();
        form.responseIsInProgress({ response });
        return response.inProgress;
      } catch (error) {
        form.responseIsInProgress({ error });
        return form.isInProgressUnchecked;
      }
    },
    async save(isReset: boolean): Promise<boolean | TextKey> {
      const { signal } = visit;
      const title = translationService.getTranslation(form.record().title);
      const sending = { isReset, work: { name: draft.name, title, isLeft: () => signal.aborted } };
      // What was sent without an answer may be stored, and has been taken back since.
      if (mode === 'edit' && isUnchanged() && draft.sent().length === 0) {
        saves.unlock();
        return true;
      }
      const outcome = await saves[mode === 'edit' ? 'update' : 'create'](sending);
      if (outcome === true && !signal.aborted) draft.forget();
      return outcome;
    },
    tryCancel(): boolean {
      if (mode === 'create') return true;
      const isDone = isUnchanged();
      if (isDone) saves.unlock();
      return isDone;
    },
    tryCleanup() {
      void saves.giveUp();
      draft.forget();
    },

    /** Files that have left a new record. Those of a stored one go with its save. */
    removeFiles(files: Pick<MediaFile, 'id'>[]) {
      if (isUnnamed()) removeFiles(files);
    },
    /** An upload that came too late for its place. */
    removeUpload: (file: MediaFile) => removeFiles([file]),
    /** Sets the title image, or clears the one that is there. False when it has to stay. */
    async changeAvatar(file: MediaFile): Promise<boolean> {
      if (form.record().avatar.length === 0) form.changeAvatar({ file });
      else if (isUnnamed() && !(await removeFileFromServer(file))) return false;
      else if (form.record().avatar[0]?.id === file.id) form.changeAvatar();
      return true;
    },
    /** Its upload began in an earlier visit. */
    addLateAvatar(file: MediaFile) {
      if (form.record().avatar.length === 0) form.changeAvatar({ file });
      else removeFiles([file]);
    },
    changeSharedWith({ _id }: { _id: string }) {
      const type = me().teams.some((team) => team._id === _id) ? 'team' : 'user';
      form.changeSharedWith({ type, id: _id });
    },
  };
}
