import { Suspense, type ReactNode } from 'react';

import { ErrorBoundary } from '../../ui/ErrorBoundary.tsx';
import { useShell } from '../core/useShell.ts';

/** Empty until its content has arrived; what stands around it never waits, and never fails with it. */
export function Place({ children }: { children: ReactNode }) {
  const { logger } = useShell();
  return (
    <ErrorBoundary onError={logger.error}>
      <Suspense>{children}</Suspense>
    </ErrorBoundary>
  );
}
