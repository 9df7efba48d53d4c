import { createContext, useEffect, useState } from 'react';

import { state } from '../../shared/state.ts';

export interface Upload {
  key: number;
  /** The upload area that it belongs to. */
  place: string;
  name: string;
  file: File;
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
  /** The latest upload of each place. */
  const latest = new Map<string, Promise<unknown>>();
  let life = new AbortController();

  return {
    list,
    /** `upload` says whether its file has arrived. `before` is the end of those that were chosen before it for the same place. */
    run(upload: (signal: AbortSignal, before?: Promise<unknown>) => Promise<boolean>, place = ''): void {
      const before = latest.get(place);
      const outcome = upload(life.signal, before).finally(() => outcomes.delete(outcome));
      outcomes.add(outcome);
      latest.set(place, Promise.allSettled([before, outcome]));
    },
    /** Waits for all that run, and for those begun meanwhile. False when one of them did not arrive. */
    async haveArrived(): Promise<boolean> {
      for (const { retry } of list.get()) retry?.();
      while (outcomes.size > 0) if ((await Promise.all(outcomes)).includes(false)) return false;
      return true;
    },
    /** Forgets what was meant for a place that is deleted: nobody could see there that it fails, and a save would wait. */
    giveUp(place: string): void {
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
