import type { SavedWork, WithUploads } from '../../../protocol/bridge.ts';
import type { FileMark, MediaFile } from '../../../protocol/files.ts';
import { deleteReplaced } from '../../../shared/requests/replacedFile.ts';
import { isAnswer, isGone, statusOf } from '../../../shared/requests/RequestError.ts';
import { surely } from '../../../shared/requests/surely.ts';
import { conflictsLeft, settled, type Conflict } from '../../../shared/rules/conflicts.ts';
import { catchUp, fitted, withoutGoneFiles, type Draft } from '../../../shared/rules/drafts.ts';
import { holds, isSame } from '../../../shared/rules/versions.ts';
import { state } from '../../../shared/state.ts';
import type { Widgets } from '../../app/widgets.ts';
import { isBeingEdited } from './editLock.ts';
import type { EditorDialog, SaveOutcome } from './editorFlow.ts';
import { adoptOrphan } from './orphans.ts';

export type DraftNeeds = Pick<Widgets, 'keptWork' | 'restClient' | 'router' | 'createLogger'>;

type Named = Pick<MediaFile, 'id'>;

export interface Sending {
  /** The author agreed that trainees start again. */
  isReset: boolean;
  work: SavedWork;
}

/** What an editor has to provide for its kind of record. `Shown` is a record with the fields that the form only shows. */
export interface Kind<Edited, Shown = Edited> {
  name: 'product' | 'category' | 'instruction' | 'course' | 'call';
  /** The mark of the files that are uploaded for the record. */
  mark: FileMark;
  form: {
    /** The record in the form: the same object until something is written. */
    record(): Shown;
    /**
     * The fields that the editor writes, with links as ids. Only these are compared, merged and sent: a linked title that
     * changes elsewhere is no change of the record.
     */
    written(record: Shown | Edited): Edited;
    /** The content of a new record. */
    first(): Edited;
    /** Whether a new record is still as it began. */
    isUntouched(record: Edited): boolean;
    /** `stored` is the record as the server has it. */
    show(record: Edited, stored?: Edited): void;
    clear(): void;
    titleOf(record: Edited): string;
    filesOf(record: Edited): Named[];
    /** Opens the form of a new record. */
    startNew(): void;
  };
  server: {
    get(id: string): Promise<Shown>;
    /** The id under which the server has stored a new record. */
    find(sent: Edited): Promise<string | undefined>;
    /** Whether `now` is what an update with `sent` has made, where a server changes more than it adds. */
    isStored?(now: Edited, sent: Edited): boolean;
    /** Fetches what the form needs to show a record. */
    prepare?(): Promise<unknown>;
    create(record: Edited, sending: Sending): Promise<unknown>;
    update(id: string, record: Edited, sending: Sending): Promise<unknown>;
  };
  /** Keeps others from saving meanwhile. Without one, an update is refused with 412 when they have. */
  lock?: {
    /** Opens the record for the editor. `isBegun` tells that the person has left an unfinished edit of it. */
    open(id: string, isBegun: boolean, signal: AbortSignal): Promise<Shown>;
    /** Takes the lock again for a person who may have lost it. */
    regain(id: string): Promise<Shown>;
    release(id: string): Promise<unknown>;
    hold(id: string, signal: AbortSignal): void;
  };
}

interface Visit {
  phase: 'opening' | 'open' | 'failed' | 'deleted';
  /** Why an edit that was begun can't go on now. What was written is kept. */
  obstacle?: string;
  /** What an earlier visit has left is in the form. */
  isRestored: boolean;
  /** Since that edit was begun, somebody else has saved the record. */
  isOvertaken: boolean;
  /** Somebody else has deleted the record: what was written is the draft of a new one. */
  isOrphan: boolean;
  /**
   * The server did store the new record that an earlier visit has sent without an answer, and the person is only back
   * from an interruption: they haven't asked for another new one.
   */
  isStored: boolean;
}

const OPENING: Visit = {
  phase: 'opening',
  isRestored: false,
  isOvertaken: false,
  isOrphan: false,
  isStored: false,
};

/** A draft as it is kept. An earlier version of the client kept the fields of some records beside `loaded`. */
interface Kept<Edited> extends Draft<Edited>, WithUploads {
  loaded: object;
  isOrphan: boolean;
}

interface Work<Edited> extends Omit<Draft<Edited>, 'record'> {
  /** Empty for a new record. */
  id: string;
  signal: AbortSignal;
  /** `base` is what the server has now, so an update overwrites nobody's changes. */
  isCurrent: boolean;
  isDeleted: boolean;
  /** The work was stored, or given up. */
  isDone: boolean;
}

