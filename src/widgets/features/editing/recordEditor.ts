import type { ContactRecord } from '../../../protocol/contacts.ts';
import type { MediaFile } from '../../../protocol/files.ts';
import type { LocalizedText } from '../../../protocol/instructions.ts';
import type { TeamRecord } from '../../../protocol/user.ts';
import { listIn } from '../../../shared/checks/listIn.ts';
import { isSame } from '../../../shared/rules/versions.ts';
import { state } from '../../../shared/state.ts';
import type { Outcome } from '../../app/server/outcome.ts';
import type { Widgets } from '../../app/widgets.ts';
import { createDraft, type DraftNeeds, type Kind } from './draft.ts';
import type { EditLock } from './editLock.ts';
import type { EditorMode } from './editorFlow.ts';
import { isEqualBySortedKeys } from './isEqualBySortedKeys.ts';
import type { Locales } from './localization.ts';
import type { SharingChange } from './sharing.ts';

export type RecordEditorNeeds = DraftNeeds & Pick<Widgets, 'widgetsStore' | 'translationService' | 'service'>;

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
interface Form<Record>
  extends Pick<Kind<Record>, 'name' | 'mark' | 'server'>, Omit<Kind<Record>['form'], 'first' | 'titleOf'> {
  /** The record as it was loaded. It is there while its lock is held. */
  loaded(): Record | undefined;
  /** A new one in this language. */
  blank(language: string): Record;
  /** What sends people back to the start of their courses when it changes, with one server or another. */
  content(record: Record): unknown;
  mount(opening: Opening): void;
  changeAvatar(image?: { file: MediaFile }): void;
  changeSharedWith(change: SharingChange): void;
  requestContacts(): void;
  responseContacts(outcome: ContactsOutcome): void;
  checkProgress(): Promise<{ inProgress: boolean }>;
  requestIsInProgress(): void;
  responseIsInProgress(outcome: ProgressCheck): void;
  /** Back to the list. */
  leave(): void;
}

/** One visit of the editor of an instruction or a course. Without an `id` it is new. */
export function createRecordEditor<Record extends Edited>(
  needs: RecordEditorNeeds,
  id: string,
  lock: Omit<EditLock<unknown, Record>, 'save'>,
  form: Form<Record>,
) {
  const { restClient, widgetsStore, translationService } = needs;
  const mode: EditorMode = id ? 'edit' : 'create';
  const isReady = state(false);
  const me = () => widgetsStore.getState().user.me;

  const draft = createDraft<Record>(needs, {
    ...form,
    form: {
      ...form,
      first: () => form.blank(me().user?.language || translationService.getLanguage()),
      titleOf: ({ title }) => translationService.getTranslation(title),
    },
    lock: {
      ...lock,
      async open(_id, isBegun, signal) {
        // A reload leads here without the list, which acquires the lock.
        if (!form.loaded() && isBegun) await lock.acquire(id, signal);
        const loaded = form.loaded();
        if (!loaded && !signal.aborted) throw new Error('The list has not acquired its lock.');
        return loaded!;
      },
    },
  });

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
      form.responseContacts({ contacts: listIn(await restClient.call('GET /api/users/me/contacts')) });
    } catch (error) {
      form.responseContacts({ error });
    }
  }

  draft.visit.watch(() => {
    const { phase, isStored } = draft.visit.get();
    // The record is stored already, or can't be edited.
    if (isStored || phase === 'failed' || phase === 'deleted') return form.leave();
    if (phase === 'open') {
      initEditor();
      void requestContacts();
    }
    isReady.set(phase === 'open');
  });

  return {
    ...draft,
    mode,
    /** Whether the form holds the record. */
    isReady,
    /** Begins the visit, and returns its end. */
    open: () => draft.open(id),
    startOver() {
      draft.startOver();
      initEditor();
    },

    /** Whether somebody may have to start again after the save. */
    async resetsProgress(): Promise<boolean> {
      const loaded = form.loaded();
      if (!loaded || isSame(form.content(form.record()), form.content(loaded))) return false;
      form.requestIsInProgress();
      try {
        const response = await form.checkProgress();
        form.responseIsInProgress({ response });
        return response.inProgress;
      } catch (error) {
        form.responseIsInProgress({ error });
        // A check that fails keeps nobody from saving.
        return false;
      }
    },
    tryCancel() {
      const isBegun =
        mode === 'create' ? draft.isBegun() : !isEqualBySortedKeys(form.record(), form.loaded());
      // A new one that was begun waits for the next visit.
      return isBegun ? mode === 'create' : 'giveUp';
    },
    tryCleanup: draft.discard,

    /** Sets the title image, or clears the one that is there. False when it has to stay. */
    async changeAvatar(file: MediaFile): Promise<boolean> {
      if (form.record().avatar.length > 0) return draft.removePicture(file, () => form.changeAvatar());
      form.changeAvatar({ file });
      return true;
    },
    changeSharedWith({ _id }: { _id: string }) {
      const type = me().teams.some((team) => team._id === _id) ? 'team' : 'user';
      form.changeSharedWith({ type, id: _id });
    },
  };
}
