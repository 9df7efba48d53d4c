import { use, useEffect, useEffectEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

import type { UserRecord } from '../../../protocol/user.ts';
import { writeMoment } from '../../../shared/dates.ts';
import { untilUp } from '../../../shared/line.ts';
import { deliver } from '../../../shared/requests/deliver.ts';
import { statusOf } from '../../../shared/requests/RequestError.ts';
import { conflictsLeft, contestedIn, type Conflict } from '../../../shared/rules/conflicts.ts';
import { withSent } from '../../../shared/rules/drafts.ts';
import { isSame, merge } from '../../../shared/rules/versions.ts';
import { quoteOf } from '../../../shared/texts/texts.ts';
import { SetUnsaved } from '../../../ui/dialogs/unsaved.ts';
import type { Shell } from '../../core/shell.ts';
import { useShell } from '../../core/useShell.ts';
import type { Faults } from './faults.ts';
import { useIsLocked } from './useIsLocked.ts';
import { recordsIn } from './useRecords.ts';

export interface Origin<Draft> {
  /** The record as the server has it now; undefined when it was deleted. */
  find?(signal?: AbortSignal): Promise<Draft | undefined>;
  /** `mine` with what others have changed since `before`. */
  join?(before: Draft, mine: Draft, theirs: Draft): Draft;
  /**
   * The name of the field under which a value stands that somebody else has saved, and its words; none for an id that
   * nobody can read.
   */
  quote?(path: string[], value: unknown, draft: Draft): [name: string, words: string];
  /** What of a draft the server gets, for an editor whose draft also tells what is open in it. */
  sentOf?(draft: Draft): unknown;
  /** The name under which a new record is kept for its writer, whose sign-in may end meanwhile. */
  keptAs?: string;
  /** Stands in for these fields in what is kept, so that no password is written to the device. */
  secrets?: Partial<Draft>;
  /** For a request that looks for its own outcome, because the draft doesn't tell all that it changes. */
  isSure?: boolean;
  /** Nobody else writes it: what the same person has saved on another device gives way to their latest choice. */
  isOwn?: boolean;
}

/** Finds a known record in the list of its kind, for the kinds that can't be asked for one by one. */
export const findIn = <One extends { _id: unknown }, Draft>(
  list: (signal?: AbortSignal) => Promise<readonly One[]>,
  known: One | null | undefined,
  draftOf: (record: One) => Draft,
): Origin<Draft>['find'] =>
  known
    ? async (signal) => {
        const answer = await list(signal);
        // Only a true list can tell that a record is gone.
        if (!Array.isArray(answer)) throw new Error('The answer is no list.');
        const now = recordsIn(answer).find(({ _id }) => _id === known._id);
        return now && draftOf(now);
      }
    : undefined;

/** The same for the kinds that can be asked for one by one; there is none to find without an id. */
export const findOne = <One, Draft>(
  get: (id: string, signal?: AbortSignal) => Promise<One>,
  id: string | undefined,
  draftOf: (record: One) => Draft,
): Origin<Draft>['find'] =>
  id === undefined
    ? undefined
    : (signal) =>
        get(id, signal).then(draftOf, (error: unknown) => {
          if (statusOf(error) === 404) return undefined;
          throw error;
        });

/** Finds the signed-in user, who may have been changed on another device or by an administrator. */
export const findMe =
  <Draft>({ auth, http }: Pick<Shell, 'auth' | 'http'>, draftOf: (user: UserRecord) => Draft) =>
  async (signal?: AbortSignal): Promise<Draft> => {
    const now = await http.call('GET /api/users/me', { signal });
    if (now?._id !== auth.getCurrentUser()._id) throw new Error('The answer is not the signed-in user.');
    return draftOf(now);
  };

const quoteText = (path: string[], value: unknown): [string, string] => [
  path.at(-1) ?? '',
  String(value || '–'),
];

/** What somebody reads who would write over what others have just saved. */
const MEANWHILE = 'general.label.savedMeanwhile';

/** In ms. A save waits no longer for a list that creeps over a bad line. */
const PATIENCE = 8000;

/**
 * What somebody writes of a record. The list that they chose it from may be an hour old: what they haven't touched follows
 * the server, when the editor opens and once more before it is saved. Where the server doesn't tell, it stays as it is.
 */
export function useDraft<Draft extends object>(
  first: Draft,
  {
    find,
    join = merge,
    quote = quoteText,
    sentOf = (draft) => draft,
    keptAs = '',
    secrets,
    isSure = false,
    isOwn = false,
  }: Origin<Draft>,
) {
  const { keptWork, line, logger, texts, toast } = useShell();
  const [draft, setDraft] = useState(() => ({ ...structuredClone(first), ...keptWork.find<Draft>(keptAs) }));
  const [isSaving, setSaving] = useState(false);
  const isLocked = useIsLocked(isSaving);
  /** Where others have saved something else since this person began to write there. */
  const [contested, setContested] = useState<Conflict[]>([]);
  /** As it is drawn now: somebody may go on writing while a save waits for the line. */
  const newest = useRef(draft);
  const base = useRef(first);
  /** All that went out. Without an answer the server may have any of it. */
  const sent = useRef<Draft[]>([]);
  /** Ends what the editor is waiting for: the first question for the record, or a save. */
  const waiting = useRef<AbortController>(null);

  const saysTheSame = (one: Draft, other: Draft) => isSame(sentOf(one), sentOf(other));

  /** What `mine` was written on, with what this person's own saves have made of it by `now`. */
  const beforeOf = (now: Draft) =>
    sent.current.reduce((known, one) => withSent(known, one, now), base.current);

  /**
   * Returns the draft with what others have changed. Says so, and returns nothing, when the record was deleted, or when the
   * draft would write over what they have just saved: that stands beside it now, and may go with the next try.
   */
  async function catchUp(signal: AbortSignal): Promise<Draft | undefined> {
    if (!find) return newest.current;
    let theirs: Draft | undefined;
    try {
      theirs = await find(signal);
    } catch (error) {
      if (!signal.aborted) logger.error(error);
      return newest.current;
    }
    if (signal.aborted) return newest.current;
    if (!theirs) {
      toast.show({ text: 'general.label.deletedMeanwhile', type: 'error' });
      return undefined;
    }
    const now = theirs;
    const before = beforeOf(now);
    base.current = now;
    let joined = newest.current;
    let found: Conflict[] = [];
    // The form is drawn at once: a key pressed before the next drawing would bring the old values back.
    flushSync(() =>
      setDraft((written) => {
        joined = join(before, written, now);
        found = isOwn ? [] : contestedIn(before, joined, now);
        return joined;
      }),
    );
    if (found.length === 0) return joined;
    setContested((known) => [...known, ...found]);
    toast.show({ text: MEANWHILE, type: 'warn' });
    return undefined;
  }

  // Work is kept by user. After a lost sign-in nobody is signed in, so this drops nothing.
  const giveUp = useEffectEvent(() => keptWork.drop(keptAs));
  const begin = useEffectEvent((signal: AbortSignal) => void catchUp(signal));
  useEffect(() => {
    waiting.current = new AbortController();
    begin(waiting.current.signal);
    return () => {
      waiting.current?.abort();
      giveUp();
    };
  }, []);

  const keep = useEffectEvent((written: Draft) => {
    if (!keptAs) return;
    if (isSame(written, first)) giveUp();
    else keptWork.keep(keptAs, { ...written, ...secrets });
  });
  /** Whether something would be lost with the editor. */
  const hasChanged = () => !saysTheSame(draft, base.current);
  const tell = useEffectEvent((setUnsaved: (isUnsaved: boolean) => void) => setUnsaved(hasChanged()));
  const setUnsaved = use(SetUnsaved);
  useEffect(() => {
    newest.current = draft;
    keep(draft);
    tell(setUnsaved);
    return () => setUnsaved(false);
  }, [draft, setUnsaved]);

  /**
   * What is to be saved, as soon as there is a line; nothing when the person has closed the editor, or heard what others
   * have done.
   */
  const latest = async () => {
    // Only the end of the editor leaves it aborted.
    if (waiting.current?.signal.aborted) return undefined;
    waiting.current?.abort();
    const { signal } = (waiting.current = new AbortController());
    let written: Draft | undefined;
    do {
      // On a phone the editor covers the page's own notice.
      if (!line.isUp.get()) toast.show({ text: 'dialog.offline.text.noInternetConnection', type: 'info' });
      await untilUp(line, signal).catch(() => {});
      if (signal.aborted) return undefined;
      written = await catchUp(AbortSignal.any([signal, AbortSignal.timeout(PATIENCE)]));
    } while (written && !line.isUp.get());
    if (!written || signal.aborted) return undefined;
    sent.current.push(written);
    return written;
  };

  /**
   * Whether the server has all of `written`: it may, when a save got no answer. `null` when it can't. Fails when others
   * have changed the record meanwhile, for then it must not go out again as it is.
   */
  const isStored = async (written: Draft, signal: AbortSignal) => {
    const now = await find?.(signal);
    if (!now) return null;
    if (saysTheSame(join(beforeOf(now), written, now), now)) return true;
    if (!saysTheSame(now, base.current)) throw new Error('Somebody else has changed the record.');
    return false;
  };

  /**
   * Sends what `latest` has answered with, by `send`, and once more if the line is lost meanwhile. Rejects when the server
   * hasn't got it; who has closed the editor meanwhile hears no more of it. A new record can't be looked for here:
   * `useSaveOnce` does it.
   */
  const store = async <Answer>(written: Draft, send: (life: AbortSignal) => Promise<Answer>) => {
    const { signal } = waiting.current!;
    try {
      if (!find || isSure) return await send(signal);
      return await deliver(send, { line, signal, find: (end) => isStored(written, end) });
    } catch (error) {
      if (signal.aborted) return new Promise<never>(() => {});
      throw error;
    }
  };

  /**
   * Sends what is written by `send`, and then what somebody has added to it after the line was lost. False when something
   * stands against it, which the person sees.
   */
  const storeAll = async (
    send: (written: Draft, life: AbortSignal) => Promise<unknown>,
    isWhole: (written: Draft) => boolean | Promise<boolean> = () => true,
  ) => {
    for (;;) {
      const written = await latest();
      if (!written || !(await isWhole(written))) return false;
      await store(written, (life) => send(written, life));
      if (saysTheSame(newest.current, written)) return true;
    }
  };

  /** Saves it by `work`, once at a time. */
  const hold = async <Result>(work: () => Promise<Result>): Promise<Result | undefined> => {
    if (isSaving) return undefined;
    setSaving(true);
    try {
      return await work();
    } finally {
      setSaving(false);
    }
  };

  const write: typeof setDraft = (next) => {
    // The editor closes when it is saved, and what came later would be gone without a word.
    if (!isLocked) setDraft(next);
  };
  const noteOf = ({ path, theirs }: Conflict) => {
    const { language, t } = texts;
    const value = theirs instanceof Date ? writeMoment(theirs, language.get()) : theirs;
    const [name, words] = quote(path, value, draft);
    return [name, words ? quoteOf(t('general.label.savedVersion'), words) : t(MEANWHILE)];
  };
  return {
    draft,
    setDraft: write,
    /** What others have saved in place of this person's text, as notes by field. */
    others: Object.fromEntries(conflictsLeft(contested, draft).map(noteOf)) as Faults,
    hasChanged,
    latest,
    storeAll,
    hold,
    isSaving,
    isLocked,
  };
}
