import type { Machine } from './call/callControl.ts';

/**
 * Services that features already ask for and none provides; without one, what needs it isn't offered.
 *
 * To provide one, move its type into its feature and take its line out here: the compiler then names everybody who
 * uses it. A feature asks with `shell.service(create…)`; the frame gets a place or a broadcast.
 */
export interface AwaitedServices {
  machines?: Machines;
}

export interface Machines {
  /** Rejects when there are none. */
  get(): Promise<readonly Machine[]>;
  /** Asks which one a call is about: null for none. Rejects when there shall be no call. */
  choose(machines: readonly Machine[]): Promise<Machine | null>;
}
