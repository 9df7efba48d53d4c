import type { WithUploads } from '../../../protocol/bridge.ts';
import type { MediaFile } from '../../../protocol/files.ts';
import { conflictsLeft, withTheirs, type Conflict } from '../../../shared/rules/conflicts.ts';
import { catchUp, type Draft } from '../../../shared/rules/drafts.ts';
import type { Widgets } from '../../app/widgets.ts';
import type { fileDifference } from './fileDifference.ts';

interface Form<Edited> {
  record(): Edited;
  /** As it was loaded. */
  loaded(): Edited | undefined;
  /** A new one. */
  blank(): Edited;
  /** Whether there is anything to keep. */
  isBegun(): boolean;
  /** Puts in what somebody has begun; `base` is what the server has of it. */
  restore(record: Edited, base?: Edited): void;
  getFileDifference(edited: Edited, loaded: Edited): ReturnType<typeof fileDifference>;
}

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : value === null ? 'none' : typeof value);

/** What a new record has, with the kept values that still fit: an earlier version of the client may have kept them. */
function fitted<Edited extends object>(kept: Partial<Edited> | undefined, blank: Edited): Edited {
  const fits = ([field, value]: [string, unknown]) => kindOf(value) === kindOf(Reflect.get(blank, field));
  return { ...blank, ...Object.fromEntries(Object.entries(kept ?? {}).filter(fits)) };
}

/** What somebody writes in an editor. It outlives its screen, until the server has it or it is given up. */
export function createKeptDraft<Edited extends { avatar: MediaFile[] }>(
  keptWork: Widgets['keptWork'],
  name: string,
  form: Form<Edited>,
) {
  const blank = form.blank();
  let following = new AbortController();
  let sent: Edited[] = [];
  let conflicts: Conflict[] = [];

  const now = (): Draft<Edited> => ({
    record: form.record(),
    base: form.loaded() ?? blank,
    sent,
    conflicts,
  });

  function read(): (Draft<Edited> & WithUploads) | null {
    if (!form.isBegun()) return null;
    const draft = now();
    // What was sent may be stored, and names its files.
    const uploads = sent.length > 0 ? [] : form.getFileDifference(draft.record, draft.base).addedFiles;
    return { ...draft, uploads: uploads.map(({ id }) => id).join(' ') };
  }

  function keep() {
    const work = !following.signal.aborted && read();
    if (work) keptWork.keep(name, work);
  }

  return {
    name,
    now,
    /** What was sent without an answer: the server may have it. */
    sent: () => sent,
    setSent(attempts: Edited[]) {
      sent = attempts;
      keep();
    },
    /** Goes on with what was joined with the server's record. */
    take(next: Draft<Edited>) {
      form.restore(next.record, next.base);
      ({ sent, conflicts } = next);
      keep();
    },
    /** Where somebody has to choose whose version stays. */
    conflicts: () => conflictsLeft(conflicts, form.record()),
    /** Theirs stays in these, and mine in all others. */
    choose(theirs: Conflict[]) {
      conflicts = [];
      form.restore(theirs.reduce(withTheirs, form.record()), form.loaded());
    },
    isThere: () => keptWork.find(name) !== undefined,

    /** Brings back what an earlier visit has left. */
    restore(): { isRestored: boolean; isOvertaken: boolean } {
      const { record, base, ...kept } = keptWork.find<Draft<Edited>>(name) ?? {};
      sent = [];
      conflicts = [];
      if (!record) return { isRestored: false, isOvertaken: false };
      const draft = { sent, conflicts, ...kept, record: fitted(record, blank), base: fitted(base, blank) };
      const loaded = form.loaded();
      const next = catchUp(draft, loaded ?? draft.base);
      ({ sent, conflicts } = next);
      form.restore(next.record, loaded && next.base);
      const isRestored = form.isBegun();
      if (!isRestored) keptWork.drop(name);
      return { isRestored, isOvertaken: isRestored && next.isOvertaken };
    },
    /** Keeps all that is written from now on, until `visit` ends. */
    follow(visit: AbortSignal) {
      following = new AbortController();
      visit.addEventListener('abort', () => following.abort());
      keptWork.follow(name, read, following);
    },
    /** The server has it, or nobody wants it any more. */
    forget() {
      following.abort();
      sent = [];
      conflicts = [];
      keptWork.drop(name);
    },
  };
}

export type KeptDraft<Edited extends { avatar: MediaFile[] }> = ReturnType<typeof createKeptDraft<Edited>>;
