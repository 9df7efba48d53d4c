import { lazy, useState, type ComponentType } from 'react';

import { loadCode } from '../shared/loadCode.ts';

/** React draws a failure within 300 ms. Forgotten before, it would begin anew, and the spinner would never end. */
const FAILURE_TIME = 1000;

type Load<Props> = () => Promise<{ default: ComponentType<Props> }>;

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
  return Object.assign(LazyPart, { load: async () => ({ default: (loadedAhead = (await load()).default) }) });
}

/** The part itself, to be drawn at once: a spinner that React has shown stays for 300 ms, however soon the code comes. */
export async function loadPart<Props>(
  part: ComponentType<Props> & { load?: Load<Props> },
): Promise<ComponentType<Props>> {
  return part.load ? (await loadCode(part.load)).default : part;
}
