import type { SavedWork, WithUploads } from '../../../protocol/bridge.ts';
import type { FileMark, MediaFile } from '../../../protocol/files.ts';
import { deleteReplaced } from '../../../shared/requests/replacedFile.ts';
import { conflictsLeft, settled, type Conflict } from '../../../shared/rules/conflicts.ts';
import { catchUp, fitted, withoutGoneFiles, type Draft } from '../../../shared/rules/drafts.ts';
import { holds, isSame } from '../../../shared/rules/versions.ts';
import { state } from '../../../shared/state.ts';
import { statusOf } from '../../app/server/restClient.ts';
import type { Widgets } from '../../app/widgets.ts';
import { isBeingEdited } from './editLock.ts';
import type { EditorDialog, SaveOutcome } from './editorFlow.ts';
import { adoptOrphan, isGone } from './orphans.ts';
import { saveSurely } from './saveSurely.ts';

export type DraftNeeds = Pick<Widgets, 'keptWork' | 'restClient' | 'router' | 'createLogger'>;

/** A file. */
type Named = Pick<MediaFile, 'id'>;

export interface Sending {
  /** It was agreed that people start again. */
  isReset: boolean;
  work: SavedWork;
}

/** What the editor of one kind of record says of it. */
export interface Kind<Edited> {
  name: 'product' | 'category' | 'instruction' | 'course' | 'call';
  /** Of the files that are uploaded for it. */
  mark: FileMark;
  form: {
    /** What stands in it: the same object until something is written. */
    record(): Edited;
    /** What a new one begins with. */
    first(): Edited;
    /** Whether nothing was done to a new one. */
    isUntouched(record: Edited): boolean;
    /** `stored` is what the server has of it. */
    show(record: Edited, stored?: Edited): void;
    clear(): void;
    titleOf(record: Edited): string;
    filesOf(record: Edited): Named[];
    /** `mine` with what others have changed since `before`, where it takes more than a merge. */
    join?(before: Edited, mine: Edited, theirs: Edited): Edited;
    /** Opens that of a new one. */
    startNew(): void;
  };
  server: {
    get(id: string): Promise<Edited>;
    /** The id of what it has made of a new record. */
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
    /** For the editor that opens. `isBegun`: its person comes back to it. */
    open(id: string, isBegun: boolean, signal: AbortSignal): Promise<Edited>;
    /** For who may have lost it. */
    regain(id: string): Promise<Edited>;
    release(id: string): Promise<unknown>;
    hold(id: string, signal: AbortSignal): void;
  };
}

interface Visit {
  phase: 'opening' | 'open' | 'failed' | 'deleted';
  /** What an earlier visit has left is in the form. */
  isRestored: boolean;
  /** Since that was begun, somebody else has saved the record, */
  isOvertaken: boolean;
  /** or deleted it: what was written is the draft of a new one. */
  isOrphan: boolean;
  /** The server has made what an earlier visit has sent without an answer. */
  isStored: boolean;
}

const OPENING: Visit = {
  phase: 'opening',
  isRestored: false,
  isOvertaken: false,
  isOrphan: false,
  isStored: false,
};

/** As it is kept: an earlier version of the client kept the fields of some records beside `loaded`. */
interface Kept<Edited> extends Draft<Edited>, WithUploads {
  loaded: object;
  isOrphan: boolean;
}

interface Work<Edited> extends Omit<Draft<Edited>, 'record'> {
  /** Empty for a new one. */
  id: string;
  signal: AbortSignal;
  /** Uploads that have left the form while the server may name them. */
  parted: Named[];
  /** What the stored record names until the save that is under way. */
  replaced: Named[];
  /** `base` is what the server has: an update overwrites nothing. */
  isCurrent: boolean;
  isDeleted: boolean;
  /** The server has said that it hasn't made what was sent without an answer. */
  isRefuted: boolean;
  /** The server has it, or nobody wants it any more. */
  isDone: boolean;
}

const NOTE = 'instructions.editor.instructionForm.popup.note.content';

const without = (files: Named[], others: Named[]) =>
  files.filter(({ id }) => !others.some((other) => other.id === id));

/**
 * What somebody writes of a record. It outlives its screen, takes over what others save meanwhile, and is saved once,
 * however often an answer gets lost.
 */
