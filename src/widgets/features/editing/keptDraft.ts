import type { Widgets } from '../../app/widgets.ts';
import { catchUp, type Draft } from './versions.ts';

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
}

/** What somebody writes in an editor. It outlives its screen, until the server has it or it is given up. */
export function createKeptDraft<Edited extends object>(
  keptWork: Widgets['keptWork'],
  name: string,
  form: Form<Edited>,
) {
  let following = new AbortController();
  let sent: Edited[] = [];

  const now = (): Draft<Edited> => ({ record: form.record(), base: form.loaded() ?? form.blank(), sent });
  const read = () => (form.isBegun() ? now() : null);

  return {
    name,
    now,
    /** What was sent without an answer: the server may have it. */
    sent: () => sent,
    setSent(attempts: Edited[]) {
      sent = attempts;
      const work = !following.signal.aborted && read();
      if (work) keptWork.keep(name, work);
    },
    isThere: () => keptWork.find(name) !== undefined,

    /** Brings back what an earlier visit has left. */
    restore(): { isRestored: boolean; isOvertaken: boolean } {
      const { record, base, sent: attempts = [] } = keptWork.find<Draft<Edited>>(name) ?? {};
      sent = [];
      if (!record) return { isRestored: false, isOvertaken: false };
      // An earlier version of the client may have kept it.
      const [whole, begunFrom] = [record, base].map((one) => ({ ...form.blank(), ...one })) as [
        Edited,
        Edited,
      ];
      const loaded = form.loaded();
      const next = catchUp({ record: whole, base: begunFrom, sent: attempts }, loaded ?? begunFrom);
      ({ sent } = next);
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
      keptWork.drop(name);
    },
  };
}

export type KeptDraft<Edited extends object> = ReturnType<typeof createKeptDraft<Edited>>;
