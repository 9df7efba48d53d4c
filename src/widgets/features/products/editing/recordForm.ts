import type { SavedWork } from '../../../../protocol/bridge.ts';
import type { MediaFile } from '../../../../protocol/files.ts';
import { holds, isSame, merge } from '../../../../shared/rules/versions.ts';
import { state } from '../../../../shared/state.ts';
import type { Logger } from '../../../app/logger.ts';
import { statusOf, type RestClient } from '../../../app/server/restClient.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { conflictsBetween, withTheirs, type Conflict } from '../../editing/conflicts.ts';
import { fileDifference } from '../../editing/fileDifference.ts';
import { adoptOrphan, isGone, withoutFilesOf } from '../../editing/orphans.ts';
import { saveSurely } from '../../editing/saveSurely.ts';
import { filesOf, type Files } from '../productHelpers.ts';
import type { createFormFiles } from './formFiles.ts';

/**
 * What is special about one kind of record. `Content` is what is written of it, a `Draft` what its form holds, each field
 * the same object until it changes.
 */
interface Kind<Content extends Files, Draft extends Files, Stored> {
  name: 'product' | 'category';
  titleOf(content: Content): string;
  contentIn(stored: Stored): Content;
  contentOf(draft: Draft): Content;
  draftOf(content: Content): Draft;
  form(): Draft;
  isEmpty(draft: Draft): boolean;
  /** What the form of a new one begins with. */
  first(): Draft;
  show(draft: Draft, stored?: Stored): void;
  clear(): void;
  loading(): void;
  notLoaded(error: unknown): void;
  sending(): void;
  notSaved(error: unknown): void;
  /** Empties the form. */
  saved(): void;

  get(id: string): Promise<Stored>;
  /** The record that was made of `content`, where there is one. */
  find(content: Content): Promise<Stored | undefined>;
  create(content: Content, work: SavedWork): Promise<Stored>;
  update(id: string, content: Content, work: SavedWork): Promise<Stored>;
}

export interface Visit {
  isReady: boolean;
  /** What an earlier visit has left is in the form. */
  isRestored: boolean;
  /** Since that was begun, somebody else has stored the record. */
  isOvertaken: boolean;
  /** What an earlier visit has sent was stored after all. */
  isCreated: boolean;
  /** The fields that somebody else has changed too. */
  conflicts: Conflict[];
}

const CLOSED: Visit = {
  isReady: false,
  isRestored: false,
  isOvertaken: false,
  isCreated: false,
  conflicts: [],
};

/** The answer to an update of a record that is another by now. */
const CHANGED_MEANWHILE = 412;

const without = (files: MediaFile[], others: MediaFile[]) => fileDifference(files, others).addedFiles;

const typeOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value);

/** The fields of `whole`, as far as `kept` has them: another version of the client may have written it. */
const restore = <Draft extends object>(kept: object, whole: Draft): Draft =>
  Object.fromEntries(
    Object.entries(whole).map(([field, value]) => {
      const own: unknown = Reflect.get(kept, field);
      return [field, typeOf(own) === typeOf(value) ? own : value];
    }),
  ) as Draft;

interface Needs {
  keptWork: Widgets['keptWork'];
  restClient: Pick<RestClient, 'ended'>;
  router: Pick<Widgets['router'], 'go'>;
  files: ReturnType<typeof createFormFiles>;
  logger: Pick<Logger, 'error'>;
}

/**
 * The form of a product or a category. It outlives its screen, takes over what others have stored meanwhile, and finds out
 * what became of a save whose answer was lost.
 */