export function createDraft<Edited extends object>(
  { keptWork, restClient, router, createLogger }: DraftNeeds,
  { name: kind, mark, form, server, lock }: Kind<Edited>,
) {
  const { isStored = holds } = server;
  const logger = createLogger(`Editing/${kind}`);
  const visit = state(OPENING);
  const getNow = (id: string) => (lock ? lock.regain(id) : server.get(id));
  const nameOf = (id: string) => `${kind} ${id || 'new'}`;

  const begun = (id: string, signal: AbortSignal): Work<Edited> => ({
    id,
    signal,
    base: form.first(),
    sent: [],
    conflicts: [],
    parted: [],
    replaced: [],
    isCurrent: true,
    isDeleted: false,
    isRefuted: false,
    isDone: false,
  });
  let own = begun('', AbortSignal.abort());

  const isBegun = () => (own.id ? !isSame(form.record(), own.base) : !form.isUntouched(form.record()));
  const uploads = () => without(form.filesOf(form.record()), form.filesOf(own.base));

  function drop(files: Named[]): void {
    for (const { id } of files) restClient.call('DELETE /api/files/:id', { id }).catch(logger.error);
  }

  function read(): (Draft<Edited> & WithUploads) | null {
    if (own.isDone || !isBegun()) return null;
    const { base, sent, conflicts } = own;
    // What was sent may be stored, and names its files.
    const ids = sent.length > 0 ? [] : uploads().map(({ id }) => id);
    return { record: form.record(), base, sent, conflicts, uploads: ids.join(' ') };
  }

  function keep(): void {
    if (own.signal.aborted) return;
    const work = read();
    if (work) keptWork.keep(nameOf(own.id), work);
    else keptWork.drop(nameOf(own.id));
  }

  /** Uploads that the form no longer names go, unless the server may name them. */
  function change(act: () => void): void {
    const before = uploads();
    act();
    const gone = without(before, [...form.filesOf(form.record()), ...form.filesOf(own.base)]);
    if (own.sent.length > 0) own.parted.push(...gone);
    else drop(gone);
  }

  function take({ record, base, sent, conflicts }: Draft<Edited>): void {
    const isOther = record !== form.record() || !isSame(base, own.base);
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

  const sentIn = (kept: Partial<Kept<Edited>> | undefined) =>
    (kept?.sent ?? []).map((attempt) => fitted(attempt, form.first()));

  async function openNew(kept: Partial<Kept<Edited>> | undefined): Promise<Partial<Visit>> {
    const mine = own;
    const { isOrphan = false, record = kept } = kept ?? {};
    const sent = sentIn(kept);
    if (kept) await server.prepare?.();
    const made = await findMade(sent).catch(logger.error);
    if (mine.signal.aborted) return {};
    const restored = fitted(record, form.first());
    const isMade = made !== undefined && isSame(restored, sent.at(-1));
    if (!isMade) mine.sent = sent;
    form.show(isMade ? form.first() : restored);
    return { isStored: isMade, isOrphan, isRestored: kept !== undefined && !isMade };
  }

  async function openStored(kept: Partial<Kept<Edited>> | undefined): Promise<Partial<Visit>> {
    const mine = own;
    const { id, signal } = mine;
    const theirs = await (lock ? lock.open(id, kept !== undefined, signal) : server.get(id));
    if (signal.aborted) return {};
    const { conflicts = [], record = kept, base: before = kept?.loaded } = kept ?? {};
    const sent = sentIn(kept);
    const base = fitted(before, form.first(), theirs);
    const next = catchUp(
      { record: fitted(record, form.first(), base), base, sent, conflicts },
      theirs,
      form.join,
    );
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
      // The new one begins with it.
      if (kept && isGone(error)) form.startNew();
      else visit.set({ ...OPENING, phase: statusOf(error) === 404 ? 'deleted' : 'failed' });
      return;
    }
    keep();
    keptWork.follow(name, read, { signal });
    if (id) lock?.hold(id, signal);
  }

  function noteDeletion(): 'deleted' {
    // Its files went with it.
    const left = fitted(withoutGoneFiles(form.record(), own.base), form.first());
    own = { ...begun(own.id, own.signal), isDeleted: true };
    form.show(left);
    keep();
    return 'deleted';
  }

  /** Takes over what others have saved. Answers with what keeps the record from being sent then. */
  async function look(mine: Work<Edited>): Promise<SaveOutcome | undefined> {
    mine.isCurrent = false;
    let theirs: Edited;
    try {
      theirs = await getNow(mine.id);
    } catch (error) {
      logger.error(error);
      if (mine.signal.aborted) return false;
      if (statusOf(error) === undefined) return `${NOTE}.unanswered`;
      if (statusOf(error) === 404) return noteDeletion();
      return lock !== undefined && isBeingEdited(error) && `${NOTE}.beingEdited`;
    }
    if (mine.signal.aborted) {
      lock?.release(mine.id).catch(logger.error);
      return false;
    }
    const next = catchUp({ ...mine, record: form.record() }, theirs, form.join);
    take({ ...next, base: theirs });
    // Nobody expects that while they hold the lock.
    return lock && next.isOvertaken && !isSame(next.record, theirs) ? `${NOTE}.merged` : undefined;
  }

  function finish(mine: Work<Edited>): true {
    // What has come back into the record since stays.
    const replaced = without(mine.replaced, form.filesOf(form.record()));
    for (const { id } of replaced) deleteReplaced(restClient, id, mark).catch(logger.error);
    if (mine.signal.aborted) return true;
    mine.isDone = true;
    keptWork.drop(nameOf(mine.id));
    if (mine.id) return true;
    // The next one.
    own = begun('', mine.signal);
    form.show(form.first());
    return true;
  }

  async function isUpdated({ id, base, signal }: Work<Edited>, attempt: Edited): Promise<string | undefined> {
    const now = await getNow(id);
    // What was only taken away is missing in what the old record says, too.
    const isThere = !isSame(now, base) && isStored(now, attempt);
    // Nobody needs the lock any more.
    if (isThere || signal.aborted) lock?.release(id).catch(logger.error);
    return isThere ? id : undefined;
  }

  async function send(mine: Work<Edited>, isReset: boolean): Promise<void> {
    const record = form.record();
    mine.replaced = [...without(form.filesOf(mine.base), form.filesOf(record)), ...mine.parted];
    const work: SavedWork = {
      name: nameOf(mine.id),
      title: form.titleOf(record),
      isLeft: () => mine.signal.aborted,
      replaced: { ids: mine.replaced.map(({ id }) => id), mark },
    };
    const sending = { isReset, work };
    const id = mine.isDeleted ? '' : mine.id;
    // Of a stored one `base` knows what has become of them.
    const before = id ? mine.sent : [];
    await saveSurely<Edited, string>({
      record,
      sent: id ? [] : mine.sent,
      onSent(sent) {
        mine.sent = [...before, ...sent];
        if (own === mine) keep();
      },
      async send(made = id) {
        if (made && !id) await lock?.regain(made);
        await (made ? server.update(made, record, sending) : server.create(record, sending));
      },
      async find(attempt) {
        mine.isRefuted = false;
        mine.signal.throwIfAborted();
        const made = await (id ? isUpdated(mine, attempt) : server.find(attempt));
        mine.isRefuted = !made;
        return made;
      },
    });
  }

  /** Those of a draft that is given up. A save whose answer was lost may have stored some. */
  async function dropUploads({ id, sent, parted }: Work<Edited>): Promise<void> {
    const gone = [...uploads(), ...parted];
    if (sent.length === 0) return drop(gone);
    try {
      const made = id || (await findMade(sent));
      drop(made ? without(gone, form.filesOf(await server.get(made))) : gone);
    } catch (error) {
      if (statusOf(error) === 404) drop(gone);
      else logger.error(error);
    }
  }

  const conflicts = () => conflictsLeft(own.conflicts, form.record());

  return {
    visit,
    nameOf,
    isBegun,
    /** `id` is empty for a new one. Answers with the way to close, which leaves what is in the form for the next visit. */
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

    /** What a person hears as the editor opens. Only who begins anew is asked. */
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
      change(() => form.show(settled(form.record(), open, theirs), own.base));
      keep();
    },

    /** Takes over what others have saved, where no lock keeps them off. Answers with what ends the save. */
    compare: async (): Promise<SaveOutcome | undefined> =>
      own.id && !own.isDeleted && !lock ? look(own) : undefined,

    async save(isReset = false): Promise<SaveOutcome> {
      const mine = own;
      const { signal } = mine;
      for (let refusals = 0; refusals < 3; refusals++) {
        const isUpdate = mine.id !== '' && !mine.isDeleted;
        const obstacle = isUpdate && !mine.isCurrent ? await look(mine) : undefined;
        if (obstacle !== undefined) return obstacle;
        if (signal.aborted || conflicts().length > 0) return false;
        if (isUpdate && !isBegun()) {
          lock?.release(mine.id).catch(logger.error);
          return finish(mine);
        }
        try {
          await send(mine, isReset);
          return finish(mine);
        } catch (error) {
          logger.error(error);
          if (signal.aborted) return false;
          const status = statusOf(error);
          // Whoever is refused again is let through: their server's versions never match.
          mine.isCurrent = status === 412 && refusals > 0;
          if (status === undefined && !mine.isRefuted) return `${NOTE}.unanswered`;
          if (!isUpdate) return false;
          if (status === 404) return noteDeletion();
          // Somebody else has saved it in the moment since it was compared, or has the lock.
          if (status !== undefined && !(lock ? isBeingEdited(error) : status === 412)) return false;
        }
      }
      return false;
    },

    /** Ends the edit of what has not changed. */
    unlock: () => void lock?.release(own.id).catch(logger.error),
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

    /** An upload that came too late for its place. */
    drop,
    /** Takes something out of the form. The files of a stored record go with its save. */
    remove: change,
    /** The same for a picture, which stays with its file while nothing but the form names that. False then. */
    async removePicture(file: Named | null | undefined, act: () => void): Promise<boolean> {
      if (!file || own.id || own.sent.length > 0) change(act);
      else {
        try {
          await restClient.call('DELETE /api/files/:id', { id: file.id });
        } catch (error) {
          logger.error(error);
          return false;
        }
        if (form.filesOf(form.record()).some(({ id }) => id === file.id)) act();
      }
      return true;
    },
  };
}

export type RecordDraft = Omit<ReturnType<typeof createDraft<object>>, 'open'>;
