import { useEffect, useState, type ComponentType, type FunctionComponent } from 'react';

import { loadCode } from '../../../shared/loadCode.ts';
import { state } from '../../../shared/state.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { FullscreenLoader } from '../../../ui/notices/Loader.tsx';

export type LazyScreen<Props> = FunctionComponent<Props> & { preload(): void };

/**
 * A screen whose code loads on first use, or earlier with `preload`. React's own `lazy` holds back what arrived for
 * 300 ms once a spinner was drawn, and two people wait for their call behind it.
 */
export function lazyScreen<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
): LazyScreen<Props> {
  const loaded = state<{ Content?: ComponentType<Props>; error?: unknown }>({});
  let isLoading = false;

  function preload() {
    if (isLoading) return;
    isLoading = true;
    loadCode(load).then(
      ({ default: Content }) => loaded.set({ Content }),
      (error: unknown) => {
        isLoading = false;
        loaded.set({ error });
      },
    );
  }

  function Loaded(props: Props) {
    const outcome = useValue(loaded);
    const [former] = useState(outcome);
    useEffect(preload, []);
    const { Content, error } = outcome;
    // What failed before it was opened is tried again.
    if (error && outcome !== former) throw error;
    return Content ? <Content {...props} /> : <FullscreenLoader />;
  }

  return Object.assign(Loaded, { preload });
}

/** One screen for several routes: each adds what it opens the screen with. */
export function withProps<Props extends object, Added extends keyof Props>(
  Content: LazyScreen<Props>,
  added: Pick<Props, Added>,
): LazyScreen<Omit<Props, Added>> {
  const WithProps = (props: Omit<Props, Added>) => <Content {...({ ...props, ...added } as Props)} />;
  return Object.assign(WithProps, { preload: Content.preload });
}