export function createRecordForm<Content extends Files, Draft extends Files, Stored extends { _id: string }>(
  { keptWork, restClient, router, files, logger }: Needs,
  kind: Kind<Content, Draft, Stored>,
) {
  /** With all that the draft holds. */
  interface Kept {
    /** What its edit began from. */
    loaded?: Stored;
    /** Without an answer. */
    sent?: Content[];
  }

  const visit = state(CLOSED);
  /** Counts the records that the form has held: an answer belongs to the one that asked. */
  let round = 0;
  let loaded: Stored | undefined;
  let untouched: Draft | undefined;
  /** As the server had it when it was last asked. */
  let latest: Stored | undefined;
  /** Somebody has deleted it. What is written is a new one then. */
  let isDeleted = false;
  let sent: Content[] = [];
  /** Uploads that have left the form while the server may name them. */
  let parted: MediaFile[] = [];

  const nameOf = (id = 'new') => `${kind.name} ${id}`;
  const storedFiles = () => (untouched ? filesOf(untouched) : []);
  const uploads = () => without(filesOf(kind.form()), storedFiles());
  const isBegun = () => (untouched ? !isSame(kind.form(), untouched) : !kind.isEmpty(kind.form()));

  function fill(draft: Draft, stored?: Stored): void {
    loaded = stored;
    untouched = stored && kind.draftOf(kind.contentIn(stored));
    kind.show(draft, stored);
  }

  function forget(): void {
    round++;
    loaded = untouched = latest = undefined;
    isDeleted = false;
    sent = [];
    parted = [];
  }

  /** The form with what others have stored since its edit began. */
  function mergeWith(stored: Stored): { merged: Content; conflicts: Conflict[] } {
    const [mine, theirs] = [kind.contentOf(kind.form()), kind.contentIn(stored)];
    const base = sent.findLast((one) => holds(theirs, one)) ?? kind.contentIn(loaded ?? stored);
    const merged = merge(base, mine, theirs);
    return { merged, conflicts: conflictsBetween(merged, merge(base, theirs, mine)) };
  }

  const hasChangedSince = (stored: Stored) =>
    loaded !== undefined && !isSame(kind.contentIn(loaded), kind.contentIn(stored));

  function takeOver(merged: Content, stored: Stored): void {
    if (!hasChangedSince(stored)) return;
    const before = uploads();
    sent = [];
    fill(kind.draftOf(merged), stored);
    files.drop(without(before, [...filesOf(merged), ...storedFiles()]));
  }

  /** What the server has made of a new record whose answers were lost. */
  async function findMade(attempts: Content[]): Promise<Stored | undefined> {
    for (const attempt of attempts.toReversed()) {
      const made = await kind.find(attempt);
      if (made) return made;
    }
    return undefined;
  }

  /** Those of a draft that is given up. A save whose answer was lost may have stored some. */
  async function dropUploads(): Promise<void> {
    const [gone, id, attempts] = [[...uploads(), ...parted], loaded?._id, sent];
    if (attempts.length === 0) return files.drop(gone);
    try {
      const stored = await (id ? kind.get(id) : findMade(attempts));
      files.drop(without(gone, stored ? filesOf(kind.contentIn(stored)) : []));
    } catch (error) {
      if (statusOf(error) === 404) files.drop(gone);
      else logger.error(error);
    }
  }

  /** Uploads go as they leave the form. The files of a stored record go with its update. */
  function removeWithFiles(remove: () => void): void {
    const before = uploads();
    remove();
    const gone = without(before, uploads());
    if (sent.length > 0) parted.push(...gone);
    else files.drop(gone);
  }

  async function openNew(kept: Kept | undefined, asked: number): Promise<void> {
    const { sent: attempts = [] } = kept ?? {};
    const made = await findMade(attempts).catch(logger.error);
    if (asked !== round) return;
    const first = kind.first();
    const restored = restore(kept ?? {}, first);
    const isCreated = Boolean(made) && isSame(kind.contentOf(restored), attempts.at(-1));
    const isRestored = Boolean(kept) && !isCreated;
    if (isRestored) sent = attempts;
    fill(isRestored ? restored : first);
    visit.set({ ...CLOSED, isReady: true, isRestored, isCreated });
  }

  async function openStored(id: string, kept: Kept | undefined, asked: number): Promise<void> {
    kind.loading();
    const stored = await kind.get(id);
    if (asked !== round) return;
    latest = stored;
    const { loaded: before, sent: attempts = [] } = kept ?? {};
    const [base, now] = [before && kind.contentIn(before), kind.contentIn(stored)];
    if (kept && base) fill(restore(kept, kind.draftOf(base)), before);
    else fill(kind.draftOf(now), stored);
    sent = attempts;
    // The change may be this person's own.
    const isOvertaken = hasChangedSince(stored) && !attempts.some((one) => holds(now, one));
    const { merged, conflicts } = mergeWith(stored);
    // Otherwise the save asks.
    if (conflicts.length === 0) takeOver(merged, stored);
    visit.set({ ...CLOSED, isReady: true, isRestored: isBegun(), isOvertaken });
  }

  async function open(id: string | undefined, life: AbortSignal): Promise<void> {
    const asked = ++round;
    visit.set(CLOSED);
    await restClient.ended(nameOf(id));
    if (id === undefined) await adoptOrphan(keptWork, kind.name, kind.get);
    if (asked !== round) return;
    const kept = keptWork.find<Kept>(nameOf(id));
    try {
      await (id === undefined ? openNew(kept, asked) : openStored(id, kept, asked));
    } catch (error) {
      logger.error(error);
      if (asked !== round) return;
      // The new one begins with it.
      if (kept && isGone(error)) return router.go(`/products/create/${kind.name}`);
      return kind.notLoaded(error);
    }
    if (asked !== round) return;
    function read() {
      if (!isBegun()) return null;
      // What was sent may be stored, and names its files.
      const ids = sent.length > 0 ? [] : uploads().map((file) => file.id);
      return { ...kind.form(), loaded, sent, uploads: ids.join(' ') };
    }
    const work = read();
    if (work) keptWork.keep(nameOf(id), work);
    else keptWork.drop(nameOf(id));
    keptWork.follow(nameOf(id), read, { signal: life });
  }

  let retry = () => {};

  const form = {
    visit,
    isBegun,
    retry: () => retry(),

    /** Answers with the way to close. What is in the form then is kept. */
    open(id?: string): () => void {
      const life = new AbortController();
      retry = () => void open(id, life.signal);
      retry();
      return () => {
        life.abort();
        forget();
        kind.clear();
        visit.set(CLOSED);
      };
    },

    /** True when somebody else has changed the same: then `choose` must follow. All other changes of theirs are taken over. */
    async mustChoose(): Promise<boolean> {
      if (!loaded) return false;
      const asked = round;
      latest = undefined;
      const stored = await kind.get(loaded._id).catch((error: unknown) => {
        logger.error(error);
        if (asked === round) isDeleted = statusOf(error) === 404;
      });
      if (!stored || asked !== round) return false;
      latest = stored;
      const { merged, conflicts } = mergeWith(stored);
      if (conflicts.length === 0) takeOver(merged, stored);
      else visit.set({ ...visit.get(), conflicts });
      return conflicts.length > 0;
    },
    /** `theirs` are the conflicts in which the stored version stays. */
    choose(theirs: Conflict[]): void {
      if (latest) takeOver(theirs.reduce(withTheirs, mergeWith(latest).merged), latest);
    },

    /** False when the server has not stored it; 'contested' when `choose` must come first after all. */
    async save(refusals = 0): Promise<boolean | 'contested'> {
      const asked = round;
      const name = nameOf(loaded?._id);
      const id = isDeleted ? undefined : loaded?._id;
      const content = withoutFilesOf(isDeleted && loaded, kind.contentOf(kind.form()));
      const replaced = [...without(storedFiles(), filesOf(content)), ...parted];
      const work: SavedWork = {
        name,
        title: kind.titleOf(content),
        isLeft: () => asked !== round,
        replaced: { ids: replaced.map((file) => file.id), mark: 'productId' },
      };
      try {
        // Nobody knows what an update would overwrite.
        if (id && !latest) throw new Error('The record could not be compared.');
        await saveSurely({
          record: content,
          sent,
          onSent(attempts) {
            if (asked === round) sent = attempts;
            kind.sending();
          },
          send(made?: Stored) {
            const target = id ?? made?._id;
            return target ? kind.update(target, content, work) : kind.create(content, work);
          },
          async find(attempt) {
            if (!id) return kind.find(attempt);
            const stored = await kind.get(id);
            return holds(kind.contentIn(stored), attempt) ? stored : undefined;
          },
        });
      } catch (error) {
        logger.error(error);
        if (asked !== round) return false;
        kind.notSaved(error);
        // Somebody else has saved it in the moment since it was compared. Whoever is refused again is let through.
        if (statusOf(error) !== CHANGED_MEANWHILE || refusals === 2) return false;
        if (refusals === 0 && (await form.mustChoose())) return 'contested';
        // The form may be that of another record by now.
        return asked === round && form.save(refusals + 1);
      }
      files.dropReplaced(replaced);
      if (asked !== round) return true;
      forget();
      kind.saved();
      return true;
    },

    discard(): void {
      void dropUploads();
      forget();
      kind.clear();
    },
    /** Drops what was restored. */
    startOver(): void {
      const stored = latest;
      void dropUploads();
      forget();
      latest = stored;
      fill(stored ? kind.draftOf(kind.contentIn(stored)) : kind.first(), stored);
    },

    removeWithFiles,
    /** False when the icon of a new record had to stay, because its file has. */
    async removeAvatar(remove: () => void): Promise<boolean> {
      const { avatar } = kind.form();
      if (untouched || sent.length > 0 || !avatar) removeWithFiles(remove);
      else if (!(await files.dropAndWait(avatar))) return false;
      else if (kind.form().avatar === avatar) remove();
      return true;
    },
  };
  return form;
}

/** What a screen needs of it, whatever the record. */
export type RecordForm = Omit<ReturnType<typeof createRecordForm>, 'open'>;
