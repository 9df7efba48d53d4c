import { Suspense, type ReactNode } from 'react';

import { ErrorBoundary } from '../../ui/notices/ErrorBoundary.tsx';
import type { Places } from '../core/catalogue/places.ts';
import { useShell } from '../core/useShell.ts';

/** Empty until its content has arrived; what stands around it never waits, and never fails with it. */
export function Apart({ children }: { children: ReactNode }) {
  const { logger } = useShell();
  return (
    <ErrorBoundary onError={logger.error}>
      <Suspense>{children}</Suspense>
    </ErrorBoundary>
  );
}

/** Shows what the features have put into one of the frame's places. */
export function Place({ name }: { name: keyof Places }) {
  return useShell().places[name].map((Content, index) => (
    <Apart key={index}>
      <Content />
    </Apart>
  ));
}