/** "absent": no answer came, and the server says that it hasn't got the record. */
type Answer = [outcome: 'saved' | 'refused' | 'absent' | 'unknown', error?: unknown];

const NOTE = 'instructions.editor.instructionForm.popup.note.content';

const without = (ids: string[], others: string[]) => ids.filter((id) => !others.includes(id));

/**
 * What somebody writes of a record. It outlives its screen, takes over what others save meanwhile, and is saved once,
 * however often an answer gets lost.
 */
export function createDraft<Edited extends object, Shown extends object = Edited>(
  { keptWork, restClient, router, createLogger }: DraftNeeds,
  { name: kind, mark, form, server, lock }: Kind<Edited, Shown>,
) {
  const { isStored = holds } = server;
  const logger = createLogger(`Editing/${kind}`);
  const visit = state(OPENING);
  const getNow = async (id: string) => form.written(await (lock ? lock.regain(id) : server.get(id)));
  const nameOf = (id: string) => `${kind} ${id || 'new'}`;
  const written = () => form.written(form.record());
  const filesIn = (...records: Edited[]) => records.flatMap(form.filesOf).map(({ id }) => id);

  const begun = (id: string, signal: AbortSignal): Work<Edited> => ({
    id,
    signal,
    base: form.first(),
    sent: [],
    conflicts: [],
    isCurrent: true,
    isDeleted: false,
    isDone: false,
  });
  let own = begun('', AbortSignal.abort());

  /** What keeps somebody from going on with an edit. Another failure has no word of its own. */
  function obstacleIn(error: unknown): Exclude<SaveOutcome, boolean> | undefined {
    if (statusOf(error) === undefined) return `${NOTE}.unanswered`;
    return lock && isBeingEdited(error) ? `${NOTE}.beingEdited` : undefined;
  }

  const isBegun = () => (own.id ? !isSame(written(), own.base) : !form.isUntouched(written()));

  function drop(ids: string[]): void {
    for (const id of new Set(ids)) restClient.call('DELETE /api/files/:id', { id }).catch(logger.error);
  }

  function read(): (Omit<Draft<Edited>, 'record'> & WithUploads & { record: Shown }) | null {
    if (own.isDone || !isBegun()) return null;
    const { base, sent, conflicts } = own;
    // A record that was sent may be stored, and then names its files.
    const uploads = without(filesIn(written()), filesIn(base, ...sent));
    return { record: form.record(), base, sent, conflicts, uploads: uploads.join(' ') };
  }

  function keep(): void {
    if (own.signal.aborted) return;
    const work = read();
    if (work) keptWork.keep(nameOf(own.id), work);
    else keptWork.drop(nameOf(own.id));
  }

  /** Uploads that the edit no longer names go, unless the server may name them. */
  function change(act: () => void): void {
    const before = without(filesIn(written(), ...own.sent), filesIn(own.base));
    act();
    drop(without(before, filesIn(written(), own.base, ...own.sent)));
  }

  function take({ record, base, sent, conflicts }: Draft<Edited>): void {
    const isOther = !isSame(record, written()) || !isSame(base, own.base);
    change(() => {
      Object.assign(own, { base, sent, conflicts, isCurrent: true });
      if (isOther) form.show(record, base);
    });
    keep();
  }

  async function findMade(attempts: Edited[]): Promise<string | undefined> {
    for (const attempt of attempts.toReversed()) {
      const id = await server.find(attempt);
      if (id) return id;
    }
    return undefined;
  }

  /** Fits kept work into the form. */
  const fit = (kept: object | undefined, otherwise?: Edited) =>
    form.written(fitted(kept, form.first(), otherwise));

  async function openNew(kept: Partial<Kept<Edited>> | undefined): Promise<Partial<Visit>> {
    const mine = own;
    const { isOrphan = false, record = kept, sent = [] } = kept ?? {};
    const attempts = sent.map((attempt) => fit(attempt));
    if (kept) await server.prepare?.();
    const made = await findMade(attempts).catch(logger.error);
    if (mine.signal.aborted) return {};
    const restored = fit(record);
    const isMade = made !== undefined && attempts.every((attempt) => isSame(attempt, restored));
    if (!isMade) mine.sent = attempts;
    form.show(isMade ? form.first() : restored);
    return { isStored: isMade && !router.isChosen(), isOrphan, isRestored: kept !== undefined && !isMade };
  }

  async function openStored(kept: Partial<Kept<Edited>> | undefined): Promise<Partial<Visit>> {
    const mine = own;
    const { id, signal } = mine;
    const loaded = await (lock ? lock.open(id, kept !== undefined, signal) : server.get(id));
    if (signal.aborted) return {};
    const theirs = form.written(loaded);
    const { conflicts = [], record = kept, base: before = kept?.loaded, sent = [] } = kept ?? {};
    mine.sent = sent.map((attempt) => fit(attempt));
    const base = fit(before, theirs);
    const next = catchUp({ record: fit(record, base), base, sent: mine.sent, conflicts }, theirs);
    take({ ...next, base: theirs });
    return { isRestored: isBegun(), isOvertaken: next.isOvertaken };
  }

  async function begin(): Promise<void> {
    const { id, signal } = own;
    const name = nameOf(id);
    visit.set(OPENING);
    // An earlier visit may still be saving it.
    await restClient.ended(name);
    if (!id) await adoptOrphan(keptWork, kind, server.get);
    if (signal.aborted) return;
    const kept = keptWork.find<Kept<Edited>>(name);
    try {
      const opened = await (id ? openStored(kept) : openNew(kept));
      if (signal.aborted) return;
      visit.set({ ...OPENING, phase: 'open', ...opened });
    } catch (error) {
      logger.error(error);
      if (signal.aborted) return;
      // The kept edit begins a new record.
      if (kept && isGone(error)) form.startNew();
      else
        visit.set({
          ...OPENING,
          phase: isGone(error) ? 'deleted' : 'failed',
          obstacle: kept && obstacleIn(error),
        });
      return;
    }
    keep();
    keptWork.follow(name, read, { signal });
    if (id) lock?.hold(id, signal);
  }

  function noteDeletion(): 'deleted' {
    // Its files were deleted with it.
    const left = fit(withoutGoneFiles(written(), own.base));
    own = { ...begun(own.id, own.signal), isDeleted: true };
    form.show(left);
    keep();
    return 'deleted';
  }

  /** Takes over what others have saved. Returns what keeps the record from being sent then. */
  async function look(mine: Work<Edited>): Promise<SaveOutcome | undefined> {
    mine.isCurrent = false;
    let theirs: Edited;
    try {
      theirs = await getNow(mine.id);
    } catch (error) {
      logger.error(error);
      if (mine.signal.aborted) return false;
      return statusOf(error) === 404 ? noteDeletion() : (obstacleIn(error) ?? false);
    }
    if (mine.signal.aborted) {
      lock?.release(mine.id).catch(logger.error);
      return false;
    }
    const next = catchUp({ ...mine, record: written() }, theirs);
    take({ ...next, base: theirs });
    // While one holds the lock, others' changes come as a surprise.
    return lock && next.isOvertaken && !isSame(next.record, theirs) ? `${NOTE}.merged` : undefined;
  }

  function finish(mine: Work<Edited>, replaced: string[] = []): true {
    for (const id of replaced) deleteReplaced(restClient, id, mark).catch(logger.error);
    if (mine.signal.aborted) return true;
    mine.isDone = true;
    keptWork.drop(nameOf(mine.id));
    if (mine.id) return true;
    // The next new record.
    own = begun('', mine.signal);
    form.show(form.first());
    return true;
  }

  async function isUpdated(id: string, { base, signal }: Work<Edited>, record: Edited): Promise<boolean> {
    const now = await getNow(id);
    // Where the edit has only removed something, the old record holds all that was sent, too.
    const isThere = !isSame(now, base) && isStored(now, record);
    // Nobody needs the lock any more.
    if (isThere || signal.aborted) lock?.release(id).catch(logger.error);
    return isThere;
  }

  /** Saves it once: without an answer the server may have done it, and is asked before anything is sent again. */
  async function send(mine: Work<Edited>, record: Edited, sending: Sending): Promise<Answer> {
    const { signal, sent: before } = mine;
    const id = mine.isDeleted ? '' : mine.id;
    let outcome: Answer[0] = 'unknown';
    const note = (sent: Edited[]) => {
      mine.sent = sent;
      if (own === mine) keep();
    };
    try {
      const made = id || (await findMade(before));
      if (!id && made && before.every((attempt) => isSame(attempt, record))) return ['saved'];
      note([...before, record]);
      const request = async () => {
        if (!made) return server.create(record, sending);
        if (!id) await lock?.regain(made);
        return server.update(made, record, sending);
      };
      const find = async () => {
        outcome = 'unknown';
        const isThere = await (made ? isUpdated(made, mine, record) : server.find(record));
        outcome = 'absent';
        return Boolean(isThere);
      };
      await surely(request, { find, signal });
      return ['saved'];
    } catch (error) {
      logger.error(error);
      if (!isAnswer(error)) return [outcome, error];
      note(before);
      return ['refused', error];
    }
  }

  /** Deletes the uploads of a draft that is given up. A save whose answer was lost may have stored some. */
  async function dropUploads({ id, base, sent }: Work<Edited>): Promise<void> {
    const uploads = without(filesIn(written(), ...sent), filesIn(base));
    if (sent.length === 0) return drop(uploads);
    try {
      const made = id || (await findMade(sent));
      drop(made ? without(uploads, filesIn(form.written(await server.get(made)))) : uploads);
    } catch (error) {
      if (statusOf(error) === 404) drop(uploads);
      else logger.error(error);
    }
  }

  const conflicts = () => conflictsLeft(own.conflicts, written());

  return {
    visit,
    isBegun,
    /** `id` is empty for a new record. Returns what closes it; the form's content is kept for the next visit. */
    open(id = ''): () => void {
      const life = new AbortController();
      own = begun(id, life.signal);
      void begin();
      return () => {
        life.abort();
        form.clear();
        visit.set(OPENING);
      };
    },
    retry: () => void begin(),

    /** What the editor tells as it opens. After an interruption it asks only if the record was deleted. */
    news(): EditorDialog | null {
      const { isRestored, isOvertaken, isOrphan } = visit.get();
      if (isRestored && (isOrphan || router.isChosen())) return { question: 'restored' };
      return isRestored && isOvertaken ? { note: `${NOTE}.merged` } : null;
    },

    conflicts,
    /** `theirs` are the conflicts in which the stored version stays. */
    choose(theirs: Conflict[]): void {
      const open = conflicts();
      own.conflicts = [];
      change(() => form.show(settled(written(), open, theirs), own.base));
      keep();
    },

    /** Takes over what others have saved, where no lock keeps them off. Returns what ends the save. */
    compare: async (): Promise<SaveOutcome | undefined> =>
      own.id && !own.isDeleted && !lock ? look(own) : undefined,

    async save(isReset = false): Promise<SaveOutcome> {
      const mine = own;
      const { signal } = mine;
      const isUpdate = mine.id !== '' && !mine.isDeleted;
      for (let refusals = 0; refusals < 3; refusals++) {
        const obstacle = isUpdate && !mine.isCurrent ? await look(mine) : undefined;
        if (obstacle !== undefined) return obstacle;
        if (signal.aborted || conflicts().length > 0) return false;
        if (isUpdate && !isBegun()) {
          lock?.release(mine.id).catch(logger.error);
          return finish(mine);
        }
        const record = written();
        const replaced = without(filesIn(mine.base, ...mine.sent), filesIn(record));
        const [outcome, error] = await send(mine, record, {
          isReset,
          work: {
            name: nameOf(mine.id),
            title: form.titleOf(record),
            isLeft: () => signal.aborted,
            replaced: { ids: replaced, mark },
          },
        });
        if (outcome === 'saved') return finish(mine, replaced);
        if (signal.aborted) return false;
        const status = statusOf(error);
        // After a second refusal the save is let through: the versions of such a server never match.
        mine.isCurrent = status === 412 && refusals > 0;
        if (outcome === 'unknown') return `${NOTE}.unanswered`;
        if (!isUpdate) return false;
        if (status === 404) return noteDeletion();
        // Somebody else has saved it in the moment since it was compared, or has the lock.
        if (outcome === 'refused' && !(lock ? isBeingEdited(error) : status === 412)) return false;
      }
      return false;
    },

    discard(): void {
      void dropUploads(own);
      own.isDone = true;
      keptWork.drop(nameOf(own.id));
      if (own.id) lock?.release(own.id).catch(logger.error);
    },
    /** Drops what was restored. */
    startOver(): void {
      void dropUploads(own);
      const { id, base, signal } = own;
      own = { ...begun(id, signal), ...(id && { base }) };
      form.show(id ? base : form.first(), id ? base : undefined);
      keep();
    },

    /** Deletes an upload that came too late for its place. */
    drop: ({ id }: Named) => drop([id]),
    /** Takes something out of the form. The files of a stored record go with its save. */
    remove: change,
    /** The same for a picture. If only the form names its file, and that can't be deleted, it stays, and this is false. */
    async removePicture(file: Named | null | undefined, act: () => void): Promise<boolean> {
      if (!file || own.id || own.sent.length > 0) change(act);
      else {
        try {
          await restClient.call('DELETE /api/files/:id', { id: file.id });
        } catch (error) {
          logger.error(error);
          return false;
        }
        if (filesIn(written()).includes(file.id)) act();
      }
      return true;
    },
  };
}

export type RecordDraft = Omit<ReturnType<typeof createDraft<object>>, 'open'>;
