import { createContext, useEffect, useState } from 'react';

import { state } from '../../shared/state.ts';

export interface Upload {
  key: number;
  /** The upload area that it belongs to. */
  place: string;
  name: string;
  /** In percent. */
  progress: number;
  /** The file's id, once the server has it. */
  id?: string;
  /** Sends it again. It waits for that when no answer came, and a save asks for it. */
  retry?(): void;
}

function createRunningUploads() {
  const list = state<Upload[]>([]);
  const outcomes = new Set<Promise<boolean>>();
  const places = new Map<string, { life: AbortController; latest: Promise<unknown> }>();
  let life = new AbortController();

  return {
    list,
    /** `upload` says whether its file has arrived. `before` is the end of those that were chosen before it for the same place. */
    run(upload: (signal: AbortSignal, before?: Promise<unknown>) => Promise<boolean>, place = ''): void {
      const { life: own = new AbortController(), latest } = places.get(place) ?? {};
      const outcome = upload(AbortSignal.any([life.signal, own.signal]), latest)
        .then((hasArrived) => hasArrived || own.signal.aborted)
        .finally(() => outcomes.delete(outcome));
      outcomes.add(outcome);
      places.set(place, { life: own, latest: Promise.allSettled([latest, outcome]) });
    },
    /** Waits for all that run, and for those begun meanwhile. False when one of them did not arrive. */
    async haveArrived(): Promise<boolean> {
      for (const { retry } of list.get()) retry?.();
      while (outcomes.size > 0) if ((await Promise.all(outcomes)).includes(false)) return false;
      return true;
    },
    /** Ends what was meant for a place that is deleted: nobody could see there how it gets on, and a save would wait. */
    giveUp(place: string): void {
      places.get(place)?.life.abort();
      places.delete(place);
      list.set(list.get().filter((one) => one.place !== place));
    },
    stop(): void {
      life.abort();
      life = new AbortController();
      list.set([]);
    },
  };
}

export type RunningUploads = ReturnType<typeof createRunningUploads>;

/** An editor provides its own: then an upload goes on when its card is closed, and a save can wait for it. */
export const RunningUploadsContext = createContext<RunningUploads | null>(null);

/** Uploads that end with the calling component. */
export function useRunningUploads(): RunningUploads {
  const [uploads] = useState(createRunningUploads);
  useEffect(() => uploads.stop, [uploads]);
  return uploads;
}
