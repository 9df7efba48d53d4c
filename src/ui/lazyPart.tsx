import { lazy, type ComponentType } from 'react';

import { loadCode } from '../shared/loadCode.ts';

/** React draws a failure within 300 ms. Forgotten before, it would begin anew, and the spinner would never end. */
const FAILURE_TIME = 1000;

/**
 * A part whose code loads on first use, under the nearest `Suspense`. React's own `lazy` remembers a failure until the
 * page is reloaded: what was once opened without a connection would never open again.
 */
export function lazyPart<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
): ComponentType<Props> {
  const fetchPart = () =>
    loadCode(load).catch((error: unknown) => {
      setTimeout(() => {
        Part = lazy(fetchPart);
      }, FAILURE_TIME);
      throw error;
    });
  let Part = lazy<ComponentType<Props>>(fetchPart);
  return (props) => <Part {...props} />;
}
