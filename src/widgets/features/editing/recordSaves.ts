import type { SavedWork } from '../../../protocol/bridge.ts';
import type { FileMark, MediaFile } from '../../../protocol/files.ts';
import { catchUp, withoutGoneFiles } from '../../../shared/rules/drafts.ts';
import { isSame } from '../../../shared/rules/versions.ts';
import { statusOf } from '../../app/server/restClient.ts';
import type { TextKey } from '../../app/translations.ts';
import { isBeingEdited, type EditLock } from './editLock.ts';
import type { fileDifference } from './fileDifference.ts';
import type { KeptDraft } from './keptDraft.ts';
import { saveSurely } from './saveSurely.ts';

export interface Sending {
  /** It was agreed that people start again. */
  isReset: boolean;
  work: SavedWork;
}

/** How the records of one kind get to the server. */
export interface RecordCalls<Edited> {
  create(record: Edited, sending: Sending): Promise<unknown>;
  update(id: string, record: Edited, sending: Sending): Promise<unknown>;
  /** The id of what the server has made of a new record. */
  find(sent: Edited): Promise<string | undefined>;
  getFileDifference(edited: Edited, loaded: Edited): ReturnType<typeof fileDifference>;
}

interface Needs<Edited extends { avatar: MediaFile[] }> {
  id: string;
  draft: KeptDraft<Edited>;
  lock: Pick<EditLock<unknown, Edited>, 'release' | 'regain'>;
  calls: RecordCalls<Edited>;
  mark: FileMark;
  /** What was uploaded for the draft. */
  removeFiles(files: Pick<MediaFile, 'id'>[]): void;
  /** What the stored record has named until now. */
  removeReplaced(files: Pick<MediaFile, 'id'>[]): void;
}

const NOTE = 'instructions.editor.instructionForm.popup.note.content';

/** True when the server has it; else a note on why not, or false for a refusal without one. */
type SaveOutcome = boolean | TextKey;

/**
 * Saves or gives up what was written. A request that fails may have been done all the same, and who loses a lock may get
 * it back: so the server is asked before anything is sent again, deleted or called failed.
 */
export function createRecordSaves<Edited extends { avatar: MediaFile[] }>(needs: Needs<Edited>) {
  const { id, draft, lock, calls, mark, removeFiles, removeReplaced } = needs;
  const unlock = () => void lock.release(id).catch(console.error);

  async function create(sending: Sending, deleted?: Edited): Promise<SaveOutcome> {
    const { record: written, sent } = draft.now();
    const record = withoutGoneFiles(written, deleted);
    let isAnswered = false;
    try {
      await saveSurely({
        record,
        sent,
        onSent: draft.setSent,
        async send(made?: string) {
          if (made) await lock.regain(made);
          await (made ? calls.update(made, record, sending) : calls.create(record, sending));
          return made ?? draft.name;
        },
        async find(attempt) {
          isAnswered = false;
          const made = await calls.find(attempt);
          isAnswered = true;
          return made;
        },
      });
      return true;
    } catch (error) {
      console.error(error);
      return statusOf(error) === undefined && !isAnswered && `${NOTE}.unanswered`;
    }
  }

  return {
    unlock,
    create,

    async update(sending: Sending): Promise<SaveOutcome> {
      for (const isLast of [false, true]) {
        const { record, base, sent } = draft.now();
        const replaced = calls.getFileDifference(record, base).removedFiles;
        draft.setSent([...sent, record]);
        const work = { ...sending.work, replaced: { ids: replaced.map((file) => file.id), mark } };
        try {
          await calls.update(id, record, { ...sending, work });
          // Only now: the stored record has named them until this moment.
          removeReplaced(replaced);
          return true;
        } catch (error) {
          console.error(error);
        }

        // Who comes back finds the rest.
        if (sending.work.isLeft()) return false;
        let theirs: Edited;
        try {
          theirs = await lock.regain(id);
          if (sending.work.isLeft()) {
            unlock();
            return false;
          }
        } catch (error) {
          const status = statusOf(error);
          if (status === undefined) return `${NOTE}.unanswered`;
          // Somebody has deleted it meanwhile. What was written since is a new one.
          if (status === 404) return create(sending, base);
          return isBeingEdited(error) && `${NOTE}.beingEdited`;
        }
        const next = catchUp(draft.now(), theirs);
        if (isSame(next.record, theirs)) {
          unlock();
          removeReplaced(replaced);
          return true;
        }
        draft.take(next);
        if (next.isOvertaken) return `${NOTE}.merged`;
        if (isLast) return false;
      }
      return false;
    },

    /** Removes what was uploaded for a draft that is given up, but for what a stored record names. */
    async giveUp(): Promise<void> {
      const { record, base, sent } = draft.now();
      draft.setSent([]);
      try {
        if (!id) for (const attempt of sent) if (await calls.find(attempt)) return;
        const stored = id && sent.length > 0 ? await lock.regain(id) : base;
        const uploads = calls.getFileDifference(record, base).addedFiles;
        removeFiles(
          calls.getFileDifference(record, stored).addedFiles.filter((file) => uploads.includes(file)),
        );
      } catch (error) {
        console.error(error);
      }
      if (id) unlock();
    },
  };
}
