import type { ContactRecord } from '../../../protocol/contacts.ts';
import type { MediaFile } from '../../../protocol/files.ts';
import type { TeamRecord } from '../../../protocol/user.ts';
import { refusePage } from '../../../shared/requests/parseAnswer.ts';
import { outcomeOf, type Outcome } from '../../app/server/outcome.ts';
import { statusOf } from '../../app/server/restClient.ts';
import type { Widgets } from '../../app/widgets.ts';
import type { EditLock } from './editLock.ts';
import type { EditorMode } from './editorFlow.ts';
import type { fileDifference } from './fileDifference.ts';
import { isEqualBySortedKeys } from './isEqualBySortedKeys.ts';
import type { Locales } from './localization.ts';
import type { SharingChange } from './sharing.ts';

export type RecordEditorNeeds = Pick<
  Widgets,
  'restClient' | 'widgetsStore' | 'translationService' | 'router' | 'service'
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
  sharedWithUsers: string[];
}

/** An editor's slice, and what is special about its records. */
interface Form<Record> {
  record(): Record;
  /** As it was loaded; there while its lock is held. */
  loaded(): Record | undefined;
  isUntouched(record: Record): boolean;
  getFileDifference(edited: Record, loaded: Record): ReturnType<typeof fileDifference>;
  mount(opening: Opening): void;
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
  /** Back to the list. */
  leave(): void;
}

/** One visit of the editor of an instruction or a course: its lock, its files and its save. Without an `id` it is new. */
export function createRecordEditor<Record extends Edited>(
  { restClient, widgetsStore, translationService }: RecordEditorNeeds,
  id: string,
  lock: Pick<EditLock<unknown, Record>, 'release' | 'hold'>,
  form: Form<Record>,
) {
  const mode: EditorMode = id ? 'edit' : 'create';
  const me = () => widgetsStore.getState().user.me;

  /** Answers whether the file is gone. */
  async function removeFileFromServer(file: Pick<MediaFile, 'id'>): Promise<boolean> {
    try {
      await restClient.call('DELETE /api/files/:id', { id: file.id });
      return true;
    } catch (error) {
      const status = statusOf(error);
      console.error('File not found', status);
      return status === 404;
    }
  }

  const removeFiles = (files: Pick<MediaFile, 'id'>[]) => files.forEach(removeFileFromServer);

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

  const isUnchanged = (...ignored: (keyof Record)[]) =>
    isEqualBySortedKeys(form.record(), form.loaded(), ignored);

  /** The slice is cleared when the screen closes. */
  const unlock = () => void lock.release(id).catch(console.error);

  return {
    mode,
    removeFiles,
    /** Begins the visit, and answers with its end. */
    open(): () => void {
      // A lock that arrived after its list was left.
      if (mode === 'create' && form.loaded()) form.clear();
      if (mode === 'edit' && !form.loaded()) {
        form.leave();
        return () => {};
      }
      const visit = new AbortController();
      initEditor();
      if (mode === 'edit') lock.hold(id, visit.signal);
      void requestContacts();
      return () => {
        visit.abort();
        if (mode === 'edit') form.clear();
      };
    },
    startOver() {
      form.clear();
      initEditor();
      void requestContacts();
    },
    isRestored: () => mode === 'create' && !form.isUntouched(form.record()),

    /** Whether somebody may have to start again after the save. Who is assigned has nothing to do with it. */
    async resetsProgress(): Promise<boolean> {
      if (mode === 'create' || isUnchanged('sharedWithUsers')) return false;
      form.requestIsInProgress();
      try {
        const response = refusePage(await form.checkProgress());
        form.responseIsInProgress({ response });
        return response.inProgress;
      } catch (error) {
        form.responseIsInProgress({ error });
        return form.isInProgressUnchecked;
      }
    },
    /** `send` gets null where nothing has changed. Answers whether the server has stored it. */
    async save(
      send: (record: Record | null) => Promise<unknown>,
      respond: (outcome: Outcome<unknown>) => void,
    ): Promise<boolean> {
      const [record, loaded] = [form.record(), form.loaded()];
      const outcome = await outcomeOf(send(isUnchanged() ? null : record).then(refusePage));
      // By now the slice may hold another record.
      if (form.loaded() === loaded) respond(outcome);
      if ('error' in outcome) return false;
      // Only now: the stored record has named them until this moment.
      if (loaded) removeFiles(form.getFileDifference(record, loaded).removedFiles);
      return true;
    },
    tryCancel(): boolean {
      if (mode === 'create') return true;
      const isDone = isUnchanged();
      if (isDone) unlock();
      return isDone;
    },
    tryCleanup() {
      const loaded = form.loaded();
      if (loaded) removeFiles(form.getFileDifference(form.record(), loaded).addedFiles);
      unlock();
    },

    /** Sets the title image, or clears the one that is there. False when it has to stay. */
    async changeAvatar(file: MediaFile): Promise<boolean> {
      if (form.record().avatar.length === 0) form.changeAvatar({ file });
      else if (mode === 'create' && !(await removeFileFromServer(file))) return false;
      else if (form.record().avatar[0]?.id === file.id) form.changeAvatar();
      return true;
    },
    changeSharedWith({ _id }: { _id: string }) {
      const type = me().teams.some((team) => team._id === _id) ? 'team' : 'user';
      form.changeSharedWith({ type, id: _id });
    },
  };
}
