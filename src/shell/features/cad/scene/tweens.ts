import type { Vector3, Vector3Like } from 'three';

import { vector } from './points.ts';

interface Tween {
  start: number;
  duration: number;
  step(share: number): void;
}

/** A way this short isn't worth the frames. */
const UNSEEN = 1e-4;

const wantsLessMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches;

/** Movements over time, one for each thing: a new one takes over from wherever the last has got to. */
export function createTweens(onStart: () => void) {
  const destinations = new WeakMap<Vector3, Vector3>();
  const running = new Map<unknown, Tween>();

  /** `step` gets the share of the way, from 0 to 1. */
  function run(thing: unknown, duration: number, step: Tween['step']) {
    running.delete(thing);
    if (duration > 0 && !wantsLessMotion()) running.set(thing, { start: performance.now(), duration, step });
    else step(1);
    onStart();
  }

  return {
    run,
    move(point: Vector3, to: Vector3Like, duration: number, onStep?: () => void) {
      const [from, end] = [point.clone(), vector(to)];
      destinations.set(point, end);
      run(point, from.distanceTo(end) > UNSEEN ? duration : 0, (share) => {
        point.lerpVectors(from, end, share);
        onStep?.();
      });
    },
    /** Where a point will come to rest. */
    destinationOf: (point: Vector3) => (running.has(point) && destinations.get(point)) || point,
    stop: (thing: unknown) => running.delete(thing),
    /** True while something still moves. */
    advance(now: number): boolean {
      for (const [thing, { start, duration, step }] of [...running]) {
        const share = Math.min(1, (now - start) / duration);
        if (share === 1) running.delete(thing);
        step(share);
      }
      return running.size > 0;
    },
  };
}
