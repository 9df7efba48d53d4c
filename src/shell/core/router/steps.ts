import type { ScreenChange } from '../../../protocol/bridge.ts';

/** The screens that an embedded app has opened one from the other, the shown one last; perhaps none on its first. */
export type Steps = readonly string[];

/** `again` is the same screen, opened in another way. */
export type StepKind = 'in' | 'out' | 'again';

/** What follows the "?" says only how a screen opens. */
const nameOf = (screen = '') => screen.replace(/\/?(\?.*)?$/, '');

const depthOf = (steps: Steps) => Math.max(steps.length, 1);

export const isSamePlace = (one: Steps, other: Steps): boolean =>
  depthOf(one) === depthOf(other) && (one.length < 2 || nameOf(one.at(-1)) === nameOf(other.at(-1)));

/** A call interrupts what people do in an inner screen; one that led into the call has nothing to come back for. */
export const isAtWork = (steps: Steps): boolean => steps.length > 1 && !steps.at(-1)?.startsWith('/join/');

/** Where the app stands after a change: a step further, or again on a screen that led to the one it has left. */
export function follow(steps: Steps, { from, to }: ScreenChange): { steps: Steps; kind: StepKind } {
  const known = steps.length > 0 ? steps : [from];
  const place = known.findIndex((step) => nameOf(step) === nameOf(to));
  if (place < 0) return { steps: [...known, to], kind: 'in' };
  return { steps: [...known.slice(0, place), to], kind: place === known.length - 1 ? 'again' : 'out' };
}
