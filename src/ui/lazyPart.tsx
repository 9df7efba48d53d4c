import { lazy, type ComponentType } from 'react';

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
  return Object.assign((props: Props) => <Part {...props} />, { load });
}

/** The part itself, to be drawn at once: a spinner that React has shown stays for 300 ms, however soon the code comes. */
export async function loadPart<Props>(
  part: ComponentType<Props> & { load?: Load<Props> },
): Promise<ComponentType<Props>> {
  return part.load ? (await loadCode(part.load)).default : part;
}
