import { lazy, useEffect, useState, type ComponentType } from 'react';

import { codeInTime, loadCode } from '../shared/loadCode.ts';

/**
 * In ms: how long a failed load is remembered. React takes up to 300 ms to draw the failure; if the load began anew
 * before, the spinner would never end.
 */
export const FAILURE_TIME = 1000;

type Load<Props> = () => Promise<{ default: ComponentType<Props> }>;

/** The parts whose code has not been loaded ahead, and how to get it. */
const missing = new Map<unknown, () => Promise<unknown>>();

/**
 * A part whose code loads on first use, under the nearest `Suspense`. React's own `lazy` remembers a failure until the
 * page is reloaded: what was once opened without a connection would never open again.
 */
export function lazyPart<Props extends object>(load: Load<Props>): ComponentType<Props> {
  const fetchPart = () =>
    loadCode(load).catch((error: unknown) => {
      setTimeout(() => {
        Part = lazy(fetchPart);
      }, FAILURE_TIME);
      throw error;
    });
  let Part = lazy<ComponentType<Props>>(fetchPart);
  let loadedAhead: ComponentType<Props> | undefined;

  function LazyPart(props: Props) {
    // What is on screen stays as it was drawn: exchanged, it would lose its state.
    const [Loaded] = useState(() => loadedAhead);
    return Loaded ? <Loaded {...props} /> : <Part {...props} />;
  }
  const loadAhead = async () => {
    loadedAhead = (await load()).default;
    missing.delete(LazyPart);
    return { default: loadedAhead };
  };
  missing.set(LazyPart, loadAhead);
  return Object.assign(LazyPart, { load: loadAhead });
}

/** The part itself, to be drawn at once: a spinner that React has shown stays for 300 ms, however soon the code comes. */
export async function loadPart<Props>(
  part: ComponentType<Props> & { load?: Load<Props> },
): Promise<ComponentType<Props>> {
  return part.load ? (await loadCode(part.load)).default : part;
}

/**
 * False while the code of these parts is fetched, side by side. React would ask for an inner part only when the outer
 * has come. One that fails here tries again when it is drawn.
 */
export function usePartsAhead(...parts: unknown[]): boolean {
  const [loads, setLoads] = useState(() => parts.flatMap((part) => missing.get(part) ?? []));
  useEffect(() => {
    if (loads.length > 0)
      void Promise.allSettled(loads.map((load) => codeInTime(load()))).then(() => setLoads([]));
  }, [loads]);
  return loads.length === 0;
}
